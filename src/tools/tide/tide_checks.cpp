/*
 * Checks the settings of a tide run and words what the user and the output headers are told about
 * them. ValidateTideParms collects the errors, AxisDirectionQuestion and SharedShotPointsWarning
 * give texts for doubtful cases, and CheckTideOutputs works out the output names and has them
 * checked against the inputs. BuildTideComments describes the changes that the settings ask for.
 * The functions keep no state and don't call each other, but they read the same TideParms, and an
 * empty text from the question or the warning means that there is nothing to say.
 */
#include "tools/tide/tide_checks.h"

#include "epsg/entities/epsg_entities.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "tools/tide/depth_correction.h"
#include "tools/tide/height_unit.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Domain {

namespace {

// The smallest size of a correction that is accepted: 0.0005 is refused, 0.001 passes.
constexpr double Least = 0.001;

// Null when there is no entity, when it isn't a CRS, or when it has no coordinate system. The
// first axis is enough, because a vertical CRS has only one.
const EPSG::CoordAxis *AxisOf(const EPSG::Entity *entity) {
    const auto *crs = dynamic_cast<const EPSG::CoordRefSys *>(entity);
    return crs && crs->coordSys ? crs->coordSys->axis1 : nullptr;
}

// An axis or unit that is missing counts as 0 metres, which HeightUnit takes as not known, so
// Differs is false and no change is reported. From metres (1) to feet (0.3048) the ratio is far
// from 1, and the answer is true.
bool ChangesUnit(const TideParms &parms) {
    const auto unitOf = [](const EPSG::CoordAxis *axis) {
        return HeightUnit{{}, axis && axis->uom ? axis->uom->ToStandardUnit(1) : 0};
    };
    return parms.replace_crs && unitOf(AxisOf(parms.ExistingVerticalCrs)).Differs(unitOf(AxisOf(parms.NewVerticalCrs)));
}

std::string QuotedName(const EPSG::Entity *crs) { return '"' + (crs ? crs->GetName() : "") + '"'; }

} // namespace

bool ValidateTideParms(const TideParms &parms, std::string &messages) {
    const bool isP190 = parms.IsP190Input();
    const bool isP111 = parms.IsP111Input();
    const bool shiftsOrScales = parms.apply_datum_correction || parms.apply_scale_correction;
    const bool corrects = parms.apply_tidal_reduction || shiftsOrScales;
    const bool replacesTide = parms.apply_tidal_reduction && parms.OperationReplacesTide();
    const bool replacesCRS = isP111 && parms.replace_crs;
    const EPSG::Entity *const existing = parms.ExistingVerticalCrs;
    const EPSG::Entity *const replacement = parms.NewVerticalCrs;
    // A true condition means an error. The whole table is worked out before the loop, so each row
    // must guard its own pointers, as the comparison of the CRS codes does. Several rows may fail
    // in one call, and their messages appear in this order.
    const std::pair<bool, const char *> checks[] = {
        {!corrects && ((isP190 && !parms.edit_height_units) || (isP111 && !replacesCRS)),
         "Please select an operation to perform"},
        {parms.apply_tidal_reduction && parms.TideData.empty(), "Please provide some tide data"},
        {parms.apply_datum_correction && std::abs(parms.datum_correction) < Least,
         "Please provide a valid datum correction (current value is too small)"},
        {parms.apply_scale_correction && std::abs(parms.scale_correction) < Least,
         "Please provide a valid scale correction (current value is too small)"},
        {isP190 && parms.edit_height_units && parms.height_unit_scale < Least,
         "Please provide a valid height units scale (current value is too small)"},
        {isP190 && parms.operation_records.empty(), "Please specify one or more P190 records"},
        {replacesCRS && !replacement, "Please select a new CRS to use as the replacement"},
        {isP111 && !existing, "Please select an existing CRS to apply corrections to"},
        {replacesCRS && existing && replacement && existing->GetCode() == replacement->GetCode(),
         "Please select a different CRS code to use as the replacement"},
        {replacesTide && isP190, "P1/90 files record no tide that could be replaced: please select another operation"},
        {replacesTide && isP111 && (shiftsOrScales || ChangesUnit(parms)),
         "Replacing the tide makes no scale, datum or unit change: please make that in a run of its own"}};
    // The caller's text may already hold messages, so success means that nothing was added, not
    // that the text is empty.
    const std::size_t before = messages.size();
    for (const auto &[fails, message] : checks) {
        if (fails) {
            messages.append(message) += '\n';
        }
    }
    return messages.size() == before;
}

std::vector<std::string> BuildTideComments(const TideParms &parms) {
    // With operation_records "EV" a P1/90 run gets "records EV"; for P1/11 it is the quoted name
    // of the existing CRS. For any other input the target stays empty.
    const std::string target = parms.IsP190Input()   ? "records " + parms.operation_records
                               : parms.IsP111Input() ? "CRS " + QuotedName(parms.ExistingVerticalCrs)
                                                     : "";
    std::vector<std::string> comments;
    if (parms.IsP190Input() && parms.edit_height_units) {
        comments.push_back(Utils::StrFormat("height units changed to %0.1f %s in all records", parms.height_unit_scale,
                                            parms.height_units.c_str()));
    }
    if (parms.IsP111Input() && parms.replace_crs) {
        comments.push_back(target + " replaced with " + QuotedName(parms.NewVerticalCrs));
    }
    if (parms.apply_scale_correction) {
        // The target is added after the formatting, so a percent sign in the name of a CRS can't
        // be taken for a format.
        comments.push_back(Utils::StrFormat("depth scale corr. %.6f applied to ", parms.scale_correction) + target);
    }
    if (parms.apply_datum_correction) {
        comments.push_back(Utils::StrFormat("depth datum corr. %.3f applied to ", parms.datum_correction) + target);
    }
    if (parms.apply_tidal_reduction && !parms.TideData.empty()) {
        comments.push_back("tidal reductions applied to " + target);
    }
    return comments;
}

