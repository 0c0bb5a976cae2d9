/*
 * Supplies a complete sample header and takes it through decoder and mapper, so that a test has to
 * state only how its header differs. ChangedLines edits the sample as text and splits it into
 * records; MappedHeader decodes them and then maps them into a fresh working database, all within
 * its constructor. After that a test can read the decoded records, the database or the mapper's
 * findings. A reference database is optional and gives the mapper something to compare the header
 * with.
 */
#pragma once

#include "epsg/database/epsg_db.h"
#include "foundation/text/string_utils.h"
#include "px11/header_decoder.h"
#include "px11/mapping/px11_to_epsg_mapper.h"

#include <string>
#include <utility>
#include <vector>

#include <gtest/gtest.h>

namespace Domain::Px11 {

// ED50 / UTM zone 31N with a shift to WGS 84, and depths. "@" stands for the version of the dataset.
inline constexpr std::string_view NorthSeaHeader = R"(OGP,OGP P1,1,1.1,1,2024:05:01,10:00:00,L1001.p111,Test Maker
HC,1,1,0,Unit of Measure,1,metre,length,2,,,,,,SI metre,9001,EPSG Dataset,@,9001
HC,1,1,0,Unit of Measure,2,radian,angle,2,,,,,,SI radian,9101,EPSG Dataset,@,9101
HC,1,1,0,Unit of Measure,3,degree,angle,2,2,0,3.14159265358979,180,0,Degree,9102,EPSG Dataset,@,9102
HC,1,1,0,Unit of Measure,4,unity,scale,2,,,,,,Scale factor,9201,EPSG Dataset,@,9201
HC,1,1,0,Unit of Measure,5,sexagesimal DMS,angle,29,3,0,1,1,0,DDD.MMSS,9110,EPSG Dataset,@,9110
HC,1,3,0,CRS Number/EPSG Code/Name/Source,1,23031,ED50 / UTM zone 31N,@,,EPSG,
HC,1,3,0,CRS Number/EPSG Code/Name/Source,2,4230,ED50,@,,EPSG,
HC,1,3,0,CRS Number/EPSG Code/Name/Source,3,4326,WGS 84,@,,EPSG,
HC,1,3,0,CRS Number/EPSG Code/Name/Source,4,5715,MSL depth,@,,EPSG,
HC,1,3,0,CRS Number/EPSG Code/Name/Source,5,,Grid and depth,,,,
HC,1,4,0,CRS Number/EPSG Code/Type/Name,1,23031,1,Projected,ED50 / UTM zone 31N
HC,1,4,0,CRS Number/EPSG Code/Type/Name,2,4230,2,Geographic 2D,ED50
HC,1,4,0,CRS Number/EPSG Code/Type/Name,3,4326,2,Geographic 2D,WGS 84
HC,1,4,0,CRS Number/EPSG Code/Type/Name,4,5715,5,Vertical,MSL depth
HC,1,4,0,CRS Number/EPSG Code/Type/Name,5,,7,Compound,Grid and depth
HC,1,4,1,Compound Horizontal CRS,5,1,23031,ED50 / UTM zone 31N
HC,1,4,2,Compound Vertical CRS,5,4,5715,MSL depth
HC,1,4,3,Base Geographic CRS,1,2,4230,ED50
HC,1,4,4,Geodetic Datum,2,6230,European Datum 1950,
HC,1,4,4,Geodetic Datum,3,6326,World Geodetic System 1984,
HC,1,4,5,Prime Meridian,2,8901,Greenwich,0,3,degree
HC,1,4,6,Ellipsoid,2,7022,International 1924,6378388,1,metre,297
HC,1,4,6,Ellipsoid,3,7030,WGS 84,6378137,1,metre,298.257223563
HC,1,4,7,Vertical Datum,4,5100,Mean Sea Level
HC,1,5,0,Projection,1,16031,UTM zone 31N
HC,1,5,1,Projection Method,1,9807,Transverse Mercator,5
HC,1,5,2,Latitude of natural origin,1,8801,0,3,degree
HC,1,5,2,Longitude of natural origin,1,8802,3,3,degree
HC,1,5,2,Scale factor at natural origin,1,8805,0.9996,4,unity
HC,1,5,2,False easting,1,8806,500000,1,metre
HC,1,5,2,False northing,1,8807,0,1,metre
HC,1,6,0,Coordinate System,1,4400,Cartesian 2D CS. Axes\u003A easting\u002C northing (E\u002CN). Orientations\u003A east\u002C north. UoM\u003A m.,2,Cartesian,2
HC,1,6,0,Coordinate System,2,6422,Ellipsoidal 2D CS. Axes\u003A latitude\u002C longitude. Orientations\u003A north\u002C east. UoM\u003A degree,3,Ellipsoidal,2
HC,1,6,0,Coordinate System,3,6422,Ellipsoidal 2D CS. Axes\u003A latitude\u002C longitude. Orientations\u003A north\u002C east. UoM\u003A degree,3,Ellipsoidal,2
HC,1,6,0,Coordinate System,4,6498,Vertical CS. Axis\u003A depth (D). Orientation\u003A down. UoM\u003A m.,5,Vertical,1
HC,1,6,1,Coordinate System Axis 1,1,1,1,Easting,east,E,1,metre
HC,1,6,1,Coordinate System Axis 2,1,2,2,Northing,north,N,1,metre
HC,1,6,1,Coordinate System Axis 1,2,1,106,Geodetic latitude,north,Lat,3,degree
HC,1,6,1,Coordinate System Axis 2,2,2,107,Geodetic longitude,east,Lon,3,degree
HC,1,7,0,Transformation Number/EPSG Code/Name/Source,1,1133,ED50 to WGS 84 (1),@,,EPSG,
HC,1,8,0,Transformation Number/EPSG Code/Name,1,1133,ED50 to WGS 84 (1),10
HC,1,8,1,Source CRS/Target CRS/Version,1,2,4230,ED50,3,4326,WGS 84,DMA-mean
HC,1,8,2,Transformation Method,1,9603,Geocentric translations (geog2D domain),1,3
HC,1,8,4,X-axis translation,1,8605,-87,1,metre,1
HC,1,8,4,Y-axis translation,1,8606,-98,1,metre,1
HC,1,8,4,Z-axis translation,1,8607,-121,1,metre,1)";

