#pragma once

#include <string>

#include <QPlainTextEdit>

namespace Gui {

/// The first lines of a text file, numbered, with every character in a column of its own, tabs too.
class DataPreviewEdit : public QPlainTextEdit {
  public:
    DataPreviewEdit();

    /// Shows nothing of a file that can't be read.
    void LoadFile(const std::string &path);
    /// Rows and columns count from 0. Empty for a row that isn't there.
    QString Line(int row) const;
    /// Marks these characters of a row, and none where it isn't there. The top line stays.
    void Highlight(int row, int column, int width);
    void ScrollToRow(int row);
    /// Pixels from the left edge to the first character.
    int TextIndent() const;

  protected:
    void resizeEvent(QResizeEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

  private:
    void PaintLineNumbers();
    void MarkActiveLine();

    QWidget *gutter_;
};

} // namespace Gui
