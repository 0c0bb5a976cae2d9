/*
 * Pairs the text of `.geo` files with the base CRS, method and sample point that belong to each.
 * GeoFile keeps the fields as strings, just as they are written, and Text puts them in the line
 * order of the format. GeoFiles returns one shared list that covers several projection types and
 * variants. Expected values are held apart from the strings as numbers, so a test can compare what
 * it reads from the text with figures that did not come from it.
 */
#pragma once

#include "epsg/entities/epsg_codes.h"
#include "foundation/text/text_encoding.h"
#include "tests/epsg/sample_projected_crs.h"

#include <string>
#include <vector>

namespace Samples {

// The worked examples of EPSG Guidance Note 7-2 and of Land Information New Zealand as `.geo` files.
struct GeoFile {
    // Datum name, ellipsoid number and the two axis values go into the text unchanged, so their
    // spelling and number of decimals are part of the sample.
    std::string datumName;
    std::string ellipsoidNumber;
    std::string semiMajorAxis; // metres
    std::string inverseFlattening;
    std::vector<std::string> projection; // line 14 and on: type - 1, unit, variant, -, -, name, parameters

    // The codes and the point say in numbers what the strings above describe. South and west are
    // negative here, while the strings use the letters S and W.
    int baseCRSCode;
    int methodCode;
    double latitude, longitude; // degrees
    double easting, northing;   // in the grid's unit

    // Seven zeros mean no datum shift. Text writes as many lines as there are entries, so a sample
    // with another number would move every line after them.
    std::vector<std::string> shift = {"0", "0", "0", "0", "0", "0", "0"};
    std::string direction = "0"; // "0" to WGS 84, "1" from there

    std::string Text() const {
        // Counted from 0, the empty line is 0, the shift 1 to 7, the six fixed fields 8 to 13, and
        // the projection starts at 14. Empty strings keep their place as empty lines, so none may
        // be left out.
        std::vector<std::string> lines = {""};
        lines.insert(lines.end(), shift.begin(), shift.end());
        lines.insert(lines.end(), {semiMajorAxis, inverseFlattening, direction, datumName, ellipsoidNumber, ""});
        lines.insert(lines.end(), projection.begin(), projection.end());
        std::string text;
        for (const std::string &line : lines) {
            // The strings contain degree signs, which are converted to the ANSI code page along
            // with the rest of the line. Each line ends with CR LF, the last one too.
            text += Utils::ToAnsi(line) + "\r\n";
        }
        return text;
    }
};

// The list is built at the first call and lives until the program ends, so references to its
// elements stay valid.
inline const std::vector<GeoFile> &GeoFiles() {
    using namespace Domain::EPSG::MethodCode;
    // The first and third projection strings together select the method: type "6" is MercatorA
    // with variant "0" and MercatorB with "1", and type "9" splits in the same way into the two
    // polar stereographic methods. The second string is the grid unit in metres. Texas South
    // Central has 0.304800609601219 there, so its false easting of 2000000 and its expected
    // easting are in US survey feet, while the ellipsoid axis remains in metres.
    static const std::vector<GeoFile> files = {
        {"OSGB 36",
         "1",
         "6377563.396",
         "299.3249646",
         {"2", "1", "0", "", "", "British National Grid", "002° 00' 00.000\"W", "049° 00' 00.000\"N", "400000",
          "-100000", "0.9996012717"},
         4277,
         TransverseMercator,
         50.5,
         0.5,
         577274.99,
         69740.50},
        {"JAD69",
         "8",
         "6378206.4",
         "294.978698214",
         {"4", "1", "0", "", "", "Jamaica National Grid", "018° 00' 00.000\"N", "", "077° 00' 00.000\"W", "250000",
          "150000", "", "1"},
         4242,
         LambertConic1SP,
         DMS(17, 55, 55.80),
         -DMS(76, 56, 37.26),
         255966.58,
         142493.51},
        {"NAD27",
         "8",
         "6378206.4",
         "294.978698214",
         {"5", "0.304800609601219", "0", "", "", "Texas South Central", "028° 23' 00.000\"N", "030° 17' 00.000\"N",
          "099° 00' 00.000\"W", "2000000", "0", "027° 50' 00.000\"N", "1"},
         4267,
         LambertConic2SP,
         28.5,
         -96,
         2963503.91,
         254759.80},
        {"Makassar",
         "4",
         "6377397.155",
         "299.1528128",
         {"6", "1", "0", "", "", "NEIEZ", "0.997", "", "3900000", "900000", "110° 00' 00.000\"E"},
         4257,
         MercatorA,
         -3,
         120,
         5009726.58,
         569150.82},
        {"Pulkovo 42",
         "22",
         "6378245",
         "298.3",
         {"6", "1", "1", "", "", "Caspian Sea Mercator", "", "042° 00' 00.000\"N", "0", "0", "051° 00' 00.000\"E"},
         4284,
         MercatorB,
         53,
         53,
         165704.29,
         5171848.07},
        {"Timbalai 48",
         "16",
         "6377298.556",
         "300.8017",
         {"8", "1", "1", "", "", "RSO Borneo", "004° 00' 00.000\"N", "115° 00' 00.000\"E",
          // the angle is given from the skew grid to the rectified one
          "306° 52' 11.6315\"", "053° 18' 56.9537\"", "", "", "", "", "", "0", "590476.87", "442857.65", "0.99984"},
         4298,
         HotineObliqueMercatorB,
         DMS(5, 23, 14.1129),
         DMS(115, 48, 19.8196),
         679245.73,
         596562.78},
        {"WGS 84",
         "27",
         "6378137",
         "298.257223563",
         {"9", "1", "0", "", "", "UPS North", "090° 00' 00.000\"N", "0.994", "000° 00' 00.000\"E", "2000000", "2000000",
          "0"},
         4326,
         PolarStereographicA,
         73,
         44,
         3320416.75,
         632668.43},
        {"WGS 84",
         "27",
         "6378137",
         "298.257223563",
         {"9", "1", "0", "", "", "Australian Antarctic", "071° 00' 00.000\"S", "1", "070° 00' 00.000\"E", "6000000",
          "6000000", "1"},
         4326,
         PolarStereographicB,
         -75,
         120,
         7255380.79,
         7053389.56},
        {"NZGD49",
         "21",
         "6378388",
         "297",
         {"10", "1", "0", "", "", "New Zealand Map Grid", "173° 00' 00.000\"E", "041° 00' 00.000\"S", "2510000",
          "6023150"},
         4272,
         NewZealandMapGrid,
         -34.444066,
         172.739194,
         2487100.638,
         6751049.719},
    };
    return files;
}

} // namespace Samples
