#pragma once

#include "foundation/ini/keyed_fields.h"
#include "foundation/text/date_time.h"

#include <string>
#include <string_view>

/// External data: tide tables and polygons in files whose layout the user describes.
namespace Domain {

enum class ExdatType {
    TimeOrSP = 0, ///< a value for a time or a shot point
    Points = 1,
    Lines = 2,  ///< points of lines, with line names
    Reduced = 3 ///< position and depth, optionally with tidal reduction and time
};

/// Where such a file is and how its records are laid out.
struct ExdatParms {
    ExdatType Type = ExdatType::TimeOrSP;
    std::string DataFilePath; ///< a drawing when it ends in SHP or DXF
    std::string Format;       ///< picture of a record, not used for drawings
    bool Delimited = false;   ///< else in fixed columns
    std::string Delimiter = ",";
    int StartRecord = 1;               ///< the first line to read, from 1
    bool ColonAsDelimiter = false;     ///< besides `Delimiter`
    bool PolylineEndpointsOnly = true; ///< of the lines in drawings
    // Attribute fields of shapefiles: those of lines, and that of points.
    std::string SHPDBLineNameField = "LineName";
    std::string SHPDBFSPField = "FSP";
    std::string SHPDBLSPField = "LSP";
    std::string SHPDBSPField = "SP";
    // The caller sets these; files don't hold them.
    bool LineNamesAllowed = false;
    bool PointNumbersAllowed = false; ///< "p" in the format is a point number, else a shot point

    bool IsCoordinateType() const { return Type == ExdatType::Points || Type == ExdatType::Lines; }
    bool operator==(const ExdatParms &) const = default;

    void Fields(auto &f) {
        f("Type", Type);
        f("DataFilePath", DataFilePath, App::Keyed::Quoted);
        f("Format", Format, App::Keyed::Quoted);
        f("Delimited", Delimited);
        f("Delimiter", Delimiter, App::Keyed::QuotedDelimiter);
        f("StartRecord", StartRecord);
        f("PolylineEndpointsOnly", PolylineEndpointsOnly);
        f("ColonAsDelimiter", ColonAsDelimiter);
        f("SHPDBLineNameField", SHPDBLineNameField, App::Keyed::Quoted);
        f("SHPDBFSPField", SHPDBFSPField, App::Keyed::Quoted);
        f("SHPDBLSPField", SHPDBLSPField, App::Keyed::Quoted);
        f("SHPDBSPField", SHPDBSPField, App::Keyed::Quoted);
    }
};

/// One record of such a file.
struct ExdatData {
    std::string LineName;
    double SP = 0;
    bool IsGeographic = false; ///< X and Y are longitude and latitude in degrees, else easting and northing
    double X = 0;
    double Y = 0;
    double Z = 0;
    double PointNumber = 0;
    double Value = 0; ///< what the tide table holds
    App::DateTime Time;

    /// What tide data are sorted and searched by.
    double Key(bool useSP) const { return useSP ? SP : Time.Days(); }
    bool operator==(const ExdatData &) const = default;
};

/// Keys that are missing give the defaults; the two members without keys keep their values.
void ReadExdatParms(const App::IniSettings &settings, std::string_view section, ExdatParms &parms);
void WriteExdatParms(App::IniSettings &settings, std::string_view section, const ExdatParms &parms);
/// False when the file could not be written.
bool WriteExdatParmsFile(const std::string &fileName, std::string_view section, const ExdatParms &parms);

} // namespace Domain
