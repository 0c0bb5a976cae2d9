/*
 * Describes the header records that define CRSs, their datums, projections and axes, and the
 * transformations between them, with one struct for each record type. A struct's `Fields` hands
 * its members to a visitor `f` in the order of the record's fields, with their labels and flags,
 * so the order of the calls is part of the format and must not be changed for looks. Where the
 * format differs between revisions, `f.revision` decides which fields take part. Records about the
 * same CRS or transformation are tied together by the number they repeat, not by pointers. The
 * aliases at the end wrap the structs as records for the rest of the program.
 */
#pragma once

#include "px11/entities/px11_entity.h"

#include <cstdint>
#include <string>
#include <vector>

/// The common header's records of coordinate reference systems and transformations, HC,1,3,0 to HC,1,9,1.
namespace Domain::Px11 {

// Identifies a CRS by its EPSG code and the database it was taken from, without spelling out its
// datum, projection or axes. `CRSNumber` is the file's own number, by which other records mean
// this CRS.
struct HC_CoordinateReferenceSystemImplicitIdentification : EntityOf<RecordType::HC_1_3_0> {
    std::string Description = "CRS Number/EPSG Code/Name/Source";
    std::int32_t CRSNumber = NullInteger;
    std::int32_t EPSGCRSCode = NullInteger;
    std::string CRSName;
    std::string EPSGDatabaseVersion;
    App::DateTime EPSGDatabaseDate;
    std::string EPSGDatabaseSource;
    std::string AnyOtherDetails;

    // The EPSG code, not the file's own `CRSNumber`. It is `NullInteger` if the code was left
    // blank, so a caller has to expect that. The other overrides below follow the same pattern,
    // with the code of the thing that their record describes.
    std::int32_t GetRefNumber() const override { return EPSGCRSCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("CRS Number", CRSNumber);
        // A CRS that isn't in the EPSG database has no code, so a blank is allowed here, while
        // number and name are still expected.
        f("EPSG CRS Code", EPSGCRSCode, MayBeBlank);
        f("CRS Name", CRSName);
        f("Version of EPSG-compliant database referenced", EPSGDatabaseVersion, MayBeBlank);
        f("Date of EPSG-compliant database referenced", EPSGDatabaseDate, MayBeBlank);
        f("Source of EPSG-compliant database referenced", EPSGDatabaseSource, MayBeBlank);
        f("Any Other Details", AnyOtherDetails, MayBeBlank);
    }
};

// Ties CRSs to a version identifier. It holds no EPSG code and leaves `GetRefNumber` to the base.
struct HC_CoordinateReferenceSystemRelatedFileVersion : EntityOf<RecordType::HC_1_3_1> {
    std::string Description = "File Version";
    // A list within one field, so that one record can cover several CRSs that share a version.
    std::vector<std::int32_t> CRSNumbers;
    std::int32_t VersionIdentifier = NullInteger;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("CRS Number", CRSNumbers);
        f("Version Identifier", VersionIdentifier);
    }
};

// Opens the explicit definition of a CRS. The records from HC,1,4,1 to HC,1,6,1 add its parts and
// repeat its number, so changing a number here means changing it there too.
struct HC_CoordinateReferenceSystemDetails_ExplicitDefinition : EntityOf<RecordType::HC_1_4_0> {
    std::string Description = "CRS Number/EPSG Code/Type/Name";
    std::int32_t CRSNumber = NullInteger;
    std::int32_t EPSGCRSCode = NullInteger;
    // The type is given twice, as a code and as a name. Both are kept as they were given, so code
    // that fills the struct must keep them in step.
    std::int32_t CRSTypeCode = NullInteger;
    std::string CRSType;
    std::string CRSName;

    std::int32_t GetRefNumber() const override { return EPSGCRSCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("CRS Number", CRSNumber);
        f("EPSG CRS Code", EPSGCRSCode, MayBeBlank);
        f("CRS Type Code", CRSTypeCode);
        f("CRS Type", CRSType);
        f("CRS Name", CRSName);
    }
};

