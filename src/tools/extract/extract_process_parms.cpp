/*
 * Decides whether an extraction can start and which files it would write. The output names are
 * derived from the inputs and checked against them and the folder; problems with the options are
 * put in front of those with the files. Problems keep the run from starting, while notes are only
 * passed on as warnings.
 */
#include "tools/extract/extract_process_parms.h"

#include "foundation/files/paths.h"
#include "tools/extract/extract_rx_modifier.h"

#include <algorithm>
#include <limits>

namespace Domain {

namespace {

/// What is wrong with the options, apart from the outputs.
std::vector<std::string> FindProblems(const ExtractProcessParms &parms) {
    std::vector<std::string> problems;
    if (parms.nodes.empty()) {
        problems.push_back("The node configuration \"" + parms.extract.config_name +
                           "\" has no nodes, please add those to extract.");
    }
    // Delimited text is done after this block, since the checks below concern the formats and
    // receiver numbers of P1 files.
    if (!parms.extract.output_p1) {
        if (parms.extract.OutputRecords.empty()) {
            problems.push_back("Please choose one or more output records.");
        }
        return problems;
    }
    const bool hasP190 = std::ranges::any_of(parms.files, &P1FileDetails::IsP190);
    const bool hasP111 = std::ranges::any_of(parms.files, &P1FileDetails::IsP111);
    if (parms.extract.IsSingleOutputFile() && hasP190 && hasP111) {
        problems.push_back("P1/90 and P1/11 files can't share one output file.");
    }
    // Built without a shot or file nodes, the modifier numbers all configured receivers, so the
    // range is known before a file is opened.
    const ExtractRxModifier modifier(parms.extract.RxModify, parms.nodes);
    const auto [lowest, highest] = modifier.GetNumberRange();
    // Receiver lines of P1/90 have 4 columns for the number.
    const int highestPossible = hasP190 ? 9999 : std::numeric_limits<int>::max();
    // For example, 480 receivers in one sequence from 9600 with increment 1 end at 9600 + 479 =
    // 10079, which is refused if a P1/90 file is among the inputs.
    if (modifier.IsActive() && (lowest < 0 || highest > highestPossible)) {
        problems.push_back("The new receiver numbers would go from " + std::to_string(lowest) + " to " +
                           std::to_string(highest) + ", but the files have room for 0 to " +
                           std::to_string(highestPossible) + ".");
    }
    const auto &change = parms.extract.RxModify;
    // An increment of 0 would give all receivers of a sequence the same number. Reversal doesn't
    // use the increment, so it isn't held to this.
    if (change.rx_modify_renumber && !change.rx_modify_reverse && change.rx_modify_renumber_increment == 0) {
        problems.push_back("Please give an increment for the receiver numbers other than 0.");
    }
    return problems;
}

} // namespace

App::OutputCheck CheckExtract(const ExtractProcessParms &parms, const std::string &folder) {
    std::vector<std::string> inputs;
    std::vector<std::string> outputs;
    std::vector<std::string> lines;
    for (const P1FileDetails &file : parms.files) {
        inputs.push_back(file.GetFullPathName());
        // A single output takes its name and line from the first file; otherwise outputs and lines
        // get one entry for each input, in the same order.
        if (outputs.empty() || !parms.extract.IsSingleOutputFile()) {
            const std::string path = Utils::ExpandFullPath(file.GetFilePath());
            outputs.push_back(parms.extract.GetOutputFilePath(path, file.GetFileInZipFileName()));
            lines.push_back(file.lineName);
        }
    }
    App::OutputCheck check = App::CheckOutputs(inputs, outputs, folder);
    if (parms.extract.output_p1) {
        check.lines = std::move(lines);
    }
    const std::vector<std::string> problems = FindProblems(parms);
    check.problems.insert(check.problems.begin(), problems.begin(), problems.end());
    const bool writesP190 = parms.extract.output_p1 && std::ranges::any_of(parms.files, &P1FileDetails::IsP190);
    if (writesP190 && std::ranges::all_of(parms.nodes, &P1Node::IsReceiver)) {
        check.notes.push_back("The node configuration has receivers only. In P1/90 files they belong to no shot point "
                              "without the record of another node.");
    }
    return check;
}

} // namespace Domain
