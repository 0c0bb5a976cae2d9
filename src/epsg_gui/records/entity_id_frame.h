#pragma once

#include "epsg_gui/model/database_watcher.h"

#include <QWidget>

class QLabel;
class QPushButton;

namespace Gui {

class YesNoCombo;

/// The first line of every record: its code, what the integrity check has found, and whether it is deprecated.
class TEntityIDFrame : public QWidget {
  public:
    explicit TEntityIDFrame(EPSG_DB &database);

    /// All but `Deprecated`, which is a field of the record's form.
    void Refresh(const EPSG::Entity &entity);
    void HideDeprecated();

    QLabel *EPSGCode;
    QLabel *IntegrityStatus;
    QPushButton *ReportIntegrityErrors;
    YesNoCombo *Deprecated;

  private:
    DatabaseWatcher database_;
    EntityType type_ = EntityType::CoordRefSys;
    int code_ = 0;
    QLabel *deprecatedLabel_;
};

} // namespace Gui
