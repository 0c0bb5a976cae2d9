#pragma once

#include "foundation/text/number_text.h"
#include "tests/survey/survey_line.h"

#include <string>

// The 31 fields of an object, with the comma ahead of them.
inline std::string WinFrogObject(const std::string &name, const std::string &northingEastingDepth) {
    std::string text = ",0,0,0," + northingEastingDepth;
    for (int field = 6; field < 30; ++field) {
        text += ",0.000";
    }
    return text + ',' + name;
}

// A log with a line for each shot. Its first position is the object "Vessel"; of the others there are up to 80.
inline std::string WinFrogText(const Survey::Line &line) {
    std::string text;
    for (const Survey::Shot &shot : line.shots) {
        text += std::to_string(shot.sp) + ",version=2,05-01-2024 01:02:03.00";
        for (std::size_t i = 0; i < shot.positions.size() && i <= 80; ++i) {
            const Survey::Position &at = shot.positions[i];
            text += WinFrogObject(i == 0 ? "Vessel" : "Other",
                                  Utils::StrFormat("%.2f,%.2f,%.2f", at.northing, at.easting, at.depth));
        }
        text += "\r\n";
    }
    return text;
}
