/*
 * Describes header records of a P2/11 file as structs, each with a Fields method that passes its
 * members in record order to a visitor f, the scheme also used for P1/11. Several subjects are
 * split in two: a definition with units and reference systems, and data records with the values,
 * which for sound and tides are joined to it by a profile or port number. In the data records a
 * call to Group divides what a line states once from what it repeats, and each repetition becomes
 * an entity. The first three includes bring in the other P2/11 headers, so including this one is
 * enough to get them all.
 */
#pragma once

#include "px11/entities/entities_p2_positioning.h"
#include "px11/entities/entities_p2_vessels.h"
#include "px11/entities/entities_preplot.h"
#include "px11/entities/px11_entity.h"

#include <cstdint>
#include <string>
#include <vector>

/// The records in the header of a P2/11 file: here those of acquisition lines and of what surrounds a survey, magnetic
/// variation, speed of sound and tides. Preplots, vessels and positioning have headers of their own.
namespace Domain::Px11 {

// The C2 counterpart of the P1/11 comment record: all content comes from the base, and just the
// record code differs.
struct P2_P2SpecificHeaderComment : RecordCommentEntityOf<RecordType::C2> {};

struct P2_AcquisitionLinePrefix : EntityOf<RecordType::H2_0_0_0> {
    std::string Description = "Line Prefix";
    // Kept apart from the line names: nothing here joins it to the LineName of the details record.
    std::string Prefix;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Prefix", Prefix);
    }
};

struct P2_AcquisitionLineDetails : EntityOf<RecordType::H2_0_0_1> {
    std::string Description = "Acquisition Line Details";
    // Optional in the record, so it can be NullInteger and cannot be relied on to identify a line;
    // the line name is the required field.
    std::int32_t AcqLineReferenceNumber = NullInteger;
    std::string LineName;
    std::int32_t LineSequenceNumber = NullInteger;
    std::string LineDescription;
    std::int32_t PointNumberFormatCode = NullInteger;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Acq. Line Reference Number", AcqLineReferenceNumber, MayBeBlank);
        f("Line name", LineName);
        f("Line sequence number", LineSequenceNumber, MayBeBlank);
        f("Line description", LineDescription, MayBeBlank);
        // The field exists from version 2.0 on, and there it is required. For an older revision it
        // is not passed at all, so the member stays NullInteger and the line ends with the
        // description. The visitor must know its revision before this call.
        if (f.revision >= Px11Revision::Version20) {
            f("Point Number Format Code", PointNumberFormatCode);
        }
    }
};

struct P2_MagneticVariationDescription : EntityOf<RecordType::H2_0_3_0> {
    std::string Description = "Magnetic Variation Strategy";
    std::string StrategyDescription;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Description of strategy used for application of magnetic variation", StrategyDescription);
    }
};

struct P2_MagneticVariationGeneralInformation : EntityOf<RecordType::H2_0_3_1> {
    std::string Description = "Magnetic Variation Definition";
    // A date, passed through the plain call. The time offset of the tidal corrections has the same
    // type but goes through f.Time, so the type alone does not tell how a value is written.
    App::DateTime ValidityDate;
    // The number of points the grid should have. The points come in records of their own, and
    // nothing here compares their number with this one.
    std::int32_t NumberOfPointsInGrid = NullInteger;
    std::int32_t CRSNumber = NullInteger;
    std::string SourceOfMagneticVariation;
    // Gives the unit for the values in the data records, which have no unit field themselves.
    std::int32_t MagneticVariationUnits = NullInteger;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Date for which the Magnetic Variation values are valid", ValidityDate);
        f("Number of points in grid", NumberOfPointsInGrid);
        f("CRS Number", CRSNumber);
        f("Source of Magnetic Variation", SourceOfMagneticVariation);
        f("Magnetic Variation Units", MagneticVariationUnits);
    }
};

/// One point of the grid.
struct P2_MagneticVariationData : EntityOf<RecordType::H2_0_3_2> {
    std::string Description = "Magnetic Variation Data";
    std::int32_t PointNumber = NullInteger;
    // Variants rather than doubles, so a coordinate is not tied to one form. The third is
    // optional, for positions given by two coordinates. The CRS they refer to is not in this
    // record but in the general information.
    Variant Coordinate1, Coordinate2, Coordinate3;
    Variant MagneticVariation;
    Variant YearlySecularChange;

    void Fields(auto &f) {
        f.Fixed(Description);
        // Just the heading comes before the repeating part, so the point number belongs to the
        // point: a line with three points gives three entities, each with its own number,
        // coordinates and variation.
        f.Group();
        f("Point Number", PointNumber);
        f("Coordinate 1", Coordinate1);
        f("Coordinate 2", Coordinate2);
        f("Coordinate 3", Coordinate3, MayBeBlank);
        f("Magnetic Variation", MagneticVariation);
        f("Yearly Secular change in Magnetic Variation at this point", YearlySecularChange);
    }
};

