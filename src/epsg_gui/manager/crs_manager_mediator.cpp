/*
 * Creates the manager window on demand and forwards calls to it while it is open. Every access
 * goes through GetForm, so calls without an open window do nothing.
 */
#include "epsg_gui/manager/crs_manager_mediator.h"

#include "epsg_gui/manager/crs_manager_form.h"
#include "gui/base/wait_cursor.h"

namespace Gui {

CRSManagerMediator::~CRSManagerMediator() { CloseCRSManager(); }

TCRSManagerForm *CRSManagerMediator::GetForm() const {
    // The QPointer turns null once the window is deleted. A dismissed window may still await
    // deletion; it counts as none, so ShowCRSManager builds a new one beside it.
    auto *form = static_cast<TCRSManagerForm *>(form_.data());
    return form && form->IsOpen() ? form : nullptr;
}

void CRSManagerMediator::ShowCRSManager(const DatabaseSet &databases) {
    if (!GetForm()) {
        const TWaitCursor wait;
        form_ = new TCRSManagerForm(owner_ ? owner_->window() : nullptr, databases, manager_);
    }
    form_->setWindowState(form_->windowState() & ~Qt::WindowMinimized);
    form_->show();
    form_->raise();
    form_->activateWindow();
}

void CRSManagerMediator::FollowWorkingDB(EPSG_DB *working) {
    if (TCRSManagerForm *form = GetForm()) {
        form->FollowWorkingDB(working);
    }
}

void CRSManagerMediator::CloseCRSManager() {
    if (TCRSManagerForm *form = GetForm()) {
        form->Dismiss();
    }
}

void CRSManagerMediator::ShowPage(CRSManagerPage page) {
    if (TCRSManagerForm *form = GetForm()) {
        form->ShowPage(page);
    }
}

} // namespace Gui
