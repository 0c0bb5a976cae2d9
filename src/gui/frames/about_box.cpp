/*
 * Builds and runs a modal box with the program's title, version, build date, links and legal text.
 * The constructor creates the controls in its initialiser list, fills the layouts and then hides
 * the rows for which `AboutInfo` has no value. `ShowAboutBox` is the short way to run it.
 */
#include "gui/frames/about_box.h"

#include "foundation/ui_services.h"
#include "foundation/version_info.h"
#include "gui/base/named.h"
#include "gui/base/text.h"

#include <chrono>

#include <QApplication>
#include <QDate>
#include <QFormLayout>
#include <QLabel>
#include <QLocale>
#include <QPushButton>
#include <QVBoxLayout>

namespace Gui {

namespace {

// Follows the user's system locale, so day and month come in the order the user is used to.
QString ShortDate(App::DateTime date) {
    const App::DateTimeFields fields = date.Decode();
    return QLocale::system().toString(QDate(fields.year, fields.month, fields.day), QLocale::ShortFormat);
}

QLabel *NewLink(const char *name, const std::string &text, const std::string &address) {
    // Both texts are escaped, as a & or < in them would be read as markup. The two-argument `arg`
    // replaces both markers in one pass, so a "%2" inside an address stays as it is.
    auto *label =
        Named<QLabel>(name, QString("<a href=\"%1\">%2</a>").arg(q(address).toHtmlEscaped(), q(text).toHtmlEscaped()));
    label->setTextFormat(Qt::RichText);
    label->setToolTip(q(address));
    label->setTextInteractionFlags(Qt::LinksAccessibleByMouse | Qt::LinksAccessibleByKeyboard);
    // The label doesn't open links by itself; it only emits the signal, and the address goes
    // through `App::Ui()`. The lambda has its own copy of the address, which outlives the
    // argument.
    QObject::connect(label, &QLabel::linkActivated, [address] { App::Ui().OpenExternally(address); });
    return label;
}

} // namespace

TAboutBox::TAboutBox(QWidget *owner, const App::AboutInfo &info, const std::string &caption)
    : QDialog(owner), Title(Named<QLabel>("Title", q(info.title))), ApplicationIcon(Named<QLabel>("ApplicationIcon")),
      Version(Named<QLabel>("Version", q(Utils::GetProgramVersion()))),
      BuildDate(Named<QLabel>("BuildDate", ShortDate(info.buildDate))),
      WebLink(NewLink("WebLink", info.webHost, info.webSite)),
      EmailLink(NewLink("EmailLink", info.supportEmail, "mailto:" + info.supportEmail)),
      Copyright(Named<QLabel>("Copyright", q(Utils::GetLegalText()))), OKButton(Named<QPushButton>("OKButton", "OK")) {
    setObjectName("AboutBox");
    setWindowTitle(q(caption));
    const QIcon icon = QApplication::windowIcon();
    ApplicationIcon->setPixmap(icon.pixmap(QSize(48, 48), devicePixelRatio()));
    // Without a window icon the label would still take up room beside the title.
    ApplicationIcon->setVisible(!icon.isNull());
    QFont titleFont = Title->font();
    titleFont.setBold(true);
    // Relative to the default font: 10 points become 16.
    titleFont.setPointSizeF(titleFont.pointSizeF() * 1.6);
    Title->setFont(titleFont);
    Title->setAlignment(Qt::AlignCenter);
    Copyright->setAlignment(Qt::AlignCenter);

    auto *header = new QHBoxLayout;
    header->addWidget(ApplicationIcon);
    header->addWidget(Title, 1);
    auto *rows = new QFormLayout;
    rows->setHorizontalSpacing(24);
    rows->setVerticalSpacing(8);
    rows->addRow("Version:", Version);
    rows->addRow("Build date:", BuildDate);
    rows->addRow("Website:", WebLink);
    rows->addRow("Technical support:", EmailLink);
    // Rows can be hidden only after they were added. `setRowVisible` takes the caption along with
    // the field, so no lone "Website:" is left. A date with `Days()` below 1 counts as not given.
    rows->setRowVisible(BuildDate, info.buildDate.Days() >= 1);
    rows->setRowVisible(WebLink, !info.webSite.empty());
    rows->setRowVisible(EmailLink, !info.supportEmail.empty());
    auto *buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(OKButton);
    buttons->addStretch();
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(24, 16, 24, 16);
    layout->setSpacing(20);
    layout->addLayout(header);
    layout->addLayout(rows);
    layout->addWidget(Copyright);
    layout->addLayout(buttons);
    // The dialog keeps the size its layout asks for, hidden rows left out, and the user can't
    // resize it.
    layout->setSizeConstraint(QLayout::SetFixedSize);
    OKButton->setDefault(true);
    OKButton->setFocus();
    connect(OKButton, &QPushButton::clicked, this, &QDialog::accept);
}

void ShowAboutBox(QWidget *owner, const std::string &caption, const App::AboutInfo &info) {
    // The temporary lives until `exec` returns, so the call blocks until the box is closed and
    // leaves nothing to delete.
    TAboutBox(owner, info, caption).exec();
}

} // namespace Gui