// Links a compound CRS to its horizontal part. If compound CRS 3 consists of horizontal CRS 1 and
// vertical CRS 2, this record holds 3 and 1, and the HC,1,4,2 record holds 3 and 2.
struct HC_CompoundCRSHorizontalCRSIdentification : EntityOf<RecordType::HC_1_4_1> {
    std::string Description = "Compound Horizontal CRS";
    std::int32_t CompoundCRSNumber = NullInteger;
    std::int32_t HorizontalCRSNumber = NullInteger;
    std::int32_t EPSGHorizontalCRSCode = NullInteger;
    std::string HorizontalCRSName;

    std::int32_t GetRefNumber() const override { return EPSGHorizontalCRSCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Compound CRS Number", CompoundCRSNumber);
        f("Horizontal CRS Number", HorizontalCRSNumber);
        // The code stands in the middle of the record, so the condition also moves the name.
        // Before `Version11` the name directly follows the horizontal CRS number, and without this
        // test it would be taken for the code.
        if (f.revision >= Px11Revision::Version11) {
            f("EPSG Horizontal CRS Code", EPSGHorizontalCRSCode, MayBeBlank);
        }
        f("Horizontal CRS Name", HorizontalCRSName);
    }
};

// The vertical counterpart of HC,1,4,1, tied to it by the same compound number.
struct HC_CompoundCRSVerticalCRSIdentification : EntityOf<RecordType::HC_1_4_2> {
    std::string Description = "Compound Vertical CRS";
    std::int32_t CompoundCRSNumber = NullInteger;
    std::int32_t VerticalCRSNumber = NullInteger;
    std::int32_t EPSGVerticalCRSCode = NullInteger;
    std::string VerticalCRSName;

    std::int32_t GetRefNumber() const override { return EPSGVerticalCRSCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Compound CRS Number", CompoundCRSNumber);
        f("Vertical CRS Number", VerticalCRSNumber);
        // As in the horizontal record, the name moves up by one field before `Version11`.
        if (f.revision >= Px11Revision::Version11) {
            f("EPSG Vertical CRS Code", EPSGVerticalCRSCode, MayBeBlank);
        }
        f("Vertical CRS Name", VerticalCRSName);
    }
};

// Names the CRS from which another one is derived, as a projected CRS is from a geographic one.
// `CRSNumber` is the derived CRS and `BaseCRSNumber` the one it rests on.
struct HC_BaseCRSDetails : EntityOf<RecordType::HC_1_4_3> {
    std::string Description = "Base CRS Details";
    std::int32_t CRSNumber = NullInteger;
    std::int32_t BaseCRSNumber = NullInteger;
    std::int32_t EPSGBaseCRSCode = NullInteger;
    std::string BaseCRSName;

    std::int32_t GetRefNumber() const override { return EPSGBaseCRSCode; }

    void Fields(auto &f) {
        // The wording depends on the revision, so it is passed along. The initial value of
        // `Description` is right for 2.0 only.
        f.Fixed(Description, f.revision >= Px11Revision::Version20 ? "Base CRS Details" : "Base Geographic CRS");
        f("CRS Number", CRSNumber);
        f("Base CRS Number", BaseCRSNumber);
        f("EPSG Base CRS Code", EPSGBaseCRSCode, MayBeBlank);
        // This field is the last one, so leaving it out in older files doesn't move the others.
        if (f.revision >= Px11Revision::Version11) {
            f("Base CRS Name", BaseCRSName);
        }
    }
};

// The record grows at its end with the revisions: four fields with the description before
// `Version11`, five from there on, and seven from `Version20`.
struct HC_GeodeticDatumDetails : EntityOf<RecordType::HC_1_4_4> {
    std::string Description = "Geodetic Datum";
    std::int32_t CRSNumber = NullInteger;
    std::int32_t EPSGDatumCode = NullInteger;
    std::string DatumName;
    App::DateTime RealizationEpoch;
    App::DateTime PublicationDate;
    double FrameReferenceEpoch = NullReal; ///< given for dynamic datums

    std::int32_t GetRefNumber() const override { return EPSGDatumCode; }

