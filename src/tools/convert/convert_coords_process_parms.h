#pragma once

#include "epsg/multi_crs_selection.h"
#include "epsg/projections/projection.h"
#include "foundation/files/output_check.h"
#include "p1/files/p1_file_details.h"
#include "project/reader_parms.h"

#include <string>
#include <vector>

namespace Domain {

/// All that the conversion window hands to a run. CRS A is the input's projected CRS, CRS B the output's.
struct ConvertCoordsProcessParms {
    P1ReaderParms ReaderParms;
    std::vector<P1FileDetails> Files;
    std::string OutputFilenameModifier;
    bool UseIntegerNorthings = false; ///< P1/90 northings from 10,000,000 without decimals, else less 10,000,000
    bool IncludeCrsInFilename = true;
    MultiCRSSelectionEPSGParms EPSGSelection;
    int CrsFromCode = 0; ///< under which CRS A was chosen, and is looked up in each file
    bool AddProcessingComments = true;
    std::vector<std::string> Comments; ///< for the log and the headers
    unsigned Threads = 0;              ///< 0 for all cores
    /// One for all outputs, so that their headers agree.
    App::DateTime StampTime = App::DateTime::Now();

    /// Describes the two CRSs and the transformations in `Comments`.
    void BuildComments();
};

/// As far as the list of files knows them; a preplot has none.
std::vector<EPSG::GridPoint> FindLineEnds(const std::vector<P1FileDetails> &files);
/// Files have zeros or all nines where they don't know a position.
bool IsPlaceholder(double easting, double northing);

/// Names of the outputs, one beside each file or all in a folder, and whatever keeps the run from starting.
App::OutputCheck CheckConvert(const ConvertCoordsProcessParms &parms, const std::string &folder = {});

} // namespace Domain
