/*
 * Writes the rows of areas, extents, scopes and usages as labelled dump lines, and fills an extent
 * from an area row. Each dump sets up a writer with its level and label and then adds the fields
 * in a fixed order, which is the order of the lines in the output. None of these dumps follows a
 * reference; where a row names another one, the code alone is written.
 */
#include "epsg/entities/entity_dump.h"
#include "epsg/entities/epsg_entities.h"

namespace Domain::EPSG {

void Area::DumpText(std::vector<std::string> &lines, int level) const {
    EntityDump dump(lines, level, "Area");
    dump.Add("code", code);
    dump.Add("name", name);
    dump.Add("area of use", areaOfUse);
    dump.Add("area bound south lat", southBoundLat);
    dump.Add("area bound north lat", northBoundLat);
    dump.Add("area bound west lon", westBoundLon);
    dump.Add("area bound east lon", eastBoundLon);
    dump.Add("polygon file ref", polygonFileRef);
    dump.Add("ISO a2 code", isoA2Code);
    dump.Add("ISO a3 code", isoA3Code);
    dump.Add("ISO n code", isoNCode);
}

// The area's code becomes the extent's code, and its area of use becomes the description. Vertical
// and temporal limits aren't touched, so an extent that was filled before keeps its old ones.
void Extent::TakeArea(const AreaRow &area) {
    code = area.code;
    name = area.name;
    description = area.areaOfUse;
    southBoundLat = area.southBoundLat;
    westBoundLon = area.westBoundLon;
    northBoundLat = area.northBoundLat;
    eastBoundLon = area.eastBoundLon;
    isoA2Code = area.isoA2Code;
    isoA3Code = area.isoA3Code;
    isoNCode = area.isoNCode;
}

void Extent::DumpText(std::vector<std::string> &lines, int level) const {
    EntityDump dump(lines, level, "Extent");
    dump.Add("code", code);
    dump.Add("name", name);
    dump.Add("description", description);
    dump.Add("bbox south lat", southBoundLat);
    dump.Add("bbox west lon", westBoundLon);
    dump.Add("bbox north lat", northBoundLat);
    dump.Add("bound east lon", eastBoundLon);
    dump.Add("ISO a2 code", isoA2Code);
    dump.Add("ISO a3 code", isoA3Code);
    dump.Add("ISO n code", isoNCode);
    dump.Add("vertical min", verticalMin);
    dump.Add("vertical max", verticalMax);
    dump.Add("vertical crs code", verticalCRSCode);
    dump.Add("temporal begin", temporalBegin);
    dump.Add("temporal end", temporalEnd);
}

// A scope's text is held in `name` but dumped under the item "scope".
void Scope::DumpText(std::vector<std::string> &lines, int level) const {
    EntityDump dump(lines, level, "Scope");
    dump.Add("code", code);
    dump.Add("scope", name);
}

// The row ties an object, given by table name and code, to one extent and one scope.
void Usage::DumpText(std::vector<std::string> &lines, int level) const {
    EntityDump dump(lines, level, "Usage");
    dump.Add("usage code", code);
    dump.Add("object table name", objectTableName);
    dump.Add("object code", objectCode);
    dump.Add("extent code", extentCode);
    dump.Add("scope code", scopeCode);
}

} // namespace Domain::EPSG
