/*
 * Checks the common header records: each Check enters the numbers that its record defines, looks
 * up those that it refers to, and keeps data types, names and dimensions for the records that
 * follow. Units lead to time reference systems and coordinate axes, and these lead to the types of
 * times and coordinates, so definitions have to be checked before the records that use them.
 * Register holds steps that rest on entries made by other records' Check functions, such as the
 * axis types of a compound CRS or the objects that tow another.
 */
#include "px11/checks/checks_hc.h"

#include "px11/values/code_tables.h"

namespace Domain::Px11 {

using enum RefType;

namespace {

/// From here on a file defines its own attributes and receiver types.
constexpr std::int32_t FirstUserCode = 100;

/// What comes from an EPSG dataset has to say which one.
void CheckEPSGDataset(auto &e, CheckContext &c) {
    // Without a reference number nothing is asked for. Otherwise the three fields are tested one
    // by one, so that each missing one gets its own finding.
    if (e.GetRefNumber() != NullInteger) {
        c.Mandatory(e.EPSGDatabaseVersion);
        c.Mandatory(e.EPSGDatabaseDate);
        c.Mandatory(e.EPSGDatabaseSource);
    }
}

} // namespace

void Check(HC_FileIdentificationRecordv2 &e, CheckContext &c) {
    c.Use(FORMATREF, e.FormatCode);
    c.refs.SetFormatVersion(e.FormatVersionNumber);
}

void Check(HC_FileIdentificationRecord &e, CheckContext &c) {
    c.Use(FORMATREF, e.FormatCode);
    c.refs.SetFormatVersion(e.FormatVersionNumber);
}

void Check(HC_Fileversionhistory &e, CheckContext &c) { c.Define(VERREF, e.VersionIdentifier); }

// Enters a unit with its name, quantity type and data type. A base unit must have blank conversion
// factors; a derived one must name a unit that is already defined and give the four factors.
void Check(HC_UnitsofMeasureDefinition &e, CheckContext &c) {
    c.Define(UNITREF, e.UnitNumber);
    c.refs.DefineName(UNITREF, e.UnitNumber, e.UnitName);
    c.refs.SetQuantityTypeName(e.UnitNumber, e.QuantityTypeName);
    if (e.BaseUnitNumber <= 0) { // blank, mostly
        c.ShouldBeBlank(e.ConversionFactorA, "Conversion Factor A for base unit");
        c.ShouldBeBlank(e.ConversionFactorB, "Conversion Factor B for base unit");
        c.ShouldBeBlank(e.ConversionFactorC, "Conversion Factor C for base unit");
        c.ShouldBeBlank(e.ConversionFactorD, "Conversion Factor D for base unit");
    } else {
        c.Use(UNITREF, e.BaseUnitNumber);
        // The quantity type is compared with the base unit's only for units that carry an EPSG
        // code.
        if (e.EPSGUnitCode > 0) {
            c.refs.CheckQuantityTypeName(e.BaseUnitNumber, e.QuantityTypeName);
        }
        // Base value = (A + B * value) / (C + D * value): what is blank becomes the factor that changes nothing.
        const auto complete = [&c](double &factor, std::string_view label, double neutral) {
            // The finding is made first, and then the record itself is changed, so later readers
            // of the entity meet a usable factor instead of a blank.
            if (!c.Mandatory(factor, label)) {
                factor = neutral;
            }
        };
        // With all four blank the result is (0 + 1 * value) / (1 + 0 * value), the value itself.
        // With only B given as 0.3048, a value of 10 becomes 3.048.
        complete(e.ConversionFactorA, "Conversion Factor A for non base unit", 0);
        complete(e.ConversionFactorB, "Conversion Factor B for non base unit", 1);
        complete(e.ConversionFactorC, "Conversion Factor C for non base unit", 1);
        complete(e.ConversionFactorD, "Conversion Factor D for non base unit", 0);
    }
    c.Use(DATATYPEREF, e.DataTypeReference);
    // TypeByUnit, the time reference systems, the axes and the auxiliary channels read this entry,
    // so it has to be there before their records are checked.
    c.types.UnitDataType.Set(e.UnitNumber, VariantDataType(e.DataTypeReference));
    // The comparison is exact: a source spelt in another way has its code treated as text.
    e.SourceUnitCode.SetDataType(e.SourceDescription == "EPSG Dataset" ? VariantDataType::Integer
                                                                       : VariantDataType::Text);
}

void Check(HC_ExampleUnitConversion &e, CheckContext &c) {
    c.Use(UNITREF, e.UnitNumber);
    c.TypeByUnit(e.Value, e.UnitNumber);
}

void Check(HC_TimeReferenceSystem &e, CheckContext &c) {
    c.Define(TRSREF, e.TRSNumber);
    c.UseCode(TIMEREF, e.TimeReferenceCode, e.ReferenceDescription);
    c.Use(UNITREF, e.UnitCode);
    // The reference date is tested only where the flag says that times are relative.
    if (e.RelativeFlag == 1) {
        c.refs.CheckValidDate(e.ReferenceDate, "Reference Date");
    }
    // A time reference system takes over the data type of its unit, and TypeTimeByTRS later passes
    // it on to the times themselves.
    c.types.TRSDataType.Set(e.TRSNumber, c.types.UnitDataType.Get(e.UnitCode));
}

void Check(HC_ExampleTimeConversions &e, CheckContext &c) {
    c.Use(TRSREF, e.TRSNumber);
    c.TypeTimeByTRS(e.TimeValue, e.TRSNumber);
}

// Number, EPSG code and name are laid down here. The explicit definition and other records that
// mention the CRS are compared with them, so this record must be checked first.
void Check(HC_CoordinateReferenceSystemImplicitIdentification &e, CheckContext &c) {
    c.Define(CRSREF, e.CRSNumber);
    c.refs.DefineEPSGCode(CRSREF, e.CRSNumber, e.EPSGCRSCode);
    c.refs.DefineName(CRSREF, e.CRSNumber, e.CRSName);
    CheckEPSGDataset(e, c);
}

void Check(HC_CoordinateReferenceSystemRelatedFileVersion &e, CheckContext &c) {
    c.Use(CRSREF, e.CRSNumbers);
    c.Use(VERREF, e.VersionIdentifier);
}

// Looks the number up instead of defining it, since the implicit identification has done that, and
// compares the EPSG code and name with the ones given there.
void Check(HC_CoordinateReferenceSystemDetails_ExplicitDefinition &e, CheckContext &c) {
    c.Use(CRSREF, e.CRSNumber);
    c.UseCode(CRSTYPEREF, e.CRSTypeCode, e.CRSType);
    c.EPSGCodeIfGiven(CRSREF, e.CRSNumber, e.EPSGCRSCode);
    c.Name(CRSREF, e.CRSNumber, e.CRSName);
    if (e.CRSTypeCode == 7) { // compound
        // Two horizontal axes and a vertical one. The Register functions of the two component
        // records fill in the types of these three.
        c.types.CRSDimension.Set(e.CRSNumber, 3);
    }
}

void Check(HC_CompoundCRSHorizontalCRSIdentification &e, CheckContext &c) {
    c.Use(CRSREF, e.CompoundCRSNumber);
    c.Use(CRSREF, e.HorizontalCRSNumber);
    c.EPSGCodeIfGiven(CRSREF, e.HorizontalCRSNumber, e.EPSGHorizontalCRSCode);
}

// The compound CRS takes its axes 1 and 2 from the horizontal CRS. The types of that CRS come from
// its axis records, which must have been checked by now, or there is nothing to copy.
void Register(HC_CompoundCRSHorizontalCRSIdentification &e, CheckContext &c) {
    for (const int order : {1, 2}) {
        const VariantDataType type = c.types.GetCRSCoordinateDataType(e.HorizontalCRSNumber, order);
        c.types.SetCRSCoordinateDataType(e.CompoundCRSNumber, order, type);
    }
}

void Check(HC_CompoundCRSVerticalCRSIdentification &e, CheckContext &c) {
    c.Use(CRSREF, e.CompoundCRSNumber);
    c.Use(CRSREF, e.VerticalCRSNumber);
    c.EPSGCodeIfGiven(CRSREF, e.VerticalCRSNumber, e.EPSGVerticalCRSCode);
}

// The only axis of the vertical CRS, its number 1, becomes axis 3 of the compound CRS.
void Register(HC_CompoundCRSVerticalCRSIdentification &e, CheckContext &c) {
    const VariantDataType type = c.types.GetCRSCoordinateDataType(e.VerticalCRSNumber, 1);
    c.types.SetCRSCoordinateDataType(e.CompoundCRSNumber, 3, type);
}

void Check(HC_BaseCRSDetails &e, CheckContext &c) {
    c.Use(CRSREF, e.CRSNumber);
    c.Use(CRSREF, e.BaseCRSNumber);
    c.EPSGCodeIfGiven(CRSREF, e.BaseCRSNumber, e.EPSGBaseCRSCode);
    // The name of the base CRS is compared only from this revision on; the number and a given EPSG
    // code are tested for earlier ones too.
    if (c.Revision() >= Px11Revision::Version11) {
        c.Name(CRSREF, e.BaseCRSNumber, e.BaseCRSName);
    }
}

void Check(HC_GeodeticDatumDetails &e, CheckContext &c) { c.Use(CRSREF, e.CRSNumber); }

void Check(HC_PrimeMeridianDetails &e, CheckContext &c) {
    c.Use(CRSREF, e.CRSNumber);
    c.UseUnit(e.UnitCode, e.UnitsOfMeasureName);
    c.TypeByUnit(e.GreenwichLongitude, e.UnitCode);
}

void Check(HC_EllipsoidDetails &e, CheckContext &c) {
    c.Use(CRSREF, e.CRSNumber);
    c.UseUnit(e.UnitCode, e.UnitsOfMeasureName);
}

void Check(HC_VerticalDatumDetails &e, CheckContext &c) { c.Use(CRSREF, e.CRSNumber); }

void Check(HC_EngineeringDatumDetails &e, CheckContext &c) { c.Use(CRSREF, e.CRSNumber); }

void Check(HC_ProjectionConversionDetails &e, CheckContext &c) { c.Use(CRSREF, e.CRSNumber); }

void Check(HC_ProjectionConversionMethodDetails &e, CheckContext &c) { c.Use(CRSREF, e.CRSNumber); }

// The parameter's value has no type of its own: it takes that of its unit, so an angle and a
// length can be read differently.
void Check(HC_ProjectionConversionParameterDetails &e, CheckContext &c) {
    c.Use(CRSREF, e.CRSNumber);
    c.UseUnit(e.UnitCode, e.UnitsOfMeasureName);
    c.TypeByUnit(e.ParameterValue, e.UnitCode);
}

void Check(HC_CoordinateSystemDetails &e, CheckContext &c) {
    c.Use(CRSREF, e.CRSNumber);
    c.UseCode(CSTYPEREF, e.CoordinateSystemTypeReference, e.CoordinateSystemTypeName);
    // The axis records ask for this type to decide whether a unit may be missing, so this record
    // has to come before them. TypeCoordinates reads the dimension to know how many coordinates to
    // expect.
    c.refs.SetCoordinateSystemType(e.CRSNumber, e.CoordinateSystemTypeReference);
    c.types.CRSDimension.Set(e.CRSNumber, e.Dimension);
}

void Check(HC_CoordinateAxisDetails &e, CheckContext &c) {
    c.Use(CRSREF, e.CRSNumber);
    // Holds for an affine axis without a unit; with a unit the type comes from the unit's
    // definition.
    VariantDataType type = VariantDataType::FloatingPoint;
    const bool isAffine = c.refs.GetCoordinateSystemType(e.CRSNumber) == 1;
    // An axis of another coordinate system goes through the unit check even when its unit is
    // blank, so that the lack is noticed.
    if (!isAffine || e.UnitCode != NullInteger) { // the axes of a bin grid may go without a unit
        c.UseUnit(e.UnitCode, e.UnitsOfMeasureName);
        type = c.types.UnitDataType.Get(e.UnitCode);
    }
    c.types.SetCRSCoordinateDataType(e.CRSNumber, e.CoordinateOrder, type);
}

void Check(HC_CoordinateTransformationImplicitIdentification &e, CheckContext &c) {
    c.Define(COTRANSREF, e.CoordinateTransformationNumber);
    CheckEPSGDataset(e, c);
}

void Check(HC_CoordinateTransformationName &e, CheckContext &c) {
    c.Use(COTRANSREF, e.CoordinateTransformationNumber);
    // Set outright, as no unit is consulted for the accuracy.
    e.TransformationAccuracy.SetDataType(VariantDataType::FloatingPoint);
}

// Source and target must be CRSs defined earlier. Their names are compared in each case, their
// EPSG codes only where given.
void Check(HC_CoordinateTransformationDetails &e, CheckContext &c) {
    c.Use(COTRANSREF, e.CoordinateTransformationNumber);
    c.Use(CRSREF, e.SourceCRSNumber);
    c.Use(CRSREF, e.TargetCRSNumber);
    c.Name(CRSREF, e.SourceCRSNumber, e.SourceCRSName);
    c.Name(CRSREF, e.TargetCRSNumber, e.TargetCRSName);
    c.EPSGCodeIfGiven(CRSREF, e.SourceCRSNumber, e.SourceCRSEPSGCode);
    c.EPSGCodeIfGiven(CRSREF, e.TargetCRSNumber, e.TargetCRSEPSGCode);
}

void Check(HC_CoordinateTransformationMethodDetails &e, CheckContext &c) {
    c.Use(COTRANSREF, e.CoordinateTransformationNumber);
}

void Check(HC_TransformationParameterFileDetails &e, CheckContext &c) {
    c.Use(COTRANSREF, e.CoordinateTransformationNumber);
}

void Check(HC_TransformationParameterDetails &e, CheckContext &c) {
    c.Use(COTRANSREF, e.CoordinateTransformationNumber);
    c.UseUnit(e.UnitCode, e.UnitsOfMeasureName);
    c.TypeByUnit(e.ParameterValue, e.UnitCode);
}

void Check(HC_ExamplePointConversion &e, CheckContext &c) { c.Use(CRSREF, e.CRSNumber); }

// The coordinates wait for this step because a compound CRS gets its axis types in the Register
// functions above; typed in Check, its example points could find no types yet.
void Register(HC_ExamplePointConversion &e, CheckContext &c) {
    c.TypeCoordinates(e.CRSNumber, e.Coordinate1, e.Coordinate2, e.Coordinate3);
}

void Check(HC_Examplepointconversion_involvingadynamicCRS &e, CheckContext &c) { c.Use(CRSREF, e.CRSNumber); }

void Register(HC_Examplepointconversion_involvingadynamicCRS &e, CheckContext &c) {
    c.TypeCoordinates(e.CRSNumber, e.Coordinate1, e.Coordinate2, e.Coordinate3);
}

void Check(HC_GeneralSurveyConfigurationInformation &e, CheckContext &c) {
    c.UseUnit(e.OffsetModeUnitCode, e.OffsetModeUnitName);
}

void Check(HC_ProductionSystemInformation &e, CheckContext &c) { c.Define(PRODSYSREF, e.SystemReferenceNumber); }

void Check(HC_ProductionSystemAttributes &e, CheckContext &c) {
    c.Use(PRODSYSREF, e.SystemReferenceNumber);
    // Attribute 99 is looked up among the codes of the formats, while 100 is taken as the file's
    // own and entered together with its name.
    if (e.AttributeReferenceNumber >= FirstUserCode) {
        // Entered without Define, which would make a finding of the same attribute on a second
        // system.
        c.refs.AddReference(PSATTREF, e.AttributeReferenceNumber);
        c.refs.DefineName(PSATTREF, e.AttributeReferenceNumber, e.AttributeName);
    } else {
        c.UseCode(PSATTREF, e.AttributeReferenceNumber, e.AttributeName);
    }
    c.TypeAttribute(e.AttributeValue, e.AttributeUnits, e.AttributeUnitName);
}

void Check(HC_AuxiliaryChannelDefinition &e, CheckContext &c) {
    c.Use(PRODSYSREF, e.RecordingSystemRefNumber);
    // A channel needn't belong to a group; a blank number must not be entered as one.
    if (e.GroupNumber != NullInteger) {
        c.Define(AUXGROUPREF, e.GroupNumber);
    }
    c.Define(AUXREF, e.ChannelNumber);
    c.Use(TRSREF, e.TRSNumber);
    if (c.refs.FileType() == 2) { // only P2/11 files hold the channels' values
        c.UseUnit(e.UnitCode, e.UnitName);
    }
    // Kept by channel number for other file types too, although the unit is not checked for them.
    c.types.AuxChannelDataType.Set(e.ChannelNumber, c.types.UnitDataType.Get(e.UnitCode));
    c.types.AuxChannelTRS.Set(e.ChannelNumber, e.TRSNumber);
}

void Check(HC_AttributeRecordTypeDefinition &e, CheckContext &c) {
    const std::int32_t number = e.AttributeRecordTypeNumber;
    c.Use(PRODSYSREF, e.SystemReferenceNumber);
    c.Define(PSATTTYPEREF, number);
    c.Use(TRSREF, e.TRSNumber);
    c.Use(DATATYPEREF, e.PointNumberFormatCode);
    // The format code is itself a data type number, so it can be kept directly as the type of the
    // point numbers in these attribute records.
    c.types.AttributeRecordPointNumberType.Set(number, VariantDataType(e.PointNumberFormatCode));
    c.types.AttributeRecordTRS.Set(number, e.TRSNumber);
    c.DefineExtensions(PSATTTYPEREF, number, e.NumberOfRecordExtensionFields, e.RecordExtensionFieldDefinitions,
                       EventAttributeExtension);
}

void Check(HC_ReceiverTypeDefinition &e, CheckContext &c) {
    // Receiver types share the number range of the objects, so a number used by both is a finding.
    // The second entry marks the number as a receiver type, which a plain object's number is not.
    c.Define(OBJREF, e.ReceiverTypeReferenceNumber);
    c.Define(OBJREF_RX, e.ReceiverTypeReferenceNumber);
    // Added as a plain reference, whereas the short names of objects are defined as unique.
    c.refs.AddTextReference(OBJNAME, e.ReceiverTypeShortName);
    c.refs.SetObjectName(e.ReceiverTypeReferenceNumber, e.ReceiverTypeShortName);
    // Earlier revisions end here, and their type code is not looked at.
    if (c.Revision() < Px11Revision::Version20) {
        return;
    }
    if (e.ReceiverTypeReferenceCode >= FirstUserCode) {
        c.refs.AddReference(RXTYPEREF, e.ReceiverTypeReferenceCode);
    } else {
        c.UseCode(RXTYPEREF, e.ReceiverTypeReferenceCode, e.ReceiverType);
    }
}

void Check(HC_ReceiverAttributes_LandandOBSseismic &e, CheckContext &c) {
    c.UseCode(RXATTREF, e.AttributeReferenceNumber, e.AttributeName);
    c.TypeAttribute(e.AttributeValue, e.AttributeUnits, e.AttributeUnitName);
}

// Both lookups are needed: the number of a vessel, say, would pass the first, but only a receiver
// type passes the second.
void Register(HC_ReceiverAttributes_LandandOBSseismic &e, CheckContext &c) {
    c.Use(OBJREF, e.ReceiverTypeReferenceNumber);
    c.Use(OBJREF_RX, e.ReceiverTypeReferenceNumber);
}

// Enters an object with its names, type and towing object, and works out which gun array it
// belongs to. The towing objects are looked up in Register.
void Check(HC_ObjectSummaryInformation &e, CheckContext &c) {
    const std::int32_t type = e.ObjectTypeReferenceCode;
    const auto &towedBy = e.TowedByObjectRefNumbers;
    c.Define(OBJREF, e.ObjectReferenceNumber);
    c.refs.DefineUniqueTextReference(ObjectFullName, e.ObjectFullName);
    c.refs.DefineUniqueTextReference(OBJNAME, e.ObjectShortName);
    c.refs.SetObjectName(e.ObjectReferenceNumber, e.ObjectShortName);
    c.refs.SetObjectType(e.ObjectReferenceNumber, type);
    c.refs.SetObjectTypeName(type, e.ObjectType);
    if (!towedBy.empty()) {
        // Of several towing objects the first one counts as the towing object.
        c.refs.SetTowingObject(e.ObjectReferenceNumber, towedBy.front());
    }
    // Which types are the user's own depends on the revision. Those are entered as found; the
    // others must match the code and name of the formats.
    if (IsUserDefinedObjectType(type, c.Revision())) {
        c.refs.AddReference(OBJTYPEREF, type);
    } else {
        c.UseCode(OBJTYPEREF, type, e.ObjectType);
    }
    c.Use(PRODSYSREF, e.SystemsOnThisObject);
    // A source is its own gun array, and a gun string belongs to the object that tows it: source
    // 10 maps to 10, and string 11 towed by 10 maps to 10 as well. A string without a towing
    // object gets no entry.
    if (IsSourceObjectType(type, c.Revision())) {
        c.types.GunArray.Set(e.ObjectReferenceNumber, e.ObjectReferenceNumber);
    } else if (type == 9 && !towedBy.empty()) { // gun string
        c.types.GunArray.Set(e.ObjectReferenceNumber, towedBy.front());
    }
    // With two or more towing objects there is no single point that the offsets could be measured
    // from, so they should be blank or zero.
    if (towedBy.size() > 1) {
        c.ShouldBeBlankOrZero(e.AcrossOffset);
        c.ShouldBeBlankOrZero(e.AlongOffset);
        c.ShouldBeBlankOrZero(e.AboveOffset);
    }
}

// Kept out of Check, where an object listed ahead of the one that tows it would seem to refer to
// an undefined number.
void Register(HC_ObjectSummaryInformation &e, CheckContext &c) { c.Use(OBJREF, e.TowedByObjectRefNumbers); }

void Check(HC_PositioningObjectAttributes &e, CheckContext &c) {
    c.UseCode(OBJATTREF, e.AttributeReferenceNumber, e.AttributeName);
    c.TypeAttribute(e.AttributeValue, e.AttributeUnits, e.AttributeUnitName);
}

// Split from Check for the same reason as the towing objects: the lookup needs the object's own
// record to have been entered.
void Register(HC_PositioningObjectAttributes &e, CheckContext &c) { c.Use(OBJREF, e.ObjectReferenceNumber); }

} // namespace Domain::Px11
