#pragma once

#include "foundation/log/logger.h"

#include <string>
#include <vector>

#include <QWidget>

class QKeySequence;

namespace Gui {
class LogEdit;
class StatusPanels;
} // namespace Gui

/// The log panel of tool windows: read-only lines with search, filter, copy and print in the context menu. Give it to a
/// logger with `App::CreateLogViewLogger(*LogFrame, true)`, or show a finished file.
class TLogViewFrame : public QWidget, public App::LogScreen {
    Q_OBJECT

  public:
    explicit TLogViewFrame(QWidget *parent = nullptr);

    void AddLine(const std::string &line) { AddLines({line}); }
    void AddLines(const std::vector<std::string> &lines) override;
    void UpdateLastLine(const std::string &line, int keyLength, int prefixLength) override;
    void Clear() override;
    /// A worker reads it; the user is told when it can't be read.
    void LoadFile(const std::string &path);

    void SetFixedPitchFont();
    /// Whether each new line scrolls the view to the end; on at first.
    void SetAutoScroll(bool autoScroll);
    void SetWordWrap(bool wordWrap);
    /// Shows the caret's line and column; hidden at first.
    void SetStatusBarVisible(bool visible);

    void ScrollToTop();
    /// Scrolls the count-th occurrence of a whole word to the top.
    void GoToOccurrence(const std::string &text, int count);

    Gui::LogEdit *Log;
    Gui::StatusPanels *StatusBar;

  private:
    void AddStyleShortcut(const QKeySequence &key, int property, int off, int on);
};
