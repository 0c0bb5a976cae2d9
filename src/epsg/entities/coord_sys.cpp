/*
 * Describes a coordinate system by its axes, and an axis by a name entity and a unit. What an axis
 * measures is read from the words in its name, not from its orientation or abbreviation. The
 * dimension decides how many axes Validate asks for.
 */
#include "epsg/entities/entity_dump.h"
#include "epsg/entities/epsg_entities.h"
#include "foundation/text/string_utils.h"

namespace Domain::EPSG {

namespace {

// A match on part of the name, in either case: "north" finds "Northing". An axis without a name
// entity matches nothing.
bool NameContains(const CoordAxisName *axisName, std::string_view word) {
    return axisName && Utils::ContainsText(axisName->name, word, true);
}

} // namespace

void CoordSys::DumpText(std::vector<std::string> &lines, int level) const {
    EntityDump dump(lines, level, "Coordinate System");
    dump.Add("code", code);
    dump.Add("type", CoordSysTypeName(type));
    dump.Add("dimension", dimension);
    DumpReferences({axis1, axis2, axis3}, lines, level + 1);
}

void CoordSys::Validate() {
    // The tests build on each other: dimension 3 asks for all three axes, dimension 0 for none.
    // Axes beyond the dimension raise no complaint.
    if (dimension >= 1) {
        RequirePart(axis1, "axis 1 is missing");
    }
    if (dimension >= 2) {
        RequirePart(axis2, "axis 2 is missing");
    }
    if (dimension >= 3) {
        RequirePart(axis3, "axis 3 is missing");
    }
}

std::vector<const Entity *> CoordSys::GetReferences() const { return {axis1, axis2, axis3}; }

bool CoordAxis::IsNorthingAxis() const { return NameContains(axisName, "north"); }
bool CoordAxis::IsEastingAxis() const { return NameContains(axisName, "east"); }
bool CoordAxis::IsLongitudeAxis() const { return NameContains(axisName, "longitude"); }
bool CoordAxis::IsLatitudeAxis() const { return NameContains(axisName, "latitude"); }

std::string CoordAxis::GetName() const { return axisName ? axisName->name : std::string(); }

// Writes into the name entity, so other axes that point to the same one are renamed too. Without a
// name entity the call does nothing.
void CoordAxis::SetName(std::string_view newName) {
    if (axisName) {
        axisName->name = newName;
    }
}

void CoordAxis::DumpText(std::vector<std::string> &lines, int level) const {
    const std::string unitName = uom ? uom->name : std::string();
    EntityDump(lines, level, "Coordinate Axis")
        .Add("description", abbreviation + " " + GetName() + " " + orientation + " " + unitName);
}

void CoordAxis::Validate() {
    RequirePart(axisName, "coordinate axis name is missing");
    RequirePart(uom, "uom is missing");
}

std::vector<const Entity *> CoordAxis::GetReferences() const { return {axisName, uom}; }

} // namespace Domain::EPSG