    void Fields(auto &f) {
        const bool isVersion2 = f.revision >= Px11Revision::Version20;
        // Has to be settled before the first field, because the description depends on it,
        // although the epoch itself comes last. While a line is being read the member isn't filled
        // yet, so `f` is asked for the text as well. With an epoch of 2010.0 a 2.0 record is
        // called "Dynamic Geodetic Datum", but a 1.1 record stays "Geodetic Datum", as it has no
        // field for the epoch.
        const bool isDynamic = isVersion2 && (FrameReferenceEpoch != NullReal || f.HasText(11));
        f.Fixed(Description, isDynamic ? "Dynamic Geodetic Datum" : "Geodetic Datum");
        f("CRS Number", CRSNumber);
        f("EPSG Datum Code", EPSGDatumCode, MayBeBlank);
        f("Datum name", DatumName);
        if (f.revision >= Px11Revision::Version11) {
            f("Realization Epoch", RealizationEpoch, MayBeBlank);
        }
        if (isVersion2) {
            f("Publication Date", PublicationDate, MayBeBlank);
            f("Frame Reference Epoch", FrameReferenceEpoch, MayBeBlank);
        }
    }
};

struct HC_PrimeMeridianDetails : EntityOf<RecordType::HC_1_4_5> {
    std::string Description = "Prime Meridian";
    std::int32_t CRSNumber = NullInteger;
    std::int32_t EPSGPrimeMeridianCode = NullInteger;
    std::string PrimeMeridianName;
    // Untyped at first, because the way the number is written depends on its unit, and the unit
    // code comes after it in the record.
    Variant GreenwichLongitude;
    std::int32_t UnitCode = NullInteger;
    std::string UnitsOfMeasureName;

    std::int32_t GetRefNumber() const override { return EPSGPrimeMeridianCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("CRS Number", CRSNumber);
        f("EPSG Prime Meridian Code", EPSGPrimeMeridianCode, MayBeBlank);
        f("Prime Meridian name", PrimeMeridianName);
        f("Greenwich Longitude", GreenwichLongitude);
        f("Unit Code", UnitCode);
        f("Units of Measure Name", UnitsOfMeasureName);
    }
};

struct HC_EllipsoidDetails : EntityOf<RecordType::HC_1_4_6> {
    std::string Description = "Ellipsoid";
    std::int32_t CRSNumber = NullInteger;
    std::int32_t EPSGEllipsoidCode = NullInteger;
    std::string EllipsoidName;
    // A plain number, unlike the longitude of the prime meridian: a length needs no special
    // notation. The unit code that follows belongs to this axis.
    double SemiMajorAxis = NullReal;
    std::int32_t UnitCode = NullInteger;
    std::string UnitsOfMeasureName;
    double InverseFlattening = NullReal;

    std::int32_t GetRefNumber() const override { return EPSGEllipsoidCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("CRS Number", CRSNumber);
        f("EPSG Ellipsoid Code", EPSGEllipsoidCode, MayBeBlank);
        f("Ellipsoid Name", EllipsoidName);
        // `AllDigits` matters for both shape values, as rounding them would describe another
        // ellipsoid. With an axis of 6378137 m, an inverse flattening of 298.26 instead of
        // 298.257223563 moves the semi-minor axis by about 0.2 m.
        f("Semi-major axis (a)", SemiMajorAxis, AllDigits);
        f("Unit Code", UnitCode);
        f("Units of Measure Name", UnitsOfMeasureName);
        // A ratio, so the unit given before doesn't apply to it.
        f("Inverse flattening (1/f)", InverseFlattening, AllDigits);
    }
};

// Takes the place of the geodetic datum for a height or depth CRS, which needs neither ellipsoid
// nor prime meridian.
struct HC_VerticalDatumDetails : EntityOf<RecordType::HC_1_4_7> {
    std::string Description = "Vertical Datum";
    std::int32_t CRSNumber = NullInteger;
    std::int32_t EPSGDatumCode = NullInteger;
    std::string DatumName;

    std::int32_t GetRefNumber() const override { return EPSGDatumCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("CRS Number", CRSNumber);
        f("EPSG Datum Code", EPSGDatumCode, MayBeBlank);
        f("Datum Name", DatumName);
    }
};

// Has the same fields as the vertical datum, but is a type of its own because `EntityOf` binds a
// struct to one record type.
struct HC_EngineeringDatumDetails : EntityOf<RecordType::HC_1_4_8> {
    std::string Description = "Engineering Datum";
    std::int32_t CRSNumber = NullInteger;
    std::int32_t EPSGDatumCode = NullInteger;
    std::string DatumName;

    std::int32_t GetRefNumber() const override { return EPSGDatumCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("CRS Number", CRSNumber);
        f("EPSG Datum Code", EPSGDatumCode, MayBeBlank);
        f("Datum Name", DatumName);
    }
};

