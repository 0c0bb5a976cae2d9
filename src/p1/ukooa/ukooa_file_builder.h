#pragma once

#include "foundation/stream_writer.h"
#include "p1/ukooa/ukooa_records.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

/// Formats that a builder writes. Not to be mixed up with `DataFormat`.
enum class UkooaFormat { P190 = 0, SPS10 = 1, SPS21 = 2, P698 = 4 };

struct UkooaFileBuilderParms {
    bool WriteWaterDepth = true;
    bool WriteTime = true;
    bool PositionsOnly = false;
    bool HighResolutionTime = false;
    bool SPSExtendedRecord = false;
    bool SPSTimeRecord = false;
    std::string TimeRecordName;
    int NorthingMode = 0; ///< how northings of 10,000,000 and more are written
    bool SPSIntegerCoordinates = false;
};

struct UkooaHeader {
    UkooaGeneralHeader general;
    std::vector<std::string> headerLines; ///< written as they stand
    std::vector<std::string> comments;
};

/// Writes a P1/90, SPS or P6/98 file line by line, in the order of the calls; the caller knows the file's order:
/// header, shots, `WriteEOF`. The output stays with the caller, who closes it and learns there whether all was written.
class UkooaFileBuilder {
  public:
    virtual ~UkooaFileBuilder() = default;

    virtual void WriteHeader(const UkooaHeader &header) = 0;
    virtual void WriteGeneralRecords(const UkooaGeneralHeader &general) = 0;
    virtual void WriteGeodetics(const UkooaGeodeticsStrings &geodetics) = 0;
    virtual void WriteEPSGRecords(const UkooaGeodeticsStrings &geodetics) = 0;
    virtual void WriteWaypoint(double easting, double northing) = 0;
    /// Cut or filled to 80 bytes.
    virtual void WriteLine(std::string_view line) = 0;
    virtual void WriteRawLine(std::string_view line) = 0;
    virtual void WriteHeaderRecord(std::string_view id, std::string_view label, std::string_view value) = 0;
    virtual void WriteComment(std::string_view text) = 0;
    virtual void WriteComments(const std::vector<std::string> &texts) = 0;
    virtual void WriteCommentRecord(std::string_view label, std::string_view value) = 0;
    virtual void WriteCommentRecordIfSet(std::string_view label, std::string_view value) = 0;
    virtual void WriteDetailsRecord(std::string_view id, std::string_view label, const UkooaDetailsEntry &entry) = 0;
    virtual void WriteDataRecord(const UkooaDataRecord &record) = 0;
    virtual void WritePartialDataRecord(const UkooaDataRecordPartial &record) = 0;
    virtual void WriteShotReceivers(const UkooaRxRecordsForShot &receivers) = 0;
    virtual void WriteFRecord(const UkooaFRecord &record) = 0;
    virtual void WriteEOF() = 0;
    virtual std::string CommentRecordId() const = 0;

    /// A northing was written less 10,000,000.
    bool NorthingReduced = false;
};

std::unique_ptr<UkooaFileBuilder> MakeUkooaFileBuilder(UkooaFormat format, App::StreamWriter &output,
                                                       const UkooaFileBuilderParms &parms);

} // namespace Domain
