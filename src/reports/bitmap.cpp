/*
 * Turns PNG data in memory into a Bitmap with cairo, which fetches the data piece by piece through
 * TakeBytes(). The logo takes the same path, once, and is then kept.
 */
#include "reports/bitmap.h"

#include <cstring>

#include <cairo.h>

namespace App {

/// The bytes of logo.png; the build writes this function.
std::string_view EmbeddedLogo();

namespace {

// Hands over exactly the length asked for or fails; the view in source shrinks by it and so
// remembers the position.
cairo_status_t TakeBytes(void *source, unsigned char *data, unsigned length) {
    auto &rest = *static_cast<std::string_view *>(source);
    if (rest.size() < length) {
        return CAIRO_STATUS_READ_ERROR;
    }
    std::memcpy(data, rest.data(), length);
    rest.remove_prefix(length);
    return CAIRO_STATUS_SUCCESS;
}

} // namespace

Bitmap DecodePng(std::string_view bytes) {
    Bitmap bitmap;
    cairo_surface_t *png = cairo_image_surface_create_from_png_stream(TakeBytes, &bytes);
    if (cairo_surface_status(png) == CAIRO_STATUS_SUCCESS) {
        bitmap.width = cairo_image_surface_get_width(png);
        bitmap.height = cairo_image_surface_get_height(png);
        // The target below draws straight into this memory, so it must have its full size first
        // and not move until the target is destroyed. It starts as zeros, fully transparent, so
        // painting over it leaves the picture's own pixels.
        bitmap.pixels.resize(static_cast<std::size_t>(bitmap.width) * static_cast<std::size_t>(bitmap.height));
        // Painting brings every kind of PNG into our one format.
        cairo_surface_t *target =
            cairo_image_surface_create_for_data(reinterpret_cast<unsigned char *>(bitmap.pixels.data()),
                                                CAIRO_FORMAT_ARGB32, bitmap.width, bitmap.height, bitmap.width * 4);
        cairo_t *context = cairo_create(target);
        cairo_set_source_surface(context, png, 0, 0);
        cairo_paint(context);
        cairo_destroy(context);
        cairo_surface_destroy(target);
    }
    // Also needed after a failure, when the bitmap stays empty.
    cairo_surface_destroy(png);
    return bitmap;
}

const Bitmap &GetProgramLogo() {
    static const Bitmap logo = DecodePng(EmbeddedLogo());
    return logo;
}

} // namespace App