// The first of three kinds of records that together describe a projection: this one names it,
// HC,1,5,1 gives its method, and HC,1,5,2 gives the parameters. They are joined by `CRSNumber`,
// and their EPSG codes are of different kinds: operation, method and parameter.
struct HC_ProjectionConversionDetails : EntityOf<RecordType::HC_1_5_0> {
    std::string Description = "Projection or Conversion";
    std::int32_t CRSNumber = NullInteger;
    std::int32_t EPSGCoordinateOperationCode = NullInteger;
    std::string ProjectionConversionName;

    std::int32_t GetRefNumber() const override { return EPSGCoordinateOperationCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("CRS Number", CRSNumber);
        f("EPSG Coordinate Operation Code", EPSGCoordinateOperationCode, MayBeBlank);
        f("Projection/Conversion Name", ProjectionConversionName);
    }
};

struct HC_ProjectionConversionMethodDetails : EntityOf<RecordType::HC_1_5_1> {
    std::string Description = "Projection Method or Conversion Method";
    std::int32_t CRSNumber = NullInteger;
    std::int32_t EPSGCoordinateOperationMethodCode = NullInteger;
    std::string CoordinateOperationMethodName;
    // Declares how many parameters the method has; it isn't derived from the parameter records. A
    // Transverse Mercator projection has 5, and so goes with five HC,1,5,2 records.
    std::int32_t NumberOfParameters = NullInteger;

    std::int32_t GetRefNumber() const override { return EPSGCoordinateOperationMethodCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("CRS Number", CRSNumber);
        // Not marked `MayBeBlank`, unlike the code of the projection itself: a projection may be a
        // local one without a code, but its method is what tells which formulas to use.
        f("EPSG Coordinate Operation Method Code", EPSGCoordinateOperationMethodCode);
        f("Coordinate Operation Method Name", CoordinateOperationMethodName);
        f("Number of Parameters", NumberOfParameters);
    }
};

// Holds one parameter, so a projection has as many of these records as it has parameters, with the
// same `CRSNumber`.
struct HC_ProjectionConversionParameterDetails : EntityOf<RecordType::HC_1_5_2> {
    std::string ParameterName;
    std::int32_t CRSNumber = NullInteger;
    std::int32_t EPSGCoordinateOperationParameterCode = NullInteger;
    // Either an angle, a length or a scale, depending on the parameter. That is why the type is
    // left open and every value brings its own unit.
    Variant ParameterValue;
    std::int32_t UnitCode = NullInteger;
    std::string UnitsOfMeasureName;

    std::int32_t GetRefNumber() const override { return EPSGCoordinateOperationParameterCode; }

    void Fields(auto &f) {
        // The description field carries the parameter's name here. It is data that differs from
        // record to record, so it goes through `Description` and not through `Fixed`, which is for
        // set wording.
        f.Description("Parameter Name", ParameterName);
        f("CRS Number", CRSNumber);
        f("EPSG Coordinate Operation Parameter Code", EPSGCoordinateOperationParameterCode);
        f("Parameter Value", ParameterValue);
        f("Unit Code", UnitCode);
        f("Units of Measure Name", UnitsOfMeasureName);
    }
};

struct HC_CoordinateSystemDetails : EntityOf<RecordType::HC_1_6_0> {
    std::string Description = "Coordinate System";
    std::int32_t CRSNumber = NullInteger;
    std::int32_t EPSGCoordinateSystemCode = NullInteger;
    std::string CoordinateSystemName;
    std::int32_t CoordinateSystemTypeReference = NullInteger;
    std::string CoordinateSystemTypeName;
    // Tells how many axes to expect, and so how many HC,1,6,1 records belong to the CRS. It is 2
    // for easting and northing, and 1 for a height.
    std::int32_t Dimension = NullInteger;

    std::int32_t GetRefNumber() const override { return EPSGCoordinateSystemCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("CRS Number", CRSNumber);
        f("EPSG Coordinate System Code", EPSGCoordinateSystemCode, MayBeBlank);
        f("Coordinate System Name", CoordinateSystemName);
        f("Coordinate System Type Reference", CoordinateSystemTypeReference);
        f("Coordinate System Type Name", CoordinateSystemTypeName);
        f("Dimension", Dimension);
    }
};

