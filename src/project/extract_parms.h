#pragma once

#include "foundation/ini/ini_settings.h"
#include "foundation/ini/keyed_fields.h"

#include <string>
#include <string_view>
#include <vector>

namespace Domain {

/// A part of a record that delimited output can hold.
enum class OutputRecord {
    None = 0,
    RecordIdentifier = 1,
    LineName = 2,
    ShotpointNumber = 3,
    LatitudeLongitude = 4,
    EastingNorthing = 5,
    Depth = 6,
    TidalReductions = 7,
    DayTime = 8,
    ErrorEllipses = 9
};

/// As shown and as project files hold it: "Easting, Northing". Empty for no such part.
std::string_view OutputRecordName(OutputRecord record);
/// `None` for an unknown name.
OutputRecord OutputRecordFromName(std::string_view name);

/// New numbers for the receivers of P1 output.
struct ExtractRxModifyParms {
    bool rx_modify_reverse = false;
    bool rx_modify_renumber = false;
    bool rx_modify_renumber_reverse = false; ///< start at the tail of the streamer
    int rx_modify_renumber_start_number = 1;
    int rx_modify_renumber_increment = 1;
    bool rx_modify_renumber_restart = false; ///< each streamer starts again at the first number

    bool IsModified() const { return rx_modify_reverse || rx_modify_renumber; }
    /// The first receiver gets the highest number.
    bool CountsFromTail() const { return rx_modify_reverse || (rx_modify_renumber && rx_modify_renumber_reverse); }
    /// 0 is no number to start or to go on with; both become 1.
    void Normalise();
    bool operator==(const ExtractRxModifyParms &) const = default;

    void Fields(auto &f) {
        f("rx_modify_reverse", rx_modify_reverse);
        f("rx_modify_renumber", rx_modify_renumber);
        f("rx_modify_renumber_reverse", rx_modify_renumber_reverse);
        f("rx_modify_renumber_start_number", rx_modify_renumber_start_number);
        f("rx_modify_renumber_increment", rx_modify_renumber_increment);
        f("rx_modify_renumber_restart", rx_modify_renumber_restart);
    }
};

/// The parameters of the extract tool.
struct ExtractParms {
    std::string default_dir;
    std::string output_file = "$_extracted"; ///< one file for all input, or "$" and what follows each input's name
    std::string config_name;                 ///< node configuration
    bool output_p1 = true;                   ///< else delimited text
    int sp_interval = 1;
    bool use_modulus_interval = true;
    ExtractRxModifyParms RxModify;
    std::vector<OutputRecord> OutputRecords; ///< of delimited text, in their order
    bool negate_depth = false;
    std::string delimiter = ",";

    /// Empty when the rule would name the input itself: then the tool must not run. `memberName` is that of a file in
    /// the zip archive `filePath`, whose output lands beside the archive.
    std::string GetOutputFilePath(std::string_view filePath, std::string_view memberName = {}) const;
    bool IsSingleOutputFile() const { return !output_file.empty() && output_file[0] != '$'; }
    bool HasErrorEllipses() const;
    bool operator==(const ExtractParms &) const = default;

    void Fields(auto &f) {
        f("default_dir", default_dir);
        f("output_file", output_file);
        f("config_name", config_name);
        f("negate_depth", negate_depth);
        f("delimiter", delimiter, App::Keyed::Delimiter);
        f("output_p1", output_p1);
        f("sp_interval", sp_interval);
        f("use_modulus_interval", use_modulus_interval);
        RxModify.Fields(f);
        f.ByHand(OutputRecords, ReadOutputRecords, WriteOutputRecords);
    }

  private:
    static void ReadOutputRecords(const App::IniSettings &settings, std::string_view section,
                                  std::vector<OutputRecord> &records);
    static void WriteOutputRecords(App::IniSettings &settings, std::string_view section,
                                   const std::vector<OutputRecord> &records);
};

} // namespace Domain
