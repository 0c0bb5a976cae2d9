/*
 * Builds the manager window and keeps its pages in step with the databases. The pages are created
 * with one context, and a watcher for each database kind passes its changes on to all of them.
 * Toggling the deprecated option refreshes every page. Closing by the user, the loss of a database
 * and a replaced working database all end in Dismiss, which lets go of the databases at once
 * although the window itself may be deleted later.
 */
#include "epsg_gui/manager/crs_manager_form.h"

#include "epsg/manager/epsg_integrity_checker.h"
#include "epsg_gui/lists/release_window.h"
#include "epsg_gui/manager/copy_page.h"
#include "epsg_gui/manager/delete_page.h"
#include "epsg_gui/manager/geo_import_page.h"
#include "epsg_gui/manager/inspect_page.h"
#include "epsg_gui/manager/new_crs_wizard.h"
#include "epsg_gui/manager/new_transformation_wizard.h"
#include "gui/base/forms.h"
#include "gui/base/named.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QCloseEvent>
#include <QPushButton>
#include <QTabWidget>

namespace Gui {

TCRSManagerForm::TCRSManagerForm(QWidget *owner, const DatabaseSet &databases, EPSG::CRSManager &manager)
    : QWidget(owner, Qt::Window), MainPageControl(Named<QTabWidget>("MainPageControl")),
      ShowDeprecatedOption(Named<QCheckBox>("ShowDeprecatedOption", "Show deprecated")),
      CloseButton(Named<QPushButton>("CloseButton", "Close")), context_{manager, databases} {
    setObjectName("CRSManagerForm");
    setWindowTitle("CRS Manager");
    StartChecking(databases.user);
    StartChecking(databases.working);

    auto *layout = new QVBoxLayout(this);
    layout->addWidget(MainPageControl);
    // The order of these calls must match the order of CRSManagerPage, because ShowPage uses the
    // enum's value as the tab index: CopyData is 1, the second tab.
    const auto addPage = [this]<class Page>(Page *&page, const char *name, const char *caption) {
        page = Named<Page>(name, context_);
        pages_.push_back(page);
        MainPageControl->addTab(page, caption);
    };
    addPage(InspectTab, "InspectTab", "View Databases");
    addPage(CopyTab, "CopyTab", "Copy Data");
    addPage(DeleteTab, "DeleteTab", "Delete Data");
    addPage(CreateCRSTab, "CreateCRSTab", "Create CRS");
    addPage(CreateTransformationTab, "CreateTransformationTab", "Create Transformation");
    addPage(ImportGeoFileTab, "ImportGeoFileTab", "Import Geo File");
    auto *buttons = new QHBoxLayout;
    layout->addLayout(buttons);
    buttons->addWidget(ShowDeprecatedOption);
    buttons->addStretch();
    buttons->addWidget(CloseButton);
    resize(820, 660);
    CentreFormOnScreen(this);

    connect(CloseButton, &QPushButton::clicked, this, &QWidget::close);
    connect(ShowDeprecatedOption, &QCheckBox::toggled, this, &TCRSManagerForm::UpdateAll);
    for (const EPSGDatabaseKind kind : DatabaseKinds) {
        DatabaseWatcher &watcher = watchers_[static_cast<std::size_t>(kind)];
        watcher.Watch(databases.Get(kind));
        watcher.OnClosed = [this] { Dismiss(); };
        // Capturing the watcher by reference is sound because it is an element of the member
        // array, which never moves.
        watcher.OnChanged = [this, &watcher](const DatabaseWatcher::Change &change) {
            for (ManagerPage *page : pages_) {
                page->FollowChange(*watcher.Get(), change);
            }
        };
    }
    UpdateAll();
}

// Defined here because the header only declares EPSG_IntegrityChecker, and unique_ptr needs the
// complete type to delete it.
TCRSManagerForm::~TCRSManagerForm() = default;

void TCRSManagerForm::StartChecking(EPSG_DB *database) {
    checkers_.emplace_back(std::make_unique<EPSG::EPSG_IntegrityChecker>(context_.databases.reference, database))
        ->CheckAll();
}

void TCRSManagerForm::FollowWorkingDB(EPSG_DB *working) {
    DatabaseSet &databases = context_.databases;
    if (working == databases.working) {
        return;
    }
    // Having had another database is enough to dismiss, even when the new one is null. Past this
    // point `working` can't be null: null after null has already returned above as unchanged.
    if (databases.working) {
        Dismiss();
        return;
    }
    databases.working = working;
    StartChecking(working);
    watchers_[static_cast<std::size_t>(EPSGDatabaseKind::Working)].Watch(working);
    for (DatabaseSelector *selector : findChildren<DatabaseSelector *>()) {
        selector->Add(*working);
    }
    if (databases.user) { // left out there while there was nowhere to copy to
        CopyTab->From->Selector->Add(*databases.user);
    }
    InspectTab->Refresh();
}

void TCRSManagerForm::ShowPage(CRSManagerPage page) { MainPageControl->setCurrentIndex(static_cast<int>(page)); }

void TCRSManagerForm::UpdateAll() {
    context_.showDeprecated = ShowDeprecatedOption->isChecked();
    for (ManagerPage *page : pages_) {
        page->Refresh();
    }
}

void TCRSManagerForm::closeEvent(QCloseEvent *event) {
    // An owned form may refuse to close; the event is then ignored and the manager stays open as
    // it was.
    event->setAccepted(CloseOwnedForms(this));
    if (event->isAccepted()) {
        Dismiss();
    }
}

void TCRSManagerForm::Dismiss() {
    // Later calls do nothing, so the several ways of closing may overlap.
    if (!std::exchange(isOpen_, false)) {
        return;
    }
    // Must come before the release: windows still owned by this one would be deleted with it.
    if (parentWidget() && parentWidget()->isVisible()) {
        HandOverWindows(this);
    }
    // The object can outlive this call while a dialog is open, so databases, checkers and watchers
    // are dropped here and not left to the destructor.
    context_.databases = {};
    checkers_.clear();
    for (DatabaseWatcher &watcher : watchers_) {
        watcher.Watch(nullptr);
    }
    ReleaseWindow(this);
}

} // namespace Gui
