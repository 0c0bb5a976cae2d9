#pragma once

#include <string>

namespace Domain {

/// The last settings of the coordinate conversion tool. The database of a code is 0 for the EPSG reference, 1 for the
/// user's, 2 for the working database.
struct CoordConvertParms {
    std::string Convertdir;                         ///< where the last input files were
    std::string OutputFilenameModifier = "convert"; ///< added to each output file name
    bool UseGeogCoords = false;                     ///< convert from geographic coordinates, else from the grid's
    bool UseIntegerNorthings = false; ///< P1/90 northings from 10,000,000 without decimals, else less 10,000,000
    bool IncludeCrsInFilename = true;
    bool AddProcessingComments = true; ///< to the header
    int CrsFromCode = 0;
    int CrsFromDBSource = 2;
    int CrsToCode = 0;
    int CrsToDBSource = 2;
    int OpCode = 0; ///< coordinate operation between the two
    int OpDBSource = 2;
    bool ApplyWGS84Transformation = false; ///< convert by way of WGS 84, with the two operations below
    int OpCodeWGS84Input = 0;
    int OpWGS84InputDBSource = 2;
    int OpCodeWGS84Output = 0;
    int OpWGS84OutputDBSource = 2;
    bool SourceLinksToOutput = false; ///< decides the sign of a transformation that touches neither base
    bool ShowAllTransformations = false;
    std::string CrsFromName; ///< as all names, that of the code when it was chosen; older projects have none
    std::string CrsToName;
    std::string OpName;
    std::string OpWGS84InputName;
    std::string OpWGS84OutputName;
    bool operator==(const CoordConvertParms &) const = default;

    void Fields(auto &f) {
        f("Convertdir", Convertdir);
        f("OutputFilenameModifier", OutputFilenameModifier);
        f("UseGeogCoords", UseGeogCoords);
        f("UseIntegerNorthings", UseIntegerNorthings);
        f("IncludeCrsInFilename", IncludeCrsInFilename);
        f("AddProcessingComments", AddProcessingComments);
        f("CrsFromCode", CrsFromCode);
        f("CrsFromDBSource", CrsFromDBSource);
        f("CrsToCode", CrsToCode);
        f("CrsToDBSource", CrsToDBSource);
        f("OpCode", OpCode);
        f("OpDBSource", OpDBSource);
        f("ApplyWGS84Transformation", ApplyWGS84Transformation);
        f("OpCodeWGS84Input", OpCodeWGS84Input);
        f("OpWGS84InputDBSource", OpWGS84InputDBSource);
        f("OpCodeWGS84Output", OpCodeWGS84Output);
        f("OpWGS84OutputDBSource", OpWGS84OutputDBSource);
        f("SourceLinksToOutput", SourceLinksToOutput);
        f("ShowAllTransformations", ShowAllTransformations);
        f("CrsFromName", CrsFromName);
        f("CrsToName", CrsToName);
        f("OpName", OpName);
        f("OpWGS84InputName", OpWGS84InputName);
        f("OpWGS84OutputName", OpWGS84OutputName);
    }
};

} // namespace Domain
