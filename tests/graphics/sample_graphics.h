#pragma once

#include "tests/support/command_output.h"
#include "tests/support/temp_folder.h"

#include <string>
#include <vector>

// Has GDAL write geometries in well-known text, an empty one as a null record; returns the file's path.
// Record n has the attributes NAME "shape n" and DEPTH n + 0.5.
inline std::string WriteWithGdal(const TempFolder &folder, const std::string &name,
                                 const std::vector<std::string> &geometries, const std::string &options = {}) {
    std::string table = "WKT,NAME,DEPTH\n";
    for (std::size_t n = 0; n < geometries.size(); ++n) {
        table += '"' + geometries[n] + "\",shape " + std::to_string(n) + "," + std::to_string(n) + ".5\n";
    }
    OutputOf("ogr2ogr -oo KEEP_GEOM_COLUMNS=NO -oo AUTODETECT_TYPE=YES " + options + " " + folder.Path(name) + " " +
             folder.Write("figure.csv", table));
    return folder.Path(name);
}

// A DXF file of these entities, given as groups and values between blanks.
inline std::string WriteDrawing(const TempFolder &folder, const std::string &entities) {
    std::string text;
    for (const char character : "0 SECTION 2 ENTITIES " + entities + " 0 ENDSEC 0 EOF") {
        text += character == ' ' ? "\r\n" : std::string(1, character);
    }
    return folder.Write("typed.dxf", text);
}
