/*
 * Lets the user choose a CRS from the working database and keeps a module loaded with its
 * projection, with an inspector below the list unless that is hidden. Setup brings a stored choice
 * into the working database, if need be by copying it from another one, and selects it. From then
 * on a new selection goes through RefreshSelection, while the watcher reports changes and the
 * closing of the database. GetStored goes the other way: it traces the selected entry back to the
 * record it was copied from or saved to, using the CRS manager's log.
 */
#include "epsg_gui/pickers/crs_selection_frame.h"

#include "epsg/epsg_module_data.h"
#include "epsg_gui/inspector/crs_inspector_frame.h"
#include "epsg_gui/lists/entity_lists.h"
#include "epsg_gui/lists/release_window.h"
#include "epsg_gui/manager/crs_manager_mediator.h"
#include "epsg_gui/model/copy_entity.h"
#include "epsg_gui/model/shared_databases.h"
#include "foundation/text/string_utils.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPushButton>

using namespace Domain::EPSG;

namespace Gui {

TCRSSelectionFrame::TCRSSelectionFrame(std::string databasesFolder, CRSManagerMediator *mediator, QWidget *parent)
    : QWidget(parent), SelectCRSLabel(Named<QLabel>("SelectCRSLabel", "Select Projected CRS:")),
      CRSList(Named<EntityCombo>("CRSList", ListLayout::CRS)),
      CRSManagerButton(Named<QPushButton>("CRSManagerButton", "CRS Manager")),
      CRSFramePanel(Named<QWidget>("CRSFramePanel")), databasesFolder_(std::move(databasesFolder)),
      ownMediator_(mediator ? nullptr : std::make_unique<CRSManagerMediator>(this)),
      mediator_(mediator ? mediator : ownMediator_.get()) {
    setObjectName("CRSSelectionFrame");
    SelectCRSLabel->setBuddy(CRSList);
    // Otherwise Enter in a dialog could press this button instead of the dialog's own.
    CRSManagerButton->setAutoDefault(false);
    CRSManagerButton->setEnabled(false);
    auto *controls = new QHBoxLayout;
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addLayout(controls);
    controls->addWidget(SelectCRSLabel);
    controls->addWidget(CRSList, 1);
    controls->addWidget(CRSManagerButton);
    layout->addWidget(CRSFramePanel, 1);
    (new QVBoxLayout(CRSFramePanel))->setContentsMargins({});
    CRSManagerButton->setHidden(!mediator);

    connect(CRSList, &EntityCombo::SelectionChanged, this, &TCRSSelectionFrame::RefreshSelection);
    connect(CRSManagerButton, &QPushButton::clicked, this,
            [this] { mediator_->ShowCRSManager(databases_->With(working_.Get())); });
    working_.OnChanged = [this](const DatabaseWatcher::Change &change) { FollowDatabase(change); };
    working_.OnClosed = [this] { LetGoOfDatabase(); };
}

TCRSSelectionFrame::~TCRSSelectionFrame() = default;

void TCRSSelectionFrame::HideCRSManagerButton() { CRSManagerButton->hide(); }

void TCRSSelectionFrame::HideInspector() {
    showsInspector_ = false;
    CRSFramePanel->hide();
}

void TCRSSelectionFrame::SetCaptionAndCRSFilter(std::string_view caption, CannedFilter filter) {
    SelectCRSLabel->setText(q(caption));
    filter_ = filter;
}

void TCRSSelectionFrame::SetHint(std::string_view hint) {
    SelectCRSLabel->setToolTip(q(hint));
    CRSList->SetHint(q(hint));
}

void TCRSSelectionFrame::Setup(EPSG_DB *working, int code, EPSGDatabaseKind source, const std::string &name) {
    if (!working || working->HasFailed()) {
        return;
    }
    mediator_->FollowWorkingDB(working);
    working_.Watch(nullptr); // the import below would make the list take its first entry
    databases_ = SharedDatabases::Open(databasesFolder_);
    module_ = databases_->NewModuleData(working);
    const CoordRefSys *const found = code > 0 ? Find({code, source}) : nullptr;
    const std::string foundName = found ? found->name : "";
    // A user code can belong to another CRS by now: stored with the name A and found with the name
    // B, it isn't taken. Dataset codes and choices without a name skip this check.
    const bool isAnother = found && !IsEpsgCode(code) && !name.empty() && foundName != name;
    const int workingCode = code > 0 && !isAnother ? BringIntoWorking(code, source) : 0;
    working_.Watch(working);
    CRSList->setEnabled(true);
    CRSManagerButton->setEnabled(true);
    FillList();
    // With code 0, or a CRS that couldn't be brought in, the selection stays as FillList left it.
    if (workingCode != 0 || isAnother) {
        CRSList->SelectCode(workingCode);
    }
    // Called directly, so that the module and the inspector follow the new database even when the
    // same code is selected as before.
    RefreshSelection();
    if (isAnother && source != EPSGDatabaseKind::Working) { // where every file has its own
        ShowWarningBox("CRS " + std::to_string(code) + " in the " + DatabaseCaption(source) + " is " +
                       Utils::Quoted(foundName) + " now, and " + Utils::Quoted(name) +
                       " was chosen. Reverting to default.");
    } else if (!isAnother && code > 0 && workingCode == 0) {
        // If the source itself isn't there, the reason for that is added. The bare message stands
        // for a CRS that is missing there, is filtered out or couldn't be copied.
        const DatabaseSet databases = databases_->With(working);
        const std::string reason = databases.Get(source) ? "" : "\n\n" + databases.GetReasonMissing(source);
        ShowWarningBox("Unable to find selected CRS " + std::to_string(code) + " in " +
                       std::string(Domain::EPSGDatabaseKindName(source)) + " DB. Reverting to default." + reason);
    }
}

/// 0 when the source has no such CRS of the list's kind.
int TCRSSelectionFrame::BringIntoWorking(int code, EPSGDatabaseKind source) {
    EPSG_DB &working = *module_->GetWorkingDb();
    EPSG_DB *from = databases_->With(&working).Get(source);
    EntitySummaries found;
    if (from) {
        // The list's filter applies here too, so a CRS that the list wouldn't offer counts as not
        // found.
        from->DAO<CoordRefSys>().GetSummaryList(
            found, CombinedFilter(SimpleFilter(filter_), FilterFieldByCode("coord_ref_sys_code", code)));
    }
    if (found.empty() || from == &working) {
        return found.empty() ? 0 : code;
    }
    // The copy may have another code than the original, so the caller has to go on with the one
    // returned.
    return CopyEntity(mediator_->GetCRSManager(), *from, working, EntityType::CoordRefSys, code).code;
}

void TCRSSelectionFrame::FillList() { CRSList->LoadSimpleFilter(working_.Get(), EntityType::CoordRefSys, filter_); }

void TCRSSelectionFrame::SelectCRS(int code) {
    if (code > 0) {
        CRSList->SelectCode(code);
    } else {
        CRSList->SetItemIndex(0);
    }
    RefreshSelection();
}

void TCRSSelectionFrame::RefreshSelection() {
    if (!module_) {
        return;
    }
    // The module is loaded before the signal goes out, so that its receivers find the projection
    // of the new selection.
    LoadModule();
    ShowInspector();
    emit CRSSelectionChanged();
}

void TCRSSelectionFrame::LoadModule() {
    const CoordRefSys *crs = GetSelectedCRS();
    // A selection that isn't projected, or none, is passed on as 0; leaving out the call would
    // keep the previous projection.
    module_->ReloadCoordinateObjects(crs && crs->IsProjected() ? crs->code : 0);
}

void TCRSSelectionFrame::FollowDatabase(const DatabaseWatcher::Change &change) {
    const int before = CRSList->GetSelectedCode();
    if (change.Touches(EntityType::CoordRefSys)) {
        const bool wasEmpty = CRSList->GetCount() == 0;
        FillList();
        // A list that had entries is left with what filling selected, even if that is nothing. One
        // that was empty takes its first.
        if (wasEmpty) {
            CRSList->SetItemIndex(0);
        }
    }
    if (CRSList->GetSelectedCode() != before) {
        RefreshSelection();
    } else { // the projection is made of parts of any kind
        LoadModule();
    }
}

/// The list keeps its rows, so that a code of the dataset is chosen again in the next database.
void TCRSSelectionFrame::LetGoOfDatabase() {
    // Both are read while module_ still exists, as GetStored and GetSelectedCRSName answer from
    // these fields once it is gone.
    storedAtClosing_ = GetStored();
    nameAtClosing_ = GetSelectedCRSName();
    module_.reset();
    CRSList->setEnabled(false);
    CRSManagerButton->setEnabled(false);
}

CoordRefSys *TCRSSelectionFrame::GetSelectedCRS() const {
    return working_ ? working_->DAO<CoordRefSys>().GetByCode(CRSList->GetSelectedCode()) : nullptr;
}

TCRSSelectionFrame::Stored TCRSSelectionFrame::GetStored() const {
    const int code = CRSList->GetSelectedCode();
    if (!module_) {
        return storedAtClosing_;
    }
    if (code == 0) {
        return {};
    }
    const DatabaseSet databases = databases_->With(module_->GetWorkingDb());
    // The identity tells whether a code still means the same record; 0 stands for a database that
    // isn't there.
    const auto identityOf = [&](Stored crs) {
        EPSG_DB *database = databases.Get(crs.source);
        return database ? database->DAO<CoordRefSys>().GetIdentity(crs.code) : 0;
    };
    const std::uint64_t chosen = identityOf({code});
    const CRSManagerLog &log = mediator_->GetCRSManager().GetLog();
    // Newest first, so the latest copying decides when there were several.
    for (auto entry = log.rbegin(); entry != log.rend(); ++entry) {
        const Stored source = {entry->sourceCode, entry->sourceDbKind};
        const Stored target = {entry->targetCode, entry->targetDbKind};
        // Copied in: with CRS 5 of the User DB copied as 3 of the working database and 3 selected,
        // the answer is 5 in the User DB, as long as both records still have the identities
        // logged.
        if (entry->targetIdentity == chosen && entry->sourceIdentity == identityOf(source)) {
            return source;
        }
        // Copied out by SaveCRSToUserDB of this frame: the answer is the copy, unless another
        // record has its code by now. Copies made elsewhere aren't in savedCopies_ and don't
        // count.
        if (entry->sourceIdentity == chosen && savedCopies_.contains(entry->targetIdentity) &&
            entry->targetIdentity == identityOf(target)) {
            return target;
        }
    }
    return {code};
}

CoordRefSys *TCRSSelectionFrame::Find(Stored crs) const {
    EPSG_DB *const database = databases_->With(module_->GetWorkingDb()).Get(crs.source);
    return database ? database->DAO<CoordRefSys>().GetByCode(crs.code) : nullptr;
}

std::string TCRSSelectionFrame::GetSelectedCRSName() const {
    // The name is that of the stored record, not of the selected copy, since Setup compares it
    // with the record under the stored code and source.
    const CoordRefSys *const crs = module_ ? Find(GetStored()) : nullptr;
    return module_ ? (crs ? crs->name : "") : nameAtClosing_;
}

bool TCRSSelectionFrame::SaveCRSToUserDB() {
    const CoordRefSys *crs = GetSelectedCRS();
    if (!crs) {
        return false;
    }
    const DatabaseSet databases = databases_->With(working_.Get());
    const CopyResult copy = databases.user ? CopyEntity(mediator_->GetCRSManager(), *databases.working, *databases.user,
                                                        EntityType::CoordRefSys, crs->code)
                                           : CopyResult{0, databases.GetReasonMissing(EPSGDatabaseKind::User)};
    if (copy.code == 0) {
        ShowErrorBox("Unable to save the CRS to the User DB.\n\n" + copy.reason);
        return false;
    }
    // Remembered by identity, since GetStored must recognise this very record and not whatever has
    // its code later.
    savedCopies_.insert(databases.user->DAO<CoordRefSys>().GetIdentity(copy.code));
    return true;
}

void TCRSSelectionFrame::ShowInspector() {
    if (inspector_ && inspector_->GetDatabase() != working_.Get()) {
        // An inspector is tied to the database it was made with, so it is replaced and not
        // redirected. inspector_ is already null while the old window is released.
        ReleaseWindow(std::exchange(inspector_, nullptr));
    }
    if (!showsInspector_ || !working_) {
        return;
    }
    if (!inspector_) {
        inspector_ = new TCRSInspectorFrame(*working_.Get());
        CRSFramePanel->layout()->addWidget(inspector_);
        connect(inspector_, &TCRSInspectorFrame::InspectorChanged, this, &TCRSSelectionFrame::CRSEdited);
    }
    if (inspector_->GetCRSCode() != CRSList->GetSelectedCode()) {
        inspector_->ShowCRS(CRSList->GetSelectedCode());
    }
}

bool TCRSSelectionFrame::IsUnchanged() { return !inspector_ || inspector_->CanClose(); }

bool TCRSSelectionFrame::IsCRSEdited() const { return inspector_ && inspector_->HasSavedEdits(); }

} // namespace Gui
