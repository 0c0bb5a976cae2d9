#include "foundation/app_constants.h"
#include "p1/p190/p190_geodetics.h"

#include <cmath>
#include <optional>

#include <gtest/gtest.h>

using namespace Domain;

namespace {

constexpr double Degree = App::DegToRad;

struct Record {
    std::string code;
    std::string value; // from column 33
};

struct Geodetics {
    datum_struct datum;
    projection_struct projection;
    P190Units units;
    bool complete = false;
};

Geodetics Read(const std::vector<Record> &records) {
    std::vector<P1HeaderRecord> header;
    for (const Record &record : records) {
        std::string line = record.code;
        line.resize(32, ' ');
        header.push_back({line + record.value, DataFormat::P190, {}, 1});
    }
    Geodetics result;
    result.complete = P190ReaderGeodetics(result.datum, result.projection, result.units).Read(header);
    return result;
}

const Record Wgs84 = {"H1400", "WGS 84      WGS 84       6378137.000 298.2572236"};
const Record Metres = {"H2000", "1Metres                   1.000000000000"};
const Record Feet = {"H2000", "2US survey feet           0.304800609601"};
const Record Utm31 = {"H1900", "  31"};

} // namespace

TEST(P190Geodetics, KnowUtm) {
    const Geodetics north = Read({Wgs84, {"H1800", "   1UTM North"}, Utm31, Metres, {"H2001", "1"}});
    EXPECT_TRUE(north.complete);
    EXPECT_EQ(north.datum.GetName(), "WGS 84");
    EXPECT_EQ(north.datum.semi_major_axis, 6378137);
    EXPECT_NEAR(north.datum.semi_minor_axis, 6356752.3142, 0.001);
    EXPECT_EQ(north.datum.scale, 1) << "without a shift";
    EXPECT_EQ(north.projection.GetName(), "UTM North");
    EXPECT_NEAR(north.projection.origin_longitude, 3 * Degree, 1e-12);
    EXPECT_EQ(north.projection.scale_factor, 0.9996);
    EXPECT_EQ(north.projection.false_easting, 500000);
    EXPECT_EQ(north.projection.false_northing, 0);

    const Geodetics south = Read({Wgs84, {"H1800", "   2UTM South"}, Feet, {"H2200", "0030000.000W"}});
    EXPECT_TRUE(south.complete);
    EXPECT_EQ(south.units.gridUnitCode, 2);
    EXPECT_NEAR(south.projection.origin_longitude, -3 * Degree, 1e-12);
    // 1200/3937 metres to the foot
    EXPECT_NEAR(south.projection.false_easting, 500000 / 1200.0 * 3937, 0.01);
    EXPECT_NEAR(south.projection.false_northing, 10000000 / 1200.0 * 3937, 0.1);
}

TEST(P190Geodetics, PassOverRecordsWithoutValues) {
    const Record utm = {"H1800", "   1UTM North"};
    const Record shift = {"H1401", "  84.0  97.0 117.0 0.000 0.000 1.000 1.5000000"};
    for (const std::string none : {"", "N/A", "       n/a"}) {
        const Geodetics read =
            Read({Wgs84, shift, {"H1500", none}, {"H1501", none}, utm, Utm31, {"H2301", none}, Metres});
        EXPECT_TRUE(read.complete) << none;
        EXPECT_EQ(read.datum.semi_major_axis, 6378137);
        EXPECT_EQ(read.datum.dx, 84);
        EXPECT_NEAR(read.datum.rz, Degree / 3600, 1e-12);
        EXPECT_DOUBLE_EQ(read.datum.scale, 1.0000015);
        EXPECT_NEAR(read.projection.origin_longitude, 3 * Degree, 1e-12);
        EXPECT_FALSE(Read({{"H1400", none}, utm, Utm31, Metres}).complete);
        EXPECT_FALSE(Read({Wgs84, {"H1800", none}, Utm31, Metres}).complete);
    }
    const Geodetics plotted =
        Read({Wgs84, {"H1500", "ED50        International 6378388.000 297.0000000"}, utm, Metres});
    EXPECT_EQ(plotted.datum.GetName(), "ED50");
}

