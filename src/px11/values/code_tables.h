#pragma once

#include "px11/values/px11_revision.h"
#include "px11/values/variant.h"

#include <string_view>

/// The names that the formats give to their codes. A code without one has a text like "<unknown obj type>".
namespace Domain {

std::string_view DataTypeName(Px11::VariantDataType type);
bool IsNumericDataType(Px11::VariantDataType type);
bool IsSexagesimalDataType(Px11::VariantDataType type);

std::string_view ObjectTypeName(int code, Px11Revision revision);
bool IsSourceObjectType(int code, Px11Revision revision);
/// From here on a file defines its own object types.
int FirstUserObjectTypeCode(Px11Revision revision);
bool IsUserDefinedObjectType(int code, Px11Revision revision);

/// "P111" for 1, the file format of a record type
std::string_view FormatRefName(int code);
std::string_view TimeReferenceName(int code);
std::string_view CRSTypeName(int code, Px11Revision revision);
std::string_view CSTypeName(int code);
std::string_view ObjectAttributeName(int code);
std::string_view PSAttributeName(int code);
std::string_view ReceiverAttributeName(int code);
std::string_view ReceiverTypeName(int code);
std::string_view ObservationTypeName(int code);
std::string_view GeneralAttributeName(int code);
std::string_view PreplotTypeAttributeName(int code);
std::string_view BinGridAttributeName(int code);
std::string_view PerimeterAttributeName(int code);
std::string_view PerimeterTypeName(int code);

/// The units that a new header gets on demand; empty for an unknown code.
std::string_view StandardUOMName(int code);

std::string_view PositionRecordExtensionName(int code);
std::string_view PositionDataExtensionName(int code);
std::string_view PreplotPositionExtensionName(int code);
std::string_view EventAttributeExtensionName(int code);
std::string_view ShotEventExtensionName(int code);
std::string_view ObservationDataExtensionName(int code);
std::string_view BinNodePositionExtensionName(int code);

} // namespace Domain
