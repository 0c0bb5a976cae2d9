/*
 * Draws the sheet around a rectangle, `sheetMin_` to `sheetMax_`, that starts at the corners of
 * the data and moves outwards. `DrawMap` fixes the order: each stage draws at the edge as it then
 * stands, so moving a call changes where its output lands. Two members carry state between the
 * helpers, `defaults_` with the layer and colour and `text_` with the height and alignment, so a
 * stage inherits whatever it doesn't set itself.
 */
#include "graphics/dxf/dxf_map_writer.h"

#include "foundation/app_constants.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "foundation/version_info.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace App {

namespace {

constexpr int SheetGrey = 252;
constexpr double LongestAspect = 1.5;
/// Only an absurd position or margin leads to more.
constexpr double MostGridLines = 100000;

/// The multiples of the step from `least` on and below `limit`.
std::vector<double> MultiplesBetween(double least, double limit, double step) {
    std::vector<double> values;
    // Each value is a whole multiple of the step, not a running sum, so rounding errors don't
    // build up. From 1250 to 4000 by 1000, `first` is 2 and the result is 2000 and 3000; 4000
    // itself is left out.
    const double first = std::ceil(least / step);
    for (int i = 0; i < MostGridLines && (first + i) * step < limit; ++i) {
        values.push_back((first + i) * step);
    }
    return values;
}

/// With decimals only where the line has them.
std::string GridLabel(double value) { return Utils::FormatGeneral(Utils::RoundToDecimals(value, 3)); }

} // namespace

DXFMapWriter::DXFMapWriter(DXFFileWriter &dxfWriter, DxfMapParms parms, const DXF_Vertex &lowerLeft,
                           const DXF_Vertex &upperRight)
    : dxfWriter_(dxfWriter), parms_(std::move(parms)), sheetMin_(lowerLeft), sheetMax_(upperRight) {
    parms_.metric = parms_.metric && parms_.gridToMetric == 1;
    dxfWriter_.SetDefaults(defaults_);
}

void DXFMapWriter::DrawMap() {
    AddMargins();
    LimitAspectRatio();
    if (parms_.outputGeogGraticule || parms_.outputGridGraticule) {
        DrawFrame("Border");
    }
    if (parms_.outputGridGraticule) {
        DrawProjectedGraticule();
    }
    if (parms_.outputGeogGraticule) {
        DrawGeographicGraticule();
    }
    // Leaves room for the graticule labels, which stand outside the inner frame. The amount is
    // whole: a shorter side of 1234 gives 123, one below 10 gives 0.
    ExpandSheet(std::trunc(0.1 * std::min(Width(), Height())));
    if (parms_.outputBorder) {
        DrawFrame("Info");
    }
    if (parms_.outputMapInfo) {
        DrawMapInfo();
    }
    if (parms_.outputBorder) {
        DrawFooter();
    }
}

double DXFMapWriter::RoundLengthWithin(double limit) {
    double length = 1000000;
    // Dividing by 2, 2 and 2.5 in turn makes a factor of 10 every three steps: a limit of 30000
    // leads through 500000, 250000, 100000 and 50000 to 25000. Without the test for a positive
    // limit, a negative one would never end the loop.
    for (int step = 0; limit > 0 && length > limit; ++step) {
        length /= step % 3 == 2 ? 2.5 : 2;
    }
    return length;
}

void DXFMapWriter::UseLayer(std::string layer) {
    defaults_.layer = std::move(layer);
    defaults_.colour = SheetGrey;
    dxfWriter_.SetDefaults(defaults_);
}

void DXFMapWriter::DrawLine(std::initializer_list<DXF_Vertex> vertices, int flags, double width) {
    dxfWriter_.WritePolyline({{}, -1, vertices, width, width, flags});
}

void DXFMapWriter::Align(DXF_Text::Horizontal horizontal, DXF_Text::Vertical vertical) {
    text_.horizontal = horizontal;
    text_.vertical = vertical;
}

void DXFMapWriter::DrawText(std::string text, double x, double y) {
    text_.text = std::move(text);
    text_.x = x;
    text_.y = y;
    dxfWriter_.WriteText(text_);
}

