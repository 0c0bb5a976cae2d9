#include "gui/base/number_fields.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "gui/base/control_values.h"
#include "gui/base/message_boxes.h"
#include "gui/base/text.h"

#include <vector>

#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QRegularExpression>
#include <QTabWidget>
#include <QValidator>

namespace Gui {

namespace {

/// Not one of Qt's number validators: those take the separators of the user's locale. Where a number has no place for a
/// digit or sign it still gets in: "7.5" without its point would be another number. `FaultOf` tells of that, and all
/// counts as acceptable here, since a field with anything less never reports the end of its editing.
class NumberValidator : public QValidator {
  public:
    NumberValidator(QLineEdit *edit, bool isInteger, Blank blank)
        : QValidator(edit), isInteger_(isInteger), blank_(blank) {}

    State validate(QString &text, int &caret) const override {
        static const QRegularExpression ofNumbers("^[-+.0-9eE]*$");
        const QString clean = text.trimmed().replace(',', '.'); // as copied from a table
        if (!ofNumbers.match(clean).hasMatch()) {
            return Invalid;
        }
        caret = qMin(caret, clean.size());
        text = clean;
        return Acceptable;
    }

    /// What the text should be; empty when it can stay.
    std::string FaultOf(const std::string &text) const {
        if (text.empty() && blank_ == Blank::MeansDefault) {
            return {};
        }
        int whole = 0;
        double number = 0;
        if (isInteger_) {
            return Utils::ParseInt(text, whole) ? "" : "a whole number";
        }
        return Utils::TryTextToFloat(text, number) ? "" : "a number";
    }

  private:
    const bool isInteger_;
    const Blank blank_;
};

QTabWidget *TabsAround(const QWidget *page) {
    return page->parentWidget() ? dynamic_cast<QTabWidget *>(page->parentWidget()->parentWidget()) : nullptr;
}

constexpr char HoldsPositions[] = "holdsPositions"; ///< a property

std::string FaultOf(const QPlainTextEdit &list) {
    double easting = 0;
    double northing = 0;
    for (const std::string &line : Utils::SplitString(s(list.toPlainText()), '\n', true)) {
        if (line.find_first_of(",0123456789") != line.npos && !ReadPosition(line, easting, northing)) {
            return "This line should hold an easting and a northing with a comma between them:\n\n" + line;
        }
    }
    return {};
}

/// Also on a page that lies behind another one.
bool CanBeUsed(const QWidget *control, const QWidget *window) {
    if (control->window() != window->window()) {
        return false;
    }
    for (const QWidget *widget = control; widget != window; widget = widget->parentWidget()) {
        const QTabWidget *tabs = TabsAround(widget);
        const int page = tabs ? tabs->indexOf(widget) : -1;
        if (page >= 0 ? !tabs->isTabVisible(page) : widget->isHidden()) {
            return false;
        }
    }
    return control->isEnabledTo(window);
}

bool Refuse(QWidget *control, const std::string &fault) {
    for (QWidget *widget = control; widget; widget = widget->parentWidget()) {
        if (QTabWidget *tabs = TabsAround(widget); tabs && tabs->indexOf(widget) >= 0) {
            tabs->setCurrentWidget(widget);
        }
    }
    control->setFocus();
    ShowErrorBox(fault);
    return false;
}

/// The label that belongs to the field, or else stands before it.
std::string NameOf(const QLineEdit *edit) {
    const QLabel *label = nullptr;
    for (const QObject *sibling : edit->parent()->children()) {
        if (sibling == edit) {
            break;
        }
        if (const auto *text = dynamic_cast<const QLabel *>(sibling)) {
            label = text;
        }
    }
    for (const QLabel *candidate : edit->window()->findChildren<QLabel *>()) {
        if (candidate->buddy() == edit) {
            label = candidate;
        }
    }
    return label ? s(label->text().remove('&').remove(':').trimmed()) : "This field";
}

} // namespace

void AcceptNumbers(QLineEdit *edit, Blank blank) {
    delete edit->validator();
    edit->setValidator(new NumberValidator(edit, false, blank));
}

void AcceptIntegers(QLineEdit *edit, Blank blank) {
    delete edit->validator();
    edit->setValidator(new NumberValidator(edit, true, blank));
}

void AcceptPositions(QPlainTextEdit *list) { list->setProperty(HoldsPositions, true); }

bool ReadPosition(std::string_view line, double &easting, double &northing) {
    const std::vector<std::string> fields = Utils::SplitString(line, ',');
    return fields.size() == 2 && Utils::TryTextToFloat(fields[0], easting) &&
           Utils::TryTextToFloat(fields[1], northing);
}

bool HasAllNumbers(const QWidget *window) {
    for (QLineEdit *edit : window->findChildren<QLineEdit *>()) {
        const auto *validator = dynamic_cast<const NumberValidator *>(edit->validator());
        const std::string wanted = validator ? validator->FaultOf(ControlTextTrimmed(edit)) : std::string();
        if (!wanted.empty() && CanBeUsed(edit, window)) {
            edit->selectAll();
            return Refuse(edit, Utils::Quoted(NameOf(edit)) + " needs " + wanted + ".");
        }
    }
    for (QPlainTextEdit *list : window->findChildren<QPlainTextEdit *>()) {
        const std::string fault =
            list->property(HoldsPositions).toBool() && !list->isReadOnly() ? FaultOf(*list) : std::string();
        if (!fault.empty() && CanBeUsed(list, window)) {
            return Refuse(list, fault);
        }
    }
    return true;
}

} // namespace Gui