// Describes one axis, found by `CRSNumber` and `CoordinateOrder` together. The number alone isn't
// enough, as a CRS with two axes has two of these records.
struct HC_CoordinateAxisDetails : EntityOf<RecordType::HC_1_6_1> {
    std::string Description = "Coordinate System Axis n";
    std::int32_t CRSNumber = NullInteger;
    // Counts from 1. `SetCRSCoordinateDataType` ignores an order outside 1 to 3.
    std::int32_t CoordinateOrder = NullInteger;
    std::int32_t EPSGCoordinateAxisCode = NullInteger;
    std::string AxisName;
    std::string AxisOrientation;
    std::string AxisAbbreviation;
    // Belongs to this axis alone, so the axes of one CRS can differ in unit, such as degrees for
    // the position and metres for the height.
    std::int32_t UnitCode = NullInteger;
    std::string UnitsOfMeasureName;

    std::int32_t GetRefNumber() const override { return EPSGCoordinateAxisCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("CRS Number", CRSNumber);
        f("Coordinate Order", CoordinateOrder);
        f("EPSG Coordinate Axis Code", EPSGCoordinateAxisCode, MayBeBlank);
        f("Axis Name", AxisName);
        f("Axis Orientation", AxisOrientation);
        f("Axis Abbreviation", AxisAbbreviation);
        f("Unit Code", UnitCode);
        f("Units of Measure Name", UnitsOfMeasureName);
    }
};

// Does for a transformation what HC,1,3,0 does for a CRS: it refers to the EPSG database instead
// of giving method and parameters. Transformations have numbers of their own, which are not to be
// mixed up with CRS numbers.
struct HC_CoordinateTransformationImplicitIdentification : EntityOf<RecordType::HC_1_7_0> {
    std::string Description = "Transformation Number/EPSG Code/Name/Source";
    std::int32_t CoordinateTransformationNumber = NullInteger;
    std::int32_t EPSGCoordinateOperationCode = NullInteger;
    std::string TransformationName;
    std::string EPSGDatabaseVersion;
    App::DateTime EPSGDatabaseDate;
    std::string EPSGDatabaseSource;
    std::string AnyOtherDetails;

    std::int32_t GetRefNumber() const override { return EPSGCoordinateOperationCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Coordinate Transformation Number", CoordinateTransformationNumber);
        f("EPSG Coordinate Operation Code", EPSGCoordinateOperationCode, MayBeBlank);
        f("Transformation Name", TransformationName);
        f("Version of EPSG-compliant database referenced", EPSGDatabaseVersion, MayBeBlank);
        f("Date of EPSG-compliant database referenced", EPSGDatabaseDate, MayBeBlank);
        f("Source of EPSG-compliant database referenced", EPSGDatabaseSource, MayBeBlank);
        f("Any Other Details", AnyOtherDetails, MayBeBlank);
    }
};

// Opens the explicit definition of a transformation. The HC,1,8,1 to HC,1,8,4 records repeat its
// number and add the CRSs, the method and the parameters.
struct HC_CoordinateTransformationName : EntityOf<RecordType::HC_1_8_0> {
    std::string Description = "Transformation Number/EPSG Code/Name";
    std::int32_t CoordinateTransformationNumber = NullInteger;
    std::int32_t EPSGCoordinateOperationCode = NullInteger;
    std::string TransformationName;
    // The record has no unit field for the accuracy, and the value may be missing altogether.
    Variant TransformationAccuracy;

    std::int32_t GetRefNumber() const override { return EPSGCoordinateOperationCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Coordinate Transformation Number", CoordinateTransformationNumber);
        f("EPSG Coordinate Operation Code", EPSGCoordinateOperationCode, MayBeBlank);
        f("Transformation Name", TransformationName);
        f("Transformation Accuracy", TransformationAccuracy, MayBeBlank);
    }
};

