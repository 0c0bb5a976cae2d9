/*
 * Fills record forms with the fields of extents and areas of use, and gives the forms of other
 * kinds the fields that refer to such a place. Extent and area forms differ in caption,
 * description label and member, and share one template for the rest. That template lays small
 * read-only boxes in grids and hangs a show function on their rows, through which the form later
 * copies the entity into the boxes and the map. The extent and scope fields depend on the data
 * model or on accessors of the entity.
 */
#include "epsg/database/epsg_db.h"
#include "epsg_gui/records/record_descriptions.h"
#include "epsg_gui/records/world_map.h"
#include "foundation/text/number_text.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/controls/image_widget.h"

#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>

using namespace Domain::EPSG;

namespace Gui {

namespace {

/// Of an extent or area; none where it has no bounds.
template <class Kind> std::optional<MapBounds> BoundsOf(const Kind &extent) {
    // The values must stand in the member order of MapBounds, since the braces assign them by
    // position.
    const MapBounds bounds = {extent.northBoundLat, extent.southBoundLat, extent.westBoundLon, extent.eastBoundLon};
    return bounds == MapBounds() ? std::nullopt : std::optional(bounds);
}

// One logical column takes two of the grid, so column 2 has its label in grid column 4 and its box
// in 5. The box column alone stretches.
QLineEdit *AddBox(QGridLayout *layout, const char *name, const char *label, int row, int column) {
    auto *box = Named<QLineEdit>(name);
    box->setReadOnly(true);
    box->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    box->setAlignment(Qt::AlignCenter);
    // With the horizontal policy Ignored the size hint has no say, so this minimum keeps a long
    // longitude readable.
    box->setMinimumWidth(box->fontMetrics().horizontalAdvance("-179.999"));
    layout->addWidget(new QLabel(label), row, 2 * column, Qt::AlignRight);
    layout->addWidget(box, row, 2 * column + 1);
    layout->setColumnStretch(2 * column + 1, 1);
    return box;
}

// Callers reach the new widget through parentWidget() of the layout. It has no parent of its own
// until AddRow puts it into the form.
QGridLayout *MakeBoxPanel() {
    auto *layout = new QGridLayout(new QWidget);
    layout->setContentsMargins({});
    layout->setSpacing(4);
    return layout;
}

// Kind must be the class that belongs to the form's entity type, because the show functions cast
// to it unchecked.
template <class Kind>
void DescribePlace(RecordForm &form, const char *descriptionLabel, Member<std::string> description) {
    form.MakeViewer();
    form.AddIdentification();
    QWidget *memo = form.AddMemo("Description", descriptionLabel, std::move(description)).control;
    if (!form.IsEmbedded()) { // beside the map there is room
        memo->setFixedHeight(3 * memo->maximumHeight());
    }

    QGridLayout *codes = MakeBoxPanel();
    QLineEdit *a2 = AddBox(codes, "ISO_A2", "A2:", 0, 0);
    QLineEdit *a3 = AddBox(codes, "ISO_A3", "A3:", 0, 1);
    QLineEdit *number = AddBox(codes, "ISO_N", "N:", 0, 2);
    form.AddRow("ISO:", codes->parentWidget()).show = [=](const Entity &entity) {
        const auto &place = static_cast<const Kind &>(entity);
        a2->setText(q(place.isoA2Code));
        a3->setText(q(place.isoA3Code));
        number->setText(q(place.isoNCode));
    };

    QGridLayout *compass = MakeBoxPanel();
    // Pairing a box with its member lets one loop fill them. The grid positions form a compass:
    // north in row 0, west and east in row 1, south in row 2.
    const std::array sides = {std::pair(AddBox(compass, "BoundN", "N:", 0, 1), &MapBounds::north),
                              std::pair(AddBox(compass, "BoundW", "W:", 1, 0), &MapBounds::west),
                              std::pair(AddBox(compass, "BoundE", "E:", 1, 2), &MapBounds::east),
                              std::pair(AddBox(compass, "BoundS", "S:", 2, 1), &MapBounds::south)};
    auto *map = Named<ImageWidget>("Map");
    map->setMinimumSize(WorldMapSize / 2);
    map->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    form.AddRow("Bounds (WGS 84):", compass->parentWidget()).show = [sides, map](const Entity &entity) {
        const std::optional<MapBounds> bounds = BoundsOf(static_cast<const Kind &>(entity));
        // Without bounds the boxes are emptied, so nothing stays from what was shown before.
        for (const auto &[box, side] : sides) {
            box->setText(bounds ? q(Utils::FormatGeneral(*bounds.*side)) : "");
        }
        map->SetImage(DrawWorldMap(bounds));
    };
    form.AddMetaData();
    form.AddSidePanel(map);
}

} // namespace

void DescribeExtent(RecordForm &form) {
    form.SetCaption("Extent: ");
    DescribePlace<Extent>(form, "Description:", &ExtentRow::description);
}

void DescribeArea(RecordForm &form) {
    form.SetCaption("Area: ");
    DescribePlace<Area>(form, "Area Of Use:", &AreaRow::areaOfUse);
}

// Before data model 10 the record holds the code of an area itself. From 10 on the extent is an
// object, whose code is 0 here where there is none, and the choice goes to the draft's extentCode.
template <class Kind> RecordField &AddExtentField(RecordForm &form) {
    if (!form.GetDatabase()->IsDataModelV10OrLater()) {
        return form.AddLookup("Extent", "Area of Use:", &Kind::Row::areaOfUseCode, EntityType::Area);
    }
    return form.AddLookup("Extent", "Extent:",
                          {Shown<Kind>([](const Kind &object) { return object.extent ? object.extent->code : 0; }).get,
                           [](RecordDraft &draft, int code) { draft.extentCode = code; }},
                          EntityType::Extent);
}

template <class Kind> RecordField &AddScopeField(RecordForm &form) {
    return form.AddMemo("Scope", "Scope:",
                        {Shown<Kind>([](const Kind &object) { return object.GetScopeText(); }).get,
                         [](RecordDraft &draft, const std::string &text) { draft.scopeText = text; }});
}

// The template bodies are in this source file, so another kind needs its own line here or its
// callers won't link.
template RecordField &AddExtentField<CoordRefSys>(RecordForm &);
template RecordField &AddExtentField<CoordOp>(RecordForm &);
template RecordField &AddExtentField<Datum>(RecordForm &);
template RecordField &AddScopeField<CoordRefSys>(RecordForm &);
template RecordField &AddScopeField<CoordOp>(RecordForm &);

} // namespace Gui
