#pragma once

#include "foundation/streams/stream_writer.h"
#include "foundation/text/column_line.h"
#include "p1/ukooa/ukooa_geodetics.h"
#include "p1/ukooa/ukooa_records.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

/// Formats that a builder writes. Not to be mixed up with `DataFormat`.
enum class UkooaFormat { P190 = 0, SPS10 = 1, SPS21 = 2, P698 = 4 };

struct UkooaFileBuilderParms {
    bool WriteWaterDepth = true;     ///< P1/90
    bool WriteTime = true;           ///< P1/90
    bool PositionsOnly = false;      ///< SPS records without depths and time
    bool HighResolutionTime = false; ///< seconds with 6 decimals, in longer lines
    bool SPSExtendedRecord = false;  ///< 27 more columns
    bool SPSTimeRecord = false;      ///< "C" records for those that are marked so
    std::string TimeRecordName;      ///< in "C" records, up to 7 characters
    /// P1/90 has no room for northings of 10,000,000 and more with their decimal. 0 writes them less 10,000,000, for
    /// grids in which readers add that again; 1 without the decimal; 2 writes no coordinate with a decimal.
    int NorthingMode = 0;
    bool SPSIntegerCoordinates = false;
};

struct UkooaHeader {
    UkooaGeneralHeader general;
    UkooaGeodeticsStrings geodetics;
    std::vector<std::string> headerLines; ///< written as they stand
    std::vector<std::string> comments;
};

/// Writes a P1/90, SPS or P6/98 file line by line, in the order of the calls; the caller knows the file's order:
/// header, shots, `WriteEOF`. The output stays with the caller, who closes it and learns there whether all was written.
/// Lines that are copied stay the bytes they are; texts of new header lines and comments are UTF-8.
class UkooaFileBuilder {
  public:
    virtual ~UkooaFileBuilder() = default;
    UkooaFileBuilder(const UkooaFileBuilder &) = delete;
    UkooaFileBuilder &operator=(const UkooaFileBuilder &) = delete;

    void WriteHeader(const UkooaHeader &header);
    virtual void WriteGeneralRecords(const UkooaGeneralHeader &general) = 0;
    virtual void WriteGeodetics(const UkooaGeodeticsStrings &geodetics) = 0;
    /// Code and name of the CRS; only P6/98 has records for them.
    virtual void WriteEPSGRecords(const UkooaGeodeticsStrings &geodetics);
    virtual void WriteHeaderRecord(std::string_view id, std::string_view label, std::string_view value);
    void WriteDetailsRecord(std::string_view id, std::string_view label, const UkooaDetailsEntry &entry);
    virtual std::string CommentRecordId() const = 0;
    void WriteComment(std::string_view text);
    void WriteComments(const std::vector<std::string> &texts);
    void WriteCommentRecord(std::string_view label, std::string_view value);
    void WriteCommentRecordIfSet(std::string_view label, std::string_view value);
    void WriteWaypoint(double easting, double northing);

    /// Cut or filled to 80 bytes.
    void WriteLine(std::string_view line);
    void WriteRawLine(std::string_view line) { output_.WriteLine(line); }
    virtual void WriteDataRecord(const UkooaDataRecord &record) = 0;
    /// Only P1/90 has these: other formats get an empty line, and no receivers.
    virtual void WritePartialDataRecord(const UkooaDataRecordPartial &record);
    virtual void WriteShotReceivers(const UkooaRxRecordsForShot &receivers);
    void WriteFRecord(const UkooaFRecord &record);
    void WriteEOF() { WriteLine("EOF"); }

    /// A northing was written less 10,000,000.
    bool NorthingReduced = false;

  protected:
    /// Ids of header records take so many columns, labels the rest up to column 32.
    UkooaFileBuilder(App::StreamWriter &output, const UkooaFileBuilderParms &parms, int headerIdWidth);

    // These add to `line_`. A number that its columns can't hold leaves them blank, and an error at the output.
    void AddNumber(double value, int width, int decimals) {
        if (!line_.AddNumber(value, width, decimals)) {
            ReportNoRoom(value);
        }
    }
    void AddInteger(int value, int width, char fill = ' ') {
        if (!line_.AddInteger(value, width, fill)) {
            ReportNoRoom(value);
        }
    }
    /// In 4 or 6 columns, without a decimal where that saves the number; `tooLarge` stands for one beyond that.
    void AddDepth(double value, int width, std::string_view tooLarge);
    void AddRecordTime(const UkooaRecordTime &time);
    /// With 6 decimals in 9 columns.
    void AddSeconds(double seconds);
    /// "Monday 16 December 2024 - 02:05pm", unless the header has a date.
    static std::string TapeDate(const UkooaGeneralHeader &general);

    const UkooaFileBuilderParms parms_;
    Utils::ColumnLine line_; ///< being put together

    void ReportNoRoom(double value);

  private:
    App::StreamWriter &output_;
    const int headerIdWidth_;
    std::string fitted_;
    bool noRoomReported_ = false;
};

/// Null for an unknown format.
std::unique_ptr<UkooaFileBuilder> MakeUkooaFileBuilder(UkooaFormat format, App::StreamWriter &output,
                                                       const UkooaFileBuilderParms &parms);

} // namespace Domain
