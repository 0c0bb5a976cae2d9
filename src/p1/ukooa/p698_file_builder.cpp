/*
 * Writes the H records of a P6/98 file from texts and numbers prepared elsewhere. General records
 * come first, then datum, projection and units, and last the bin grid if there is one. Each record
 * goes through the base class's WriteHeaderRecord, which aligns the value and fits the line to 80
 * columns, so the formats here only have to line up the parts within a value.
 */
#include "p1/ukooa/p698_file_builder.h"

#include "foundation/math/angles.h"
#include "foundation/text/number_text.h"

namespace Domain {

using Utils::StrFormat;

void P698FileBuilder::WriteGeneralRecords(const UkooaGeneralHeader &general) {
    WriteHeaderRecord("H0100", "3D Survey Name", general.surveyName);
    WriteHeaderRecord("H0200", "Bin Grid Descriptor", general.binGridDescriptor);
}

void P698FileBuilder::WriteGeodetics(const UkooaGeodeticsStrings &geodetics) {
    WriteHeaderRecord("H0300", "Geodetic Datum Name", geodetics.SurveyDatumName);
    WriteHeaderRecord("H0400", "Ellipsoid-Axis-Inv Flat", geodetics.SurveyEllipsoidText);
    WriteHeaderRecord("H0500", "Projection Method", geodetics.ProjectionTypeText);
    WriteHeaderRecord("H0510", "Projection Zone Name", geodetics.ProjectionZoneText);
    if (!geodetics.StandardParallelsText.empty()) {
        WriteHeaderRecord("H0520", "Lat of Std Par (dms)", geodetics.StandardParallelsText);
    }
    if (!geodetics.CentralMeridianText.empty()) {
        WriteHeaderRecord("H0530", "Lon of CM (dms E/W)", geodetics.CentralMeridianText);
    }
    WriteHeaderRecord("H0540", "Map Grid Origin (dms N/E)", geodetics.GridOriginLatLonTextP6);
    WriteHeaderRecord("H0550", "Map Grid Origin (E,N)", geodetics.GridOriginENTextP6);
    // One text decides for both records: the origin of the scale factor is the grid origin once
    // more, which means nothing without the factor.
    if (!geodetics.ScaleFactorText.empty()) {
        WriteHeaderRecord("H0560", "Map Grid Scale Factor", geodetics.ScaleFactorText);
        WriteHeaderRecord("H0570", "Lat/Lon of Sc Fact (dms)", geodetics.GridOriginLatLonTextP6);
    }
    if (!geodetics.InitialLineBearingText.empty()) {
        WriteHeaderRecord("H0582", "Bearing of Ini Line(dms)", geodetics.InitialLineBearingText);
        WriteHeaderRecord("H0590", "Skew to Rectified (dms)", geodetics.SkewAngleText);
    }
    // The unit name is padded to 26 columns with its leading "1 ", so the factor starts at the
    // 27th column of the value; a longer name isn't cut and pushes the factor to the right.
    WriteHeaderRecord("H0600", "Descr of Linear Units",
                      StrFormat("%-26s", ("1 " + geodetics.GridUnitName).c_str()) + geodetics.GridUnitFactorTextP6);
    WriteHeaderRecord("H0700", "Descr of Angular Units", "1  Degrees");
    if (geodetics.BinGrid) {
        WriteBinGrid(geodetics, *geodetics.BinGrid);
    }
}

void P698FileBuilder::WriteBinGrid(const UkooaGeodeticsStrings &geodetics, const BinGridParms &grid) {
    // The carry must use the 3 decimals of the format below: seconds of 59.9996 would otherwise be
    // printed as 60.000. Minutes and seconds are padded with blanks, not zeros, so 45.5 degrees
    // gives 45, 30 and " 0.000".
    Utils::DMS bearing = Utils::DegreesToDMS(grid.mapGridBearingJ);
    Utils::CarryDMS(bearing, 3);
    WriteHeaderRecord("H0800", "Bin Grid Origin (Io,Jo)", StrFormat("%11.4f %11.4f", grid.originI, grid.originJ));
    WriteHeaderRecord("H0900", "Bin Grid Origin (E,N)",
                      StrFormat("%12.2fE %12.2fN", grid.originEasting, grid.originNorthing));
    // The factor comes from the grid, but the node it applies to comes from the geodetics.
    WriteHeaderRecord(
        "H1000", "Scale Factor at (I,J)",
        StrFormat("%12.10f %11.4f %11.4f", grid.scaleFactor, geodetics.ScaleFactorNodeI, geodetics.ScaleFactorNodeJ));
    WriteHeaderRecord("H1100", "Nom Bin Width on I axis", StrFormat("%8.4f", grid.binWidthI));
    WriteHeaderRecord("H1150", "Nom Bin Width on J axis", StrFormat("%8.4f", grid.binWidthJ));
    WriteHeaderRecord("H1200", "Grid Bear J axis (dms)",
                      StrFormat(" %3d%2d%6.3f", bearing.degrees, bearing.minutes, bearing.seconds));
    WriteHeaderRecord("H1300", "Bin Node Increment I axis", StrFormat("%9.3f", grid.binNodeIncrementI));
    WriteHeaderRecord("H1350", "Bin Node Increment J axis", StrFormat("%9.3f", grid.binNodeIncrementJ));
}

// A code of 0 means that there is none, and then the name and version are left out too.
// WriteHeader doesn't call this, so the caller decides where the records go.
void P698FileBuilder::WriteEPSGRecords(const UkooaGeodeticsStrings &geodetics) {
    if (geodetics.EPSGCode != 0) {
        WriteHeaderRecord("H8002", "EPSG Projected CS Name", geodetics.EPSGName);
        WriteHeaderRecord("H8003", "EPSG Projected CS Code", std::to_string(geodetics.EPSGCode));
        WriteHeaderRecord("H8006", "EPSG Database Version", geodetics.EPSGVersion);
    }
}

} // namespace Domain
