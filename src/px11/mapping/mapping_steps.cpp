/*
 * Runs the mapping steps in their fixed order and holds the helpers they share. The constructor
 * scans the header once for the data source of each CRS and transformation and for the codes that
 * records claim. Later steps stamp new entities with these sources, and pass over the claimed
 * codes when they need a user code.
 */
#include "px11/mapping/mapping_steps.h"

#include "foundation/text/string_utils.h"

namespace Domain::Px11 {

namespace {

template <class Record> std::map<int, std::string> CollectDataSources(const Px11Header &header) {
    std::map<int, std::string> sources;
    for (const Record &record : header.All<Record>()) {
        // When records repeat a number, the last one's source stays.
        sources[NumberOf(record)] = record.EPSGDatabaseSource + " " + record.EPSGDatabaseVersion;
    }
    return sources;
}

template <class... Record> std::set<int> CollectCodes(const Px11Header &header) {
    std::set<int> codes;
    const auto collect = [&](const auto &records) {
        for (const Px11Entity &record : records) {
            codes.insert(record.GetRefNumber());
        }
    };
    (collect(header.All<Record>()), ...);
    return codes;
}

} // namespace

// comparisons_ is built from mapped_, so mapped_ has to stay declared before it.
MappingSteps::MappingSteps(EPSG::EPSG_DB &working, const Px11Header &header, EPSG::EPSG_DB *reference,
                           FieldTests &tests)
    : working_(working), header_(header), reference_(reference), tests_(tests), comparisons_(header, mapped_, tests),
      crsDataSources_(CollectDataSources<HC_CoordinateReferenceSystemImplicitIdentification>(header)),
      transformationDataSources_(CollectDataSources<HC_CoordinateTransformationImplicitIdentification>(header)),
      statedCodes_(CollectCodes<HC_UnitsofMeasureDefinition, HC_PrimeMeridianDetails, HC_EllipsoidDetails,
                                HC_GeodeticDatumDetails, HC_VerticalDatumDetails, HC_EngineeringDatumDetails,
                                HC_CoordinateSystemDetails, HC_CoordinateAxisDetails, HC_ProjectionConversionDetails,
                                HC_CoordinateReferenceSystemImplicitIdentification,
                                HC_CoordinateTransformationImplicitIdentification>(header)) {}

// Later steps read what earlier ones left in mapped_: projections need the method codes,
// transformations also the codes of their source and target CRSs, and parameter values the
// finished operations with their methods and units.
void MappingSteps::Run() {
    BuildCRSSummaries();
    MapUOMs();
    MapPrimeMeridians();
    MapEllipsoids();
    MapDatums();
    MapCoordinateSystems();
    MapAxes();
    MapMethods();
    MapParameters();
    MapProjections();
    MapCRSs();
    MapTransformations();
    MapParameterValues();
}

int MappingSteps::NextUserCode(EPSG::EPSG_DAO &table) const {
    int code = table.NextUserCode();
    // The claimed codes of all record kinds are pooled. If the table offers N while records claim
    // N and N+1, the result is N+2.
    while (statedCodes_.contains(code)) {
        ++code;
    }
    return code;
}

void MappingSteps::MarkFromHeader(EPSG::Entity &entity, std::string_view dataSource) {
    entity.metaData.informationSource = "Px/11 file header";
    // A record without source and version arrives as a single space, which trimming removes.
    entity.metaData.dataSource = Utils::Trim(dataSource);
}

} // namespace Domain::Px11
