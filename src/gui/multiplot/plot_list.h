#pragma once

#include <string>
#include <vector>

#include <QDialog>

class QLineEdit;
class QListWidget;
class QPushButton;
class QToolButton;

class TPlotListWindowObserver {
  public:
    virtual ~TPlotListWindowObserver() = default;
    virtual void OnPlotSelected(int plot) = 0;
    virtual void OnPlotListClosed() = 0;
};

/// The names of the plots. Shown beside their window, it has a search and tells its observer what the user picks;
/// after `EnableMultiSelect` it is a modal choice of several.
class TPlotListWindow : public QDialog {
    Q_OBJECT

  public:
    /// The observer may be null.
    TPlotListWindow(QWidget *owner, TPlotListWindowObserver *observer, const QString &caption);

    void SetPlotNames(const std::vector<std::string> &names, int itemIndex);
    /// The observer isn't told.
    void SetItemIndex(int index);
    void EnableMultiSelect();
    /// Ascending.
    std::vector<int> SelectedIndices() const;
    void done(int result) override;

    QListWidget *List;
    QWidget *SearchPanel;
    QLineEdit *SearchString;
    QToolButton *FindPreviousBtn;
    QToolButton *FindNextBtn;
    QWidget *MultiselectPanel;
    QPushButton *AllButton;
    QPushButton *NoneButton;

  protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

  private:
    void Find(int step, bool report);
    void ReportSelection();

    TPlotListWindowObserver *observer_;
    int reported_ = -1;
};

namespace Gui {

/// Ascending.
std::vector<int> SelectedRows(const QListWidget &list);
void FillList(QListWidget &list, const std::vector<std::string> &items);

} // namespace Gui
