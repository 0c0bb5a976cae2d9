#pragma once

#include "epsg_gui/manager/crs_manager_mediator.h"
#include "epsg_gui/manager/manager_page.h"

#include <array>
#include <memory>
#include <vector>

class QCheckBox;
class QPushButton;
class QTabWidget;

namespace Domain::EPSG {
class EPSG_IntegrityChecker;
}

namespace Gui {

class CopyPage;
class DeletePage;
class GeoImportPage;
class InspectPage;
class NewCRSWizard;
class NewTransformationWizard;

/// The window in which the user looks into the three databases, copies between them, deletes, creates and imports.
/// `CRSManagerMediator` opens it. It closes unasked with any of its databases, and deletes itself.
class TCRSManagerForm : public QWidget {
    Q_OBJECT

  public:
    TCRSManagerForm(QWidget *owner, const DatabaseSet &databases, EPSG::CRSManager &manager);
    ~TCRSManagerForm() override;

    void ShowPage(CRSManagerPage page);
    /// One that had none takes it in; one that had another is dismissed.
    void FollowWorkingDB(EPSG_DB *working);
    /// Closes it without a question, but not the inspectors and editors of databases that stay open. From then on it
    /// touches neither databases nor manager.
    void Dismiss();
    bool IsOpen() const { return isOpen_; }

    QTabWidget *MainPageControl;
    InspectPage *InspectTab;
    CopyPage *CopyTab;
    DeletePage *DeleteTab;
    NewCRSWizard *CreateCRSTab;
    NewTransformationWizard *CreateTransformationTab;
    GeoImportPage *ImportGeoFileTab;
    QCheckBox *ShowDeprecatedOption;
    QPushButton *CloseButton;

  protected:
    void closeEvent(QCloseEvent *event) override;

  private:
    void StartChecking(EPSG_DB *database);
    void UpdateAll();

    ManagerContext context_;
    bool isOpen_ = true;
    std::vector<ManagerPage *> pages_;
    std::array<DatabaseWatcher, DatabaseKinds.size()> watchers_;
    std::vector<std::unique_ptr<EPSG::EPSG_IntegrityChecker>> checkers_; ///< inspectors show what they have found
};

} // namespace Gui
