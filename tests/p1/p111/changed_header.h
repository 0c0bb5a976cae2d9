#pragma once

#include "epsg/import/reference_import.h"
#include "foundation/text/string_utils.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"

#include <string>
#include <vector>

#include <gtest/gtest.h>

// The first place where a text stands gets the other; "" stands for the end of the header.
struct HeaderChange {
    std::string part;
    std::string by;
};
using HeaderChanges = std::vector<HeaderChange>;

inline HeaderChanges operator+(HeaderChanges first, const HeaderChanges &more) {
    first.insert(first.end(), more.begin(), more.end());
    return first;
}

// A generated file of two shots in WGS 84 / UTM zone 31N, whose header is that of the example.
inline std::string ChangedFile(const HeaderChanges &changes, const Survey::P111Layout &layout = {}) {
    std::string text = Survey::P111Text(Survey::MakeLine({.shots = 2}), layout);
    for (const auto &[part, by] : changes) {
        const std::size_t place = part.empty() ? text.find("\nCC,") : text.find(part);
        if (place == std::string::npos) {
            ADD_FAILURE() << "the header has no " << part;
        } else {
            text.replace(place, part.size(), part.empty() ? "\n" + by : by);
        }
    }
    return text;
}

// A databases folder with the reference database that is made of the system's proj.db.
struct DatabasesFolder : TempFolder {
    DatabasesFolder() {
        Domain::EPSG::ReferenceImport import(Path());
        import.RunToEnd();
        EXPECT_EQ(import.GetErrorText(), "");
    }
};

// The line becomes a comment.
inline HeaderChange Without(const std::string &start) { return {"\n" + start, "\nCC,0,0,0,"}; }

// CRS 5 is geographic, on the datum and ellipsoid of WGS 84 but for what the caller changes.
inline HeaderChanges SecondGeographicCRS(const std::string &code, const std::string &name,
                                         const std::string &datum = "6326,World Geodetic System 1984",
                                         const std::string &ellipsoid = "7030,WGS 84,6378137,1,metre,298.257223563") {
    return {{"Summary,8,2,4,", "Summary,8,2,5,"},
            {"", "HC,1,3,0,CRS Number/EPSG Code/Name/Source,5," + code + "," + name +
                     (code.empty() ? ",,,," : ",10.076,2022:08:31,EPSG,")},
            {"", "HC,1,4,0,CRS Number/EPSG Code/Type/Name,5," + code + ",2,Geographic 2D," + name},
            {"", "HC,1,4,4,Geodetic Datum,5," + datum + ","},
            {"", "HC,1,4,6,Ellipsoid,5," + ellipsoid},
            {"", "HC,1,6,0,Coordinate System,5,,Angles,3,Ellipsoidal,2"},
            {"", "HC,1,6,1,Coordinate System Axis 1,5,1,106,Geodetic latitude,north,Lat,3,degree"},
            {"", "HC,1,6,1,Coordinate System Axis 2,5,2,107,Geodetic longitude,east,Lon,3,degree"},
            {"5,,Angles", "5,6422,Ellipsoidal 2D CS. Axes\\u003A latitude\\u002C longitude. Orientations\\u003A "
                          "north\\u002C east. UoM\\u003A degree"}};
}

// Transformation 1 has no code. The ends are "5,4326,WGS 84,2,4326,WGS 84".
inline HeaderChanges Transformation(const std::string &ends, const std::string &methodAndParameters) {
    return {{",2,5,0\n", ",2,5,1\n"},
            {"", "HC,1,7,0,Transformation Number/EPSG Code/Name/Source,1,,Shift,,,,"},
            {"", "HC,1,8,0,Transformation Number/EPSG Code/Name,1,,Shift,1"},
            {"", "HC,1,8,1,Source CRS/Target CRS/Version,1," + ends + ","},
            {"", "HC,1,8,2,Transformation Method,1," + methodAndParameters}};
}

inline constexpr char NullShift[] = "9603,Geocentric translations (geog2D domain),1,3\n"
                                    "HC,1,8,4,X-axis translation,1,8605,0,1,metre,1\n"
                                    "HC,1,8,4,Y-axis translation,1,8606,0,1,metre,1\n"
                                    "HC,1,8,4,Z-axis translation,1,8607,0,1,metre,1";

// The point of the header's own example, and the one where the central meridian meets the equator.
inline HeaderChanges Perimeter() {
    return {{"", "H1,5,0,0,Survey Perimeter Definition,1,Area,1,2,1,Data Extent,0"},
            {"", "M1,0,1,1,1,1,500000,0,,0,3,,"},
            {"", "M1,0,1,1,2,2,505231.6,6707123.7,,60.50020424,3.09523511,,"},
            {"", "M1,0,1,1,1,,500000,0,,0,3,,"}};
}
