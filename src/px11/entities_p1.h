/*
 * Describes the position records of a P1/11 file as values, built in layers. A shared base holds
 * the common members and three partial field lists, for point, coordinates and quality. The
 * derived structs call these between fields of their own, which gives each record the order of its
 * line. P1 and S1 share one complete list, while an R1 line repeats its receiver part, with one
 * entity per receiver.
 */
#pragma once

#include "px11/px11_entity.h"

#include <cstdint>
#include <string>
#include <vector>

/// The records that only P1/11 files have.
namespace Domain::Px11 {

/// What the position records P1, S1 and R1 have in common.
template <RecordType Type> struct PositionEntityOf : EntityOf<Type> {
    std::int32_t RecordVersion = NullInteger;
    std::string AcquisitionLineName;
    std::string PreplotLineName;
    Variant AcquisitionPointNumber;
    Variant PreplotPointNumber;
    std::int32_t IndexNumber = NullInteger;
    Variant Time;
    std::int32_t RecordTypeNumber = NullInteger;
    Variant CoordinateA1, CoordinateA2, CoordinateA3;
    Variant CoordinateB1, CoordinateB2, CoordinateB3;
    Variant CoordinateC1, CoordinateC2, CoordinateC3;
    Variant ErrorEllipseSemiMajorAxis;
    Variant ErrorEllipseSemiMinorAxis;
    Variant ErrorEllipseAzimuth;
    Variant ErrorEllipseVerticalAxis;
    REF AdditionalQualityMeasures;
    REF AdditionalDataFields;

  protected:
    // Covers just the start of the line. The records differ in what follows, so this base has no
    // `Fields`, and a new record type must call the three parts itself, in the order of its line.
    void PointFields(auto &f) {
        f("Record Version", RecordVersion);
        f("Acquisition Line Name", AcquisitionLineName);
        f("Preplot Line Name", PreplotLineName, MayBeBlank);
        f("Acquisition Point Number", AcquisitionPointNumber);
        f("Preplot Point Number", PreplotPointNumber, MayBeBlank);
        f("Index Number", IndexNumber);
        f("Time", Time);
    }
    /// Of the receivers in an R1 line only the first has coordinates B and C.
    void CoordinateFields(auto &f) {
        f("CRS A Coordinate 1", CoordinateA1);
        f("CRS A Coordinate 2", CoordinateA2);
        f("CRS A Coordinate 3", CoordinateA3, MayBeBlank);
        f("CRS B Coordinate 1", CoordinateB1, FirstItemOnly);
        f("CRS B Coordinate 2", CoordinateB2, FirstItemOnly);
        f("CRS B Coordinate 3", CoordinateB3, FirstItemOnly | MayBeBlank);
        f("CRS C Coordinate 1", CoordinateC1, FirstItemOnly | MayBeBlank | FullOnly);
        f("CRS C Coordinate 2", CoordinateC2, FirstItemOnly | MayBeBlank | FullOnly);
        f("CRS C Coordinate 3", CoordinateC3, FirstItemOnly | MayBeBlank | FullOnly);
    }
    void QualityFields(auto &f) {
        f("Error Ellipse Horizontal Semi Major Axis or Radial Error Estimate", ErrorEllipseSemiMajorAxis,
          MayBeBlank | FullOnly);
        f("Error Ellipse Horizontal Semi Minor Axis", ErrorEllipseSemiMinorAxis, MayBeBlank | FullOnly);
        f("Error Ellipse Horizontal Azimuth", ErrorEllipseAzimuth, MayBeBlank | FullOnly);
        f("Error Ellipse Vertical Axis or Height Error Estimate", ErrorEllipseVerticalAxis, MayBeBlank | FullOnly);
        f("Additional Quality Measures", AdditionalQualityMeasures, MayBeBlank | FullOnly);
    }
};

/// P1 and S1: the position of a node, and of the source that fired.
template <RecordType Type> struct NodePositionEntityOf : PositionEntityOf<Type> {
    std::vector<std::int32_t> ObjectReferenceNumbers;
    std::vector<std::string> ObjectShortNames;

    void Fields(auto &f) {
        // `this->` is needed because the base class depends on Type; without it the compiler would
        // not look for the name there. The R1 record has a fixed base and does without.
        this->PointFields(f);
        f("Object Reference Number", ObjectReferenceNumbers);
        f("Object Short Name", ObjectShortNames);
        f("Record Type Number", this->RecordTypeNumber);
        // Keeps the place of a field that has no member, so that the coordinates stay at their
        // position in the line.
        f.Skip("(Dummy field)");
        this->CoordinateFields(f);
        this->QualityFields(f);
        f("Additional Data Fields", this->AdditionalDataFields, MayBeBlank);
    }
};

struct P1_PositionRecord : NodePositionEntityOf<RecordType::P1> {};

struct P1_FiredEnergySourcePositionRecord : NodePositionEntityOf<RecordType::S1> {};

/// One receiver of a line.
struct P1_ReceiverPositionRecord : PositionEntityOf<RecordType::R1> {
    std::int32_t ObjectReferenceNumber = NullInteger;
    std::string ObjectShortName;
    Variant ReceiverGroupNumber;

    void Fields(auto &f) {
        PointFields(f);
        f("Object Reference Number", ObjectReferenceNumber);
        f("Object Short Name", ObjectShortName);
        f("Record Type Number", RecordTypeNumber);
        // Fields before this call stand once in the line and are shared by its receivers; those
        // after it belong to one receiver. A line with three receivers gives three entities with
        // the same point and object, each with its own group number and coordinates A.
        f.Group();
        f("Receiver Group Number", ReceiverGroupNumber);
        CoordinateFields(f);
        QualityFields(f);
        // Carries FullOnly besides MayBeBlank, unlike the same field in P1 and S1, so the flags
        // have to be changed in both lists separately.
        f("Additional Data Fields", AdditionalDataFields, MayBeBlank | FullOnly);
    }
};

} // namespace Domain::Px11

namespace Domain {

using PxRecord_P1 = PxRecordOf<Px11::P1_PositionRecord>;
using PxRecord_R1 = PxRecordOf<Px11::P1_ReceiverPositionRecord>;
using PxRecord_S1 = PxRecordOf<Px11::P1_FiredEnergySourcePositionRecord>;

} // namespace Domain