// Gives the direction of the transformation, from source to target, so swapping the two turns its
// meaning round. With an EPSG code for either side there is no single one to answer with. Like the
// three structs after it, this one leaves `GetRefNumber` to the base, and callers read the codes
// from the members.
struct HC_CoordinateTransformationDetails : EntityOf<RecordType::HC_1_8_1> {
    std::string Description = "Source CRS/Target CRS/Version";
    std::int32_t CoordinateTransformationNumber = NullInteger;
    std::int32_t SourceCRSNumber = NullInteger;
    std::int32_t SourceCRSEPSGCode = NullInteger;
    std::string SourceCRSName;
    std::int32_t TargetCRSNumber = NullInteger;
    std::int32_t TargetCRSEPSGCode = NullInteger;
    std::string TargetCRSName;
    std::string TransformationVersion;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Coordinate Transformation Number", CoordinateTransformationNumber);
        f("Source CRS Number", SourceCRSNumber);
        f("Source CRS EPSG Code", SourceCRSEPSGCode, MayBeBlank);
        f("Source CRS Name", SourceCRSName);
        f("Target CRS Number", TargetCRSNumber);
        f("Target CRS EPSG Code", TargetCRSEPSGCode, MayBeBlank);
        f("Target CRS Name", TargetCRSName);
        f("Transformation Version", TransformationVersion, MayBeBlank);
    }
};

struct HC_CoordinateTransformationMethodDetails : EntityOf<RecordType::HC_1_8_2> {
    std::string Description = "Transformation Method";
    std::int32_t CoordinateTransformationNumber = NullInteger;
    std::int32_t CoordinateOperationMethodCode = NullInteger;
    std::string CoordinateOperationMethodName;
    // An integer and not a `bool`, so that a value that wasn't given, `NullInteger`, remains
    // distinct from 0.
    std::int32_t OperationReversibleFlag = NullInteger;
    std::int32_t NumberOfParameters = NullInteger;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Coordinate Transformation Number", CoordinateTransformationNumber);
        f("Coordinate Operation Method Code", CoordinateOperationMethodCode);
        f("Coordinate Operation Method Name", CoordinateOperationMethodName);
        f("Operation Reversible Flag", OperationReversibleFlag);
        f("Number of Parameters", NumberOfParameters);
    }
};

// For a parameter whose values are in a file, such as a grid of shifts. It holds the file's name
// where HC,1,8,4 has a value, and therefore has no unit.
struct HC_TransformationParameterFileDetails : EntityOf<RecordType::HC_1_8_3> {
    std::string ParameterName;
    std::int32_t CoordinateTransformationNumber = NullInteger;
    std::int32_t CoordinateOperationParameterCode = NullInteger;
    std::string ParameterFileName;
    // Matters when the transformation is run from target to source. A shift of 84.87 m, for
    // example, has to be applied as -84.87 m on the way back, while other parameters keep their
    // sign.
    std::int32_t OperationParameterSignReversal = NullInteger;

    void Fields(auto &f) {
        f.Description("Parameter Name", ParameterName);
        f("Coordinate Transformation Number", CoordinateTransformationNumber);
        f("Coordinate Operation Parameter Code", CoordinateOperationParameterCode);
        f("Parameter File Name", ParameterFileName);
        f("Operation Parameter Sign Reversal", OperationParameterSignReversal);
    }
};

// For a parameter that is given directly, as one number with its unit. The sign reversal has the
// same meaning as for a parameter file.
struct HC_TransformationParameterDetails : EntityOf<RecordType::HC_1_8_4> {
    std::string ParameterName;
    std::int32_t CoordinateTransformationNumber = NullInteger;
    std::int32_t CoordinateOperationParameterCode = NullInteger;
    Variant ParameterValue;
    std::int32_t UnitCode = NullInteger;
    std::string UnitsOfMeasureName;
    std::int32_t OperationParameterSignReversal = NullInteger;

    void Fields(auto &f) {
        // As with projection parameters, the name takes the place of a set description.
        f.Description("Parameter Name", ParameterName);
        f("Coordinate Transformation Number", CoordinateTransformationNumber);
        f("Coordinate Operation Parameter Code", CoordinateOperationParameterCode);
        f("Parameter Value", ParameterValue);
        f("Unit Code", UnitCode);
        f("Units of Measure Name", UnitsOfMeasureName);
        f("Operation Parameter Sign Reversal", OperationParameterSignReversal);
    }
};