void DXFMapWriter::AddMargins() {
    // Taken once before any side moves, since `Width` and `Height` follow the sheet. A sheet of
    // 3000 by 1000 gets at least 100 on each side.
    const double least = (Width() + Height()) / 40;
    sheetMin_.x -= std::max(least, parms_.leftMargin);
    sheetMax_.x += std::max(least, parms_.rightMargin);
    sheetMin_.y -= std::max(least, parms_.bottomMargin);
    sheetMax_.y += std::max(least, parms_.topMargin);
}

void DXFMapWriter::LimitAspectRatio() {
    const auto stretch = [](double &least, double &most, double size) {
        const double centre = (least + most) / 2;
        least = centre - size / 2;
        most = centre + size / 2;
    };
    // Only the short direction grows, about its centre, so no margin shrinks: 1000 wide by 3000
    // high becomes 2000 wide, 500 more on each side. The tests for 0 keep the division valid.
    if (Width() != 0 && Height() / Width() > LongestAspect) {
        stretch(sheetMin_.x, sheetMax_.x, Height() / LongestAspect);
    } else if (Height() != 0 && Width() / Height() > LongestAspect) {
        stretch(sheetMin_.y, sheetMax_.y, Width() / LongestAspect);
    }
}

void DXFMapWriter::ExpandSheet(double amount) {
    sheetMin_.x -= amount;
    sheetMin_.y -= amount;
    sheetMax_.x += amount;
    sheetMax_.y += amount;
}

void DXFMapWriter::DrawFrame(std::string layer) {
    UseLayer(std::move(layer));
    const DXF_Vertex &min = sheetMin_, &max = sheetMax_;
    DrawLine({{min.x, min.y}, {min.x, max.y}, {max.x, max.y}, {max.x, min.y}}, DXF_Polyline::Closed);
}

void DXFMapWriter::DrawProjectedGraticule() {
    const double shorterSide = std::min(Width(), Height());
    // A chosen interval fits at least five times into the shorter side: 12000 gives a limit of
    // 2400 and so an interval of 1000.
    const double interval = parms_.gridSpacing > 1000 ? parms_.gridSpacing : RoundLengthWithin(shorterSide / 5);
    // Written as a negation so that a quotient that is not a number ends here too. The rest of the
    // sheet is still drawn.
    if (!(std::max(Width(), Height()) / interval < MostGridLines)) {
        AddWarning("The map is too large for its grid spacing, unable to output projected graticule");
        return;
    }
    UseLayer("Projected Graticule");
    text_.height = Utils::SaturatedToInt(shorterSide / 250);
    const int gap = text_.height / 2;

    for (const double easting : MultiplesBetween(sheetMin_.x, sheetMax_.x, interval)) {
        DrawLine({{easting, sheetMin_.y}, {easting, sheetMax_.y}});
        Align(DXF_Text::Centre, DXF_Text::Top);
        DrawText(GridLabel(easting), easting, sheetMin_.y - gap);
        Align(DXF_Text::Centre, DXF_Text::Bottom);
        DrawText(GridLabel(easting), easting, sheetMax_.y + gap);
    }
    for (const double northing : MultiplesBetween(sheetMin_.y, sheetMax_.y, interval)) {
        DrawLine({{sheetMin_.x, northing}, {sheetMax_.x, northing}});
        Align(DXF_Text::Right, DXF_Text::Middle);
        DrawText(GridLabel(northing), sheetMin_.x - gap, northing);
        Align(DXF_Text::Left, DXF_Text::Middle);
        DrawText(GridLabel(northing), sheetMax_.x + gap, northing);
    }
}

void DXFMapWriter::DrawFooter() {
    // Set anew because `text_` still has the height and alignment of the last labels. The text
    // hangs below the sheet's final lower edge, so this stage comes last.
    text_.height = Utils::SaturatedToInt(Height() / 180);
    Align(DXF_Text::Left, DXF_Text::Top);
    const int gap = text_.height / 2;
    DrawText(std::string(MakerFullName) + " - " + Utils::GetProgramNameAndVersion(), sheetMin_.x, sheetMin_.y - gap);
}

} // namespace App
