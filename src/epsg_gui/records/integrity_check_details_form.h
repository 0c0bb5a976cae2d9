#pragma once

#include "epsg_gui/model/database_watcher.h"

#include <QDialog>

class QPlainTextEdit;
class QPushButton;

namespace Gui {

/// Lists what the integrity check has found wrong with a record, and can copy it again from the reference database.
/// Modeless; it deletes itself when it closes.
class TIntegrityCheckDetailsForm : public QDialog {
  public:
    TIntegrityCheckDetailsForm(QWidget *owner, EPSG_DB &database, EntityType type, int code);

    QPlainTextEdit *DetailsMemo;
    QPushButton *ReloadButton;

  private:
    EPSG::Entity *GetEntity() const;
    bool CanReload() const;
    void Reload();

    DatabaseWatcher database_;
    EntityType type_;
    int code_;
};

} // namespace Gui
