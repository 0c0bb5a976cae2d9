#pragma once

#include "epsg_gui/model/database_watcher.h"
#include "epsg_gui/model/shared_databases.h"

#include <array>

#include <QIcon>
#include <QWidget>

class QButtonGroup;
class QRadioButton;

namespace Gui {

QIcon DatabaseIcon(EPSGDatabaseKind kind);

/// The three icons that stand above the buttons of compact selectors.
QWidget *MakeDatabaseLegend(const char *name);

/// A radio button for each database. One that isn't there is grey, with the reason as its hint.
class DatabaseSelector : public QWidget {
    Q_OBJECT

  public:
    enum class Style {
        Compact, ///< side by side without captions, as wide as the legend
        Source,  ///< one below the other
        Target   ///< likewise, only those that can be written
    };

    explicit DatabaseSelector(Style style = Style::Compact, QWidget *parent = nullptr);

    /// Checks the last one that is there.
    void SetDatabases(const DatabaseSet &databases);
    /// One more, whose button was grey. The choice stays.
    void Add(EPSG_DB &database);
    /// False, and nothing changes, when there is no such database.
    bool SelectKind(EPSGDatabaseKind kind);
    /// Null when none is checked, or it has closed.
    EPSG_DB *GetSelectedDB() const;
    /// `Working` when none is checked.
    EPSGDatabaseKind GetSelectedKind() const;
    QRadioButton *GetButton(EPSGDatabaseKind kind) const;

  signals:
    /// The user has checked another one.
    void Changed();

  private:
    Style style_;
    QButtonGroup *buttons_;
    int selected_ = -1;
    std::array<DatabaseWatcher, DatabaseKinds.size()> databases_;
};

} // namespace Gui
