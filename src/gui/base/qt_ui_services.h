#pragma once

#include "foundation/ui_services.h"

#include <functional>
#include <string>

#include <QObject>
#include <QPointer>
#include <QWidget>

namespace Gui {

/// The user interface as the core sees it. Make one on the UI thread, after QApplication; it is in use while it lives.
class QtUiServices : public App::UiServices {
  public:
    QtUiServices();
    ~QtUiServices() override;

    App::MessageResult ShowMessage(App::MessageKind kind, const std::string &text,
                                   App::MessageButtons buttons) override;
    bool IsUiThread() const override;
    void Post(std::function<void()> call) override;
    void PostDelayed(int milliseconds, std::function<void()> call) override;
    bool OpenExternally(const std::string &pathOrAddress) override;
    void ScreenSize(int &width, int &height) override;

  private:
    /// Sees each window that is shown.
    struct FormWatch : QObject {
        explicit FormWatch(QtUiServices &owner) : services(owner) {}
        bool eventFilter(QObject *watched, QEvent *event) override;

        QtUiServices &services;
    };

    QWidget *OwnerOfMessage() const;

    FormWatch watch_{*this};
    /// The form below is shown, but the desktop hasn't made it the active one yet.
    bool isFormOpening_ = false;

    QPointer<QWidget> form_; ///< that the user worked in last; no dialog unless it stands alone
    QObject receiver_;       ///< of posted calls, which Qt delivers in their order
};

} // namespace Gui
