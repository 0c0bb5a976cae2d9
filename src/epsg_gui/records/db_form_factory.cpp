/*
 * Turns an entity type and code into the matching DBForm, or into null when there is nothing to
 * edit. The creating functions and ShowEditor all go through Create, which looks the type up in a
 * fixed table and checks that the record exists. ShowEditor also places the window and shows it.
 */
#include "epsg_gui/records/db_form_factory.h"

#include "epsg/database/epsg_db.h"
#include "epsg_gui/records/db_form.h"
#include "gui/base/forms.h"

#include <algorithm>

namespace Gui::DBFormFactory {

namespace {

// Each row gives the type, object name, describing function, whether there are New, Copy, Save and
// Delete buttons, and the window's width and height. The table has static lifetime, which matters
// because each DBForm keeps a reference to its row.
constexpr RecordDescription Descriptions[] = {
    {EntityType::CoordRefSys, "CRSDetails", DescribeCRS, true, 620, 500},
    {EntityType::CoordOp, "CoordOpDetails", DescribeCoordOp, true, 640, 640},
    {EntityType::Datum, "DatumDetails", DescribeDatum, true, 580, 420},
    {EntityType::Ellipsoid, "EllipsoidDetails", DescribeEllipsoid, true, 580, 360},
    {EntityType::CoordSys, "CoordSysDetails", DescribeCoordSys, false, 560, 380},
    {EntityType::CoordAxis, "CoordAxisDetails", DescribeCoordAxis, false, 520, 260},
    {EntityType::CoordAxisName, "CoordAxisNameDetails", DescribeCoordAxisName, false, 520, 320},
    {EntityType::PrimeMeridian, "PrimeMeridianDetails", DescribePrimeMeridian, false, 520, 320},
    {EntityType::UOM, "UOMDetails", DescribeUOM, false, 520, 360},
    {EntityType::CoordOpMethod, "CoordOpMethodDetails", DescribeCoordOpMethod, false, 620, 520},
    {EntityType::CoordOpParm, "ParmDetails", DescribeCoordOpParm, false, 520, 320},
    {EntityType::Extent, "ExtentDetailsForm", DescribeExtent, false, 1160, 590},
    {EntityType::Area, "ExtentDetailsForm", DescribeArea, false, 1160, 590}};

DBForm *Create(EntityType type, QWidget *owner, int code, EPSG_DB *database, bool embedded) {
    if (!database || database->HasFailed()) {
        return nullptr;
    }
    // Either type is accepted and replaced by the one that the data model has: Extent asked of a
    // database before V10 becomes Area.
    if (type == EntityType::Area || type == EntityType::Extent) {
        type = database->IsDataModelV10OrLater() ? EntityType::Extent : EntityType::Area;
    }
    const auto *description = std::ranges::find(Descriptions, type, &RecordDescription::type);
    // The order counts: the DAO is asked only for types in the table, and a missing record ends
    // here, before a form is built around it.
    if (description == std::end(Descriptions) || !database->GetDAO(type)->GetEntity(code)) {
        return nullptr;
    }
    return new DBForm(*description, owner, code, *database, embedded);
}

} // namespace

DBForm *CreateEditor(EntityType type, QWidget *owner, int code, EPSG_DB *database) {
    return Create(type, owner, code, database, false);
}

DBForm *CreateEmbeddedEditor(EntityType type, QWidget *host, int code, EPSG_DB *database) {
    return Create(type, host, code, database, true);
}

bool ShowEditor(EntityType type, QWidget *caller, int code, EPSG_DB *database) {
    // The caller may be a control deep inside a form; its top-level window becomes the owner.
    // Without a caller the editor has no owner and is centred on the screen.
    QWidget *owner = caller ? caller->window() : nullptr;
    DBForm *editor = CreateEditor(type, owner, code, database);
    if (!editor) {
        return false;
    }
    if (owner) {
        PlaceFormRelativeTo(editor, owner, 20, 20);
    } else {
        CentreFormOnScreen(editor);
    }
    editor->show();
    editor->raise();
    return true;
}

} // namespace Gui::DBFormFactory
