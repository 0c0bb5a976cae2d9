#pragma once

#include "foundation/text/column_line.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace App {

class FileGroup;
class FileStreamWriter;

/// On WGS 84.
struct KMLPoint {
    double latitude = 0;  ///< degrees
    double longitude = 0; ///< degrees
    double height = 0;    ///< metres, upwards
};

/// Writes a KML 2.2 document of points and lines, plain or as a KMZ archive. Names may hold any bytes. Without an open
/// file it writes nothing; without `Close` an old file stays.
class KMLWriter {
  public:
    explicit KMLWriter(bool absoluteAltitude);
    ~KMLWriter();

    /// Zipped, "a.kml" becomes the member of that name in "a.kmz".
    bool Open(const std::string &fileName, bool zipped);
    void WritePointPlacemark(std::string_view name, std::string_view description, const KMLPoint &point);
    void WriteLinePlacemark(std::string_view name, std::string_view description, std::span<const KMLPoint> points);
    /// Completes the file, which appears when the group is committed.
    bool Close(FileGroup &group);

    /// Path and reason of the first failure; empty without one.
    std::string ErrorText() const;

  private:
    void WritePlacemark(std::string_view geometry, std::string_view name, std::string_view description,
                        std::span<const KMLPoint> points);

    const bool absoluteAltitude_;
    std::unique_ptr<FileStreamWriter> stream_;
    Utils::ColumnLine numbers_;
};

} // namespace App
