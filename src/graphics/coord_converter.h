#pragma once

#include "epsg/domain_summaries.h"

#include <string>

namespace App {

/// The CRS of a graphics file, as far as the file tells it.
struct GraphicsFileCRS {
    Domain::ProjectionSummary Projection; ///< parameters in degrees and metres, whatever the file's units
    double AngularUnit = 1;               ///< radians per unit of geographic coordinates
    bool HasDatumShift = false;           ///< else the summary's shift means nothing
};

/// Takes the coordinates of a graphics file to those of a map. The owner calls `Describe`, then `Setup` once, then, if
/// it is `Ready`, `Convert` for each vertex. This base is never ready.
class GraphicsFileCoordConverter : public GraphicsFileCRS {
  public:
    bool Ready = false;
    /// For the user, after `Setup`: why it isn't ready, or why its results may lie in the wrong place.
    std::string ErrorText;

    virtual ~GraphicsFileCoordConverter() = default;

    void Describe(const GraphicsFileCRS &crs) { static_cast<GraphicsFileCRS &>(*this) = crs; }
    virtual void Setup() {}
    /// Easting and northing, or longitude and latitude. False leaves both as they were.
    virtual bool Convert(double & /*x*/, double & /*y*/) { return true; }
};

} // namespace App
