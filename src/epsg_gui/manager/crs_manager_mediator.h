#pragma once

#include "epsg/manager/crs_manager.h"
#include "epsg_gui/model/shared_databases.h"

#include <QPointer>

class QWidget;

namespace Gui {

class TCRSManagerForm;

enum class CRSManagerPage { ViewDatabases, CopyData, DeleteData, CreateCRS, CreateTransformation, ImportGeoFile };

/// A tool window's way to the CRS manager window, of which it has at most one. Its pickers share it, and with it the
/// log of what was copied from where.
class CRSManagerMediator {
  public:
    /// The window of this control owns the manager window.
    explicit CRSManagerMediator(QWidget *owner) : owner_(owner) {}
    ~CRSManagerMediator();
    CRSManagerMediator(const CRSManagerMediator &) = delete;
    CRSManagerMediator &operator=(const CRSManagerMediator &) = delete;

    /// A window that is open comes to the front, and keeps its databases.
    void ShowCRSManager(const DatabaseSet &databases);
    /// Whenever the working database changes, before the former closes; null for none.
    void FollowWorkingDB(EPSG_DB *working);
    /// Without a question: unsaved edits stay on the screen.
    void CloseCRSManager();
    void ShowPage(CRSManagerPage page);

    EPSG::CRSManager &GetCRSManager() { return manager_; }
    /// Null unless it is open.
    TCRSManagerForm *GetForm() const;

  private:
    QWidget *owner_;
    EPSG::CRSManager manager_;
    QPointer<QWidget> form_;
};

} // namespace Gui
