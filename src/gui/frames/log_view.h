#pragma once

#include "foundation/date_time.h"
#include "foundation/logger.h"
#include "gui/frames/text_file_format.h"

#include <string>
#include <vector>

#include <QWidget>

class QAction;
class QLabel;
class QStatusBar;

namespace Gui {
class LogEdit;
}

/// Told when the user closes a log window.
class TLogViewObserver {
  public:
    virtual void OnLogViewClosed() = 0;

  protected:
    ~TLogViewObserver() = default;
};

/// A window of its own for text: the lines of a logger, lines that the caller adds, or a file to look at.
/// `EditTextFile` makes it the text editor. Make it with `new` and show it; it ends when the user closes it, unless
/// told otherwise.
class TLogView : public QWidget, public App::LogScreen {
  public:
    /// `path` is the file that Save As proposes.
    explicit TLogView(QWidget *owner, const std::string &path = {});

    void AddLine(const std::string &line) { AddLines({line}); }
    void AddLines(const std::vector<std::string> &lines) override;
    void UpdateLastLine(const std::string &line, int keyLength, int prefixLength) override;
    void Clear() override;
    void ScrollToTop();
    /// A missing file changes nothing. False when the text isn't loaded: a very large file is the user's choice.
    bool LoadFile(const std::string &path);

    void SetReadOnly(bool readOnly);
    /// Closing asks whether to save changes.
    void SetAskToSave(bool ask) { askToSave_ = ask; }
    /// When off, closing only hides the window: it goes on taking lines and can be shown again.
    void SetFreeOnClose(bool free) { setAttribute(Qt::WA_DeleteOnClose, free); }
    void PlaceAt(int top, int left) { move(left, top); }

    /// Not owned. One that is added twice is told twice.
    void AddObserver(TLogViewObserver *observer) { observers_.push_back(observer); }
    void RemoveObserver(TLogViewObserver *observer);

    Gui::LogEdit *MainLog;
    QStatusBar *StatusBar;

  protected:
    void closeEvent(QCloseEvent *event) override;
    void showEvent(QShowEvent *event) override;

  private:
    std::string fileName_;
    bool askToSave_ = false;
    std::vector<TLogViewObserver *> observers_;
};

namespace Gui {

/// Opens a file in the text editor. Null when the user decides against a very large one.
TLogView *EditTextFile(QWidget *owner, const std::string &path);

} // namespace Gui
