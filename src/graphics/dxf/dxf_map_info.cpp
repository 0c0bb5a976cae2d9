/*
 * Draws the information block of a map, with headings, three tables of labels and values, and two
 * scale bars. `DrawMapInfo` builds the rows, has them placed to the right of the map or below it,
 * and then draws the frame, the texts and the bars from the finished `InfoLayout`. Placing moves
 * the corners of the sheet outward, so sizes taken from the map come before it and the frame after
 * it. Anything that takes the sheet for the map itself has to be drawn earlier. Text height and
 * alignment live in `text_` and stay until the next change.
 */
#include "epsg/entities/epsg_definitions.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/date_time.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"
#include "graphics/dxf/dxf_map_writer.h"

#include <algorithm>
#include <utility>

namespace App {

namespace {

// The lists of filled divisions in `DrawScaleBar` hold for five and have to change with this
// number.
constexpr int ScaleDivisions = 5;
constexpr double MetresPerNauticalMile = 1852;

using Rows = std::vector<GeneralInfo>;

std::string EntityLabel(const Domain::EntitySummary &entity) {
    std::string name = entity.name;
    for (const char *marker : {"(geog2d domain)", "(geog3d domain)"}) {
        // Sought in a lower-case copy but cut from the name itself. Without the marker `find`
        // returns `npos`, and the whole name stays.
        name = name.substr(0, Utils::LowerCase(name).find(marker));
    }
    return Domain::EPSG::IsEpsgCode(entity.code) ? std::to_string(entity.code) + " " + name : name;
}

/// "05 Mar 2024"
std::string DateText() {
    constexpr std::string_view Months = "JanFebMarAprMayJunJulAugSepOctNovDec";
    const DateTimeFields today = DateTime::Now().Decode();
    // Three letters per month: March starts at 3 * (3 - 1) = 6. The precision in "%.3s" ends the
    // text, as no terminator follows the month.
    return Utils::StrFormat("%02d %.3s %04d", today.day, Months.data() + 3 * (today.month - 1), today.year);
}

void AddParameters(Rows &rows, const std::vector<Domain::ParmSummary> &parameters) {
    for (const Domain::ParmSummary &parameter : parameters) {
        rows.push_back({parameter.parameter.name, parameter.value});
    }
}

Rows GeodeticRows(const DxfMapParms &parms) {
    const Domain::ProjectionSummary &summary = parms.projectionSummary;
    Rows rows;
    if (!summary.datum.name.empty()) {
        rows = {{"Datum", EntityLabel(summary.datum)},
                {"Spheroid", EntityLabel(summary.ellipsoid.ellipsoid)},
                {"Semi-major axis", Utils::FormatFixed(summary.ellipsoid.semiMajorAxis, 3)},
                {"Inverse flattening", Utils::FormatFixed(summary.ellipsoid.inverseFlattening, 3)}};
    }
    for (const Domain::TransformationSummary &step : parms.transformations) {
        rows.push_back({"Transformation", EntityLabel(step.transformation)});
        rows.push_back({"Method", EntityLabel(step.method)});
        AddParameters(rows, step.parameters);
    }
    return rows;
}

Rows ProjectionRows(const DxfMapParms &parms) {
    Rows rows{{"Projection", EntityLabel(parms.projectionSummary.method)},
              {"Grid units", parms.metric ? "Metres" : parms.gridUnitName},
              {"Grid to metric conv", parms.metric ? "1.0" : Utils::FormatFixed(parms.gridToMetric, 6)}};
    AddParameters(rows, parms.projectionSummary.parameters);
    return rows;
}

/// In heights of a capital letter, roughly: the font is chosen by the CAD program.
double TextWidth(std::string_view text) {
    double width = 0;
    // One byte per character after the conversion, so "°" counts once. "Datum: " comes to 5.4:
    // 1.05 each for D and m, 0.8 each for a, u and the blank, 0.45 each for t and the colon.
    for (const char character : Utils::ToAnsi(text)) {
        const bool isNarrow = std::string_view(".,:'()-Ifijlt").find(character) != std::string_view::npos;
        const bool isWide = (character >= 'A' && character <= 'Z') || character == 'm' || character == 'w';
        width += isNarrow ? 0.45 : isWide ? 1.05 : 0.8;
    }
    return width;
}

/// A text that would run into its neighbour gets smaller, down to half the wanted height.
int HeightWithin(double room, double width, int wanted) {
    // Room 100 and width 20 turn 8 into 5. With room 60 it would be 3, but the limit is 8 - 4 = 4,
    // and the text overruns. A wanted height of 1 stays 1.
    return width * wanted <= room ? wanted : std::max(Utils::SaturatedToInt(room / width), wanted - wanted / 2);
}

struct Heading {
    double x = 0;
    double y = 0;
    double right = 0; ///< where its room ends
};

/// Rows of a label and a value, one below the other.
struct Table {
    Rows rows;
    int textHeight = 1;
    double x = 0;
    double valueX = 0;
    double right = 0;
    double top = 0; ///< the y of the first row

