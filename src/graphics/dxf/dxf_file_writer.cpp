/*
 * Turns drawing entities into the group pairs of an ASCII DXF file, a code on one line and its
 * value on the next. An entity call collects its groups in `groups_`, and `Flush` hands them to
 * `file_` and empties the buffer, so the call ends on the boundary of an entity. `Open` has to
 * come first: it writes the fixed head and remembers where the viewport begins, which
 * `UpdateViewport` later overwrites with the same number of bytes. One running handle numbers
 * everything, and `Close` adds the tail before it commits. Without an open file the groups are
 * dropped.
 */
#include "graphics/dxf/dxf_file_writer.h"

#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"
#include "graphics/map_text.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

namespace App {

namespace {

constexpr std::string_view LineEnd = "\r\n";

// Groups that never change, as "code value" between commas; "5" alone stands for the next handle. There is no table of
// layers: CAD programs make a layer when an entity names it. Without version and code page some of them garble "°".
constexpr std::string_view HeadBeforeViewport =
    "0 SECTION,2 HEADER,9 $ACADVER,1 AC1009,9 $DWGCODEPAGE,3 ANSI_1252,"
    "9 $TEXTSTYLE,7 INFO,9 $PLIMMIN,10 0,20 0,9 $PLIMMAX,10 841,20 1189,9 $UNITMODE,70 0,0 ENDSEC,"
    "0 SECTION,2 TABLES,"
    "0 TABLE,2 VPORT,5,70 3,0 VPORT,5";
// None of the three viewport lists has a "5" group. They are written again by `UpdateViewport`,
// and a handle drawn there would be a new one, perhaps with more digits than the first.
constexpr std::string_view ViewportBeforeCentre = "2 *Active,70 0,10 0.0,20 0.0,11 1.0,21 1.0";
constexpr std::string_view ViewportBeforeSize =
    "13 0.0,23 0.0,14 10.0,24 10.0,15 10.0,25 10.0,16 0.0,26 0.0,36 1.0,17 0.0,27 0.0,37 0.0";
constexpr std::string_view ViewportAfterSize =
    "42 50.0,43 0.0,44 0.0,50 0.0,51 0.0,71 0,72 100,73 1,74 3,75 0,76 0,77 0,78 0";
// Declares the two text styles that `DXF_Defaults::textStyle` can name, and leaves the ENTITIES
// section open: what is appended afterwards belongs to it until `Tail` ends it.
constexpr std::string_view HeadAfterViewport = "0 ENDTAB,"
                                               "0 TABLE,2 STYLE,5,70 2,"
                                               "0 STYLE,5,2 STANDARD,70 0,40 0.0,41 1.0,50 0.0,71 0,42 10,3 txt,4,"
                                               "0 STYLE,5,2 INFO,70 0,40 0.0,41 1.0,50 0.0,71 0,42 10,3 ARIAL.TTF,4,"
                                               "0 ENDTAB,0 ENDSEC,"
                                               "0 SECTION,2 BLOCKS,0 ENDSEC,"
                                               "0 SECTION,2 ENTITIES";
constexpr std::string_view Tail = "0 ENDSEC,0 EOF";

constexpr int LayerCode = 8;
constexpr int HandleCode = 5;

/// By byte: whether it stands unchanged in a text of any kind.
constexpr auto IsPlain = [] {
    std::array<bool, 256> plain{};
    std::fill(plain.begin() + ' ', plain.begin() + 0x7F, true);
    for (const char refusedInLayers : std::string_view("<>/\\\":;?*|=`")) {
        plain[static_cast<std::size_t>(refusedInLayers)] = false;
    }
    return plain;
}();

std::string MakeWritable(std::string_view text, bool isLayer) {
    std::string bytes = Utils::ToAnsi(PrintableText(text));
    if (isLayer) {
        // Bytes from 0x80 up are letters and signs of Windows-1252 and stay: the layer "A/B: é"
        // becomes "A_B_ é".
        std::ranges::replace_if(
            bytes, [](unsigned char byte) { return byte < 0x80 && !IsPlain[byte]; }, '_');
    }
    return bytes;
}

/// Codes have one or two digits.
inline void AddCode(Utils::ColumnLine &groups, int code) {
    const char ones = static_cast<char>('0' + code % 10);
    if (code < 10) {
        const char line[] = {' ', ones, '\r', '\n'};
        groups.Add({line, sizeof line});
    } else {
        const char line[] = {' ', static_cast<char>('0' + code / 10), ones, '\r', '\n'};
        groups.Add({line, sizeof line});
    }
}

/// Always 13 characters, so that the viewport can be written over.
std::string ViewportNumber(double value) {
    // The negated comparison also catches NaN, and a tiny negative value can't come out as a zero
    // with a minus sign.
    const bool isZero = !(std::abs(value) >= 0.0005);
    // The limits are the widest numbers that fit: nine digits before the point, or a minus sign
    // and eight. 1234.5 gives "000001234.500" and -1234.5 gives "-00001234.500".
    return Utils::StrFormat("%013.3f", isZero ? 0 : std::clamp(value, -99999999.999, 999999999.999));
}

} // namespace

// Both stand here since the header only declares `SafeFile`, and `std::unique_ptr` needs the full
// type to delete it.
DXFFileWriter::DXFFileWriter() = default;
DXFFileWriter::~DXFFileWriter() = default;

bool DXFFileWriter::Open(const std::string &fileName, const DXF_Vertex &lowerLeft, const DXF_Vertex &upperRight) {
    file_ = std::make_unique<SafeFile>(Utils::ExtractFileExtNoDot(fileName).empty() ? fileName + ".dxf" : fileName);
    WriteFixedGroups(HeadBeforeViewport);
    // Nothing has been flushed yet, so the length of the buffer is the offset in the file.
    // Flushing before this line would make it wrong.
    viewportPosition_ = std::ssize(groups_.Text());
    WriteViewport(lowerLeft, upperRight);
    WriteFixedGroups(HeadAfterViewport);
    Flush();
    return IsOk();
}

void DXFFileWriter::SetDefaults(const DXF_Defaults &defaults) { defaults_ = defaults; }

void DXFFileWriter::WritePolyline(const DXF_Polyline &polyline) {
    if (polyline.vertices.empty()) {
        return;
    }
    const auto writeWidths = [&] {
        WriteGroupReal(40, polyline.startWidth);
        WriteGroupReal(41, polyline.endWidth);
    };
    BeginEntity("POLYLINE", polyline.layer);
    WriteGroupText(6, "CONTINUOUS");
    WriteColour(polyline.colour);
    WriteGroupInt(70, polyline.flags);
    WriteGroupInt(66, 1);
    WriteHandle();
    for (const int code : {10, 20, 30}) {
        WriteGroupText(code, "0.0");
    }
    writeWidths();
    for (const DXF_Vertex &vertex : polyline.vertices) {
        BeginEntity("VERTEX", polyline.layer);
        WriteColour(defaults_.colour);
        WriteHandle();
        WritePosition(vertex.x, vertex.y, vertex.z);
        writeWidths();
        Flush();
    }
    WriteGroupText(0, "SEQEND");
    // With this one a polyline of three vertices takes five handles.
    WriteHandle();
    Flush();
}

void DXFFileWriter::WriteText(const DXF_Text &text) {
    BeginEntity("TEXT", text.layer);
    WriteColour(text.colour);
    // None of the enumerators is 0, so readers place the text by the second point, 11 and 21. Both
    // points are the same.
    WriteGroupInt(73, text.vertical);
    WriteGroupInt(72, text.horizontal);
    WriteHandle();
    WriteGroupReal(10, text.x);
    WriteGroupReal(20, text.y);
    WriteGroupReal(11, text.x);
    WriteGroupReal(21, text.y);
    WriteGroupInt(40, text.height);
    WriteGroupText(1, text.text);
    WriteGroupReal(50, text.rotation);
    if (!defaults_.textStyle.empty()) {
        WriteGroupText(7, defaults_.textStyle);
    }
    Flush();
}

void DXFFileWriter::WritePoint(const DXF_Point &point) {
    BeginEntity("POINT", point.layer);
    WriteColour(point.colour);
    WriteHandle();
    WritePosition(point.x, point.y, point.z);
    WriteGroupReal(39, point.thickness);
    Flush();
}

void DXFFileWriter::WriteCircle(const DXF_Circle &circle) {
    BeginEntity("CIRCLE", circle.layer);
    WriteColour(circle.colour);
    WriteHandle();
    WritePosition(circle.x, circle.y, circle.z);
    WriteGroupReal(40, circle.radius);
    WriteGroupReal(39, circle.thickness);
    Flush();
}

void DXFFileWriter::UpdateViewport(const DXF_Vertex &lowerLeft, const DXF_Vertex &upperRight) {
    if (IsOk()) {
        WriteViewport(lowerLeft, upperRight);
        // The buffer goes over the old viewport instead of to `Flush`, and has to be emptied here,
        // or the next call would append it to the entities.
        file_->Overwrite(viewportPosition_, groups_.Text());
        groups_.Clear();
    }
}

bool DXFFileWriter::Close() {
    WriteFixedGroups(Tail);
    Flush();
    return IsOk() && file_->Commit();
}

std::int64_t DXFFileWriter::Position() const { return file_ ? file_->Position() : 0; }

// `nextHandle_` isn't set back, so entities written afterwards leave a gap in the handles but
// repeat none.
void DXFFileWriter::CutBackTo(std::int64_t position) {
    if (IsOk()) {
        file_->TruncateTo(position);
    }
}

bool DXFFileWriter::IsOk() const { return file_ && file_->IsOk(); }

std::string DXFFileWriter::ErrorText() const { return file_ ? file_->ErrorText() : "no drawing was opened"; }

inline void DXFFileWriter::BeginEntity(std::string_view kind, const std::string &layer) {
    AddCode(groups_, 0);
    groups_.Add(kind);
    groups_.Add(LineEnd);
    // The layer of the entity goes first, then the default one, then "0", which every drawing has.
    const std::string_view name = layer.empty() ? defaults_.layer : layer;
    WriteGroupText(LayerCode, name.empty() ? "0" : name);
}

inline void DXFFileWriter::WriteColour(int colour) { WriteGroupInt(62, colour >= 0 ? colour : defaults_.colour); }

inline void DXFFileWriter::WritePosition(double x, double y, double z) {
    WriteGroupReal(10, x);
    WriteGroupReal(20, y);
    WriteGroupReal(30, z);
}

void DXFFileWriter::WriteViewport(const DXF_Vertex &lowerLeft, const DXF_Vertex &upperRight) {
    const double height = upperRight.y - lowerLeft.y;
    WriteFixedGroups(ViewportBeforeCentre);
    WriteGroupText(12, ViewportNumber((lowerLeft.x + upperRight.x) / 2));
    WriteGroupText(22, ViewportNumber((lowerLeft.y + upperRight.y) / 2));
    WriteFixedGroups(ViewportBeforeSize);
    WriteGroupText(40, ViewportNumber(height));
    // A view without height has no ratio of width to height; 0 avoids the division.
    WriteGroupText(41, ViewportNumber(height == 0 ? 0 : (upperRight.x - lowerLeft.x) / height));
    WriteFixedGroups(ViewportAfterSize);
}

inline void DXFFileWriter::WriteGroupInt(int code, std::int64_t value) {
    AddCode(groups_, code);
    if (value >= 0 && value < 10) {
        groups_.Add(static_cast<char>('0' + value));
    } else {
        char digits[20];
        groups_.Add({digits, std::to_chars(digits, std::end(digits), value).ptr});
    }
    groups_.Add(LineEnd);
}

inline void DXFFileWriter::WriteGroupReal(int code, double value) {
    AddCode(groups_, code);
    // Half of the last decimal place: -0.0000003 would otherwise be printed as "-0.000000".
    if (std::abs(value) <= 5e-7) { // never with a minus sign
        groups_.Add("0.000000");
    } else {
        groups_.AddFixed(value, 6);
    }
    groups_.Add(LineEnd);
}

inline void DXFFileWriter::WriteGroupText(int code, std::string_view text) {
    AddCode(groups_, code);
    // The usual text is added without a copy. One with a colon takes the other way and yet keeps
    // it unless it names a layer.
    if (std::ranges::all_of(text, [](unsigned char byte) { return IsPlain[byte]; })) {
        groups_.Add(text);
    } else {
        groups_.Add(MakeWritable(text, code == LayerCode));
    }
    groups_.Add(LineEnd);
}

/// Readers take the decimal digits for hexadecimal ones, which keeps them apart just as well.
inline void DXFFileWriter::WriteHandle() { WriteGroupInt(HandleCode, nextHandle_++); }

void DXFFileWriter::WriteFixedGroups(std::string_view groups) {
    for (const std::string &group : Utils::SplitCommaList(groups)) {
        // A blank ends the code and a comma the group, so values in the lists can hold neither.
        // "50 0.0" has the code 50 and isn't mistaken for a handle.
        const int code = Utils::LeadingInt(group);
        if (code == HandleCode) {
            WriteHandle();
        } else {
            WriteGroupText(code, Utils::GetDelimitedField(group, 1, ' '));
        }
    }
}

void DXFFileWriter::Flush() {
    if (file_) {
        file_->Write(groups_.Text());
    }
    groups_.Clear();
}

} // namespace App
