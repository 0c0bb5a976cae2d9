/*
 * Checks P2/11 records that describe acquisition lines, magnetic variation, speed of sound and
 * tides. `Check` announces profile and port numbers, looks up references and stores what later
 * records need. `Register` sets the types of coordinates, which depend on CRS axes that may be
 * known only at the end of the header.
 */
#include "px11/checks/checks_p2.h"

namespace Domain::Px11 {

using enum RefType;

void Check(P2_AcquisitionLineDetails &e, CheckContext &c) {
    c.Define(ACQREF, e.AcqLineReferenceNumber);
    // The point number format is looked up from this revision on only.
    if (c.Revision() >= Px11Revision::Version20) {
        c.Use(DATATYPEREF, e.PointNumberFormatCode);
    }
}

void Check(P2_MagneticVariationGeneralInformation &e, CheckContext &c) {
    c.Use(CRSREF, e.CRSNumber);
    c.Use(UNITREF, e.MagneticVariationUnits);
    // The CRS and the type are kept once, without a number, because the data records are typed
    // without naming either. `Register` below reads both back.
    c.types.SetMagneticVariationCRS(e.CRSNumber);
    c.types.MagneticVariationType.Set(c.types.UnitDataType.Get(e.MagneticVariationUnits));
}

void Register(P2_MagneticVariationData &e, CheckContext &c) {
    c.TypeCoordinates(c.types.GetMagneticVariationCRS(), e.Coordinate1, e.Coordinate2, e.Coordinate3);
    const VariantDataType type = c.types.MagneticVariationType.Get();
    e.MagneticVariation.SetDataType(type);
    e.YearlySecularChange.SetDataType(type);
}

void Check(P2_ObservedSpeedofSoundDefinitions &e, CheckContext &c) {
    c.Define(VELREF, e.ProfileNumber);
    c.Use(TRSREF, e.TRSNumber);
    c.Use(CRSREF, e.CRSNumber);
    c.Use(UNITREF, e.DepthUnitCode);
    c.Use(UNITREF, e.VelocityUnitCode);
    c.Use(UNITREF, e.TemperatureUnitCode);
    // Salinity and conductivity may be left out, while the units above are looked up in any case.
    c.UseIfGiven(UNITREF, e.SalinityUnitCode);
    c.UseIfGiven(UNITREF, e.ConductivityUnitCode);
    c.DefineExtensions(VELREF, e.ProfileNumber, e.NumberOfRecordExtensionFields, e.RecordExtensionFieldDefinitions);
}

// The definition itself carries the time and place of the observation, so it is typed here by its
// own reference numbers and not through a table.
void Register(P2_ObservedSpeedofSoundDefinitions &e, CheckContext &c) {
    c.TypeTimeByTRS(e.TimeOfObservation, e.TRSNumber);
    c.TypeCoordinates(e.CRSNumber, e.Coordinate1, e.Coordinate2, e.Coordinate3);
}

void Check(P2_ObservedSpeedofSoundProfile &e, CheckContext &c) {
    c.Use(VELREF, e.ProfileNumber);
    c.Extensions(VELREF, e.ProfileNumber, e.AdditionalDataFields);
}

void Check(P2_TidalCorrectionPortDefinition &e, CheckContext &c) {
    c.Define(TIDALREF, e.PortNumber);
    c.Use(CRSREF, e.TidalDatumCRSNumber);
    c.Use(CRSREF, e.PortPositionCRSNumber);
    c.Use(TRSREF, e.TimeReference);
    c.Use(UNITREF, e.AmplitudeOrCorrectionUnitCode);
    c.Use(UNITREF, e.PhaseAngleUnitCode);
    c.Use(UNITREF, e.SpeedUnitCode);
    // Kept for the correction data, which name only the port and get the time system through it.
    c.types.TidalPortTRS.Set(e.PortNumber, e.TimeReference);
    c.DefineExtensions(TIDALREF, e.PortNumber, e.NumberOfRecordExtensionFields, e.RecordExtensionFieldDefinitions);
}

void Register(P2_TidalCorrectionPortDefinition &e, CheckContext &c) {
    c.TypeCoordinates(e.PortPositionCRSNumber, e.Coordinate1, e.Coordinate2, e.Coordinate3);
}

void Check(P2_TidalCorrectionHarmonicData &e, CheckContext &c) {
    c.Use(TIDALREF, e.PortNumber);
    c.Extensions(TIDALREF, e.PortNumber, e.AdditionalDataFields);
}

void Check(P2_TidalCorrectionCorrectionData &e, CheckContext &c) {
    c.TypeTimeByTRS(e.Time, c.types.TidalPortTRS.Get(e.PortNumber));
    c.Use(TIDALREF, e.PortNumber);
    c.Extensions(TIDALREF, e.PortNumber, e.AdditionalDataFields);
    // Both lists of additional fields are checked against the one set of extension definitions of
    // the port.
    c.Extensions(TIDALREF, e.PortNumber, e.AdditionalDataFields2);
}

} // namespace Domain::Px11