    // Lines are two text heights apart, and row -1 is the line of the heading. With `top` 1000 and
    // a height of 10 the heading stands at 1020 and the second row at 980.
    double RowY(std::ptrdiff_t row) const { return top - 2.0 * textHeight * static_cast<double>(row); }
    Heading Above() const { return {x, RowY(-1), right}; }
    // For an empty table this is the line of its heading, so what follows starts below that.
    double LastY() const { return RowY(std::ssize(rows) - 1); }
    void Place(double labelsAt, double valuesAt, double endsAt, double firstY) {
        x = labelsAt;
        valueX = valuesAt;
        right = endsAt;
        top = firstY;
    }

    /// The text height and the x of the values at which no text covers another.
    std::pair<int, double> Fit() const {
        double labels = 0, values = 0;
        for (const auto &[label, value] : rows) {
            labels = std::max(labels, TextWidth(label + ": "));
            values = std::max(values, TextWidth(value));
        }
        const int height = HeightWithin(right - x, labels + values, textHeight);
        // Values start at the planned place, further left if the longest would cross the right
        // end, but not within the labels. With x 0, right 100, `valueX` 30, height 4, and widths
        // of 5 and 20 they move to 100 - 80 = 20, where the labels end.
        return {height, std::max(x + labels * height, std::min(valueX, right - values * height))};
    }
};

/// Two bars, one below the other: thousands of grid units, and nautical miles.
struct ScaleBars {
    double x = 0;
    double y = 0; ///< the lower edge of the upper bar
    double height = 0;
    double gridLength = 1;
    double miles = 0.001;
    double mileLength = 0; ///< of the whole lower bar, in grid units

