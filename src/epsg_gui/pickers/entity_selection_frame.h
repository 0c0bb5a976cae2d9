#pragma once

#include "epsg_gui/lists/database_selector.h"
#include "epsg_gui/lists/entity_lists.h"

#include <functional>
#include <string>
#include <string_view>

class QCheckBox;
class QLabel;
class QToolButton;

namespace Gui {

/// One line for choosing an entity from one of the three databases: label, list, "...", search for CRSs and operations,
/// and the buttons of the databases. The owner calls `Reload` when a database has changed. The name goes to the list,
/// and with "DB", "Display" and "Select" to its companions.
class TEPSG_EntitySelectionFrame : public QWidget {
    Q_OBJECT

  public:
    TEPSG_EntitySelectionFrame(const std::string &name, EntityType type, std::string_view label, int labelWidth);

    /// Chooses the last one that is there.
    void SetDatabases(const DatabaseSet &databases);
    /// False, and nothing changes, when there is no such database.
    bool SelectDatabaseKind(EPSGDatabaseKind kind);
    /// For a line whose database its owner chooses. Where others stand above it, it keeps the space of the buttons.
    void HideDatabases(bool keepSpace);
    /// Such a line's database, kind of entity and filter at once.
    void Load(EPSG_DB *database, EntityType type, const EPSG::Filter &filter);
    EPSG_DB *GetDatabase() const { return EntityDB->GetSelectedDB(); }
    EPSGDatabaseKind GetDatabaseKind() const { return EntityDB->GetSelectedKind(); }
    EntityType GetEntityType() const { return type_; }

    void SetFilter(const EPSG::Filter &filter);
    void SetSimpleFilter(CannedFilter filter) { SetFilter(EPSG::SimpleFilter(filter)); }
    void Reload();
    /// As `EntityListControl::SelectCode`.
    bool SelectCode(int code);
    int GetSelectedCode() const { return Entity->GetSelectedCode(); }

    /// Code and name stand in place of the list then.
    void SetReadOnly(bool readOnly);
    /// A check box in front switches the whole choice on and off.
    void SetOptional();
    void SetUseEntity(bool use);
    bool GetUseEntity() const;

    void SetCRSSearch(std::string caption, EPSG::CRSSearchKind kind);
    void SetCoordOpSearch(std::string caption, EPSG::CoordOpSearchKind kind);
    bool SearchShowsDeprecated = true;
    bool SearchesOwnList = false; ///< of operations
    /// What the user can do about a code that the search found and the list lacks; may be empty, as its answer.
    std::function<std::string(int code)> AdviseOnMissing;

    QLabel *EntityLabel;
    QCheckBox *UseEntity;
    EntityCombo *Entity;
    QLabel *EntitySavedPanel;
    QToolButton *EntityDisplayButton;
    QToolButton *EntitySelectButton;
    DatabaseSelector *EntityDB;

  signals:
    /// The user has chosen another entity or database.
    void EntityChanged();
    void UseEntityChanged(bool use);

  private:
    void UpdateControls();
    void Search();

    EntityType type_;
    EPSG::Filter filter_;
    bool readOnly_ = false;
    bool optional_ = false;
    bool showsDatabases_ = true;
    std::string crsSearchCaption_ = "Select Coordinate Reference System";
    EPSG::CRSSearchKind crsSearchKind_ = EPSG::CRSSearchKind::Any;
    std::string operationSearchCaption_ = "Select Coordinate Operation";
    EPSG::CoordOpSearchKind operationSearchKind_ = EPSG::CoordOpSearchKind::Transformation;
};

/// Any other control on a line of its own, with its label as wide as those of the lines above.
QWidget *MakeLabelledRow(std::string_view label, int labelWidth, QWidget *control);

} // namespace Gui