// Empty when there is nothing to ask, as for input that isn't P1/11 or an existing CRS without an
// axis.
std::string AxisDirectionQuestion(const TideParms &parms) {
    const EPSG::CoordAxis *const existing = parms.IsP111Input() ? AxisOf(parms.ExistingVerticalCrs) : nullptr;
    const EPSG::CoordAxis *const replacement = parms.replace_crs ? AxisOf(parms.NewVerticalCrs) : nullptr;
    if (!existing) {
        return {};
    }
    // Any orientation other than "up" counts as down, a blank one too.
    const auto pointsUp = [](const EPSG::CoordAxis *axis) { return Utils::SameText(axis->orientation, "up"); };
    const auto describe = [&](const EPSG::Entity *crs, const EPSG::CoordAxis *axis) {
        return "The axis of " + QuotedName(crs) +
               (pointsUp(axis) ? " points up (heights). " : " points down (depths). ");
    };
    // A replacement that points the other way is reason enough to ask, even without a correction.
    // If the direction stays, the question comes only for an axis that points up with a tide,
    // scale or datum correction; a change of unit alone doesn't raise it.
    const bool turnsRound = replacement && pointsUp(replacement) != pointsUp(existing);
    if (!turnsRound && !(pointsUp(existing) && DepthCorrection(parms).Corrects())) {
        return {};
    }
    return describe(parms.ExistingVerticalCrs, existing) +
           (turnsRound ? describe(parms.NewVerticalCrs, replacement) : "") +
           "\n\nThe numbers are taken as they stand: no sign is changed, and corrections are subtracted or added just "
           "as for depths.\n\nGo on?";
}

std::string SharedShotPointsWarning(const TideParms &parms, const std::vector<P1FileDetails> &files) {
    if (!parms.apply_tidal_reduction || parms.DataByTime) {
        return {};
    }
    const auto rangeOf = [](const P1FileDetails &file) {
        // Shot points may fall along a line, so the ends are put in order: 1200 to 1001 gives 1001
        // and 1200. Without a last one the range is the first shot alone.
        return std::minmax({file.firstSP, file.lastSP == 0 ? file.firstSP : file.lastSP}); // 0: not known
    };
    const auto shareSPs = [&](const P1FileDetails &a, const P1FileDetails &b) {
        // Both ends belong to a range, so 1001 - 1200 and 1200 - 1400 share shot 1200.
        return rangeOf(a).first <= rangeOf(b).second && rangeOf(b).first <= rangeOf(a).second;
    };
    // Each file is compared with those after it, which meets every pair once, and the first pair
    // found ends the search. Files with the same line name are passed over, since tides by shot
    // point can be right for all of them.
    for (auto a = files.begin(); a != files.end(); ++a) {
        const auto b = std::find_if(a + 1, files.end(), [&](const P1FileDetails &other) {
            return a->lineName != other.lineName && shareSPs(*a, other);
        });
        if (b != files.end()) {
            return "The tide data are by shot point, and lines such as " + a->lineName + " and " + b->lineName +
                   " have the same ones: they all get the same tides, which can be right for one line only.";
        }
    }
    return {};
}

App::OutputCheck CheckTideOutputs(const TideParms &parms, const std::vector<P1FileDetails> &files,
                                  const std::string &folder) {
    // Without a modifier no output names can be formed, so the check returns with this problem
    // alone.
    if (Utils::Trim(parms.output_filename_modifier).empty()) {
        App::OutputCheck check;
        check.problems.emplace_back(
            "Please provide an output filename modifier: it tells the outputs from the inputs.");
        return check;
    }
    const std::string suffix = "." + Utils::MakeValidFileName(parms.output_filename_modifier, "_");
    std::vector<std::string> inputs;
    std::vector<std::string> outputs;
    std::vector<std::string> lines;
    // Entries with the same index in lines, inputs and outputs belong to the same file, so the
    // three must grow together.
    for (const P1FileDetails &file : files) {
        lines.push_back(file.lineName);
        inputs.push_back(file.GetFullPathName());
        outputs.push_back(Utils::InsertFileNameSuffix(file.GetFlatFilePath(), suffix));
    }
    // The tide data file counts as an input as well, though it has no output. It comes last so
    // that the indexes before it still match.
    if (!parms.DataFileParms.DataFilePath.empty()) {
        inputs.push_back(parms.DataFileParms.DataFilePath);
    }
    App::OutputCheck check = App::CheckOutputs(inputs, outputs, folder);
    check.lines = std::move(lines);
    return check;
}

} // namespace Domain