/// A point whose coordinates the line gives in several CRSs, here in one of them.
template <RecordType Type> struct ExamplePointEntityOf : EntityOf<Type> {
    std::string Description = "Example Point Conversion";
    std::int32_t PointNumber = NullInteger;
    std::string PointName;
    std::int32_t CRSNumber = NullInteger;
    // Untyped because one line can mix CRSs, for example degrees in the first and metres in the
    // second. The type follows from `CRSNumber` and the position of the coordinate.
    Variant Coordinate1, Coordinate2, Coordinate3;

  protected:
    // The part that both example point records have in common. A derived struct calls it from its
    // `Fields` and may add fields after it.
    void PointFields(auto &f) {
        f.Fixed(Description);
        f("Point Number", PointNumber);
        f("Point Name", PointName);
        // From here on the fields repeat for every further CRS on the line, while those above are
        // given once. A line with point 1 in CRS 1 and CRS 2 stands for two entities, both with
        // point number 1. Moving a field across this call changes how often it is expected.
        f.Group();
        f("CRS Number", CRSNumber);
        f("Coordinate 1", Coordinate1);
        f("Coordinate 2", Coordinate2);
        // Blank for a CRS with two axes.
        f("Coordinate 3", Coordinate3, MayBeBlank);
    }
};

struct HC_ExamplePointConversion : ExamplePointEntityOf<RecordType::HC_1_9_0> {
    void Fields(auto &f) { PointFields(f); }
};

struct HC_Examplepointconversion_involvingadynamicCRS : ExamplePointEntityOf<RecordType::HC_1_9_1> {
    double CoordinateEpoch = NullReal;

    void Fields(auto &f) {
        // Has to come first: the epoch follows the third coordinate and so lies within the
        // repeating part, which gives each CRS of the line an epoch of its own. It may be blank,
        // since a static CRS on the same line needs none.
        PointFields(f);
        f("Coordinate Epoch", CoordinateEpoch, MayBeBlank);
    }
};

} // namespace Domain::Px11

namespace Domain {

using PxRecord_HC130 = PxRecordOf<Px11::HC_CoordinateReferenceSystemImplicitIdentification>;
using PxRecord_HC131 = PxRecordOf<Px11::HC_CoordinateReferenceSystemRelatedFileVersion>;
using PxRecord_HC140 = PxRecordOf<Px11::HC_CoordinateReferenceSystemDetails_ExplicitDefinition>;
using PxRecord_HC141 = PxRecordOf<Px11::HC_CompoundCRSHorizontalCRSIdentification>;
using PxRecord_HC142 = PxRecordOf<Px11::HC_CompoundCRSVerticalCRSIdentification>;
using PxRecord_HC143 = PxRecordOf<Px11::HC_BaseCRSDetails>;
using PxRecord_HC144 = PxRecordOf<Px11::HC_GeodeticDatumDetails>;
using PxRecord_HC145 = PxRecordOf<Px11::HC_PrimeMeridianDetails>;
using PxRecord_HC146 = PxRecordOf<Px11::HC_EllipsoidDetails>;
using PxRecord_HC147 = PxRecordOf<Px11::HC_VerticalDatumDetails>;
using PxRecord_HC148 = PxRecordOf<Px11::HC_EngineeringDatumDetails>;
using PxRecord_HC150 = PxRecordOf<Px11::HC_ProjectionConversionDetails>;
using PxRecord_HC151 = PxRecordOf<Px11::HC_ProjectionConversionMethodDetails>;
using PxRecord_HC152 = PxRecordOf<Px11::HC_ProjectionConversionParameterDetails>;
using PxRecord_HC160 = PxRecordOf<Px11::HC_CoordinateSystemDetails>;
using PxRecord_HC161 = PxRecordOf<Px11::HC_CoordinateAxisDetails>;
using PxRecord_HC170 = PxRecordOf<Px11::HC_CoordinateTransformationImplicitIdentification>;
using PxRecord_HC180 = PxRecordOf<Px11::HC_CoordinateTransformationName>;
using PxRecord_HC181 = PxRecordOf<Px11::HC_CoordinateTransformationDetails>;
using PxRecord_HC182 = PxRecordOf<Px11::HC_CoordinateTransformationMethodDetails>;
using PxRecord_HC183 = PxRecordOf<Px11::HC_TransformationParameterFileDetails>;
using PxRecord_HC184 = PxRecordOf<Px11::HC_TransformationParameterDetails>;
using PxRecord_HC190 = PxRecordOf<Px11::HC_ExamplePointConversion>;
using PxRecord_HC191 = PxRecordOf<Px11::HC_Examplepointconversion_involvingadynamicCRS>;

} // namespace Domain
