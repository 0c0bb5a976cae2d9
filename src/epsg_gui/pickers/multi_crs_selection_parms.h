#pragma once

#include <string>

namespace Gui {

/// How the owner wants its multi-CRS picker.
struct MultiCRSSelectionGuiConfig {
    bool ShowCRSShortNames = false;
    bool OutputCRSOptional = false; ///< a check box says whether there is an output CRS
    std::string InputCRSLabel = "Input CRS:";
    std::string OutputCRSLabel = "Output CRS:";
    bool EditMode = false;            ///< read-only between "Save" and the next "Edit"
    bool CopyToWorkingOnSave = false; ///< all that was chosen in the other two databases
    bool AlwaysShowTransformation = false;
};

/// The choice as the owner stores it. Code 0 is none; a source is the number of a `Domain::EPSGDatabaseKind`. The names
/// tell whether a user code still means what was chosen; an empty one isn't compared.
struct MultiCRSSelectionFrameParms {
    int CrsFromCode = 0;
    int CrsFromDBSource = 2;
    int CrsToCode = 0;
    int CrsToDBSource = 2;
    int OpCode = 0;
    int OpDBSource = 2;
    bool ApplyWGS84Transformation = false;
    int OpCodeWGS84Input = 0;
    int OpWGS84InputDBSource = 2;
    int OpCodeWGS84Output = 0;
    int OpWGS84OutputDBSource = 2;
    bool UseOutputCRS = true;
    std::string InputCRSShortName = {};
    std::string OutputCRSShortName = {};
    /// Of a transformation that touches neither base: its source stands for the output CRS. It decides the sign of the
    /// shift, so it has to be stored with the rest.
    bool SourceLinksToOutput = false;
    bool ShowAllTransformations = false; ///< without it the list may lack the chosen one
    std::string CrsFromName = {};
    std::string CrsToName = {};
    std::string OpName = {};
    std::string OpWGS84InputName = {};
    std::string OpWGS84OutputName = {};

    bool operator==(const MultiCRSSelectionFrameParms &) const = default;
};

} // namespace Gui