    /// The longest bars of round lengths that have room.
    void Fit(double room, double gridToMetric, int textHeight) {
        const double mile = MetresPerNauticalMile / gridToMetric;
        if (room > 0) {
            gridLength = DXFMapWriter::RoundLengthWithin(room);
            miles = DXFMapWriter::RoundLengthWithin(room / mile * 1000) / 1000;
        }
        mileLength = miles * mile;
        height = std::min<double>(gridLength / 60, textHeight);
    }
};

} // namespace

struct DXFMapWriter::InfoLayout {
    int large = 1; ///< text height
    int small = 1; ///< text height
    Heading title;
    Heading date;
    Heading version;
    Heading crs;
    Table general;
    Table geodetic;
    Table projection;
    ScaleBars bars;
};

void DXFMapWriter::DrawMapInfo() {
    InfoLayout layout;
    // A map 63000 high gets 450 and 350. The sizes are taken from the map alone, before the block
    // is added.
    layout.large = std::max(1, Utils::SaturatedToInt(Height() / 140));
    layout.small = std::max(1, Utils::SaturatedToInt(Height() / 180));
    layout.general = {parms_.generalInfo, layout.large};
    layout.geodetic = {GeodeticRows(parms_), layout.small};
    layout.projection = {ProjectionRows(parms_), layout.small};
    if (IsInfoAtSide()) {
        LayOutAtSide(layout);
    } else {
        LayOutAtBottom(layout);
    }
    defaults_.textStyle = "INFO";
    DrawFrame("Info");
    WriteInfoTexts(layout);
    DrawScaleBars(layout);
}

bool DXFMapWriter::IsInfoAtSide() const {
    return parms_.infoPosition == DxfMapParms::Automatic ? Width() < Height()
                                                         : parms_.infoPosition == DxfMapParms::Side;
}

void DXFMapWriter::LayOutAtSide(InfoLayout &layout) {
    const double large = layout.large, small = layout.small;
    // The old right edge is kept before the next line moves it. A map 2200 wide gets a block 1000
    // wide.
    const double blockLeft = sheetMax_.x, blockWidth = Width() / 2.2;
    sheetMax_.x += blockWidth;
    const double x = blockLeft + Width() / 20, valueX = x + blockWidth / 3.5;
    const double right = sheetMax_.x - Width() / 100;

    layout.title = {x, sheetMax_.y - 6 * large, right};
    layout.general.Place(x, valueX, right, layout.title.y - 6 * large);
    layout.date = {x, (layout.general.rows.empty() ? layout.title.y : layout.general.LastY()) - 6 * large, right};
    layout.version = {x, layout.date.y - 2 * large, right};
    layout.crs = {x, layout.version.y - 6 * large, right};
    layout.geodetic.Place(x, valueX, right, layout.crs.y - 4 * large - 2 * small);
    layout.projection.Place(x, valueX, right, layout.geodetic.LastY() - 6 * small);

    ScaleBars &bars = layout.bars;
    bars.Fit(right - x, parms_.gridToMetric, layout.large);
    bars.x = x;
    bars.y = layout.projection.LastY() - 8 * small - 8 * bars.height;
    // The frame makes room for more rows than usual.
    sheetMin_.y = std::min(sheetMin_.y, bars.y - 10 * bars.height - 3 * large);
}

void DXFMapWriter::LayOutAtBottom(InfoLayout &layout) {
    const double large = layout.large, small = layout.small;
    const double blockTop = sheetMin_.y, blockHeight = Height() / 4.5;
    const auto across = [this](double share) { return sheetMin_.x + share * Width(); };
    const double headings = blockTop - 4 * large, rows = blockTop - 8 * large;

    layout.title = {across(0.01), headings, across(0.19)};
    // The version stands at the height of these rows in the next column; without it the table may
    // take that column too.
    layout.general.Place(across(0.01), across(0.01 + 0.18 / 3), across(parms_.outputVersion ? 0.19 : 0.41), rows);
    layout.date = {across(0.2), headings, across(0.41)};
    layout.version = {across(0.2), rows, across(0.41)};
    layout.crs = {across(0.42), headings, across(0.99)};
    layout.geodetic.Place(across(0.42), across(0.42 + 0.22 * 0.35), across(0.64), rows - 2 * small);
    layout.projection.Place(across(0.65), across(0.65 + 0.19 / 2), across(0.84), rows - 2 * small);

    // The column goes from 0.85 to 0.99. A tenth is left free, since the last number is centred on
    // the end of the bar and reaches beyond it.
    layout.bars.Fit(0.9 * 0.14 * Width(), parms_.gridToMetric, layout.large);
    layout.bars.x = across(0.85);
    layout.bars.y = blockTop - blockHeight / 3;
    // The frame makes room for more rows than usual.
    const double lastRow = std::min({layout.general.LastY(), layout.geodetic.LastY(), layout.projection.LastY()});
    // Moved last, as the heights above come from the old edge.
    sheetMin_.y = std::min(blockTop - blockHeight, lastRow - small);
}

void DXFMapWriter::WriteInfoTexts(const InfoLayout &layout) {
    const auto writeHeading = [&](std::string text, const Heading &at, double size) {
        text_.height = HeightWithin(at.right - at.x, TextWidth(text), Utils::SaturatedToInt(size * layout.large));
        DrawText(std::move(text), at.x, at.y);
    };
    const auto writeRows = [&](const Table &table) {
        const auto [height, valueX] = table.Fit();
        text_.height = height;
        std::ptrdiff_t row = 0;
        for (const auto &[label, value] : table.rows) {
            // A row without a label still shows its value and keeps its line.
            if (!label.empty()) {
                DrawText(label + ":", table.x, table.RowY(row));
            }
            DrawText(value, valueX, table.RowY(row++));
        }
    };
    Align(DXF_Text::Left, DXF_Text::Bottom);
    writeHeading(parms_.title, layout.title, 2);
    writeRows(layout.general);
    writeHeading(DateText(), layout.date, 1.5);
    if (parms_.outputVersion) {
        writeHeading("Version " + parms_.versionName + ": " + parms_.versionText, layout.version, 1);
    }
    writeHeading("CRS: " + EntityLabel(parms_.projectionSummary.crs), layout.crs, 1.5);
    writeHeading("Geodetic Datum", layout.geodetic.Above(), 1);
    writeRows(layout.geodetic);
    writeHeading("Map Projection", layout.projection.Above(), 1);
    writeRows(layout.projection);
}

void DXFMapWriter::DrawScaleBars(const InfoLayout &layout) {
    const ScaleBars &bars = layout.bars;
    const double height = bars.height;

    DrawScaleBar(bars.x, bars.y, bars.gridLength, height);
    text_.height = layout.large;
    Align(DXF_Text::Left, DXF_Text::Bottom);
    DrawText(parms_.metric ? "Kilometres" : parms_.gridUnitName + " x 1000", bars.x, bars.y + 8 * height);
    text_.height = layout.small;
    LabelScaleBar(bars.x, bars.y + 1.5 * height, bars.gridLength, bars.gridLength / 1000);

    DrawScaleBar(bars.x, bars.y - 3 * height, bars.mileLength, height);
    // Height and alignment are set again because `LabelScaleBar` changes the height and the
    // horizontal alignment. `Top` makes the numbers hang below the lower bar.
    text_.height = layout.large;
    Align(DXF_Text::Left, DXF_Text::Top);
    DrawText("Nautical Miles", bars.x, bars.y - 10 * height);
    text_.height = layout.small;
    LabelScaleBar(bars.x, bars.y - 3.5 * height, bars.mileLength, bars.miles);
}

/// Every other division is filled; the first is divided again in the same way.
void DXFMapWriter::DrawScaleBar(double x, double bottom, double length, double height) {
    const double top = bottom + height, middle = bottom + height / 2;
    DrawLine({{x, bottom}, {x, top}, {x + length, top}, {x + length, bottom}}, DXF_Polyline::Closed);
    const auto fill = [&](int index, double size) {
        // A line through the middle, as wide as the bar is high, fills it from edge to edge.
        DrawLine({{x + index * size, middle}, {x + (index + 1) * size, middle}}, DXF_Polyline::Open, height);
    };
    const double division = length / ScaleDivisions;
    for (const int index : {0, 2, 4}) {
        fill(index, division / ScaleDivisions);
    }
    // Division 0 is left to the small ones. A length of 5000 fills 0 to 200, 400 to 600, 800 to
    // 1000, then 2000 to 3000 and 4000 to 5000.
    for (const int index : {2, 4}) {
        fill(index, division);
    }
}

void DXFMapWriter::LabelScaleBar(double x, double y, double length, double lastValue) {
    const double step = lastValue / ScaleDivisions;
    const int needed = Utils::CountDecimalPlaces(step);
    // Whole steps get no decimals, others two at least: a bar up to 2 has steps of 0.4 and shows
    // "0.40".
    const int decimals = needed == 0 ? 0 : std::max(needed, 2);
    const double widest = TextWidth(Utils::FormatFixed(lastValue, decimals) + " ");
    // A number may take one division, the blank being the distance to the next. `text_.height`
    // goes in as the wanted height, so the caller has to set it first.
    text_.height = HeightWithin(length / ScaleDivisions, widest, text_.height);
    text_.horizontal = DXF_Text::Centre;
    for (int i = 0; i <= ScaleDivisions; ++i) {
        DrawText(Utils::FormatFixed(i * step, decimals), x + i * length / ScaleDivisions, y);
    }
}

} // namespace App
