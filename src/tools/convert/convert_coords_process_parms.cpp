/*
 * Puts the choices of a conversion run into words and file names: comment lines that describe both
 * CRSs and the transformations between them, the checked output paths, and the known first and
 * last positions of the files. BuildComments appends to the parms' own list, so a second call on
 * the same object would repeat the whole description. CheckConvert makes the paths only once the
 * selection is complete, because their suffix can hold the name of CRS B.
 */
#include "tools/convert/convert_coords_process_parms.h"

#include "epsg/transformations/custom_concatenated_operation.h"
#include "foundation/files/paths.h"
#include "foundation/text/number_text.h"

namespace Domain {

namespace {

using Lines = std::vector<std::string>;

void AddEntityComment(Lines &lines, const std::string &label, const EntitySummary &entity) {
    const std::string code = EPSG::IsEpsgCode(entity.code) ? std::to_string(entity.code) + " " : "";
    lines.push_back(label + ": " + code + entity.name);
}

void AddParameterComments(Lines &lines, const std::vector<ParmSummary> &parameters) {
    for (const ParmSummary &row : parameters) {
        lines.push_back(row.parameter.name + ": " + row.value);
    }
    lines.emplace_back();
}

void AddCRSComments(Lines &lines, const EPSG::CoordRefSys &crs) {
    const ProjectionSummary summary = crs.GetProjectionSummary();
    AddEntityComment(lines, "CRS", summary.crs);
    AddEntityComment(lines, "Datum", summary.datum);
    AddEntityComment(lines, "Spheroid", summary.ellipsoid.ellipsoid);
    lines.push_back("Semi-major axis: " + Utils::FormatGeneral(summary.ellipsoid.semiMajorAxis));
    lines.push_back("Inverse flattening: " + Utils::FormatGeneral(summary.ellipsoid.inverseFlattening));
    AddEntityComment(lines, "Projection", summary.method);
    // Compared exactly: a factor of 1 counts as metres and is written with one decimal, while
    // 0.3048 is Non-metric and gets six, as a single decimal would distort it.
    const bool isMetric = summary.linearUnitFactor == 1;
    lines.emplace_back(isMetric ? "Grid units: Metres" : "Grid units: Non-metric");
    lines.push_back("Grid to metric conv: " + Utils::FormatFixed(summary.linearUnitFactor, isMetric ? 1 : 6));
    AddParameterComments(lines, summary.parameters);
}

// With the modifier v2 and CRS B named ED50 / UTM zone 31N this joins v2_ED50 / UTM zone 31N, and
// MakeValidFileName then deals with what a file name can't hold. Without a modifier or a CRS name,
// "converted" still marks the output.
std::string ModifierOf(const ConvertCoordsProcessParms &parms) {
    std::string modifier = parms.OutputFilenameModifier;
    if (parms.IncludeCrsInFilename) {
        modifier += (modifier.empty() ? "" : "_") + parms.EPSGSelection.OutputCRS->name;
    }
    return modifier.empty() ? "converted" : Utils::MakeValidFileName(modifier, "_");
}

} // namespace

void ConvertCoordsProcessParms::BuildComments() {
    if (!EPSGSelection.ConcatenatedOp) {
        return;
    }
    Comments.push_back("From CRS: " + EPSGSelection.InputCRS->GetDisplayName(" "));
    Comments.push_back("To CRS: " + EPSGSelection.OutputCRS->GetDisplayName(" "));
    Comments.emplace_back();
    AddCRSComments(Comments, *EPSGSelection.InputCRS);
    AddCRSComments(Comments, *EPSGSelection.OutputCRS);
    const std::vector<TransformationSummary> &summaries = EPSGSelection.ConcatenatedOp->GetTransformationSummaries();
    // An empty list is stated outright, so that a reader can tell a change of base without a shift
    // from a description that was left out.
    if (summaries.empty()) {
        Comments.push_back("Transformation: none was applied from " + EPSGSelection.InputGeogCRS->name + " to " +
                           EPSGSelection.OutputGeogCRS->name);
        Comments.emplace_back();
    }
    for (const TransformationSummary &summary : summaries) {
        AddEntityComment(Comments, "Transformation", summary.transformation);
        AddEntityComment(Comments, "Method", summary.method);
        AddParameterComments(Comments, summary.parameters);
    }
}

std::vector<EPSG::GridPoint> FindLineEnds(const std::vector<P1FileDetails> &files) {
    std::vector<EPSG::GridPoint> ends;
    // A file adds none, one or two points, so the result can't be matched to the files by index.
    const auto add = [&](bool isKnown, double easting, double northing) {
        if (isKnown && !IsPlaceholder(easting, northing)) {
            ends.push_back({easting, northing});
        }
    };
    for (const P1FileDetails &file : files) {
        add(file.hasFirstPosition, file.firstEasting, file.firstNorthing);
        add(file.hasLastPosition, file.lastEasting, file.lastNorthing);
    }
    return ends;
}

bool IsPlaceholder(double easting, double northing) {
    constexpr double Unknown = 9999999.9;
    // Zero counts only when both coordinates have it: (0, 5000000) is a position, (0, 0) and
    // (9999999.9, 5000000) are not. The nines are compared exactly, so 9999999.8 passes as a
    // position.
    return easting == Unknown || northing == Unknown || (easting == 0 && northing == 0);
}

App::OutputCheck CheckConvert(const ConvertCoordsProcessParms &parms, const std::string &folder) {
    if (!parms.EPSGSelection.IsComplete()) {
        App::OutputCheck check;
        check.problems.emplace_back("The input CRS and the output CRS have not been chosen.");
        return check;
    }
    Lines inputs;
    Lines outputs;
    Lines lineNames;
    for (const P1FileDetails &file : parms.Files) {
        lineNames.push_back(file.lineName);
        inputs.push_back(file.GetFullPathName());
        outputs.push_back(Utils::InsertFileNameSuffix(file.GetFlatFilePath(), "." + ModifierOf(parms)));
    }
    App::OutputCheck check = App::CheckOutputs(inputs, outputs, folder);
    check.lines = std::move(lineNames);
    return check;
}

} // namespace Domain
