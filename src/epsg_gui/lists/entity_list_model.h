#pragma once

#include "epsg_gui/model/epsg_names.h"

#include <QAbstractListModel>
#include <QIcon>

class QListView;

namespace Gui {

/// The columns of a list of entities; all have code and name.
enum class ListLayout {
    Plain,     ///< and the mark of deprecation
    CRS,       ///< and the kind and that mark
    Integrity, ///< the integrity status in front, and the kind
    Numbered   ///< "0:" in front, and the mark of deprecation
};

/// The rows of an `EntityCombo` or `EntityList`. Nothing is made for a row before it is painted.
class EntityListModel : public QAbstractListModel {
  public:
    EntityListModel(ListLayout layout, QObject *parent);

    ListLayout GetLayout() const { return layout_; }
    const EntitySummaries &GetRows() const { return rows_; }
    void SetRows(EntitySummaries rows);
    /// Lets the view paint these rows in their columns, all of one height.
    void SetUpView(QListView *view);

    int rowCount(const QModelIndex &parent = {}) const override;
    /// The text is code and name, the icon that of the status or the mark of deprecation.
    QVariant data(const QModelIndex &index, int role) const override;
    /// What is typed into the list finds the beginning of a name or of a code.
    QModelIndexList match(const QModelIndex &start, int role, const QVariant &value, int hits,
                          Qt::MatchFlags flags) const override;

  private:
    ListLayout layout_;
    EntitySummaries rows_;
};

/// Red for errors, green for what matches the reference database, grey otherwise.
QIcon IntegrityIcon(EPSG::IntegrityStatus status);

} // namespace Gui
