#pragma once

#include <map>

#include <QObject>

class QHeaderView;

namespace Gui {

/// Gives chosen columns of a list or grid the width that the others leave. They never get narrower than their own
/// minimum: a narrow window scrolls. A column that the user resizes stays as the user wants it.
class ColumnFitter : public QObject {
  public:
    explicit ColumnFitter(QHeaderView *header);

    void SetStretching(int column, int minimumWidth);
    void SetFixed(int column, int width);
    bool IsStretching(int column) const { return minimumWidths_.count(column) > 0; }
    void Fit();

  protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

  private:
    void OnSectionResized(int column);

    QHeaderView *header_;
    std::map<int, int> minimumWidths_; ///< of the stretching columns
    bool fitting_ = false;
};

} // namespace Gui
