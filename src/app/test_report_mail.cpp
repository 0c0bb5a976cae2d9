/*
 * Mails a test report in one of two ways and shows the result in a message box. By SMTP, a copy of
 * the report is sent by a process that a cancellable dialog runs; otherwise the mail program is
 * asked directly, with no progress dialog. In both cases the message box appears only once the
 * attempt has ended.
 */
#include "app/test_report_mail.h"

#include "gui/base/message_boxes.h"
#include "gui/frames/process_dialog.h"

#include <atomic>
#include <memory>

namespace Gui {

namespace {

using Domain::HalvoStatusReport;

class SendProcess : public App::ThreadableProcess {
  public:
    explicit SendProcess(HalvoStatusReport report) : report_(std::move(report)) {
        // The callback captures this, so the process must stay at one address; holding it by
        // unique_ptr ensures that even when ownership moves.
        report_.SetStopTest([this] { return IsCancelled(); });
    }

    void Begin() override {
        SetStatusText("Sending the test email ...");
        NotifyView();
    }
    void Step() override {
        // One step does the whole sending, so the process finishes here whether or not it
        // succeeded.
        isSent = report_.SendTestReport(HalvoStatusReport::Way::Smtp, errorText);
        SetFinished();
    }
    void End() override {}
    // The assignment is intended: being asked sets the flag and answers true, and the report's
    // stop test then sees it.
    bool CanCancel() override { return isCancelled_ = true; }
    bool IsCancelled() const { return isCancelled_; }

    bool isSent = false;
    std::string errorText;

  private:
    HalvoStatusReport report_;
    std::atomic<bool> isCancelled_ = false;
};

void Send(QWidget *owner, const HalvoStatusReport &report) {
    auto process = std::make_unique<SendProcess>(report);
    // Taken before the move, since process is null afterwards. It relies on the dialog keeping the
    // process alive until the outcome has been read.
    const SendProcess &outcome = *process;
    ProcessDialog dialog(owner, "Test and Send", std::move(process));
    dialog.HidePercentage();
    dialog.Run();
    // An error text alone doesn't mean failure: isSent true with a text is a partial success. A
    // cancelled attempt stays silent only if nothing was sent.
    if (outcome.isSent && !outcome.errorText.empty()) {
        ShowWarningBox("Test email was sent, but not to all:\n\n" + outcome.errorText);
    } else if (outcome.isSent) {
        ShowInformationBox("Test email successfully sent, please check your inbox.");
    } else if (!outcome.IsCancelled()) {
        ShowErrorBox("Test email was not sent, please check email settings:\n\n" + outcome.errorText);
    }
}

void Open(const HalvoStatusReport &report) {
    if (std::string error; report.SendTestReport(HalvoStatusReport::Way::MailProgram, error)) {
        ShowInformationBox("Test email successfully created, you should now see it in your email program.");
    } else {
        ShowErrorBox("Test email was not created, please check email settings:\n\n" + error);
    }
}

} // namespace

void MailTestReport(QWidget *owner, const HalvoStatusReport &report, HalvoStatusReport::Way way) {
    way == HalvoStatusReport::Way::Smtp ? Send(owner, report) : Open(report);
}

} // namespace Gui
