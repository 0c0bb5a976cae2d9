/*
 * Reads a DXF file into a flat list of entities, so that tests can look up what was drawn on a
 * layer, and has an outside tool check whole files. The reader takes the file as pairs of lines, a
 * code and its value: code 0 chooses the target, and the pairs that follow fill that target's
 * groups. Groups of other kinds land in a throwaway entity.
 */
#pragma once

#include "tests/support/command_output.h"

#include <fstream>
#include <map>
#include <string>
#include <vector>

// An entity of a DXF file with its groups as they are written; a polyline holds its vertices.
struct DxfEntity {
    std::string kind;
    std::map<int, std::string> groups;
    std::vector<DxfEntity> vertices;

    // Throws if the group is missing or doesn't begin with a number.
    double operator[](int code) const { return std::stod(groups.at(code)); }
    double X() const { return (*this)[10]; }
    double Y() const { return (*this)[20]; }
    const std::string &Layer() const { return groups.at(8); }
    const std::string &Text() const { return groups.at(1); }
};

class DxfDrawing {
  public:
    explicit DxfDrawing(const std::string &path) {
        std::ifstream file(path, std::ios::binary);
        EXPECT_TRUE(file) << path;
        DxfEntity ignored, *current = &ignored;
        for (std::string code, value; std::getline(file, code) && std::getline(file, value);) {
            // The file must have \r\n line ends, or this would cut off a real character. The code
            // needs no such step, as std::stoi stops at the carriage return.
            value.pop_back(); // the carriage return
            if (std::stoi(code) != 0) {
                // A code that comes again within one entity replaces the earlier value.
                current->groups[std::stoi(code)] = value;
            } else if (value == "VERTEX") {
                // A vertex belongs to the last entity read, so its POLYLINE has to come before it.
                current = &entities.back().vertices.emplace_back();
            } else if (value == "POLYLINE" || value == "TEXT" || value == "POINT" || value == "CIRCLE") {
                current = &entities.emplace_back(DxfEntity{value, {}, {}});
            } else {
                current = value == "VPORT" ? &viewport : &ignored;
            }
        }
    }

    std::vector<DxfEntity> On(const std::string &layer, const std::string &kind) const {
        std::vector<DxfEntity> found;
        for (const DxfEntity &entity : entities) {
            if (entity.kind == kind && entity.Layer() == layer) {
                found.push_back(entity);
            }
        }
        return found;
    }

    std::vector<std::string> TextsOn(const std::string &layer) const {
        std::vector<std::string> texts;
        for (const DxfEntity &entity : On(layer, "TEXT")) {
            texts.push_back(entity.Text());
        }
        return texts;
    }

    std::vector<DxfEntity> entities;
    DxfEntity viewport;
};

// Has ezdxf check the files, named between blanks. It ends without a failure whatever it finds.
inline void ExpectSoundDrawings(const std::string &paths, std::size_t count = 1) {
    const std::string report = OutputOf("ezdxf audit " + paths);
    std::size_t sound = 0;
    // Stepping one past each match keeps find from returning the same one for ever.
    for (std::size_t at = 0; (at = report.find("No errors found.", at)) != report.npos; ++at) {
        ++sound;
    }
    EXPECT_EQ(sound, count) << report;
}
