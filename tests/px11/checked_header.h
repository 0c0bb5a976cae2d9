#pragma once

#include "foundation/text/string_utils.h"
#include "px11/header_decoder.h"

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include <gtest/gtest.h>

namespace Domain::Px11 {

// Every record of the common header. Lines that begin with digits and a colon are only in some versions: 0 for 1.0, 1
// for 1.1, 2 for 2.0.
inline constexpr std::string_view CommonHeader = R"(
0:OGP,OGP P1,1,1.0,1,2012:05:01,10:00:00,L1001.p111,Test Maker
1:OGP,OGP P1,1,1.1,1,2024:05:01,10:00:00,L1001.p111,Test Maker
2:IOGP,IOGP P1,1,2.0,1,2024:05:01,10:00:00,L1001.p111,Test Maker
2:HC,0,0,0,File Version History,1,First issue,All lines,,1.0,2024:05:01,Test Maker,None
2:HC,0,0,0,File Version History,2,Second issue,All lines,Correction,1.1,2024:05:02,Test Maker,None
HC,0,1,0,Project Name,P17,North Field,2024:04:01,
HC,0,2,0,Survey Description,3D,Towed streamer,North Sea,578&826,NOR&GBR
HC,0,3,0,Geographic Extent,2.5,3.5,60.1,61.0
HC,0,4,0,Client,Field Owner
HC,0,5,0,Geophysical Contractor,Shooting Company
HC,0,6,0,Positioning Contractor,Survey Company
HC,0,7,0,Position Processing Contractor,Survey Company
2:HC,0,8,0,Preplot Producer,Survey Company
2:HC,0,9,0,Bin Grid Producer,Survey Company
HC,1,0,0,Reference Systems Summary,8,2,7,1
HC,1,1,0,Unit of Measure,1,metre,length,2,,,,,,SI metre,9001,POSC,2.2,m
HC,1,1,0,Unit of Measure,2,radian,angle,2,,,,,,SI radian,9101,EPSG Dataset,9.8,9101
HC,1,1,0,Unit of Measure,3,degree,angle,2,2,0,3.14159265358979,180,0,Degree,9102,EPSG Dataset,9.8,9102
HC,1,1,0,Unit of Measure,4,unity,scale,2,,,,,,Scale factor,9201,EPSG Dataset,9.8,9201
HC,1,1,0,Unit of Measure,5,foot,length,2,1,0,0.3048,1,0,International foot,9002,EPSG Dataset,9.8,9002
HC,1,1,0,Unit of Measure,6,date and time,time,11,,,,,,Gregorian date and time,,POSC,2.2,UTC
HC,1,1,0,Unit of Measure,7,second,time,2,,,,,,SI second,,POSC,2.2,s
HC,1,1,0,Unit of Measure,8,DMSH,angle,24,2,0,3.14159265358979,180,0,Degree minute second,9108,EPSG Dataset,9.8,9108
HC,1,1,1,Example Unit Conversion,1,5,10,1,3.048
HC,1,2,0,Time Reference System,1,1,0,UTC,0,,6
HC,1,2,0,Time Reference System,2,2,18,GPS,1,1980:01:06,7
HC,1,2,1,Example Time Conversion,1,1,2024:05:01:01:02:03.5,2,1398560541.5
HC,1,3,0,CRS Number/EPSG Code/Name/Source,1,32631,WGS 84 / UTM zone 31N,9.8,2020:01:01,EPSG,
HC,1,3,0,CRS Number/EPSG Code/Name/Source,2,4326,WGS 84,9.8,2020:01:01,EPSG,
HC,1,3,0,CRS Number/EPSG Code/Name/Source,3,5714,MSL height,9.8,2020:01:01,EPSG,
HC,1,3,0,CRS Number/EPSG Code/Name/Source,4,,UTM and height,,,,
HC,1,3,0,CRS Number/EPSG Code/Name/Source,5,4230,ED50,9.8,2020:01:01,EPSG,
HC,1,3,0,CRS Number/EPSG Code/Name/Source,6,,Bin grid,,,,
2:HC,1,3,1,File Version,1&2,1
01:HC,1,4,0,CRS Number/EPSG Code/Type/Name,1,32631,1,Projected,WGS 84 / UTM zone 31N
2:HC,1,4,0,CRS Number/EPSG Code/Type/Name,1,32631,1,Projected 2D,WGS 84 / UTM zone 31N
HC,1,4,0,CRS Number/EPSG Code/Type/Name,2,4326,2,Geographic 2D,WGS 84
HC,1,4,0,CRS Number/EPSG Code/Type/Name,3,5714,5,Vertical,MSL height
HC,1,4,0,CRS Number/EPSG Code/Type/Name,4,,7,Compound,UTM and height
HC,1,4,0,CRS Number/EPSG Code/Type/Name,6,,6,Engineering,Bin grid
0:HC,1,4,1,Compound Horizontal CRS,4,1,WGS 84 / UTM zone 31N
12:HC,1,4,1,Compound Horizontal CRS,4,1,32631,WGS 84 / UTM zone 31N
0:HC,1,4,2,Compound Vertical CRS,4,3,MSL height
12:HC,1,4,2,Compound Vertical CRS,4,3,5714,MSL height
0:HC,1,4,3,Base Geographic CRS,1,2,4326
1:HC,1,4,3,Base Geographic CRS,1,2,4326,WGS 84
2:HC,1,4,3,Base CRS Details,1,2,4326,WGS 84
0:HC,1,4,4,Geodetic Datum,2,6326,World Geodetic System 1984
1:HC,1,4,4,Geodetic Datum,2,6326,World Geodetic System 1984,
2:HC,1,4,4,Geodetic Datum,5,6230,European Datum 1950,,,
2:HC,1,4,4,Dynamic Geodetic Datum,2,6326,World Geodetic System 1984,,,2005
HC,1,4,5,Prime Meridian,2,8903,Paris,2 20 14.025 E,8,DMSH
HC,1,4,6,Ellipsoid,2,7030,WGS 84,6378137,1,metre,298.257223563
HC,1,4,7,Vertical Datum,3,5100,Mean Sea Level
HC,1,4,8,Engineering Datum,6,,Corner of the grid
HC,1,5,0,Projection,1,16031,UTM zone 31N
HC,1,5,1,Projection Method,1,9807,Transverse Mercator,5
HC,1,5,2,Longitude of natural origin,1,8802,3,3,degree
HC,1,6,0,Coordinate System,1,4400,Cartesian 2D CS,2,Cartesian,2
HC,1,6,0,Coordinate System,2,6422,Ellipsoidal 2D CS,3,Ellipsoidal,2
HC,1,6,0,Coordinate System,3,6499,Vertical CS,5,Vertical,1
HC,1,6,0,Coordinate System,6,,Bin grid,1,Affine,2
HC,1,6,1,Coordinate System Axis 1,1,1,1,Easting,east,E,1,metre
HC,1,6,1,Coordinate System Axis 2,1,2,2,Northing,north,N,1,metre
HC,1,6,1,Coordinate System Axis 1,2,1,106,Geodetic latitude,north,Lat,3,degree
HC,1,6,1,Coordinate System Axis 2,2,2,107,Geodetic longitude,east,Long,3,degree
HC,1,6,1,Coordinate System Axis 1,3,1,114,Gravity-related height,up,H,1,metre
HC,1,6,1,Coordinate System Axis 1,6,1,,Inline,north,I,4,unity
HC,1,6,1,Coordinate System Axis 2,6,2,,Crossline,east,J,4,unity
HC,1,7,0,Transformation Number/EPSG Code/Name/Source,1,1613,ED50 to WGS 84 (24),9.8,2020:01:01,EPSG,
HC,1,8,0,Transformation Number/EPSG Code/Name,1,1613,ED50 to WGS 84 (24),1
HC,1,8,1,Source CRS/Target CRS/Version,1,5,4230,ED50,2,4326,WGS 84,EPSG-Nor S62 2001
HC,1,8,2,Transformation Method,1,9606,Position Vector transformation,1,7
HC,1,8,3,Latitude and longitude difference file,1,8656,shifts.gsb,0
HC,1,8,4,X-axis translation,1,8605,-90.365,1,metre,1
HC,1,9,0,Example Point Conversion,1,North,2,60.5,3.09,,4,505231.4,6707123.9,12.5
2:HC,1,9,1,Example Point Conversion,2,South,2,60.5,3.09,,2021.5,1,505231.4,6707123.9,,
HC,2,0,0,Survey Configuration,1,1,6,1,metre
HC,2,1,0,Recording System,1,Recorder,Model A,1.0,2020:01:01
HC,2,1,1,Sample Interval,1,2,0.002,7,second
HC,2,1,1,Operator,1,100,Night shift,,
HC,2,1,2,Gun signatures,1,1,1,Analogue,Near field,1,7,second
12:HC,2,1,3,Shot attributes,1,1,1,1,1,1;;FFID;0
01:HC,2,2,0,Receiver of all streamers,50,RX,Hydrophone,Model B
2:HC,2,2,0,Receiver of all streamers,50,RX,3,Hydrophone,Model B
HC,2,2,1,Natural Frequency,50,3,12,,
HC,2,2,1,Colour,50,100,Yellow,0,
HC,2,3,0,Streamer 1,11,S01,2,Streamer,,1,1,-450,-300,-8,Front of streamer,1,0,0
HC,2,3,0,Vessel,1,V1,1,Vessel,Model C,1,,0,0,0,Steered point,2,1,0
HC,2,3,0,Port source,2,G1,4,Air Gun Array,,,1,0,-250,-6,Centre of source,1,0,0
HC,2,3,0,Outer string,3,G1A,9,Gun String,,,2,,,,Centre of string,,,
HC,2,3,0,Spreader,4,SP1,100,Spreader,,,1&2,0,,,Middle of rope,,,
HC,2,3,1,Nominal Towing Depth,2,31,6,1,metre
01:CC,1,0,0,Written by hand, not by a machine
2:CC,1,3,0,Taken from the preplot, except CRS 6
2:CC,0,0,0,Written by hand, not by a machine
)";

