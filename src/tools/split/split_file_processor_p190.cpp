/*
 * Finds the receiver groups in the fixed columns of a P1/90 line and builds a line from the groups
 * of one side. FindReceivers pairs groups with the reader's records in order, and CutLine later
 * joins the groups whose side matches.
 */
#include "tools/split/split_file_processor_p190.h"

#include "foundation/text/number_text.h"
#include "p1/edit/p190_line.h"

namespace Domain {

namespace {

using namespace P190Columns;

// Columns count from 1, so the last column is also the number of characters up to there.
constexpr std::size_t GroupsEnd = ReceiverDepth(ReceiverGroups - 1).last;

Columns EastingOf(Columns grid) { return {grid.first, grid.first + 8}; }

// A negative number in the line is compared as 0. The northing isn't compared.
bool IsRecordOf(std::string_view line, std::size_t group, const P1Record &record) {
    return !ReceiverNumber(group).Of(line).empty() && !ReceiverGrid(group).Of(line).empty() &&
           std::max(ReceiverNumber(group).IntegerIn(line), 0) == record.GetReceiverNumber() &&
           Utils::LeadingDouble(EastingOf(ReceiverGrid(group)).Of(line)) == record.easting;
}

} // namespace

// With a record for each group, none can be missing.
bool SplitFileProcessorP190::MayLackRecords(std::size_t count) const { return count < ReceiverGroups; }

void SplitFileProcessorP190::FindReceivers(std::string_view line, std::span<const P1Record> records,
                                           std::vector<Receiver> &receivers) const {
    for (std::size_t group = 0; group < ReceiverGroups; ++group) {
        const Columns columns{ReceiverNumber(group).first, ReceiverDepth(group).last};
        if (columns.Of(line).empty()) {
            continue;
        }
        // A record that doesn't fit stays at the front for the next group, so one unreadable group
        // doesn't shift the pairs behind it.
        const bool hasRecord = !records.empty() && IsRecordOf(line, group, records.front());
        receivers.push_back(
            {line.substr(columns.first - 1, columns.last - columns.first + 1), hasRecord ? records.data() : nullptr});
        records = records.subspan(hasRecord);
    }
}

std::string SplitFileProcessorP190::CutLine(std::string_view line, const std::vector<Receiver> &receivers, Sides side) {
    std::string cut(line.substr(0, 1));
    for (const Receiver &receiver : receivers) {
        if (receiver.side == side) {
            cut += receiver.text;
        }
    }
    // A short line stays short: with blanks behind it, half a northing would look like a whole one.
    if (line.size() > GroupsEnd) {
        // Blanks replace the groups taken out, so that the text behind them keeps its columns.
        cut.resize(GroupsEnd, ' ');
        cut += line.substr(GroupsEnd);
    }
    return cut;
}

} // namespace Domain