// Without its shift an old datum lies some hundred metres off WGS 84, a modern one doesn't.
TEST(P190Geodetics, KnowWhoseShiftIsMissing) {
    const Record ed50 = {"H1400", "ED50        Int. 1924    6378388.000 297.0000000"};
    const Record nzgd49 = {"H1400", "NZGD49      Int. 1924    6378388.000 297.0000000"};
    const Record etrs89 = {"H1400", "ETRS89      GRS 1980     6378137.000 298.2572221"};
    const Record shift = {"H1401", " -87.0 -98.0-121.0 0.000 0.000 0.000 0.0000000"};
    const Record zeros = {"H1401", "   0.0   0.0   0.0 0.000 0.000 0.000 0.0000000"};
    const Record plotted = {"H1500", ed50.value};
    const Record vn2000 = {"H1400", "VN-2000     WGS 84       6378137.000 298.2572236"};
    const Record ggrs87 = {"H1400", "GGRS87      GRS 1980     6378137.000 298.2572221"};
    const Record unknown = {"H1400", "Vietnam     WGS 84       6378137.000 298.2572236"};
    const Record utm = {"H1800", "   1UTM North"};
    const Record nadcon = {"H2600", "Transformation type: NADCON"};
    const struct {
        std::vector<Record> header;
        int shiftType;
        double dx;
    } cases[] = {
        {{ed50, shift, utm}, ShiftType::PositionVector, -87},
        {{ed50, zeros, utm}, ShiftType::PositionVector, 0},
        {{ed50, {"H1401", "N/A"}, utm}, ShiftType::Unknown, 0},
        {{{"H1400", "NAD27       Clarke 1866  6378206.400 294.9786982"}, utm, nadcon}, ShiftType::Nadcon, 0},
        {{etrs89, utm, nadcon}, ShiftType::PositionVector, 0},
        {{etrs89, utm}, ShiftType::PositionVector, 0},
        {{ed50, shift, plotted, utm}, ShiftType::PositionVector, -87},
        {{etrs89, zeros, plotted, utm}, ShiftType::Unknown, 0},
        {{etrs89, zeros, plotted, {"H1501", shift.value}, utm}, ShiftType::PositionVector, -87},
        {{vn2000, utm}, ShiftType::Unknown, 0},
        {{ggrs87, utm}, ShiftType::Unknown, 0},
        {{{"H1400", "GGRS 87     GRS 1980     6378137.000 298.2572236"}, utm}, ShiftType::Unknown, 0},
        {{unknown, utm}, ShiftType::PositionVector, 0},
        {{vn2000, shift, {"H1500", vn2000.value}, utm}, ShiftType::PositionVector, -87},
        {{vn2000, shift, {"H1500", unknown.value}, utm}, ShiftType::PositionVector, -87},
        {{Wgs84, zeros, {"H1500", vn2000.value}, utm}, ShiftType::Unknown, 0},
        {{Wgs84, zeros, {"H1500", vn2000.value}, {"H1501", shift.value}, utm}, ShiftType::PositionVector, -87},
        {{ggrs87, shift, {"H1500", etrs89.value}, utm}, ShiftType::PositionVector, 0},
        {{ed50, {"H1800", "  11NZMG"}}, ShiftType::PositionVector, 59.5},
        {{nzgd49, {"H1800", "  11NZMG"}}, ShiftType::PositionVector, 59.5},
        {{nzgd49, shift, {"H1800", "  11NZMG"}}, ShiftType::PositionVector, -87},
    };
    for (const auto &[header, shiftType, dx] : cases) {
        SCOPED_TRACE(header.front().value + " of " + std::to_string(header.size()));
        const Geodetics read = Read(header);
        EXPECT_EQ(read.datum.shift_type, shiftType);
        EXPECT_EQ(read.datum.dx, dx);
    }
}

