#pragma once

#include <QGroupBox>

class QLineEdit;
class QSpinBox;

namespace App {
struct MailAccount;
}

namespace Gui {

/// The group of the Options dialog for the account that sends status reports.
class MailAccountFrame : public QGroupBox {
  public:
    explicit MailAccountFrame(const App::MailAccount &account);

    App::MailAccount GetAccount() const;

    QLineEdit *MailServer;
    QSpinBox *MailPort;
    QLineEdit *MailUserName;
    QLineEdit *MailPassword;
    QLineEdit *MailFrom;
};

} // namespace Gui
