#pragma once

#include "p1/edit/line_count.h"
#include "p1/p1_header_record.h"
#include "tools/convert/convert_coords_process_parms.h"

#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace App {
class StreamWriter;
}

namespace Domain {

class IP1Reader;

struct ConvertTally {
    std::int64_t dataLines = 0;
    std::int64_t converted = 0; ///< points of data lines
    std::int64_t planned = 0;   ///< converted points of waypoints, preplots and perimeters
    LineCount failed;           ///< points
    LineCount otherCRS;         ///< lines
    LineCount undefinedType;    ///< lines; of a record type that the header lacks
    LineCount unreadable;       ///< and so left out
    LineCount withoutShot;      ///< with a shot point that is no number; converted
    LineCount withoutGrid;      ///< points with an easting or northing that can't be read, converted from their angles
    LineCount wholeNorthings;   ///< points that lose their decimals though the user chose otherwise
    LineCount unknown;

    void Add(const ConvertTally &other);
};

/// Points on their way from CRS A to CRS B. One that comes with NaN fails, and one that has failed has NaN.
struct ConvertPoints {
    static constexpr double NoNumber = std::numeric_limits<double>::quiet_NaN();

    std::vector<double> eastings;
    std::vector<double> northings;
    std::vector<double> latitudes; ///< radians on CRS B's base, once converted
    std::vector<double> longitudes;

    void Add(double easting, double northing) {
        eastings.push_back(easting);
        northings.push_back(northing);
    }
    /// Radians on CRS A's base.
    void AddGeographic(const MultiCRSSelectionEPSGParms &selection, double latitude, double longitude);
    void Convert(const MultiCRSSelectionEPSGParms &selection);
    void Clear();
};

/// Converts one file of one format: `WriteHeader` once, then all other lines in their order. To spread these over
/// threads, the file's processor only `Follow`s them, and a copy of it converts each run of lines:
///
///     const auto copy = processor.Clone();
///     processor.Follow(line) ...                     // on the thread that reads
///     copy->ConvertLine(line, number) ...            // on any thread
///     copy->Finish();
///     ... copy->text, copy->tally
class ConvertCoordsProcessor {
  public:
    explicit ConvertCoordsProcessor(const ConvertCoordsProcessParms &parms) : parms_(parms) {
        if (parms.AddProcessingComments) {
            comments = parms.Comments;
        }
    }
    virtual ~ConvertCoordsProcessor() = default;
    virtual std::unique_ptr<ConvertCoordsProcessor> Clone() const = 0;

    /// Returns why the file is refused; empty when the header was written.
    virtual std::string WriteHeader(const P1FileDetails &details, IP1Reader &reader,
                                    const std::vector<P1HeaderRecord> &header, App::StreamWriter &output) = 0;
    /// Notes what later lines depend on, and how far the file has come.
    virtual void Follow(std::string_view line) = 0;
    virtual void ConvertLine(std::string_view line, int lineNumber) = 0;
    virtual void Finish() {}

    int inputCRSCode = 0;              ///< of CRS A in the file's own database; 0 when its header doesn't define it
    std::vector<std::string> comments; ///< for the header
    std::string text;                  ///< converted lines, each with CR LF
    ConvertTally tally;
    std::vector<std::string> notes; ///< of `WriteHeader`, for the log
    std::string lineName;           ///< of the last position that was followed
    std::optional<int> shotPoint;

    /// Empties `text`.
    void WriteText(App::StreamWriter &output);

  protected:
    void AddLine(std::string_view line) { text.append(line).append("\r\n"); }

    const ConvertCoordsProcessParms &parms_;
    ConvertPoints points_;
};

} // namespace Domain
