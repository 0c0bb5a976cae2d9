/*
 * Copies pictures in both directions as premultiplied 32-bit ARGB, row by row towards the report
 * and in one block back.
 */
#include "gui/reports/bitmap_image.h"

namespace Gui {

App::Bitmap ToBitmap(const QImage &image) {
    const QImage converted = image.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    App::Bitmap bitmap{converted.width(), converted.height()};
    bitmap.pixels.reserve(static_cast<std::size_t>(bitmap.width) * static_cast<std::size_t>(bitmap.height));
    for (int y = 0; y < bitmap.height; ++y) {
        const auto *row = reinterpret_cast<const std::uint32_t *>(converted.constScanLine(y));
        bitmap.pixels.insert(bitmap.pixels.end(), row, row + bitmap.width);
    }
    return bitmap;
}

QImage ToQImage(const App::Bitmap &bitmap) {
    // This `QImage` constructor only borrows the pixels; the deep copy lets the result outlive
    // `bitmap`.
    return QImage(reinterpret_cast<const uchar *>(bitmap.pixels.data()), bitmap.width, bitmap.height,
                  QImage::Format_ARGB32_Premultiplied)
        .copy();
}

} // namespace Gui
