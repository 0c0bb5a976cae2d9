#include "px11/checks/checks_hc.h"

#include "px11/code_tables.h"

namespace Domain::Px11 {

using enum RefType;

void Check(HC_FileIdentificationRecordv2 &e, CheckContext &c) {
    c.Use(FORMATREF, e.FormatCode);
    c.refs.SetFormatVersion(e.FormatVersionNumber);
}

void Check(HC_FileIdentificationRecord &e, CheckContext &c) {
    c.Use(FORMATREF, e.FormatCode);
    c.refs.SetFormatVersion(e.FormatVersionNumber);
}

void Check(HC_CoordinateReferenceSystemImplicitIdentification &e, CheckContext &c) {
    c.Define(CRSREF, e.CRSNumber);
    c.refs.DefineEPSGCode(CRSREF, e.CRSNumber, e.EPSGCRSCode);
    c.refs.DefineName(CRSREF, e.CRSNumber, e.CRSName);
    if (e.EPSGCRSCode != NullInteger) {
        c.Mandatory(e.EPSGDatabaseVersion);
        c.Mandatory(e.EPSGDatabaseDate);
        c.Mandatory(e.EPSGDatabaseSource);
    }
}

void Check(HC_CoordinateReferenceSystemDetails_ExplicitDefinition &e, CheckContext &c) {
    c.Use(CRSREF, e.CRSNumber);
    c.UseCode(CRSTYPEREF, e.CRSTypeCode, e.CRSType);
    c.EPSGCodeIfGiven(CRSREF, e.CRSNumber, e.EPSGCRSCode);
    c.Name(CRSREF, e.CRSNumber, e.CRSName);
    if (e.CRSTypeCode == 7) { // compound
        c.types.CRSDimension.Set(e.CRSNumber, 3);
    }
}

void Check(HC_CompoundCRSHorizontalCRSIdentification &e, CheckContext &c) {
    c.Use(CRSREF, e.CompoundCRSNumber);
    c.Use(CRSREF, e.HorizontalCRSNumber);
    c.EPSGCodeIfGiven(CRSREF, e.HorizontalCRSNumber, e.EPSGHorizontalCRSCode);
}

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

void Register(HC_CompoundCRSVerticalCRSIdentification &e, CheckContext &c) {
    const VariantDataType type = c.types.GetCRSCoordinateDataType(e.VerticalCRSNumber, 1);
    c.types.SetCRSCoordinateDataType(e.CompoundCRSNumber, 3, type);
}

void Check(HC_GeodeticDatumDetails &e, CheckContext &c) { c.Use(CRSREF, e.CRSNumber); }

void Check(HC_CoordinateSystemDetails &e, CheckContext &c) {
    c.Use(CRSREF, e.CRSNumber);
    c.UseCode(CSTYPEREF, e.CoordinateSystemTypeReference, e.CoordinateSystemTypeName);
    c.refs.SetCoordinateSystemType(e.CRSNumber, e.CoordinateSystemTypeReference);
    c.types.CRSDimension.Set(e.CRSNumber, e.Dimension);
}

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
        c.refs.SetTowingObject(e.ObjectReferenceNumber, towedBy.front());
    }
    if (IsUserDefinedObjectType(type, c.Revision())) {
        c.refs.AddReference(OBJTYPEREF, type);
    } else {
        c.UseCode(OBJTYPEREF, type, e.ObjectType);
    }
    c.Use(PRODSYSREF, e.SystemsOnThisObject);
    if (IsSourceObjectType(type, c.Revision())) {
        c.types.GunArray.Set(e.ObjectReferenceNumber, e.ObjectReferenceNumber);
    } else if (type == 9 && !towedBy.empty()) { // gun string
        c.types.GunArray.Set(e.ObjectReferenceNumber, towedBy.front());
    }
    if (towedBy.size() > 1) {
        c.ShouldBeBlankOrZero(e.AcrossOffset);
        c.ShouldBeBlankOrZero(e.AlongOffset);
        c.ShouldBeBlankOrZero(e.AboveOffset);
    }
}

void Register(HC_ObjectSummaryInformation &e, CheckContext &c) { c.Use(OBJREF, e.TowedByObjectRefNumbers); }

} // namespace Domain::Px11
