#pragma once

#include "graphics/dxf/dxf_records.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace App {

/// Reads the points, lines, polylines, circles, arcs and one-line texts of an ASCII DXF drawing. Polylines become
/// straight lines; blocks are read where they are defined and not expanded.
class DXFFileReader {
  public:
    std::vector<dxfpoint_struct> points;
    std::vector<dxfline_struct> lines;
    std::vector<dxfcircle_struct> circles;
    std::vector<dxfarc_struct> arcs;
    std::vector<dxftext_struct> texts;
    std::map<std::string, int> kindsPassedOver; ///< how many "HATCH", "MTEXT" ...
    std::size_t shapesInBlocks = 0;

    /// Appends. False only when the file can't be read, whatever it holds.
    bool ReadFile(std::string_view fileName);
    /// Tells the user that nothing was found and what was passed over; empty when there is a shape. Those that only
    /// define a block don't count: they lie around its origin, and not where it is inserted.
    std::string GetNoShapesText(std::string_view fileName) const;
    /// Names and counts what was passed over; empty when that is nothing.
    std::string GetPassedOverText() const;
    std::size_t CountShapes() const;
};

} // namespace App
