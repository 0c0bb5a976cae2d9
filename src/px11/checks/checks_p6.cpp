/*
 * Checks the P6/11 records. Type and perimeter definitions store their two CRS numbers and their
 * extension fields under their own number, and position records use that number to find both, so a
 * definition must be checked before its positions. Attribute records have their value typed with
 * the help of its unit.
 */
#include "px11/checks/checks_p6.h"

namespace Domain::Px11 {

using enum RefType;

void Check(P6_FileContentsAttribute &e, CheckContext &c) {
    c.UseCode(ATTREF, e.UniqueAttributeNumber, e.AttributeName);
    c.TypeAttribute(e.AttributeValue, e.AttributeUnits, e.AttributeUnitName);
}

void Check(P6_BinNodePositionRecordTypeDefinitions &e, CheckContext &c) {
    const std::int32_t number = e.RecordTypeNumber;
    c.Define(P6TYPEREF, number);
    c.Use(CRSREF, e.CRSNumberA);
    c.Use(CRSREF, e.CRSNumberB);
    // Index 1 stands for CRS A and 2 for CRS B, so record type 5 with CRS 7 and 8 stores 7 under
    // (5, 1) and 8 under (5, 2).
    c.types.PositionRecordCRS.Set(number, 1, e.CRSNumberA);
    c.types.PositionRecordCRS.Set(number, 2, e.CRSNumberB);
    c.DefineExtensions(P6TYPEREF, number, e.NumberOfRecordExtensionFields, e.RecordExtensionFieldDefinitions,
                       BinNodePositionExtension);
}

void Check(P6_M6SurveyPerimeterDefinition &e, CheckContext &c) {
    const std::int32_t number = e.PerimeterNumber;
    c.Define(PERIMREF, number);
    c.Use(CRSREF, e.CRSNumberA);
    c.Use(CRSREF, e.CRSNumberB);
    c.refs.CheckReferenceName(PERIMETER_TYPE, e.PerimeterType, e.PerimeterTypeDescription);
    c.types.SurveyPerimeterCRS.Set(number, 1, e.CRSNumberA);
    c.types.SurveyPerimeterCRS.Set(number, 2, e.CRSNumberB);
    c.DefineExtensions(PERIMREF, number, e.NumberOfRecordExtensionFields, e.RecordExtensionFieldDefinitions,
                       BinNodePositionExtension);
}

void Check(P6_BinGridAttributes &e, CheckContext &c) {
    c.Use(CRSREF, e.CRSNumber);
    c.refs.CheckReferenceName(BINGRIDATTREF, e.UniqueAttributeNumber, e.AttributeName);
    c.TypeAttribute(e.AttributeValue, e.AttributeUnits, e.AttributeUnitName);
}

void Check(P6_BinNodePositionRecord &e, CheckContext &c) {
    c.Use(P6TYPEREF, e.RecordTypeNumber);
    c.TypeCoordinatesAB(e, c.types.PositionRecordCRS, e.RecordTypeNumber);
    c.Extensions(P6TYPEREF, e.RecordTypeNumber, e.RecordExtensionFields);
}

void Check(P6_SurveyPerimeterPositions &e, CheckContext &c) {
    c.Use(PERIMREF, e.PerimeterNumber);
    c.Extensions(PERIMREF, e.PerimeterNumber, e.RecordExtensionFields);
}

// Coordinates of a perimeter are typed here, apart from the Check of the same record, while bin
// node positions are typed in Check.
void Register(P6_SurveyPerimeterPositions &e, CheckContext &c) {
    c.TypeCoordinatesAB(e, c.types.SurveyPerimeterCRS, e.PerimeterNumber);
}

} // namespace Domain::Px11
