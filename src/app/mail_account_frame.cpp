/*
 * Lets the user edit a mail account in a group of labelled fields. The constructor copies the
 * account into the controls, and GetAccount builds a new account from what they hold at that
 * moment; the one passed in is never changed.
 */
#include "app/mail_account_frame.h"

#include "gui/base/named.h"
#include "gui/base/text.h"
#include "reports/net/mail_account.h"

#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QSpinBox>

namespace Gui {

MailAccountFrame::MailAccountFrame(const App::MailAccount &account)
    : QGroupBox("Email Account"), MailServer(Named<QLineEdit>("MailServer", q(account.server.host))),
      MailPort(Named<QSpinBox>("MailPort")), MailUserName(Named<QLineEdit>("MailUserName", q(account.server.userName))),
      MailPassword(Named<QLineEdit>("MailPassword", q(account.server.password))),
      MailFrom(Named<QLineEdit>("MailFrom", q(account.from))) {
    MailServer->setToolTip("The SMTP server that sends the status reports; it has to offer STARTTLS");
    // The range has to come before the value: a spin box goes up to 99 by default and would turn
    // port 587 into 99.
    MailPort->setRange(1, 65535);
    MailPort->setValue(account.server.port);
    MailUserName->setToolTip("Leave it empty for a server that wants no login");
    MailPassword->setEchoMode(QLineEdit::Password);

    auto *grid = new QGridLayout(this);
    int count = 0;
    // Places label and control side by side, two such pairs a row. The third pair has count 2, so
    // it goes to row 1, columns 0 and 1; the fourth goes to columns 2 and 3. The layout makes the
    // frame the parent of both widgets, which then deletes them.
    const auto add = [&](const char *caption, QWidget *control) {
        grid->addWidget(new QLabel(caption), count / 2, count % 2 * 2);
        grid->addWidget(control, count / 2, count % 2 * 2 + 1);
        ++count;
    };
    add("Server:", MailServer);
    add("Port:", MailPort);
    add("User name:", MailUserName);
    add("Password:", MailPassword);
    add("From address:", MailFrom);
    grid->setAlignment(MailPort, Qt::AlignLeft);
    // Spare width goes to the two columns of controls, three parts to two, and the labels keep
    // their size.
    grid->setColumnStretch(1, 3);
    grid->setColumnStretch(3, 2);
}

App::MailAccount MailAccountFrame::GetAccount() const {
    // Host, user name and address lose stray blanks at their ends. The password is taken as typed,
    // since a blank may belong to it.
    return {.server = {.host = s(MailServer->text().trimmed()),
                       .port = MailPort->value(),
                       .userName = s(MailUserName->text().trimmed()),
                       .password = s(MailPassword->text())},
            .from = s(MailFrom->text().trimmed())};
}

} // namespace Gui