TEST(P190Geodetics, ReadEveryAngleForm) {
    const Record oblique = {"H1800", "   9Skew Orthomorphic"};
    const std::vector<std::pair<Record, double>> azimuths = {{{"H2507", "0533000.0000"}, 53.5},
                                                             {{"H2508", "N300000.000E"}, 30},
                                                             {{"H2508", "N300000.000W"}, 330},
                                                             {{"H2508", "S300000.000E"}, 150},
                                                             {{"H2508", "s300000.000w"}, 210}};
    for (const auto &[record, degrees] : azimuths) {
        EXPECT_NEAR(Read({oblique, record}).projection.angle_5, degrees * Degree, 1e-12) << record.value;
    }
    const Geodetics grads =
        Read({oblique, {"H2002", "2Grads"}, {"H2301", " 50.0000000S 10.0000000w"}, {"H2509", "100.0000000"}});
    EXPECT_NEAR(grads.projection.origin_latitude, -45 * Degree, 1e-12);
    EXPECT_NEAR(grads.projection.origin_longitude, -9 * Degree, 1e-12);
    EXPECT_NEAR(grads.projection.angle_6, 90 * Degree, 1e-12);

    const Geodetics swapped = Read({oblique, {"H2302", "    1000.50n   -2000.25E"}});
    EXPECT_EQ(swapped.projection.false_northing, 1000.5);
    EXPECT_EQ(swapped.projection.false_easting, -2000.25);
}

TEST(P190Geodetics, NeedAllParametersOfTheProjection) {
    const Record origin = {"H2301", "0500000.000N0100000.000E"};
    const Record coordinates = {"H2302", "  500000.00E       0.00N"};
    const Record scale = {"H2401", "1.0000000000"};
    EXPECT_FALSE(Read({Wgs84, {"H1800", "   3Transverse Mercator"}, Metres, origin, coordinates}).complete);
    EXPECT_TRUE(Read({Wgs84, {"H1800", "   3Transverse Mercator"}, Metres, origin, coordinates, scale}).complete);
    EXPECT_TRUE(Read({Wgs84, {"H1800", " 999American Polyconic"}, Metres, origin, coordinates}).complete);
    EXPECT_FALSE(Read({Wgs84, {"H1800", " 999Something else"}, Metres, origin, coordinates, scale}).complete);
    EXPECT_TRUE(Read({Wgs84, {"H1800", "   8Cassini-Soldner"}, Metres, origin, coordinates}).complete);

    const Geodetics newZealand = Read({Wgs84, {"H1800", "  11NZMG"}});
    EXPECT_TRUE(newZealand.complete);
    EXPECT_EQ(newZealand.datum.GetName(), "NZGD49");
    EXPECT_EQ(newZealand.projection.false_northing, 6023150);
}

