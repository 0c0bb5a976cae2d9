/*
 * Declares the SPS builder, which fills in the base class's header and data steps for both
 * versions of the format and keeps its own helpers for the parts of a data line.
 */
#pragma once

#include "p1/ukooa/ukooa_file_builder.h"

namespace Domain {

/// Writes SPS 1.0 and 2.1 files: headers and point records.
class SPSFileBuilder final : public UkooaFileBuilder {
  public:
    // Any format other than SPS21 gets the 1.0 layout. Ids are padded to 4 columns.
    SPSFileBuilder(UkooaFormat format, App::StreamWriter &output, const UkooaFileBuilderParms &parms)
        : UkooaFileBuilder(output, parms, 4), is21_(format == UkooaFormat::SPS21) {}

    void WriteGeneralRecords(const UkooaGeneralHeader &general) override;
    void WriteGeodetics(const UkooaGeodeticsStrings &geodetics) override;
    void WriteHeaderRecord(std::string_view id, std::string_view label, std::string_view value) override;
    std::string CommentRecordId() const override { return "H26"; }
    void WriteDataRecord(const UkooaDataRecord &record) override;

  private:
    void AddPointRecord(const UkooaDataRecord &record);
    void AddPositionRecord(const UkooaDataRecord &record);
    void AddTimeRecord(const UkooaDataRecord &record);
    void AddPoint(const UkooaDataRecord &record, int pointIndex);
    void AddCoordinates(const UkooaDataRecord &record);
    void AddExtension(const UkooaDataRecord &record);

    // Fixed for the whole file, since its headers and data lines must follow the same version.
    const bool is21_;
};

} // namespace Domain
