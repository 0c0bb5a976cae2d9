#pragma once

#include "foundation/math/angles.h"
#include "p1/ukooa/ukooa_file_builder.h"

namespace Domain {

/// "603000.74N" or "0030542.83E". False when the degrees have no room.
bool AddP190Angle(Utils::ColumnLine &line, double radians, Utils::AngleKind kind);

/// How easting and northing go into their 9 columns each, in a `UkooaFileBuilderParms::NorthingMode`.
struct P190GridFormat {
    P190GridFormat(double northing, int northingMode, int largeEastingDecimals);

    int eastingDecimals = 1;
    int northingDecimals = 1;
    double reduction = 0; ///< taken off the northing
};

/// Writes P1/90 files.
class P190FileBuilder final : public UkooaFileBuilder {
  public:
    P190FileBuilder(App::StreamWriter &output, const UkooaFileBuilderParms &parms)
        : UkooaFileBuilder(output, parms, 5) {}

    void WriteGeneralRecords(const UkooaGeneralHeader &general) override;
    void WriteGeodetics(const UkooaGeodeticsStrings &geodetics) override;
    std::string CommentRecordId() const override { return "H2600"; }
    void WriteDataRecord(const UkooaDataRecord &record) override;
    void WritePartialDataRecord(const UkooaDataRecordPartial &record) override;
    void WriteShotReceivers(const UkooaRxRecordsForShot &receivers) override;

  private:
    void WriteVessels(const std::vector<UkooaVesselDetails> &vessels);
    void AddAngle(double radians, Utils::AngleKind kind);
    void AddPosition(double latitude, double longitude, double easting, double northing);
    void AddCoordinates(double easting, double northing, int largeEastingDecimals);
    void AddReceiver(const UkooaRxRecord &receiver);
};

} // namespace Domain
