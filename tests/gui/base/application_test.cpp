/*
 * Checks what SetLook does to the whole application: it keeps hint texts legible in a dark palette
 * and makes labels and tooltips show markup as plain text.
 */
#include "gui/base/application.h"
#include "tests/support/test_desktop.h"

#include <QLabel>
#include <QTest>
#include <QToolTip>
#include <gtest/gtest.h>

TEST(SetLook, HintsAreLegibleInADarkStyleThatHasNoColourForThem) {
    QPalette dark(Qt::white, Qt::black, Qt::gray, Qt::darkGray, Qt::gray, Qt::white, Qt::black);
    // Half-transparent black on a black base; SetLook should take the white text colour and keep
    // the alpha of 128.
    dark.setColor(QPalette::PlaceholderText, QColor(0, 0, 0, 128));
    QApplication::setPalette(dark);
    Gui::SetLook();
    EXPECT_EQ(QPalette().color(QPalette::PlaceholderText), QColor(255, 255, 255, 128));
    // The palette belongs to the application, so it is put back for later tests.
    QApplication::setPalette(QPalette());
    Gui::SetLook();
}

TEST(SetLook, LabelsAndTooltipsShowNamesThatLookLikeHtmlAsTheyAre) {
    const TestDesktop desktop;
    const QString name = "<img src=survey.png>";
    QLabel label(name);
    label.show();
    // An image tag read as HTML would not have the height of one plain line.
    EXPECT_EQ(label.sizeHint().height(), QLabel("name").sizeHint().height());
    EXPECT_EQ(label.textFormat(), Qt::PlainText);

    label.setToolTip(name);
    QHelpEvent rest(QEvent::ToolTip, {}, label.mapToGlobal(QPoint()));
    QApplication::sendEvent(&label, &rest);
    QLabel *tip = nullptr;
    for (QWidget *window : QApplication::topLevelWidgets()) {
        // Qt has no public class for its tooltip window, so it is found by class name.
        tip = window->inherits("QTipLabel") ? qobject_cast<QLabel *>(window) : tip;
    }
    ASSERT_TRUE(tip);
    EXPECT_EQ(tip->text(), name);
    EXPECT_EQ(tip->textFormat(), Qt::PlainText);
    QToolTip::hideText();
}
