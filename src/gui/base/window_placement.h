#pragma once

#include "foundation/app_types.h"

#include <string>

#include <QObject>
#include <QTimer>

class QWidget;

namespace Gui {

/// Remembers where the user left a window, and on request one more number, such as the size of an inner panel. A member
/// of its window, made in the window's constructor:
///     Gui::WinParmsMediator placement_{this, "QCForm"};
/// The window's own `showEvent` comes after the placement has been applied.
class WinParmsMediator : public QObject {
  public:
    /// An empty file name means the application's settings file.
    WinParmsMediator(QWidget *form, std::string key, std::string iniFile = {});
    ~WinParmsMediator() override;

    /// "Window" unless set.
    void SetSection(std::string section) { section_ = std::move(section); }
    void EnableSplitterPos(int defaultValue);
    /// Written with the next save.
    void SetSplitterPos(int value) { splitterPos_ = value; }
    int GetSplitterPos() const { return splitterPos_; }

    bool HasSavedPlacement() const;
    void CentreIfNotSaved(const QWidget *other);
    void Load();
    /// Does nothing while the window is minimised or maximised.
    void Save();
    void Apply(const App::WinParms &placement);
    App::WinParms GetPlacement() const;
    bool IsOnAnyMonitor() const;

  protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

  private:
    QWidget *form_;
    std::string section_ = "Window";
    std::string key_;
    std::string iniFile_;
    bool shown_ = false;
    bool splitterEnabled_ = false;
    int splitterDefault_ = 0;
    int splitterPos_ = 0;
    QTimer saveTimer_; ///< writes once the user has stopped moving and resizing
};

/// For windows whose placement is kept elsewhere.
App::WinParms GetWinParms(const QWidget *form);
/// Position and size only, kept inside the work area; a record without a size changes nothing.
void ApplyWinParms(QWidget *form, const App::WinParms &placement);
bool IsOnAnyMonitor(const QWidget *form);

} // namespace Gui
