#pragma once

#include <span>
#include <string>
#include <string_view>

/// What .prj files call projection methods and their parameters. Letter case doesn't count, and "_" is a blank.
namespace App::Shapefiles {

/// The EPSG method, 0 for an unknown name. Some names stand for two methods, which the names of the file's parameters
/// tell apart.
int GetMethodCode(std::string_view name, std::span<const std::string_view> parameterNames = {});
/// The EPSG parameters that a method needs; none for an unknown one.
std::span<const int> GetMethodParameters(int methodCode);
/// 0 when the method has no parameter of this name.
int GetParameterCode(int methodCode, std::string_view name);
/// Degree, unity or metre; 0 for an unknown parameter.
int GetParameterUnitCode(int parameterCode);
/// Whether the parameter goes by this name.
bool IsParameterName(int parameterCode, std::string_view name);
/// The names to write, under which GIS programs find all parameters. The dataset's name serves for an unknown code.
/// The polar method with a standard parallel is named after its pole.
std::string EsriMethodName(std::string_view name, int methodCode, bool southern);
std::string EsriParameterName(std::string_view name, int parameterCode);
/// "D_WGS_1984", "WGS 84", "World Geodetic System 1984 ensemble" and the like.
bool IsWGS84DatumName(std::string_view name);
/// "D_ETRS_1989", "SIRGAS 2000" and all others that lie within a metre or two of WGS 84.
bool IsNearWGS84DatumName(std::string_view name);
/// In lower case, with blanks, and without "D_".
std::string PlainDatumName(std::string_view name);

} // namespace App::Shapefiles
