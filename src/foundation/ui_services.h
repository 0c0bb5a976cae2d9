#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace App {

/// With `NoYes` the Enter key alone says No: for what an idle keystroke must not start.
enum class MessageButtons { Ok = 0, OkCancel = 1, YesNoCancel = 3, YesNo = 4, RetryCancel = 5, NoYes = 6 };
enum class MessageResult { Ok = 1, Cancel = 2, Abort = 3, Retry = 4, Ignore = 5, Yes = 6, No = 7 };
enum class MessageKind { Information, Question, Warning, Error };

/// All that the core knows of the user interface. The windows install their own; tests install one that records.
class UiServices {
  public:
    virtual ~UiServices() = default;

    /// Shows a modal message. Callable from the UI thread only.
    virtual MessageResult ShowMessage(MessageKind kind, const std::string &text, MessageButtons buttons) = 0;

    virtual bool IsUiThread() const = 0;
    /// Runs the call on the UI thread later; calls run in the order in which they were posted. Never waits. Any thread
    /// may post. An exception that leaves a call is shown as an error message, the program goes on.
    virtual void Post(std::function<void()> call) = 0;
    virtual void PostDelayed(int milliseconds, std::function<void()> call) = 0;

    /// Opens a document, folder or web address with the program that the user's system has for it.
    virtual bool OpenExternally(const std::string &pathOrAddress) = 0;

    virtual void ScreenSize(int &width, int &height) = 0;
};

/// The services in use. Without a user interface messages go to standard error, questions are declined, and posted
/// calls run at once on the thread that posts them: background work needs services with a UI thread.
UiServices &Ui();
/// Not owned; null brings the default back. Not while background work runs.
void SetUiServices(UiServices *services);

MessageResult ErrorMessageBox(const std::string &text, MessageButtons buttons = MessageButtons::Ok);

/// Member of an object that posted calls lead to. A call keeps `Alive()` and does nothing once it has expired. Make,
/// ask and destroy it on the UI thread.
class UiLifetime {
  public:
    UiLifetime() : token_(std::make_shared<char>()) {}
    UiLifetime(const UiLifetime &) = delete;
    UiLifetime &operator=(const UiLifetime &) = delete;
    std::weak_ptr<char> Alive() const { return token_; }
    void End() { token_.reset(); }

  private:
    std::shared_ptr<char> token_;
};

} // namespace App
