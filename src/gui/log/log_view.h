#pragma once

#include "foundation/log/logger.h"
#include "gui/log/text_file.h"

#include <string>
#include <vector>

#include <QWidget>

namespace Gui {
class LargeTextView;
class LogEdit;
class StatusPanels;
} // namespace Gui

/// Told when the user closes a log window.
class TLogViewObserver {
  public:
    virtual ~TLogViewObserver() = default;
    virtual void OnLogViewClosed() = 0;
};

/// A window of its own for text: the lines of a logger, lines that the caller adds, or a file to look at.
/// `Gui::EditTextFile` makes it the text editor. Make it with `new` and show it: it ends when the user closes it,
/// unless told otherwise.
class TLogView : public QWidget, public App::LogScreen {
    Q_OBJECT

  public:
    /// `path` is the file that Save As proposes.
    explicit TLogView(QWidget *owner, const std::string &path = {});

    void AddLine(const std::string &line) { AddLines({line}); }
    void AddLines(const std::vector<std::string> &lines) override;
    void UpdateLastLine(const std::string &line, int keyLength, int prefixLength) override;
    void Clear() override;
    void ScrollToTop();
    void ScrollToEnd();
    /// A worker reads it. A file that would take long is shown in `LargeText`, at once, until the user edits it. A
    /// missing one changes nothing. Unless it is loaded, the user has been told why.
    Gui::TextFile::Outcome LoadFile(const std::string &path);

    void SetReadOnly(bool readOnly);
    /// Closing asks whether to save changes.
    void SetAskToSave(bool ask);
    /// When off, closing only hides the window: it goes on taking lines and can be shown again.
    void SetFreeOnClose(bool free) { setAttribute(Qt::WA_DeleteOnClose, free); }
    void PlaceAt(int top, int left);

    /// Not owned. One that is added twice is told twice.
    void AddObserver(TLogViewObserver *observer) { observers_.push_back(observer); }
    void RemoveObserver(TLogViewObserver *observer);

    Gui::LogEdit *MainLog;
    Gui::LargeTextView *LargeText; ///< in its place, for a large file
    Gui::StatusPanels *StatusBar;

  protected:
    void closeEvent(QCloseEvent *event) override;

  private:
    void AddCommands();
    void AddLargeTextCommands();
    Gui::TextFile::Outcome ShowFile(const std::string &path);
    Gui::TextFile::Outcome Finish(Gui::TextFile::Outcome outcome, const std::string &path);
    void ShowLargeText(bool show);
    bool IsLarge() const;
    void OnReadFailed(const std::string &reason);
    void EditLargeText();
    void SaveLargeTextAs();
    void Open();
    bool Save();
    bool SaveAs();
    /// Where to; empty when the user decides against it.
    std::string AskForPath();
    bool SaveTo(const std::string &path);
    /// Tells the user where the text doesn't fit the file's encoding.
    bool CanBeSaved();
    /// True when nothing is lost: no changes, or the user has saved or discarded them.
    bool FinishEditing();

    std::string fileName_;
    Gui::TextFile file_;
    QAction *saveCommand_;
    QAction *editCommand_;
    bool askToSave_ = false;
    bool readOnly_ = false;
    std::vector<TLogViewObserver *> observers_;
};

namespace Gui {

/// Opens a file in a text editor window. Null when it can't be read, or the user cancels.
TLogView *EditTextFile(QWidget *owner, const std::string &path);

} // namespace Gui
