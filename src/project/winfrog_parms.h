#pragma once

#include "foundation/app_types.h"
#include "foundation/ini/keyed_fields.h"

#include <string>
#include <vector>

namespace Domain {

/// Which P1/90 record the records of a WinFrog object become.
struct WinFrogRecordSetup {
    std::string RecordName;
    char RecordType = 'V';
    bool operator==(const WinFrogRecordSetup &) const = default;

    void Fields(auto &f) {
        f("record_name", RecordName);
        f("record_type", RecordType, App::Keyed::IfMissing(' '));
    }
};

/// The conversion of WinFrog files into P1/90 files.
struct WinFrogParms {
    std::string header_file_path; ///< the file whose header the output takes
    bool output_single_file = false;
    bool line_name_from_file_name = false;
    std::string LineName;        ///< used when it doesn't come from the file name
    App::SeqParms LineNameParms; ///< where it stands in the file name
    std::vector<WinFrogRecordSetup> RecordSetups;
    bool operator==(const WinFrogParms &) const = default;

    void Fields(auto &f) {
        f("header_file_path", header_file_path);
        f("output_single_file", output_single_file);
        f("line_name_from_file_name", line_name_from_file_name);
        f("line_name_start", LineNameParms.start);
        f("line_name_len", LineNameParms.length);
        f("line_name_from_right", LineNameParms.fromRight);
        f.Records("num_record_setups", RecordSetups, "_", 1);
    }
};

} // namespace Domain