// Each text, wherever it stands, becomes the other.
using HeaderChanges = std::vector<std::pair<std::string, std::string>>;

inline std::vector<std::string> ChangedLines(const HeaderChanges &changes, std::string_view version = "") {
    // The changes work on one text in turn, so a later one sees what the earlier ones wrote.
    std::string text(NorthSeaHeader);
    for (const auto &[part, by] : changes) {
        // A part that isn't in the text would leave the header as it was and test nothing, so it
        // fails here. The check doesn't end the test; the part is printed to identify the change.
        EXPECT_NE(text.find(part), std::string::npos) << part;
        // Every occurrence is replaced, so a part must be long enough to hit only what is meant:
        // "ED50," stands in more than one record, "Projection,1,16031" in one.
        text = Utils::ReplaceText(text, part, by);
    }
    // The version goes in last, so a change may itself contain "@": "MSL depth,@" can become
    // "Depth,@" and still get the version. If no version is given, those fields are left empty.
    return Utils::SplitString(Utils::ReplaceText(text, "@", version), '\n');
}

// Lines, decoded and mapped into a working database of their own.
struct MappedHeader {
    // The mapper is given the header while it is still empty; the body fills it before Map reads
    // it.
    explicit MappedHeader(const std::vector<std::string> &lines, EPSG::EPSG_DB *reference = nullptr,
                          bool compareNames = true)
        : mapper(database.get(), decoded.header, reference) {
        // Numbers start at 1, so the record with number n is lines[n - 1].
        int lineNumber = 0;
        for (const std::string &line : lines) {
            decoded.Add(line, ++lineNumber);
        }
        decoded.Finish();
        // Names are compared unless this is switched off, which has to happen before Map.
        if (!compareNames) {
            mapper.DisableNameComparison();
        }
        // The flag is true only when there is no reference database.
        mapper.Map(!reference);
    }

    EPSG::CoordRefSys *CRS(int number) {
        // The number is the one the header gives the CRS, not an EPSG code. The mapper knows under
        // which code the working database holds it.
        return database->DAO<EPSG::CoordRefSys>().GetByCode(mapper.GetRefCode(number));
    }

    // The order of these members matters. They are made from top to bottom, and the mapper takes
    // the header and the database pointer, so both must exist before it. They are destroyed in
    // reverse, the mapper first.
    Px11HeaderDecoder decoded;
    std::unique_ptr<EPSG::EPSG_DB> database = EPSG::EPSG_DB::NewWorkingDB("");
    Px11ToEPSGMapper mapper;
};

} // namespace Domain::Px11
