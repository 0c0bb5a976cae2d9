/*
 * Writes placemarks as KML text to a stream that is either a plain file or a member of a zip
 * archive. Open creates the stream and writes the head, the placemark methods share one routine
 * for the body, and Close writes the tail and hands the file to a group. The stream pointer is the
 * state they share: while it is null, nothing is written.
 */
#include "graphics/kml_writer.h"

#include "foundation/files/paths.h"
#include "foundation/streams/file_stream_writer.h"
#include "graphics/map_text.h"

namespace App {

namespace {

// Control characters are replaced first, then the three characters that XML would take for markup.
// Going byte by byte is fine, since the bytes of longer UTF-8 characters never equal these.
std::string Element(const std::string &tag, std::string_view text) {
    std::string element = "      <" + tag + '>';
    for (const char character : PrintableText(text)) {
        element += character == '&'   ? "&amp;"
                   : character == '<' ? "&lt;"
                   : character == '>' ? "&gt;"
                                      : std::string_view(&character, 1);
    }
    return element + "</" + tag + '>';
}

} // namespace

KMLWriter::KMLWriter(bool absoluteAltitude) : absoluteAltitude_(absoluteAltitude) {}

// Defined here because the header only declares FileStreamWriter, and deleting the stream needs
// the full type.
KMLWriter::~KMLWriter() = default;

bool KMLWriter::Open(const std::string &fileName, bool zipped) {
    stream_ = zipped ? CreateZipFileWriter(Utils::ChangeFileExt(fileName, "kmz"), Utils::ExtractFileName(fileName),
                                           Packing::Quick)
                     : CreateTextFileWriter(fileName);
    stream_->WriteLine(R"(<?xml version="1.0" encoding="UTF-8"?>)");
    stream_->WriteLine(R"(<kml xmlns="http://www.opengis.net/kml/2.2">)");
    stream_->WriteLine("  <Document>");
    // The stream is kept on failure too, so that ErrorText can give the reason.
    return !stream_->HasErrors();
}

void KMLWriter::WritePointPlacemark(std::string_view name, std::string_view description, const KMLPoint &point) {
    WritePlacemark("Point", name, description, {&point, 1});
}

void KMLWriter::WriteLinePlacemark(std::string_view name, std::string_view description,
                                   std::span<const KMLPoint> points) {
    WritePlacemark("LineString", name, description, points);
}

void KMLWriter::WritePlacemark(std::string_view geometry, std::string_view name, std::string_view description,
                               std::span<const KMLPoint> points) {
    if (!stream_) {
        return;
    }
    stream_->WriteLine("    <Placemark>");
    stream_->WriteLine(Element("name", name));
    stream_->WriteLine(Element("description", description));
    stream_->WriteLine("      <" + std::string(geometry) + '>');
    // The KML schema wants this element before the coordinates. Without it, viewers clamp the
    // shape to the ground and ignore the heights.
    if (absoluteAltitude_) {
        stream_->WriteLine("      <altitudeMode>absolute</altitudeMode>");
    }
    stream_->WritePartOfLine("        <coordinates>");
    for (const KMLPoint &point : points) {
        numbers_.Clear();
        // Blanks separate points, so none may stand within one; the address tells the first point
        // from the rest.
        if (&point != points.data()) {
            numbers_.Add(' ');
        }
        // KML puts longitude first, unlike KMLPoint. Eight decimals of a degree are about a
        // millimetre on the ground.
        AddMapNumber(numbers_, point.longitude, 8);
        numbers_.Add(',');
        AddMapNumber(numbers_, point.latitude, 8);
        numbers_.Add(',');
        AddMapNumber(numbers_, point.height, 1);
        stream_->WritePartOfLine(numbers_.Text());
    }
    stream_->WriteLine("</coordinates>");
    stream_->WriteLine("      </" + std::string(geometry) + '>');
    stream_->WriteLine("    </Placemark>");
}

bool KMLWriter::Close(FileGroup &group) {
    if (!stream_) {
        return false;
    }
    stream_->WriteLine("  </Document>");
    stream_->WriteLine("</kml>");
    // After a failure the stream stays, so ErrorText still works. After success it is dropped, and
    // a second Close returns false.
    if (!stream_->CloseInto(group)) {
        return false;
    }
    stream_.reset();
    return true;
}

std::string KMLWriter::ErrorText() const {
    return stream_ && stream_->HasErrors() ? stream_->GetErrors().front() : std::string();
}

} // namespace App
