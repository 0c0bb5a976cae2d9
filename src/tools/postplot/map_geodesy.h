#pragma once

#include "epsg/domain_summaries.h"
#include "epsg/multi_crs_selection.h"

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace Domain {

namespace EPSG {
class EPSG_DB;
class EPSG_ModuleData;
} // namespace EPSG

/// All that the maps of a run say about their CRS, so that sheet, .prj and KML state the same. It is made on the thread
/// of the picker's databases, keeps nothing of them, and then serves any thread.
class MapGeodesy {
  public:
    /// Of the module's projected CRS; null when there is no module or it has none.
    static std::shared_ptr<const MapGeodesy> Of(EPSG::EPSG_ModuleData *module);

    ProjectionSummary summary; ///< with the name of the CRS and the factor of its unit
    std::string unitName;
    std::shared_ptr<const EPSG::Projection> projection; ///< null when the method can't be computed
    std::vector<TransformationSummary> transformations; ///< the way to WGS 84
    /// The same as seven parameters; nothing when there is no way, or one that they can't describe.
    std::optional<Rot7Parms> datumShift;
    /// Why `ToWGS84` can't work; empty when it can.
    std::vector<std::string> wgs84Errors;

    /// In place: eastings become latitudes and northings longitudes, in degrees, the latter from Greenwich and within
    /// 180 degrees of it. Both values of a point that can't be converted become NaN.
    /// The epoch tells when they were measured.
    void ToWGS84(std::span<double> eastings, std::span<double> northings, std::optional<double> epoch = {}) const;
    /// Of the parameters of the way to WGS 84; none when that doesn't depend on time.
    std::optional<double> GetParameterEpoch() const;
    /// Lines for the log on how the CRS of a file's positions differs. The file's database may be null.
    std::vector<std::string> CompareWith(EPSG::EPSG_DB *file, int positionsCRSCode) const;

  private:
    void PlanWayToWGS84(EPSG::EPSG_ModuleData &module);

    std::shared_ptr<const EPSG::CustomConcatenatedOperation> toWGS84_; ///< from the base CRS; null when that is WGS 84
    MultiCRSSelectionEPSGParms entities_; ///< own copies of the CRS and its shift, as the input side
    std::string databasesFolder_;
};

} // namespace Domain
