/*
 * Copies one chosen entity from a source database to a different target database. The source
 * selection fills the entity list, and for a CRS the selected entry in turn fills a second list
 * with its transformations. Both lists have a button of their own, and both buttons end in the
 * same Copy. A change of either selector first passes through KeepApart, so that source and target
 * don't stay on the same database, and only then are lists reloaded.
 */
#include "epsg_gui/manager/copy_page.h"

#include "epsg/entities/epsg_entities.h"
#include "epsg_gui/model/copy_entity.h"
#include "epsg_gui/model/multi_crs_choice.h"
#include "epsg_gui/pickers/entity_selection_frame.h"
#include "gui/base/control_values.h"
#include "gui/base/icons.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/wait_cursor.h"
#include "gui/controls/tag_combo.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPushButton>

namespace Gui {

namespace {

/// With a single database that can be written, that one is the target.
DatabaseSet SourcesOf(DatabaseSet databases) {
    if (!databases.working && databases.user) {
        databases.user = nullptr;
        databases.userError = "Without a Working DB there is nowhere to copy to from here.";
    }
    return databases;
}

} // namespace

CopyPage::CopyPage(const ManagerContext &context)
    : ManagerPage(context), From(new DatabaseGroup("CopyFromRadioGroup", "Copy From:", DatabaseSelector::Style::Source,
                                                   SourcesOf(context.databases))),
      To(new DatabaseGroup("CopyToRadioGroup", "Copy To:", DatabaseSelector::Style::Target, context.databases)),
      Items(new EntityChooser("Copy",
                              {EntityType::CoordOp, EntityType::CoordOpMethod, EntityType::CoordRefSys,
                               EntityType::Datum, EntityType::Ellipsoid, EntityType::Extent, EntityType::PrimeMeridian},
                              context)),
      CopyTransformationsLabel(Named<QLabel>("CopyTransformationsLabel", "Transformations for geographic CRS:")),
      Transformations(new TEPSG_EntitySelectionFrame("CopyTransformations", EntityType::CoordOp, "", 0)) {
    // The reference database is the preferred source. When it can't be selected, the target's
    // choice stands and the source moves away from it if the two coincide.
    if (!From->SelectKind(EPSGDatabaseKind::Reference)) {
        KeepApart(To, From);
    }
    Transformations->SetCoordOpSearch("Select Transformation to Copy", EPSG::CoordOpSearchKind::Transformation);
    Transformations->SearchesOwnList = true;
    CopyTransformationsLabel->setContentsMargins(0, 12, 0, 0);
    Items->layout()->addWidget(CopyTransformationsLabel);
    CopyTransformationButton = Items->AddRow(Transformations, "CopyTransformationButton");

    auto *arrow = Named<QLabel>("CopyArrowImage");
    arrow->setPixmap(Icon("arrow_right").pixmap(48));
    auto *databases = new QHBoxLayout;
    auto *layout = new QVBoxLayout(this);
    layout->addLayout(databases);
    databases->setSpacing(24);
    databases->addWidget(From);
    databases->addWidget(arrow);
    databases->addWidget(To);
    databases->addStretch();
    layout->addWidget(Items);
    layout->addStretch(1);

    connect(From->Selector, &DatabaseSelector::Changed, this, [this] {
        KeepApart(From, To);
        Refresh();
    });
    connect(To->Selector, &DatabaseSelector::Changed, this, [this] {
        KeepApart(To, From);
        // The lists depend on the source alone. A new target matters to them only if KeepApart has
        // just moved the source, which shows as a difference from the database the entity list was
        // loaded from.
        if (From->GetSelectedDB() != Items->EntityRow->GetDatabase()) {
            Refresh();
        }
    });
    connect(Items->TypeList, &QComboBox::currentIndexChanged, this, &CopyPage::Refresh);
    connect(Items->EntityRow, &TEPSG_EntitySelectionFrame::EntityChanged, this, &CopyPage::LoadTransformations);
    connect(Items->Button, &QPushButton::clicked, this, [this] { Copy(Items->EntityRow); });
    connect(CopyTransformationButton, &QPushButton::clicked, this, [this] { Copy(Transformations); });
}

// The side the user has just changed wins and the other gives way. With User on both sides, the
// other goes to Working; with any other shared choice it goes to User.
void CopyPage::KeepApart(const DatabaseGroup *chosen, DatabaseGroup *other) {
    if (chosen->GetSelectedDB() == other->GetSelectedDB()) {
        other->SelectKind(chosen->GetSelectedKind() == EPSGDatabaseKind::User ? EPSGDatabaseKind::Working
                                                                              : EPSGDatabaseKind::User);
    }
}

void CopyPage::Refresh() {
    Items->Load(From->GetSelectedDB());
    LoadTransformations();
}

// Changes in the target are ignored, since the lists show the source. Refresh reloads the
// transformations too, so the second branch is needed only when the change leaves the chosen
// entity type untouched.
void CopyPage::FollowChange(const EPSG_DB &database, const DatabaseWatcher::Change &change) {
    if (&database != From->GetSelectedDB()) {
        return;
    }
    if (change.Touches(Items->GetType())) {
        Refresh();
    } else if (change.Touches(EntityType::CoordOp)) {
        LoadTransformations();
    }
}

void CopyPage::LoadTransformations() {
    const bool isCRS = Items->GetType() == EntityType::CoordRefSys;
    const EPSG::CoordRefSys *crs =
        isCRS ? Picked{From->GetSelectedDB(), Items->EntityRow->GetSelectedCode()}.GetCRS() : nullptr;
    // Geographic and engineering CRSs are looked up themselves, any other through its base
    // geographic CRS. For WGS 84 / UTM zone 32N (32632) the filter therefore gets 4326. Without
    // such a base, crs becomes null and the list is loaded without a database.
    if (crs && !crs->IsGeographic() && !crs->IsEngineering()) {
        crs = crs->GetBaseGeographicCRS();
    }
    Transformations->Load(crs ? From->GetSelectedDB() : nullptr, EntityType::CoordOp,
                          context_.ListFilter(EPSG::FilterCoordOpBySourceOrTargetCRS(crs ? crs->code : 0)));
    Transformations->SelectCode(Transformations->Entity->GetCode(0));
    // Visibility follows the entity type, enabling follows the CRS that was found. A CRS that
    // leads to no geographic one keeps the row in view, but greyed.
    SetControlsVisible({CopyTransformationsLabel, Transformations}, isCRS);
    SetControlsEnabled({CopyTransformationsLabel, Transformations}, crs);
    CopyTransformationButton->setEnabled(Transformations->GetSelectedCode() != 0);
}

void CopyPage::Copy(const TEPSG_EntitySelectionFrame *row) {
    EPSG_DB *source = From->GetSelectedDB();
    EPSG_DB *target = To->GetSelectedDB();
    if (!source || !target || source == target) {
        ShowErrorBox("Error accessing EPSG databases");
        return;
    }
    // Code and name are read before the copy, so the message describes what was chosen. Code 0 in
    // the result means failure; then the source's code is shown instead, with the reason if there
    // is one.
    const int code = row->GetSelectedCode();
    const std::string name = row->Entity->GetSelectedName();
    const std::string description =
        std::string(EPSG::EntityTypeName(row->GetEntityType())) + ": " + (name.empty() ? "" : '"' + name + '"');
    const TWaitCursor wait;
    const CopyResult copy = CopyEntity(context_.manager, *source, *target, row->GetEntityType(), code);
    if (copy.code != 0) {
        ShowInformationBox("Successfully imported:\n\n" + description + " ( code " + std::to_string(copy.code) + " )");
    } else {
        ShowErrorBox("Unable to import:\n\n" + description + " ( code " + std::to_string(code) + " )" +
                     (copy.reason.empty() ? "" : "\n\n" + copy.reason));
    }
}

} // namespace Gui