TEST(P190Geodetics, NeedEachValueOfTheProjectionButNoUnits) {
    const Record meridian = {"H2200", "0100000.000E"};
    const Record origin = {"H2301", "0500000.000N0100000.000E"};
    const Record parallel = {"H2100", "0490000.000N"};
    const Record parallels = {"H2100", "0490000.000N0510000.000N"};
    const Record falseOrigin = {"H2302", "  500000.00E       0.00N"};
    const Record scale = {"H2401", "0.9999000000"};
    const Record bearing = {"H2507", "0533000.0000"};
    const Record skew = {"H2509", "0530000.0000"};
    const std::pair<std::string, std::vector<Record>> projections[] = {
        {"   1", {Utm31}},
        {"   2", {meridian}},
        {"   3", {meridian, falseOrigin, scale}},
        {"   4", {origin, falseOrigin, scale}},
        {"   5", {parallel, meridian, falseOrigin, scale}},
        {"   5", {origin, falseOrigin, scale}},
        {"   6", {parallels, origin, falseOrigin}},
        {"   7", {parallel, meridian, falseOrigin}},
        {"   7", {{"H2100", "0000000.000N"}, meridian, falseOrigin}},
        {"   7", {meridian, falseOrigin, scale}},
        {"   8", {origin, falseOrigin}},
        {"   9", {origin, falseOrigin, scale, bearing, skew}},
        {"   9", {{"H2402", origin.value}, falseOrigin, scale, bearing, skew}},
        {"   9", {{"H2506", origin.value + "0520000.000N0120000.000E"}, falseOrigin, scale}},
        {"  10", {origin, falseOrigin, scale}},
        {"  10", {parallel, meridian, falseOrigin}},
    };
    for (const auto &[type, records] : projections) {
        std::vector<Record> header = {Wgs84, {"H1800", type}};
        header.insert(header.end(), records.begin(), records.end());
        const Geodetics read = Read(header);
        EXPECT_TRUE(read.complete) << type;
        EXPECT_EQ(read.projection.grid_unit_factor, 1);

        header.insert(header.end(), {Metres, {"H2001", Metres.value}, {"H2002", "1Degrees"}});
        for (std::size_t i = 2; i < 2 + records.size(); ++i) {
            std::vector<Record> lacking = header;
            lacking[i].value = "unknown";
            EXPECT_FALSE(Read(lacking).complete) << type << " without " << header[i].code;
        }
    }
    const Record lambert = {"H1800", "   6"};
    EXPECT_FALSE(Read({Wgs84, lambert, parallel, origin, falseOrigin}).complete);
    EXPECT_FALSE(Read({Wgs84, lambert, parallels, meridian, falseOrigin}).complete);
    EXPECT_FALSE(Read({Wgs84, lambert, parallels, origin, {"H2302", "  500000.00E"}}).complete);
    EXPECT_NEAR(Read({lambert, origin, meridian}).projection.origin_latitude, 50 * Degree, 1e-12) << "in any order";
}

TEST(P190Geodetics, FindTheMeridianOrGiveNoCRS) {
    const struct {
        std::vector<Record> records;
        std::optional<double> meridian;
    } cases[] = {
        {{{"H1900", "ZONE 31 NORTH"}}, 3},
        {{{"H1900", "     19S"}}, -69},
        {{{"H1900", "ZONE 61"}}, {}},
        {{{"H2200", " 69 0 0.000W"}}, -69},
        {{{"H2200", " 69 0 0.000W  West of Greenwich"}}, -69},
        {{{"H2200", " 69 0 0.000"}}, 69},
        {{{"H2200", " 69 0 0.000   degrees"}}, 69},
        {{{"H2200", "69 0 0.000W"}}, {}},
        {{{"H2200", "  69 0 0.000w"}}, {}},
        {{{"H2200", " 69 0 0.000   WEST"}}, {}},
        {{Utm31, {"H2200", "69 0 0.000W"}}, {}},
        {{Utm31, {"H2200", "             69 0 0.000W"}}, {}},
        {{{"H2301", "  0 0 0.000  69 0 0.000W"}}, -69},
        {{{"H2301", "  0 0 0.000N69 0 0.000W"}}, {}},
        {{{"H2301", " 0 0 0.000N  69 0 0.000W"}}, {}},
        // Angles that aren't used do no harm.
        {{Utm31, {"H2402", " 0 0 0.000N 3 0 0.000E"}}, 3},
        {{{"H2200", "69 0 0.000W"}, {"H2301", "  0 0 0.000N 69 0 0.000W"}}, -69},
    };
    for (const auto &[records, meridian] : cases) {
        SCOPED_TRACE(records.back().value);
        std::vector<Record> header = {Wgs84, {"H1800", "   1UTM North"}, Metres};
        header.insert(header.end(), records.begin(), records.end());
        const Geodetics read = Read(header);
        EXPECT_EQ(read.complete, meridian.has_value());
        if (meridian) {
            EXPECT_NEAR(read.projection.origin_longitude, *meridian * Degree, 1e-12);
        }
    }
    EXPECT_TRUE(std::isnan(Read({{"H2508", "N300000.00W"}}).projection.angle_5));
}
