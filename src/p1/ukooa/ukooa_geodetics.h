#pragma once

#include "epsg/domain_summaries.h"

#include <optional>
#include <string>
#include <vector>

namespace Domain {

/// The geodetic part of a header as texts, ready for its columns: those of the SPS and P6/98 forms end in `SPS` and
/// `P6`, the others are for P1/90 or for all. Filled from the EPSG entities of the output's CRS. An empty text has no
/// header record where the format allows that.
struct UkooaGeodeticsStrings {
    std::string SurveyDatumName;
    std::string SurveyEllipsoidName;
    std::string SurveyDatumText; ///< names, semi-major axis, inverse flattening
    std::string SurveyEllipsoidText;
    std::string PlotDatumName;
    std::string PlotEllipsoidName;
    std::string PlotDatumText;
    std::string PlotEllipsoidText;
    std::string VerticalDatumText;
    std::string SurveyShiftText; ///< of 7 parameters to WGS 84, or "N/A"
    std::string SurveyShiftTextSPS;
    std::string PlotShiftText;
    std::string PlotShiftTextSPS;
    std::string SurveyToPlotShiftText;
    std::string SurveyToPlotShiftTextSPS;
    std::string ProjectionTypeText;
    std::string ProjectionZoneText; ///< of UTM projections, else "N/A"
    std::string StandardParallelsText;
    std::string StandardParallelsTextSPS;
    std::string CentralMeridianText;
    std::string CentralMeridianTextSPS;
    std::string GridOriginLatLonText;
    std::string GridOriginLatLonTextSPS;
    std::string GridOriginLatLonTextP6;
    std::string GridOriginENText;
    std::string GridOriginENTextP6;
    std::string ScaleFactorText;
    std::string InitialLineBearingText;
    std::string InitialLineBearingTextSPS;
    std::string SkewAngleText;
    std::string SkewAngleTextSPS;
    std::string GridUnitsText;
    std::string GridUnitName;
    std::string GridUnitFactorText;
    std::string GridUnitFactorTextP6;
    std::string HeightUnitsText;

    std::vector<std::string> Comments; ///< behind the vertical datum (P1/90, SPS)
    /// In words, where a shift can't be given as 7 parameters (P1/90, SPS).
    std::vector<std::string> TransformationNotes;

    std::optional<BinGridParms> BinGrid; ///< P6/98; the bearing in degrees
    double ScaleFactorNodeI = 1;         ///< where the bin grid's scale factor holds
    double ScaleFactorNodeJ = 1;

    int EPSGCode = 0; ///< of the projected CRS (P6/98); 0 when it isn't one of the EPSG dataset
    std::string EPSGName;
    std::string EPSGVersion; ///< of the dataset
};

} // namespace Domain
