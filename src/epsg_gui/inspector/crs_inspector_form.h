#pragma once

#include "epsg_gui/model/database_watcher.h"

#include <string>

#include <QWidget>

class QCheckBox;
class QLineEdit;

namespace Gui {

class EntityCombo;
class TCRSInspectorFrame;

/// Browses the CRSs of one database, beginning with the given one or else the first. It deletes itself when it is
/// closed, and closes unasked with its database.
class TCRSInspectorForm : public QWidget {
  public:
    TCRSInspectorForm(QWidget *owner, EPSG_DB &database, const std::string &subtitle, int initialCode = 0);

    /// One that the list lacks changes nothing.
    void SelectCRS(int code);

    EntityCombo *CRSList;
    QLineEdit *QuickCode;
    QCheckBox *ShowDeprecated;
    TCRSInspectorFrame *Inspector;

  protected:
    void closeEvent(QCloseEvent *event) override;

  private:
    void LoadCRSList();
    void FollowList();
    void GoToCode();

    DatabaseWatcher database_;
};

} // namespace Gui