struct P2_ObservedSpeedofSoundDefinitions : EntityOf<RecordType::H2_0_4_0> {
    std::string Description = "Observed Speed of Sound Definition";
    // The key of the profile. The samples carry the same number, and it is their one link to the
    // units and position given here.
    std::int32_t ProfileNumber = NullInteger;
    std::int32_t TRSNumber = NullInteger;
    // A Variant, so the struct does not settle the type of the time; the TRS number passed just
    // before it says which time reference applies.
    Variant TimeOfObservation;
    std::int32_t CRSNumber = NullInteger;
    Variant Coordinate1, Coordinate2, Coordinate3;
    std::int32_t DepthUnitCode = NullInteger;
    std::int32_t VelocityUnitCode = NullInteger;
    std::int32_t TemperatureUnitCode = NullInteger;
    std::int32_t SalinityUnitCode = NullInteger;
    std::int32_t ConductivityUnitCode = NullInteger;
    std::string InstrumentDescription;
    std::string ComputationMethod;
    std::int32_t NumberOfRecordExtensionFields = NullInteger;
    // Describes the extra values that a sample holds in AdditionalDataFields. Without these
    // definitions those values cannot be interpreted.
    std::vector<REFDefinition> RecordExtensionFieldDefinitions;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Profile Number", ProfileNumber);
        f("TRS Number", TRSNumber);
        f("Time of Observation", TimeOfObservation);
        f("CRS Number", CRSNumber);
        f("Coordinate 1", Coordinate1);
        f("Coordinate 2", Coordinate2);
        f("Coordinate 3", Coordinate3, MayBeBlank);
        f("Depth Unit Code", DepthUnitCode);
        f("Velocity Unit Code", VelocityUnitCode);
        f("Temperature Unit Code", TemperatureUnitCode);
        // Salinity and conductivity are optional both here and in the samples, so a profile that
        // lacks them needs no units for them.
        f("Salinity Unit Code", SalinityUnitCode, MayBeBlank);
        f("Conductivity Unit Code", ConductivityUnitCode, MayBeBlank);
        f("Instrument description", InstrumentDescription);
        f("Computation Method", ComputationMethod);
        f("Number of Record Extension Fields Recorded for this node", NumberOfRecordExtensionFields);
        f("Record Extension Field Definition", RecordExtensionFieldDefinitions, MayBeBlank);
    }
};

/// One sample of a profile.
struct P2_ObservedSpeedofSoundProfile : EntityOf<RecordType::H2_0_4_1> {
    std::string Description = "Observed Speed of Sound";
    std::int32_t ProfileNumber = NullInteger;
    double Depth = NullReal;
    double Velocity = NullReal;
    double Temperature = NullReal;
    // NullReal when the sample has no salinity, which differs from a measured 0. The same holds
    // for temperature and conductivity, so test for it before computing with them.
    double Salinity = NullReal;
    double Conductivity = NullReal;
    REF AdditionalDataFields;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Profile Number", ProfileNumber);
        // The profile number above is shared by the samples of a line: two samples of profile 4 on
        // one line become two entities with ProfileNumber 4 and different depths.
        f.Group();
        f("Depth", Depth);
        f("Velocity", Velocity);
        f("Temperature", Temperature, MayBeBlank);
        f("Salinity", Salinity, MayBeBlank);
        f("Conductivity", Conductivity, MayBeBlank);
        f("Additional Data Fields", AdditionalDataFields, MayBeBlank);
    }
};

struct P2_TidalCorrectionPortDefinition : EntityOf<RecordType::H2_0_5_0> {
    std::string Description = "Tidal Correction Definition";
    // The key used by both kinds of tidal data, harmonic constituents and timed corrections.
    std::int32_t PortNumber = NullInteger;
    std::string PortName;
    std::string CountryCode;
    std::int32_t TidalDatumCRSNumber = NullInteger;
    std::int32_t PortPositionCRSNumber = NullInteger;
    Variant Coordinate1, Coordinate2, Coordinate3;
    std::int32_t TimeReference = NullInteger;
    // One code for two uses: the unit of the amplitudes in harmonic data, and of the corrections
    // in correction data.
    std::int32_t AmplitudeOrCorrectionUnitCode = NullInteger;
    std::int32_t PhaseAngleUnitCode = NullInteger;
    std::int32_t SpeedUnitCode = NullInteger;
    // The mean level to which the harmonic constituents are added. It is optional, so NullReal has
    // to be handled before it enters a sum.
    double HarmonicMeanValueZ0 = NullReal;
    std::string Comments;
    std::int32_t NumberOfRecordExtensionFields = NullInteger;
    std::vector<REFDefinition> RecordExtensionFieldDefinitions;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Port Number", PortNumber);
        f("Port Name", PortName);
        f("Country Code", CountryCode);
        f("Tidal Datum CRS Number", TidalDatumCRSNumber);
        f("Port Position CRS Number", PortPositionCRSNumber);
        f("Coordinate 1", Coordinate1);
        f("Coordinate 2", Coordinate2);
        f("Coordinate 3", Coordinate3, MayBeBlank);
        f("Time Reference", TimeReference);
        f("Amplitude or Correction Unit Code", AmplitudeOrCorrectionUnitCode);
        f("Phase Angle Unit Code", PhaseAngleUnitCode);
        f("Speed Unit Code", SpeedUnitCode);
        f("Harmonic Mean Value z0", HarmonicMeanValueZ0, MayBeBlank);
        f("Comments", Comments, MayBeBlank);
        f("Number of Record Extension Fields Recorded for this port", NumberOfRecordExtensionFields);
        f("Record Extension Field Definition", RecordExtensionFieldDefinitions, MayBeBlank);
    }
};

