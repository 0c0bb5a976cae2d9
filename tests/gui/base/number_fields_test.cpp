/*
 * Checks number fields in two stages. Typing and pasting let through whatever numbers are made of,
 * with commas turned into full stops; HasAllNumbers later decides whether the text is a number,
 * and if not shows a message, turns to the right page and puts the focus on the field. A field on
 * a page that is merely not in front is checked too.
 */
#include "gui/base/number_fields.h"
#include "tests/support/german_locale.h"
#include "tests/support/test_desktop.h"

#include <QClipboard>
#include <QFormLayout>
#include <QPlainTextEdit>
#include <QTabWidget>

using Gui::Blank;

// A digit that follows a refused character would make another number, so what numbers are made of gets in anywhere.
TEST(NumberFields, KeepWhatWasTyped) {
    const GermanLocale german;
    // Both functions give the same text here. Even the integer field takes "7.5", which is refused
    // later by HasAllNumbers.
    for (const auto accept : {Gui::AcceptNumbers, Gui::AcceptIntegers}) {
        for (const auto &[typed, text] : {std::pair("7,5", "7.5"),
                                          {"-7.5x", "-7.5"},
                                          {"1,234,5", "1.234.5"},
                                          {"5-3", "5-3"},
                                          {"12345678901", "12345678901"},
                                          {" 8 ", "8"}}) {
            QLineEdit edit;
            accept(&edit, Blank::IsRefused);
            QTest::keyClicks(&edit, typed);
            EXPECT_EQ(s(edit.text()), text);
        }
        // A paste goes in whole or not at all: the unit in "8 m" keeps the 8 out too, while white
        // space around a number is dropped.
        for (const auto &[pasted, text] : {std::pair("\t8,25\n", "8.25"), {"1.234,5", "1.234.5"}, {"8 m", ""}}) {
            QApplication::clipboard()->setText(pasted);
            QLineEdit edit;
            accept(&edit, Blank::IsRefused);
            edit.paste();
            EXPECT_EQ(s(edit.text()), text) << pasted;
        }
    }
}

namespace {

// A window with a field on its second page, as tools have them.
class NumberFieldsWindow : public testing::Test {
  protected:
    NumberFieldsWindow() {
        pages.addTab(new QWidget, "Files");
        pages.addTab(page, "Options");
        // The messages name a field by its label without the ampersand and the colon, so this one
        // becomes "Tolerance".
        form->addRow("&Tolerance:", tolerance);
        form->addRow("From SP:", fromSP);
        form->addRow(list);
        Gui::AcceptNumbers(tolerance);
        // An empty "From SP" passes the check, whereas an empty tolerance, set up without a Blank
        // argument, is refused.
        Gui::AcceptIntegers(fromSP, Blank::MeansDefault);
        Gui::AcceptPositions(list);
        tolerance->setText("7.5");
        pages.show();
    }

    void ExpectRefusal(const std::string &text, const QWidget *place) {
        // Starting from the other page proves that HasAllNumbers itself brings the field to the
        // front.
        pages.setCurrentIndex(0);
        EXPECT_FALSE(Gui::HasAllNumbers(&pages));
        ASSERT_FALSE(desktop.messages.empty()) << text;
        EXPECT_EQ(desktop.messages.back().text, text);
        EXPECT_EQ(pages.currentWidget(), page);
        EXPECT_EQ(page->focusWidget(), place);
        desktop.messages.clear();
    }

    TestDesktop desktop;
    QTabWidget pages;
    // The tabs and layouts take ownership of these widgets, so pages deletes them. page has to be
    // declared before form, which is built on it.
    QWidget *page = new QWidget;
    QFormLayout *form = new QFormLayout(page);
    QLineEdit *tolerance = new QLineEdit;
    QLineEdit *fromSP = new QLineEdit;
    QPlainTextEdit *list = new QPlainTextEdit;
};

} // namespace

TEST_F(NumberFieldsWindow, LeadsToTheOneWithoutANumber) {
    EXPECT_TRUE(Gui::HasAllNumbers(&pages));
    for (const char *text : {"", "-", ".", "7,5 m", "1.234.5", "5-3"}) {
        tolerance->setText(text);
        ExpectRefusal("\"Tolerance\" needs a number.", tolerance);
    }
    tolerance->setText("1e-05"); // as the program shows small numbers
    for (const char *text : {"-", "7.5", "12345678901"}) {
        fromSP->setText(text);
        ExpectRefusal("\"From SP\" needs a whole number.", fromSP);
    }
    // Blank is allowed here, so the check gets past this field and reaches the list.
    fromSP->clear();
    // The first line has a letter O in place of a zero, the second no comma, the third commas for
    // decimals. The message quotes just the bad line, though a good one and a blank one come
    // before it.
    for (const std::string line : {"5O0100, 6700100", "500100 6700100", "500100,5, 6700100,5"}) {
        list->setPlainText(q("500000, 6700000\n\n" + line));
        ExpectRefusal("This line should hold an easting and a northing with a comma between them:\n\n" + line, list);
    }
    // A line of plain words does not count as a failed position.
    list->setPlainText("500000.5, 6700000\nas planned\n");
    EXPECT_TRUE(Gui::HasAllNumbers(&pages));
}

TEST_F(NumberFieldsWindow, MindsOnlyWhatCanBeUsed) {
    tolerance->clear();
    const std::pair<std::function<void(bool)>, const char *> switches[] = {
        {[this](bool on) { pages.setTabVisible(1, on); }, "page"},
        {[this](bool on) { tolerance->setVisible(on); }, "visible"},
        {[this](bool on) { page->setEnabled(on); }, "enabled"}};
    for (const auto &[turn, name] : switches) {
        turn(false);
        EXPECT_TRUE(Gui::HasAllNumbers(&pages)) << name;
        // The refusal must return with the switch, which proves that the empty tolerance was
        // passed over and not accepted.
        turn(true);
        EXPECT_FALSE(Gui::HasAllNumbers(&pages)) << name;
    }
}
