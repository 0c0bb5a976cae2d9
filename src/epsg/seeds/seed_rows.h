#pragma once

#include <span>
#include <string_view>

/// Rows of the EPSG dataset that every database needs before a user can define something in it. Codes, names, numbers
/// and order are those of release 12.047. Texts are UTF-8.
namespace Domain::EPSG::Seeds {

struct AxisRow {
    int code;
    int coordSysCode;
    int nameCode;
    std::string_view orientation;
    std::string_view abbreviation;
    int uomCode;
    int order;
};

struct AxisNameRow {
    int code;
    std::string_view name;
};

struct CoordSysRow {
    int code;
    std::string_view type;
    int dimension;
    std::string_view name;
};

/// A value times b divided by c is the value in the target unit.
struct UnitRow {
    int code;
    std::string_view name;
    std::string_view type;
    int targetCode;
    double factorB;
    double factorC;
    bool deprecated = false;
};

struct ParameterRow {
    int code;
    std::string_view name;
    bool signReversal;
};

struct MethodRow {
    int code;
    std::string_view name;
    std::span<const int> parameters;
    std::string_view remarks = {};
};

std::span<const AxisRow> Axes();
std::span<const AxisNameRow> AxisNames();
std::span<const CoordSysRow> CoordSystems();
std::span<const UnitRow> Units();
std::span<const ParameterRow> Parameters();
std::span<const MethodRow> Methods();

} // namespace Domain::EPSG::Seeds
