#pragma once

#include "epsg_gui/lists/entity_list_model.h"
#include "epsg_gui/model/database_watcher.h"

#include <string>

#include <QComboBox>
#include <QListView>

namespace Gui {

/// What `EntityCombo` and `EntityList` share: entities of one database, of which one is chosen or none. A refilled list
/// keeps its code, except a user code when the rows come from another database or table; when that entry is gone,
/// nothing is chosen. The owner refills it when the database has changed.
class EntityListControl {
  public:
    /// A null database empties the list, as in the next two.
    void LoadAll(EPSG_DB *database, EntityType type) { LoadFilter(database, type, {}); }
    void LoadSimpleFilter(EPSG_DB *database, EntityType type, CannedFilter filter);
    void LoadFilter(EPSG_DB *database, EntityType type, const EPSG::Filter &filter);
    void LoadSummaries(EPSG_DB *database, EntityType type, EntitySummaries summaries);
    /// Adds an entity that the filter has hidden, in its place by code; also one that the database lacks.
    void IncludeEntry(int code);
    void Clear() { SetRows({}, 0); }

    /// Where the rows come from; null once it has closed.
    EPSG_DB *GetDatabase() const { return database_.Get(); }
    EntityType GetEntityType() const { return type_; }
    const EntitySummaries &GetSummaries() const { return model_->GetRows(); }
    int GetCount() const { return model_->rowCount(); }
    /// 0 and empty outside the list.
    int GetCode(int index) const;
    std::string GetName(int index) const;
    /// -1 when the list lacks it.
    int IndexOfCode(int code) const;

    /// -1 for none, as in the next.
    virtual int GetItemIndex() const = 0;
    virtual void SetItemIndex(int index) = 0;
    /// 0 chooses none. False, and the choice stays, for a code that the list lacks.
    bool SelectCode(int code);
    int GetSelectedCode() const { return GetCode(GetItemIndex()); }
    std::string GetSelectedName() const { return GetName(GetItemIndex()); }

  protected:
    EntityListControl(ListLayout layout, QObject *control);
    ~EntityListControl() = default;

    EntityListModel *model_;
    bool isQuiet_ = false; ///< the program changes the choice, not the user

  private:
    void SetRows(EntitySummaries rows, int selectedCode);

    DatabaseWatcher database_;
    EntityType type_ = EntityType::CoordRefSys;
};

/// A drop-down list of entities, as quick with 7,000 as with seven. The mouse wheel changes nothing.
class EntityCombo : public QComboBox, public EntityListControl {
    Q_OBJECT

  public:
    explicit EntityCombo(ListLayout layout = ListLayout::Plain, QWidget *parent = nullptr);

    int GetItemIndex() const override { return currentIndex(); }
    void SetItemIndex(int index) override;
    /// Without one, the hint is the whole text of the chosen entry.
    void SetHint(const QString &hint);
    void showPopup() override;

  signals:
    /// By the user; no operation of `EntityListControl` sends it.
    void SelectionChanged();

  protected:
    void wheelEvent(QWheelEvent *event) override;

  private:
    QString hint_;
};

class EntityList : public QListView, public EntityListControl {
    Q_OBJECT

  public:
    explicit EntityList(ListLayout layout = ListLayout::Plain, QWidget *parent = nullptr);

    int GetItemIndex() const override;
    void SetItemIndex(int index) override;

  signals:
    /// By the user; no operation of `EntityListControl` sends it.
    void SelectionChanged();

  protected:
    void selectionChanged(const QItemSelection &selected, const QItemSelection &deselected) override;
};

} // namespace Gui
