#include "gui/base/application.h"

#include "gui/base/message_boxes.h"

#include <clocale>
#include <exception>

#include <QLabel>
#include <QPalette>
#include <QProxyStyle>

namespace Gui {

namespace {

/// Labels and tooltips show names of files, lines and CRSs. One that looks like HTML isn't taken for it, since that can
/// load any file, even one without an end. A label with HTML of ours says so.
class PlainTextStyle : public QProxyStyle {
  public:
    PlainTextStyle() : QProxyStyle("Fusion") {}

    void polish(QWidget *widget) override {
        QProxyStyle::polish(widget);
        if (auto *label = qobject_cast<QLabel *>(widget); label && label->textFormat() == Qt::AutoText) {
            label->setTextFormat(Qt::PlainText);
        }
    }
    using QProxyStyle::polish;
};

} // namespace

Application::Application(int &argc, char **argv) : QApplication(argc, argv) {
    std::setlocale(LC_NUMERIC, "C"); // QApplication takes over the user's
    SetLook();
}

bool Application::notify(QObject *receiver, QEvent *event) {
    try {
        return QApplication::notify(receiver, event);
    } catch (const std::exception &error) {
        ShowErrorBox(error.what());
    }
    return true;
}

void SetLook() {
    QApplication::setStyle(new PlainTextStyle);
    // The style shows the selection of a list alike with and without the focus: nobody could tell where the keyboard
    // goes.
    QPalette palette;
    const QColor selected = palette.color(QPalette::Active, QPalette::Highlight);
    const QColor base = palette.color(QPalette::Active, QPalette::Base);
    palette.setColor(QPalette::Inactive, QPalette::Highlight,
                     QColor((selected.red() + 3 * base.red()) / 4, (selected.green() + 3 * base.green()) / 4,
                            (selected.blue() + 3 * base.blue()) / 4));
    palette.setColor(QPalette::Inactive, QPalette::HighlightedText, palette.color(QPalette::Active, QPalette::Text));
    // Dark styles may leave out the colour of hints, which then is that of a light one.
    QColor hint = palette.color(QPalette::Active, QPalette::Text);
    hint.setAlpha(128);
    palette.setColor(QPalette::PlaceholderText, hint);
    QApplication::setPalette(palette);
}

} // namespace Gui
