/*
 * Translates output records to and from the names that project files hold, works out where the
 * extract tool writes, and stores the list of records as a count with numbered keys. Names and
 * codes are tied by position in one table, which both directions of the translation use.
 */
#include "project/extract_parms.h"

#include "foundation/files/paths.h"

#include <algorithm>
#include <array>

namespace Domain {

namespace {

// The index is the code of the OutputRecord. The texts are also the file format: after a change,
// entries with the old text read as `None` and are dropped.
constexpr std::array<std::string_view, 10> OutputRecordNames = {
    "",      "Record Identifier", "Line Name", "Shotpoint Number", "Latitude, Longitude", "Easting, Northing",
    "Depth", "Tidal Reductions",  "Day, Time", "Error Ellipses"};

constexpr char RecordCountKey[] = "num_output_records";

std::string RecordKey(int index) { return "output_record_" + std::to_string(index); }

} // namespace

std::string_view OutputRecordName(OutputRecord record) {
    const auto index = static_cast<std::size_t>(record);
    return index < OutputRecordNames.size() ? OutputRecordNames[index] : std::string_view();
}

OutputRecord OutputRecordFromName(std::string_view name) {
    const auto found = std::find(OutputRecordNames.begin(), OutputRecordNames.end(), name);
    return found == OutputRecordNames.end() ? OutputRecord::None
                                            : static_cast<OutputRecord>(found - OutputRecordNames.begin());
}

void ExtractRxModifyParms::Normalise() {
    if (rx_modify_renumber_start_number == 0) {
        rx_modify_renumber_start_number = 1;
    }
    // With 0 all receivers would get the same number. Negative values stay, so counting down is
    // possible.
    if (rx_modify_renumber_increment == 0) {
        rx_modify_renumber_increment = 1;
    }
}

std::string ExtractParms::GetOutputFilePath(std::string_view filePath, std::string_view memberName) const {
    if (output_file.empty() || output_file == "$") {
        return {};
    }
    if (IsSingleOutputFile()) {
        return output_file;
    }
    // An archive member keeps only its file name: "b.p1" from "sub/b.p1" in "/in/a.zip" counts as
    // "/in/b.p1", and "$_extracted" makes that "/in/b.p1_extracted".
    const std::string input =
        memberName.empty() ? std::string(filePath)
                           : Utils::CombinePath(Utils::ExtractFileDir(filePath), Utils::ExtractFileName(memberName));
    return input + output_file.substr(1);
}

bool ExtractParms::HasErrorEllipses() const {
    return std::find(OutputRecords.begin(), OutputRecords.end(), OutputRecord::ErrorEllipses) != OutputRecords.end();
}

void ExtractParms::ReadOutputRecords(const App::IniSettings &settings, std::string_view section,
                                     std::vector<OutputRecord> &records) {
    const int count = settings.ReadListCount(section, RecordCountKey);
    for (int i = 0; i < count; ++i) {
        const OutputRecord record = OutputRecordFromName(settings.ReadString(section, RecordKey(i)));
        // Unknown or missing names are skipped and the rest close up in order. `records` isn't
        // cleared first.
        if (record != OutputRecord::None) {
            records.push_back(record);
        }
    }
}

void ExtractParms::WriteOutputRecords(App::IniSettings &settings, std::string_view section,
                                      const std::vector<OutputRecord> &records) {
    const int count = static_cast<int>(records.size());
    // The count bounds the reading, so numbered keys left from a longer list do no harm.
    settings.WriteInteger(section, RecordCountKey, count);
    for (int i = 0; i < count; ++i) {
        settings.WriteString(section, RecordKey(i), OutputRecordName(records[i]));
    }
}

} // namespace Domain
