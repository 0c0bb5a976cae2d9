#pragma once

#include <QHeaderView>

namespace Gui {

class StringGridModel;

/// The header rows of a `StringGrid`, with merged cells: "Node 1" over the first two columns, "Node 2" over the next.
class GridHeader : public QHeaderView {
    Q_OBJECT

  public:
    GridHeader(StringGridModel *model, QWidget *parent);

  protected:
    void paintSection(QPainter *painter, const QRect &rect, int column) const override;
    QSize sectionSizeFromContents(int column) const override;

  private:
    int Levels() const;

    StringGridModel *model_;
};

} // namespace Gui
