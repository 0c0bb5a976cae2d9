#pragma once

#include "epsg/domain_summaries.h"

#include <string>
#include <vector>

namespace Domain::EPSG {
class Projection;
}

namespace App {

/// A row of a map's information block: "Client", "Area" ...
struct GeneralInfo {
    std::string label;
    std::string value;
    bool operator==(const GeneralInfo &) const = default;
};

/// What a map sheet shows around the data. Lengths are in the unit of the grid.
struct DxfMapParms {
    enum InfoPosition { Automatic = 0, Side = 1, Bottom = 2 };

    std::string title;
    double leftMargin = 0;    ///< at least
    double rightMargin = 0;   ///< at least
    double topMargin = 0;     ///< at least
    double bottomMargin = 0;  ///< at least
    bool outputBorder = true; ///< the outer frame and the footer
    bool outputGeogGraticule = true;
    bool outputGridGraticule = true;
    bool outputMapInfo = true; ///< the information block with the scale bars
    bool outputVersion = true;
    int infoPosition = Automatic;
    double gridSpacing = 0; ///< up to 1000, the sheet chooses one
    bool metric = true;     ///< speak of metres and kilometres; counts only where `gridToMetric` is 1
    double gridToMetric = 1;
    std::string gridUnitName;
    std::string versionName;
    std::string versionText;
    std::vector<GeneralInfo> generalInfo;
    Domain::ProjectionSummary projectionSummary;
    std::vector<Domain::TransformationSummary> transformations;
    const Domain::EPSG::Projection *projection = nullptr; ///< for the geographic graticule
};

} // namespace App
