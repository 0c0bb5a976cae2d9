/*
 * Runs ogrinfo on a file or folder and turns its printed text into features by layer, so that
 * tests can compare what GDAL makes of a shapefile.
 */
#pragma once

#include "foundation/text/string_utils.h"
#include "tests/support/command_output.h"

#include <map>
#include <sstream>
#include <string>
#include <vector>

// A point or a line with its attributes, as GDAL reads it.
struct Feature {
    std::string kind;                          // "POINT" or "LINESTRING"
    std::vector<std::vector<double>> vertices; // x, y, z and perhaps m
    std::map<std::string, std::string> fields; // without those that are empty

    // Gives "" for a missing field, which fits the reader below: it leaves out empty and "(null)"
    // values.
    std::string operator[](const std::string &name) const { return fields.contains(name) ? fields.at(name) : ""; }
    bool operator==(const Feature &) const = default;
};
using Features = std::vector<Feature>;

// By layer: those of a file, or all shapefiles of a folder.
inline std::map<std::string, Features> ReadWithGdal(const std::string &path) {
    std::map<std::string, Features> layers;
    // Points into the map, whose elements stay where they are when others are added. The parser
    // relies on the order of the output: layer, feature, then its fields and geometry.
    Features *layer = nullptr;
    std::istringstream output(OutputOf("OGR_WKT_PRECISION=15 ogrinfo -ro -al -q '" + path + "'"));
    for (std::string line; std::getline(output, line);) {
        EXPECT_FALSE(line.starts_with("ERROR") || line.starts_with("Warning")) << line;
        if (line.starts_with("Layer name: ")) {
            layer = &layers[line.substr(12)];
        } else if (line.starts_with("OGRFeature")) {
            layer->emplace_back();
        } else if (const auto equals = line.find(") = "); equals != line.npos) {
            if (const std::string value = line.substr(equals + 4); value != "(null)" && !value.empty()) {
                // From "  SP (Integer) = 1001" come the name "SP", between the indent and " (",
                // and the value "1001".
                layer->back().fields[line.substr(2, line.find(" (") - 2)] = value;
            }
        } else if (line.starts_with("  POINT") || line.starts_with("  LINESTRING")) {
            // "  POINT Z (1 2 3)" gives "POINT"; the number of values per vertex tells the
            // dimension.
            layer->back().kind = line.substr(2, line.find(' ', 2) - 2);
            // The last part keeps its closing bracket, as in "3 4)". Reading numbers stops there,
            // after the 4.
            for (const std::string &vertex : Utils::SplitString(line.substr(line.find('(') + 1), ',', true)) {
                std::istringstream numbers(vertex);
                std::vector<double> &values = layer->back().vertices.emplace_back();
                for (double value = 0; numbers >> value;) {
                    values.push_back(value);
                }
            }
        }
    }
    return layers;
}

inline Features FeaturesOf(const std::string &path) {
    const auto layers = ReadWithGdal(path);
    // Layers are sorted by name, so for a folder this is the alphabetically first one.
    return layers.empty() ? Features() : layers.begin()->second;
}
