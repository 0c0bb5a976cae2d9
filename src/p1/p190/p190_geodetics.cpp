#include "p1/p190/p190_geodetics.h"

#include "foundation/app_constants.h"
#include "foundation/math/angles.h"
#include "foundation/text/string_utils.h"
#include "p1/p190/p190_lines.h"

#include <array>
#include <cctype>
#include <cmath>

namespace Domain {

namespace {

constexpr int NamedProjection = 999; ///< known by its text

/// How many records define a projection, by its type; 0 for those that no records can complete.
constexpr std::array<int, 14> LeastParameterCounts = {0, 2, 2, 5, 5, 6, 6, 4, 4, 7, 4, 0, 0, 4};

double Number(std::string_view line, int first, int width) {
    return Utils::LeadingDouble(ColumnText(line, first, width));
}

/// Headers are forms: lines that don't apply stay in them, blank or with "N/A".
bool HasValue(std::string_view line) {
    const std::string_view value = Utils::Trim(line.substr(32));
    return !value.empty() && !Utils::ContainsText(value, "N/A", true);
}

} // namespace

bool P190ReaderGeodetics::Read(const std::vector<P1HeaderRecord> &header) {
    projection_.grid_unit_factor = 1;
    projection_.variant = 0;
    for (const P1HeaderRecord &record : header) {
        const std::string line = FullLine(record.text);
        const std::string_view code = std::string_view(line).substr(0, 5);
        if (code == "H2600") {
            if (line.find("Transformation type: NADCON") != std::string::npos) {
                datum_.shift_type = ShiftType::Nadcon;
            }
        } else if (code >= "H1400" && HasValue(line) && !ReadRecord(code, line)) {
            return false;
        }
    }
    if (!projectionRead_) {
        return false;
    }
    // Modern datums lie within a metre or so of WGS 84; of others, nothing can be assumed.
    const bool isModern = datum_.semi_major_axis == 6378137;
    if (!shiftRead_ && !isModern && datum_.shift_type == ShiftType::PositionVector) {
        datum_.shift_type = ShiftType::Unknown;
    }
    CompleteProjection();
    const int least = LeastParameterCounts[static_cast<std::size_t>(projection_.type)];
    return datumRead_ &&
           (projection_.type == ProjectionType::NewZealandMapGrid || (least > 0 && parameterCount_ >= least));
}

bool P190ReaderGeodetics::ReadRecord(std::string_view code, std::string_view line) {
    projection_struct &projection = projection_;
    if (code == "H1400" || code == "H1500") { // as surveyed, as plotted: the last one counts
        return ReadDatum(line);
    }
    if (code == "H1401" || code == "H1501") {
        ReadDatumShift(line);
        return true;
    }
    if (code == "H1900") {
        const int zone = Utils::LeadingInt(ColumnText(line, 33, 4));
        projection.zone = zone >= 1 && zone <= 60 ? zone : 0;
        return true;
    }
    if (code == "H2402" && projection.type == ProjectionType::LambertTwoParallels) {
        return true;
    }

    if (code == "H1800") {
        if (!ReadProjectionType(line)) {
            return false;
        }
    } else if (code == "H2000") {
        projection.grid_unit_factor = ReadUnitFactor(line, units_.gridUnitCode);
    } else if (code == "H2001") {
        ReadUnitFactor(line, units_.heightUnitCode);
    } else if (code == "H2002") {
        units_.angularUnitCode = Utils::LeadingInt(ColumnText(line, 33, 1));
    } else if (code == "H2100") {
        if (projection.type == ProjectionType::Mercator || projection.type == ProjectionType::Stereographic) {
            projection.variant = 1;
        }
        projection.angle_1 = Angle(line, 33);
        projection.angle_2 = Angle(line, 45);
    } else if (code == "H2200") {
        projection.origin_latitude = 0;
        projection.origin_longitude = Angle(line, 33);
        originRead_ = true;
    } else if (code == "H2301") {
        projection.origin_latitude = Angle(line, 33);
        projection.origin_longitude = Angle(line, 45);
        originRead_ = true;
    } else if (code == "H2302") {
        const bool northingFirst = std::toupper(static_cast<unsigned char>(line[43])) == 'N';
        projection.false_easting = Number(line, northingFirst ? 45 : 33, 11);
        projection.false_northing = Number(line, northingFirst ? 33 : 45, 11);
        falseOriginRead_ = true;
    } else if (code == "H2401") {
        projection.scale_factor = Number(line, 33, 12);
    } else if (code == "H2402") {
        projection.angle_2 = Angle(line, 33);
        projection.angle_4 = Angle(line, 45);
    } else if (code == "H2506") {
        projection.variant = 0;
        projection.angle_1 = Angle(line, 33);
        projection.angle_3 = Angle(line, 45);
        projection.angle_2 = Angle(line, 57);
        projection.angle_4 = Angle(line, 69);
    } else if (code == "H2507") {
        projection.variant = 1;
        projection.angle_5 = Bearing(line, 33, 3, 12);
    } else if (code == "H2508") { // a quadrant bearing: "N 45° W"
        projection.variant = 1;
        const double angle = Bearing(line, 34, 2, 10);
        const bool south = std::toupper(static_cast<unsigned char>(line[32])) == 'S';
        const bool west = std::toupper(static_cast<unsigned char>(line[43])) == 'W';
        projection.angle_5 = south ? App::Pi + (west ? angle : -angle) : west ? 2 * App::Pi - angle : angle;
    } else if (code == "H2509") {
        projection.angle_6 = Bearing(line, 33, 3, 12);
    } else {
        return true;
    }
    ++parameterCount_;
    return true;
}

bool P190ReaderGeodetics::ReadDatum(std::string_view line) {
    const double semiMajorAxis = Number(line, 57, 12);
    if (datumRead_ && semiMajorAxis != datum_.semi_major_axis) {
        // The shift so far was that of the other datum.
        const int shiftType = datum_.shift_type;
        datum_ = {};
        datum_.shift_type = shiftType;
        shiftRead_ = false;
    }
    datum_.name = ColumnText(line, 33, 12);
    datum_.spheroid = ColumnText(line, 45, 12);
    datum_.axis_unit_factor = 1;
    datum_.semi_major_axis = semiMajorAxis;
    datum_.inverse_flattening = Number(line, 69, 12);
    datumRead_ = ComputeEllipsoidConstants(datum_);
    return datumRead_;
}

void P190ReaderGeodetics::ReadDatumShift(std::string_view line) {
    datum_.dx = Number(line, 33, 6);
    datum_.dy = Number(line, 39, 6);
    datum_.dz = Number(line, 45, 6);
    datum_.SetRotationX(Number(line, 51, 6));
    datum_.SetRotationY(Number(line, 57, 6));
    datum_.SetRotationZ(Number(line, 63, 6));
    datum_.scale = Number(line, 69, 10) / 1000000 + 1;
    shiftRead_ = true;
}

bool P190ReaderGeodetics::ReadProjectionType(std::string_view line) {
    projection_.type = Utils::LeadingInt(ColumnText(line, 33, 4));
    projection_.name = ColumnText(line, 37, 44);
    if (projection_.type == NamedProjection && Utils::ContainsText(projection_.name, "american", true) &&
        Utils::ContainsText(projection_.name, "polyconic", true)) {
        projection_.type = ProjectionType::AmericanPolyconic;
    }
    projectionRead_ =
        (projection_.type >= ProjectionType::UtmNorth && projection_.type <= ProjectionType::NewZealandMapGrid) ||
        projection_.type == ProjectionType::AmericanPolyconic;
    if (projection_.type == ProjectionType::UtmNorth || projection_.type == ProjectionType::UtmSouth) {
        projection_.scale_factor = 0.9996;
    }
    return projectionRead_;
}

double P190ReaderGeodetics::ReadUnitFactor(std::string_view line, int &unitCode) {
    const double factor = Number(line, 58, 15);
    unitCode = factor == 1 || factor <= 0 ? 1 : 2;
    return factor > 0 ? factor : 1;
}

void P190ReaderGeodetics::CompleteProjection() {
    const bool south = projection_.type == ProjectionType::UtmSouth;
    if (projection_.type == ProjectionType::UtmNorth || south) {
        if (!originRead_) {
            projection_.origin_longitude = (projection_.zone * 6 - 183) * App::DegToRad;
        }
        if (!falseOriginRead_) {
            projection_.false_easting = 500000 / projection_.grid_unit_factor;
            projection_.false_northing = south ? App::TenMillion / projection_.grid_unit_factor : 0;
        }
    } else if (projection_.type == ProjectionType::NewZealandMapGrid) {
        SetNewZealandMapGrid();
    }
}

void P190ReaderGeodetics::SetNewZealandMapGrid() {
    datum_.name = "NZGD49";
    datum_.spheroid = "International";
    datum_.axis_unit_factor = 1;
    datum_.semi_major_axis = 6378388;
    datum_.inverse_flattening = 297;
    ComputeEllipsoidConstants(datum_);
    datum_.shift_type = ShiftType::PositionVector;
    datum_.dx = 59.5;
    datum_.dy = -5.0;
    datum_.dz = 187.4;
    datum_.SetRotationX(0.47);
    datum_.SetRotationY(-0.1);
    datum_.SetRotationZ(1.024);
    datum_.SetScalePpm(-4.5993);
    projection_.grid_unit_factor = 1;
    projection_.origin_latitude = -41 * App::DegToRad;
    projection_.origin_longitude = 173 * App::DegToRad;
    projection_.false_easting = 2510000;
    projection_.false_northing = 6023150;
}

double P190ReaderGeodetics::Angle(std::string_view line, int column) const {
    const std::string_view field = ColumnText(line, column, 12);
    if (units_.angularUnitCode == 2) {
        return Utils::DMSToDegrees(Number(field, 1, 11), 0, 0, field[11]) * App::GradToRad;
    }
    return Utils::DMSToRadians(Number(field, 1, 3), Number(field, 4, 2), Number(field, 6, 6), field[11]);
}

double P190ReaderGeodetics::Bearing(std::string_view line, int column, int degreeColumns, int width) const {
    if (units_.angularUnitCode == 2) {
        return Number(line, column, width) * App::GradToRad;
    }
    const double degrees = Number(line, column, degreeColumns);
    const int minuteColumn = column + degreeColumns;
    const double size = Utils::DMSToRadians(std::abs(degrees), Number(line, minuteColumn, 2),
                                            Number(line, minuteColumn + 2, width - degreeColumns - 2), ' ');
    return degrees < 0 ? -size : size;
}

} // namespace Domain