/// One constituent of a port.
struct P2_TidalCorrectionHarmonicData : EntityOf<RecordType::H2_0_5_1> {
    std::string Description = "Tidal Correction Harmonic Data";
    std::int32_t PortNumber = NullInteger;
    std::string ConstituentName;
    // Phase angle, amplitude and speed each have their own unit code in the port's definition, so
    // a constituent cannot be evaluated without finding that port first.
    double PhaseAngle = NullReal;
    double Amplitude = NullReal;
    double Speed = NullReal;
    // Text and not a number, as an extended Doodson number is a code read digit by digit, in which
    // leading zeros count.
    std::string ExtendedDoodsonNumber;
    REF AdditionalDataFields;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Port Number", PortNumber);
        // Repeats from the constituent name on, so the constituents on a line share its port
        // number.
        f.Group();
        f("Constituent Name", ConstituentName);
        f("Phase Angle", PhaseAngle);
        f("Amplitude", Amplitude);
        f("Speed", Speed);
        f("Extended Doodson Number (XDO)", ExtendedDoodsonNumber, MayBeBlank);
        f("Additional Data Fields", AdditionalDataFields, MayBeBlank);
    }
};

/// A line has a first correction, which all its entities carry, and further ones at offsets from its time: one per
/// entity.
struct P2_TidalCorrectionCorrectionData : EntityOf<RecordType::H2_0_5_2> {
    std::string Description = "Tidal Correction Data";
    std::int32_t PortNumber = NullInteger;
    Variant Time;
    // The correction at Time itself. It is repeated in each entity of a line, so code that
    // collects corrections must take it once per line: a line with three further corrections gives
    // three entities but four values.
    double Correction = NullReal;
    REF AdditionalDataFields;
    // Relative to Time, not a moment of its own, although its type is a date and time. The moment
    // of Correction2 is Time plus this offset.
    App::DateTime TimeOffset;
    double Correction2 = NullReal;
    REF AdditionalDataFields2;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Port Number", PortNumber);
        f("Time", Time);
        f("Correction", Correction);
        f("Additional Data Fields", AdditionalDataFields, MayBeBlank);
        // The shared part here is longer than in the other data records: port, time, first
        // correction and its additional data. Moving this call up would make the first correction
        // part of the repetition and change how a line is divided.
        f.Group();
        // Goes through Time instead of the plain call because the member's type is also used for
        // dates, and this field holds a time alone.
        f.Time("Time Offset", TimeOffset, MayBeBlank);
        f("Correction 2", Correction2);
        f("Additional Data Fields 2", AdditionalDataFields2, MayBeBlank);
    }
};

} // namespace Domain::Px11

namespace Domain {

using PxRecord_C2 = PxRecordOf<Px11::P2_P2SpecificHeaderComment>;
using PxRecord_H2000 = PxRecordOf<Px11::P2_AcquisitionLinePrefix>;
using PxRecord_H2001 = PxRecordOf<Px11::P2_AcquisitionLineDetails>;
using PxRecord_H2030 = PxRecordOf<Px11::P2_MagneticVariationDescription>;
using PxRecord_H2031 = PxRecordOf<Px11::P2_MagneticVariationGeneralInformation>;
using PxRecord_H2032 = PxRecordOf<Px11::P2_MagneticVariationData>;
using PxRecord_H2040 = PxRecordOf<Px11::P2_ObservedSpeedofSoundDefinitions>;
using PxRecord_H2041 = PxRecordOf<Px11::P2_ObservedSpeedofSoundProfile>;
using PxRecord_H2050 = PxRecordOf<Px11::P2_TidalCorrectionPortDefinition>;
using PxRecord_H2051 = PxRecordOf<Px11::P2_TidalCorrectionHarmonicData>;
using PxRecord_H2052 = PxRecordOf<Px11::P2_TidalCorrectionCorrectionData>;

} // namespace Domain
