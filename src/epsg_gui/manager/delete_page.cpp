/*
 * Deletes one entity from a database after asking the user, and then, if wanted, the parts that
 * nothing else uses. Delete first looks for dependents and stops if there are some, then confirms,
 * collects the exclusive parts and asks about those. The database is looked up afresh around the
 * dialogs, because it may be closed while one is open. The list isn't reloaded by Delete itself
 * but by FollowChange, when a change is reported.
 */
#include "epsg_gui/manager/delete_page.h"

#include "epsg_gui/model/deletion_texts.h"
#include "epsg_gui/pickers/entity_selection_frame.h"
#include "gui/base/message_boxes.h"
#include "gui/controls/tag_combo.h"

#include <QPushButton>
#include <QVBoxLayout>

using Domain::EPSG::CRSManager;
using Domain::EPSG::UsageSummary;

namespace Gui {

namespace {

bool Confirms(const std::string &question) {
    return ShowWarningBox(question, App::MessageButtons::YesNo) == App::MessageResult::Yes;
}

std::string PartsQuestion(EPSG_DB &database, const std::string &typeName, const std::vector<UsageSummary> &parts) {
    std::string question = "The following items are used only by this " + typeName + ":\n\n" + UsageLines(parts) +
                           "\nDo you wish to delete these as well?";
    // Deleting a part can take operations along as well, so the question names these for each part
    // before the user agrees.
    for (const UsageSummary &part : parts) {
        question += OperationsDeletedWith(database, part.entityType, part.code);
    }
    return question;
}

} // namespace

DeletePage::DeletePage(const ManagerContext &context)
    : ManagerPage(context), From(new DatabaseGroup("DeleteFromRadioGroup",
                                                   "Delete From:", DatabaseSelector::Style::Target, context.databases)),
      Items(new EntityChooser("Delete",
                              {EntityType::CoordOp, EntityType::CoordRefSys, EntityType::Datum, EntityType::Ellipsoid,
                               EntityType::Extent, EntityType::PrimeMeridian},
                              context)) {
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(From);
    layout->addWidget(Items);
    layout->addStretch(1);
    connect(From->Selector, &DatabaseSelector::Changed, this, &DeletePage::Refresh);
    connect(Items->TypeList, &QComboBox::currentIndexChanged, this, &DeletePage::Refresh);
    connect(Items->Button, &QPushButton::clicked, this, &DeletePage::Delete);
}

void DeletePage::Refresh() { Items->Load(From->GetSelectedDB()); }

void DeletePage::FollowChange(const EPSG_DB &database, const DatabaseWatcher::Change &change) {
    if (&database == From->GetSelectedDB() && change.Touches(Items->GetType())) {
        Refresh();
    }
}

void DeletePage::Delete() {
    // A function instead of a pointer: each call reads the context again, so a database that was
    // dropped during a dialog shows up as null and not as a dangling pointer.
    const auto database = [this] { return context_.databases.Get(From->GetSelectedKind()); };
    const EntityType type = Items->GetType();
    const int code = Items->EntityRow->GetSelectedCode();
    const std::string typeName(EPSG::EntityTypeName(type));
    if (!database() || code == 0) {
        return;
    }
    if (std::vector<UsageSummary> users; CRSManager::FindDependents(*database(), type, code, users)) {
        ShowErrorBox(typeName + " " + std::to_string(code) + " " + Items->EntityRow->Entity->GetSelectedName() +
                     " cannot be deleted because it is still used by the following:\n\n" + UsageLines(users));
        return;
    }
    // The order of the two conditions matters: the second is evaluated after the dialog has
    // returned, and catches a database that went away meanwhile.
    if (!Confirms("The " + typeName + " with code " + std::to_string(code) + " will be deleted, are you sure?" +
                  OperationsDeletedWith(*database(), type, code)) ||
        !database()) {
        return;
    }
    std::vector<UsageSummary> parts;
    CRSManager::CollectExclusiveParts(*database(), type, code, parts);
    // Declining doesn't cancel the deletion. It only empties the list, so that the entity goes and
    // its parts stay.
    if (!parts.empty() && !Confirms(PartsQuestion(*database(), typeName, parts))) {
        parts.clear();
    }
    if (!database()) {
        return;
    }
    std::string errorText;
    // The entity goes first, since its parts are in use as long as it exists. If that fails, the
    // parts aren't touched; if only the second step fails, the entity is already gone, which the
    // message says.
    if (!context_.Try([&] { return context_.manager.DeleteEntity(*database(), type, code); }, errorText)) {
        ShowErrorBox(errorText);
    } else if (!context_.Try([&] { return context_.manager.DeleteEntities(*database(), parts); }, errorText)) {
        ShowErrorBox("The " + typeName + " was deleted, but not all of its parts:\n\n" + errorText);
    }
}

} // namespace Gui
