/*
 * Keeps the pointer through which the program reaches its user interface, and a default that works
 * without one. Messages and posted calls go to whichever services are installed at that moment.
 */
#include "foundation/ui_services.h"

#include <atomic>
#include <cstdio>

namespace App {

namespace {

/// Serves programs and tests without a user interface.
class NoUi : public UiServices {
  public:
    MessageResult ShowMessage(MessageKind, const std::string &text, MessageButtons buttons) override {
        std::fprintf(stderr, "%s\n", text.c_str());
        switch (buttons) {
        case MessageButtons::Ok:
            return MessageResult::Ok;
        case MessageButtons::YesNo:
        case MessageButtons::NoYes:
            return MessageResult::No;
        default:
            return MessageResult::Cancel;
        }
    }

    bool IsUiThread() const override { return true; }
    // The call has finished when this returns, so the poster must not hold a lock that the call
    // takes.
    void Post(std::function<void()> call) override { call(); }
    void PostDelayed(int, std::function<void()> call) override { call(); }

    bool OpenExternally(const std::string &) override { return false; }
    void ScreenSize(int &width, int &height) override { width = height = 0; }
};

NoUi noUi;
// Atomic, as any thread may ask for the services; that doesn't keep replaced services alive for
// those still using them.
std::atomic<UiServices *> current = &noUi;

} // namespace

UiServices &Ui() { return *current; }

void SetUiServices(UiServices *services) { current = services != nullptr ? services : &noUi; }

MessageResult ErrorMessageBox(const std::string &text, MessageButtons buttons) {
    return Ui().ShowMessage(MessageKind::Error, text, buttons);
}

} // namespace App