// The records of a header, checked as a reader does it.
struct CheckedHeader : Px11HeaderDecoder {
    explicit CheckedHeader(std::string_view text, Px11Revision revision = Px11Revision::Version11,
                           bool reportBlankFields = true, int fileType = 1)
        : Px11HeaderDecoder({revision, fileType, reportBlankFields, true}) {
        for (std::string_view line : Utils::SplitString(text, '\n', true)) {
            const std::size_t digits = std::min(line.find_first_not_of("012"), line.size());
            const char version = static_cast<char>('0' + static_cast<int>(revision));
            if (!line.empty() && (digits == 0 || line.substr(0, digits).find(version) != std::string_view::npos)) {
                line.remove_prefix(digits ? digits + 1 : 0);
                Add(std::string(line), static_cast<int>(lines.size()) + 1);
            }
        }
        Finish();
        for (Line &line : lines) {
            records.push_back(std::move(line.record));
        }
    }

    // A line of the data section.
    PxRecord &Check(std::string_view line) {
        PxRecord &record =
            *records.emplace_back(factory.CreateRecord(std::string(line), static_cast<int>(records.size()) + 1));
        record.RunChecks(refs, types, true);
        record.RegisterDefinitions(refs, types);
        return record;
    }

    std::vector<std::string> Findings() const {
        std::vector<std::string> findings;
        for (const auto &record : records) {
            const std::vector<std::string> report = record->ErrorReport();
            findings.insert(findings.end(), report.begin(), report.end());
        }
        return findings;
    }

    template <class Entity> const std::vector<Entity> &All() const { return header.All<Entity>(); }

    PxRecordsRefData &refs = definitions;
    PxRecordsVariantData &types = dataTypes;
    std::vector<std::unique_ptr<PxRecord>> records;
};

// The header with one text replaced, which must stand there once.
inline std::string Replace(std::string header, std::string_view text, std::string_view by) {
    const std::size_t place = header.find(text);
    EXPECT_NE(place, std::string::npos) << text;
    EXPECT_EQ(header.find(text, place + 1), std::string::npos) << text;
    return place == std::string::npos ? header : header.replace(place, text.size(), by);
}

} // namespace Domain::Px11
