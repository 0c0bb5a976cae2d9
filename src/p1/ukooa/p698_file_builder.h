#pragma once

#include "p1/ukooa/ukooa_file_builder.h"

namespace Domain {

/// Writes the header of a P6/98 file, which describes a 3D bin grid; the format has no data records here.
class P698FileBuilder final : public UkooaFileBuilder {
  public:
    P698FileBuilder(App::StreamWriter &output, const UkooaFileBuilderParms &parms)
        : UkooaFileBuilder(output, parms, 6) {}

    void WriteGeneralRecords(const UkooaGeneralHeader &general) override;
    void WriteGeodetics(const UkooaGeodeticsStrings &geodetics) override;
    void WriteEPSGRecords(const UkooaGeodeticsStrings &geodetics) override;
    std::string CommentRecordId() const override { return "H2100"; }
    void WriteDataRecord(const UkooaDataRecord &) override { WriteLine({}); }

  private:
    void WriteBinGrid(const UkooaGeodeticsStrings &geodetics, const BinGridParms &grid);
};

} // namespace Domain
