/*
 * Draws lines, rectangles and ellipses by writing 32-bit pixels directly. Bind fixes the target,
 * scale, origin and clip that the drawing methods share, so it comes first. Public methods take
 * logical coordinates, turn them into whole device pixels with ToDevice, and end in FillDevice,
 * DotDevice, LineDevice or a stamp, where an Ink is applied to the pixels. Shapes are split into
 * parts that do not overlap wherever an ink may flip bits, since a second pass would undo the
 * first.
 */
#include "gui/plot/image_raster.h"

#include "graphics/canvas_geometry.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numeric>

#include <QImage>

namespace Gui {

namespace {

constexpr std::uint32_t Opaque = 0xFF000000;

void Put(std::uint32_t &pixel, ImageRaster::Ink ink) { pixel = (pixel & ink.keep) ^ ink.flip; }

// Entries alternate between on and off, beginning with on. For {3, 2} a distance of 9 wraps to 4,
// passes the 3 and lands in entry 1, which is off; 6 wraps to 1 and is on. The list must not be
// empty.
bool IsOnDash(std::span<const double> dashes, double distance) {
    distance = std::fmod(distance, std::accumulate(dashes.begin(), dashes.end(), 0.0));
    std::size_t i = 0;
    for (; i + 1 < dashes.size() && distance >= dashes[i]; ++i) {
        distance -= dashes[i];
    }
    return i % 2 == 0;
}

/// How far in from the left and right of its box the outline and the inside of an ellipse begin in one row.
struct EllipseRow {
    double outline;
    double inside;

    EllipseRow(double width, double height, int thickness, double row) {
        const auto inset = [=](double y) {
            // The middle of the row, scaled so that the ellipse reaches from -1 to 1. Rows beyond
            // that get the full width as inset, which means nothing of the ellipse lies there.
            const double up = (2 * y + 1) / height - 1;
            if (std::abs(up) >= 1) {
                return width;
            }
            // The cap leaves one pixel in the middle of an odd width and two of an even one, so no
            // row within the ellipse comes out empty.
            return std::min(NearestPixel(width / 2 * (1 - std::sqrt(1 - up * up))), std::floor((width - 1) / 2));
        };
        outline = inset(row);
        // The inside must be a full thickness away from the edge sideways, upwards and downwards.
        // In row 0 of an 8 by 8 ellipse with thickness 1 the outline begins at 2, and the row
        // above lies outside, so inside is 8 and the row is all outline. In row 3 outline is 0 and
        // inside is 1.
        inside = std::max({outline + thickness, inset(row - thickness), inset(row + thickness)});
    }
};

} // namespace

ImageRaster::Ink::Ink(App::Colour colour, PenMode mode) {
    // Reverses the three colour bytes and drops the top one: 0x112233 becomes 0x332211.
    const std::uint32_t pen = __builtin_bswap32(colour) >> 8;
    if (mode == PenMode::Copy) {
        keep = 0;
        flip = pen | Opaque;
        return;
    }
    // What each mode makes of a black and of a white pixel.
    const std::uint32_t all = ~0u;
    const std::uint32_t results[][2] = {{0, 0},     {all, all},  {0, all},    {all, 0},   {pen, pen}, {~pen, ~pen},
                                        {all, pen}, {pen, 0},    {~pen, all}, {0, ~pen},  {pen, all}, {~pen, 0},
                                        {0, pen},   {all, ~pen}, {pen, ~pen}, {~pen, pen}};
    const auto [onBlack, onWhite] = results[static_cast<int>(mode) & 15];
    // A black bit ends as flip and a white one as keep ^ flip, so keep is where the two results
    // differ and flip is the result on black. The pair {pen, ~pen} keeps all bits and flips those
    // of the pen, so drawing twice restores the pixel. Alpha stays as it was.
    keep = (onBlack ^ onWhite) | Opaque;
    flip = onBlack & ~Opaque;
}

void ImageRaster::Bind(QImage &image, const std::optional<PixelRect> &clip) {
    // For any other depth the clip stays empty, so the drawing methods find nothing to do and the
    // null pointer is not written through.
    const bool usable = image.depth() == 32;
    // QImage::bits detaches an image that shares its pixels, so the pointer is good only for the
    // buffer the image holds now.
    pixels_ = usable ? reinterpret_cast<std::uint32_t *>(image.bits()) : nullptr;
    stride_ = image.bytesPerLine() / 4;
    scale_ = image.devicePixelRatio();
    unit_ = std::max(1, static_cast<int>(NearestPixel(scale_)));
    origin_ = {NearestPixel(image.offset().x() * scale_), NearestPixel(image.offset().y() * scale_)};
    clip_ = usable ? PixelRect{0, 0, 1.0 * image.width(), 1.0 * image.height()} : PixelRect{};
    if (clip) {
        // ToDevice uses scale_ and origin_, which therefore have to be set before this.
        clip_ = Intersection(clip_, ToDevice(*clip));
    }
    // The right and bottom limits leave room for a dot of unit_ pixels. With a width of 100, scale
    // 1 and no offset the limit is 99: 98.9 still passes and rounds to column 99, the last one.
    wellInside_ = {(clip_.left + origin_.x) / scale_, (clip_.top + origin_.y) / scale_,
                   (clip_.right + origin_.x - unit_) / scale_, (clip_.bottom + origin_.y - unit_) / scale_};
    originIndex_ = static_cast<std::ptrdiff_t>(origin_.y) * stride_ + static_cast<std::ptrdiff_t>(origin_.x);
}

inline PixelPoint ImageRaster::ToDevice(PixelPoint point) const {
    return {NearestPixel(point.x * scale_) - origin_.x, NearestPixel(point.y * scale_) - origin_.y};
}

// Edges are rounded one by one, so rectangles that share an edge still meet without gap or
// overlap. Corners may come in any order.
PixelRect ImageRaster::ToDevice(const PixelRect &rect) const {
    const PixelPoint first = ToDevice(PixelPoint{rect.left, rect.top});
    const PixelPoint second = ToDevice(PixelPoint{rect.right, rect.bottom});
    return Normalised({first.x, first.y, second.x, second.y});
}

inline int ImageRaster::Thickness(int width) const {
    return width <= 1 ? unit_ : static_cast<int>(NearestPixel(std::min(width, 1000) * scale_));
}

void ImageRaster::FillDevice(const PixelRect &rect, Ink ink) {
    // Right and bottom are exclusive, and the intersection keeps the unchecked row writes within
    // the image.
    const PixelRect seen = Intersection(rect, clip_);
    const int width = static_cast<int>(seen.Width());
    for (int y = static_cast<int>(seen.top); y < seen.bottom; ++y) {
        std::uint32_t *row = pixels_ + y * stride_ + static_cast<int>(seen.left);
        for (int x = 0; x < width; ++x) {
            Put(row[x], ink);
        }
    }
}

inline void ImageRaster::DotDevice(PixelPoint point, int thickness, Ink ink) {
    // Centres the dot on its logical pixel, with an odd pixel going left and up: for a unit of 1,
    // thickness 3 starts 1 before the point, and so does 2.
    const int before = (thickness - unit_ + 1) / 2;
    const double left = point.x - before;
    const double top = point.y - before;
    // Asked in the positive and then negated, so that NaN coordinates also return here and do not
    // reach the casts to int.
    if (!(left + thickness > clip_.left && left < clip_.right && top + thickness > clip_.top && top < clip_.bottom)) {
        return;
    }
    if (left < clip_.left || left + thickness > clip_.right || top < clip_.top || top + thickness > clip_.bottom) {
        FillDevice({left, top, left + thickness, top + thickness}, ink);
        return;
    }
    std::uint32_t *row = pixels_ + static_cast<int>(top) * stride_ + static_cast<int>(left);
    for (int y = 0; y < thickness; ++y, row += stride_) {
        for (int x = 0; x < thickness; ++x) {
            Put(row[x], ink);
        }
    }
}

// Walks along the axis on which the line is longer, through the clip rectangle only, with a short run of pixels across
// at each step. The ends stay doubles: so a line keeps its direction however far away they lie.
void ImageRaster::LineDevice(PixelPoint from, PixelPoint to, int thickness, Ink ink, std::span<const double> dashes) {
    const bool steep = std::abs(to.y - from.y) > std::abs(to.x - from.x);
    PixelRect clip = clip_;
    // Swapping the axes lets the rest treat steep lines as flat ones; the strides further down
    // swap them back. The slope thus stays between -1 and 1, or is NaN for a line without length,
    // which the check below rejects.
    if (steep) {
        from = {from.y, from.x};
        to = {to.y, to.x};
        clip = {clip.top, clip.left, clip.bottom, clip.right};
    }
    const double slope = (to.y - from.y) / (to.x - from.x);
    const bool forwards = to.x > from.x;
    const double shift = forwards ? 0 : unit_ - 1; // backwards, a line begins at the far side of its logical pixel
    // The pixel at `to` is left out in both directions. For a unit of 1, a line from 10 to 14 sets
    // 10 to 13, and one from 14 to 10 sets 11 to 14, so joined lines do not touch a corner twice.
    const double first = std::max(clip.left, forwards ? from.x : to.x + unit_);
    const double end = std::min(clip.right, forwards ? to.x : from.x + unit_);
    const double phase = dashPhase_;
    // Advanced before the return below, so a stretch outside the clip still counts towards the
    // dashes of the next line.
    dashPhase_ += std::abs(to.x - from.x);
    if (!(first < end) || !std::isfinite(to.x - from.x) || !std::isfinite(slope)) {
        return;
    }

    // A slanted line needs a longer run across to look equally thick: thickness 3 at slope 1 takes
    // 4 pixels.
    const int across = thickness == unit_ ? unit_ : static_cast<int>(thickness * std::hypot(1.0, slope) + 0.5);
    // Measuring from the nearer end keeps the rounding error small when the other end is far away.
    const PixelPoint nearer = std::abs(from.x - first) <= std::abs(to.x - first) ? from : to;
    const double start = nearer.y + (first - shift - nearer.x) * slope - (across - unit_ + 1) / 2;
    // Below this limit the fixed-point position fits into 64 bits and its whole part into an int.
    if (!(std::abs(start) < 1e8)) {
        return;
    }
    constexpr double One = 1ll << 32;
    // Fixed point with 32 fractional bits. The added half makes the shift below round to the
    // nearest pixel: 4.6 becomes 5.1 and then 5.
    auto position = static_cast<long long>((start + 0.5) * One);
    const auto step = static_cast<long long>(slope * One);
    const std::ptrdiff_t alongStride = steep ? stride_ : 1;
    const std::ptrdiff_t acrossStride = steep ? 1 : stride_;
    const int lowest = static_cast<int>(clip.top);
    const int highest = static_cast<int>(clip.bottom);
    std::uint32_t *const pixels = pixels_;
    for (int i = static_cast<int>(first), last = static_cast<int>(end); i < last; ++i, position += step) {
        // Dash lengths are in units of the thickness, so wider lines get longer dashes. Skipped
        // steps still advance the position in the loop header.
        if (!dashes.empty() && !IsOnDash(dashes, (phase + std::abs(i - shift - from.x)) / thickness)) {
            continue;
        }
        const int top = static_cast<int>(position >> 32);
        for (int j = std::max(top, lowest), bottom = std::min(top + across, highest); j < bottom; ++j) {
            Put(pixels[i * alongStride + j * acrossStride], ink);
        }
    }
}

inline bool ImageRaster::IsWellInside(PixelPoint point) const {
    return point.x >= wellInside_.left && point.x < wellInside_.right && point.y >= wellInside_.top &&
           point.y < wellInside_.bottom;
}

// Nearly all segments of a dense track reach no further than the next pixel, and are a dot.
void ImageRaster::Line(PixelPoint from, PixelPoint to, const PlotterDrawingState &state) {
    const bool isShort = std::max(std::abs(to.x - from.x), std::abs(to.y - from.y)) * scale_ < 0.99;
    // Testing `from` is enough, as the shortcut writes nothing but the dot there. It writes
    // without clipping, and fill_n replaces pixels outright, which is right for Copy alone.
    if (!isShort || !IsWellInside(from) || state.penWidth > 1 || state.penStyle != PenStyle::Solid ||
        state.penMode != PenMode::Copy) {
        return AnyLine(from, to, state);
    }
    const std::uint32_t colour = Ink(state.penColour, PenMode::Copy).flip;
    const int unit = unit_;
    std::ptrdiff_t at =
        NearestWholePixel(from.y * scale_) * stride_ + NearestWholePixel(from.x * scale_) - originIndex_;
    for (int row = 0; row < unit; ++row, at += stride_) {
        std::fill_n(pixels_ + at, unit, colour);
    }
}

void ImageRaster::AnyLine(PixelPoint from, PixelPoint to, const PlotterDrawingState &state) {
    const int thickness = Thickness(state.penWidth);
    const double reach = thickness + unit_;
    // A cheap test on the bounding box, with a margin for the thickness. NaN makes the comparisons
    // false and is left to the later checks.
    const auto beside = [&](double a, double b, double origin, double low, double high) {
        return std::max(a, b) * scale_ - origin < low - reach || std::min(a, b) * scale_ - origin > high + reach;
    };
    if (beside(from.x, to.x, origin_.x, clip_.left, clip_.right) ||
        beside(from.y, to.y, origin_.y, clip_.top, clip_.bottom) || state.penStyle == PenStyle::Clear) {
        return;
    }
    const PixelPoint a = ToDevice(from);
    const PixelPoint b = ToDevice(to);
    const Ink ink(state.penColour, state.penMode);
    // The dot and the line overlap at the start, which is harmless for Copy but would cancel out
    // under a flipping pen.
    if (state.penStyle == PenStyle::Solid && state.penMode == PenMode::Copy) {
        // Closes the corner, and keeps a track in sight that never leaves its pixel.
        DotDevice(a, thickness, ink);
        if (!(std::abs(b.x - a.x) <= 1 && std::abs(b.y - a.y) <= 1)) {
            LineDevice(a, b, thickness, ink, {});
        }
        return;
    }
    // The pattern starts afresh unless this line continues the last one. The negated comparison
    // also resets a phase that has become NaN.
    if (from != dashEnd_ || !(dashPhase_ < 1e15)) {
        dashPhase_ = 0;
    }
    dashEnd_ = to;
    LineDevice(a, b, thickness, ink, DashPattern(state.penStyle));
}

void ImageRaster::Polyline(std::span<const PixelPoint> points, const PlotterDrawingState &state) {
    if (state.penStyle == PenStyle::Clear) {
        return;
    }
    dashPhase_ = 0;
    const std::vector<PixelPoint> thinned = ThinToColumns(points, scale_);
    for (std::size_t i = 0; i < thinned.size(); ++i) {
        // A point that is not finite makes a gap, and the line resumes at the next finite one.
        if (!IsFinite(thinned[i])) {
            continue;
        }
        if (i + 1 < thinned.size() && IsFinite(thinned[i + 1])) {
            Line(thinned[i], thinned[i + 1], state);
        } else if (const bool closed = i > 0 && thinned[i] == thinned[0]; !closed || state.penMode == PenMode::Copy) {
            // Lines omit their last pixel, so the end of each run is set here, and a lone point
            // becomes a dot. On a closed curve the first line has already set that pixel, and a
            // flipping pen would erase it.
            Dot(thinned[i], state.penWidth, {state.penColour, state.penMode});
        }
    }
}

void ImageRaster::Dot(PixelPoint point, int width, Ink ink) { DotDevice(ToDevice(point), Thickness(width), ink); }

void ImageRaster::Fill(const PixelRect &rect, Ink ink) { FillDevice(ToDevice(rect), ink); }

void ImageRaster::Rectangle(const PixelRect &rect, int width, Ink pen, Ink brush) {
    const int thickness = Thickness(width);
    const PixelRect outer = Inflated(ToDevice(rect), (thickness - unit_) / 2);
    const PixelRect inner = Inflated(outer, -thickness);
    if (inner.Width() <= 0 || inner.Height() <= 0) {
        FillDevice(outer, pen);
        return;
    }
    // The sides span just the height between the top and bottom strips, so corners are inked once:
    // 10 by 6 with thickness 1 takes 10 + 10 + 4 + 4 = 28 pixels.
    FillDevice({outer.left, outer.top, outer.right, inner.top}, pen);
    FillDevice({outer.left, inner.bottom, outer.right, outer.bottom}, pen);
    FillDevice({outer.left, inner.top, inner.left, inner.bottom}, pen);
    FillDevice({inner.right, inner.top, outer.right, inner.bottom}, pen);
    // A default Ink leaves pixels unchanged, so filling with it is skipped.
    if (brush.keep != Ink().keep || brush.flip != 0) {
        FillDevice(inner, brush);
    }
}

void ImageRaster::Ellipse(const PixelRect &rect, int penWidth, Ink pen, Ink brush) {
    const int thickness = Thickness(penWidth);
    const int outwards = (thickness - unit_) / 2;
    // The size is rounded by itself, so that equal marks come out equal wherever they lie.
    const PixelPoint corner = ToDevice(PixelPoint{std::min(rect.left, rect.right), std::min(rect.top, rect.bottom)});
    const double left = corner.x - outwards;
    const double top = corner.y - outwards;
    const double width = std::max(NearestPixel(std::abs(rect.Width()) * scale_), 1.0) + 2 * outwards;
    const double height = std::max(NearestPixel(std::abs(rect.Height()) * scale_), 1.0) + 2 * outwards;
    if (!(left < clip_.right && left + width > clip_.left && top < clip_.bottom && top + height > clip_.top)) {
        return;
    }
    // PressStamp does not clip and handles four pixels at a time, so it can reach up to 3 past the
    // width; those must lie within the clip too.
    if (width <= Stamp::Side && height <= Stamp::Side && left >= clip_.left && left + width + 3 <= clip_.right &&
        top >= clip_.top && top + height <= clip_.bottom) {
        // The stamp of the last size is kept, and a run of equal marks computes it once. Inks are
        // not part of it.
        if (stamp_.width != width || stamp_.height != height || stamp_.thickness != thickness) {
            PrepareStamp(static_cast<int>(width), static_cast<int>(height), thickness);
        }
        PressStamp(static_cast<int>(left), static_cast<int>(top), pen, brush);
        return;
    }
    const double right = left + width;
    // Limiting the rows beforehand keeps a huge ellipse as cheap as its visible part.
    for (double y = std::max(top, clip_.top); y < std::min(top + height, clip_.bottom); ++y) {
        const EllipseRow row(width, height, thickness, y - top);
        if (2 * row.inside >= width) {
            FillDevice({left + row.outline, y, right - row.outline, y + 1}, pen);
        } else {
            FillDevice({left + row.outline, y, left + row.inside, y + 1}, pen);
            FillDevice({left + row.inside, y, right - row.inside, y + 1}, brush);
            FillDevice({right - row.inside, y, right - row.outline, y + 1}, pen);
        }
    }
}

void ImageRaster::PrepareStamp(int width, int height, int thickness) {
    stamp_.width = width;
    stamp_.height = height;
    stamp_.thickness = thickness;
    stamp_.stride = (width + 3) / 4 * 4;
    for (int y = 0; y < height; ++y) {
        const EllipseRow row(width, height, thickness, y);
        // Runs over the padding as well: at width 9 the stride is 12, and x = 10 gives an inset of
        // -2, which clears both masks and leaves that pixel alone.
        for (int x = 0; x < stamp_.stride; ++x) {
            const int inset = std::min(x, width - 1 - x);
            stamp_.outline[y * stamp_.stride + x] = inset >= row.outline && inset < row.inside ? ~0u : 0;
            stamp_.inside[y * stamp_.stride + x] = inset >= row.inside ? ~0u : 0;
        }
    }
}

inline void ImageRaster::PressStamp(int left, int top, Ink pen, Ink brush) {
    using Four = std::uint32_t __attribute__((vector_size(16)));
    const auto load = [](const std::uint32_t *from) {
        Four four;
        // memcpy because a row may start at an address that is not a multiple of 16.
        std::memcpy(&four, from, sizeof four);
        return four;
    };
    const int stampStride = stamp_.stride;
    const std::ptrdiff_t stride = stride_;
    std::uint32_t *row = pixels_ + top * stride + left;
    for (int at = 0, end = stamp_.height * stampStride; at < end; row += stride) {
        for (int x = 0; x < stampStride; x += 4, at += 4) {
            const Four outline = load(&stamp_.outline[at]);
            const Four inside = load(&stamp_.inside[at]);
            // The masks never overlap, so a pixel takes the pen, the brush or neither. Where both
            // are 0 it is written back unchanged.
            const Four kept = load(row + x) & ~((outline & ~pen.keep) | (inside & ~brush.keep));
            const Four result = kept ^ ((outline & pen.flip) | (inside & brush.flip));
            std::memcpy(row + x, &result, sizeof result);
        }
    }
}

} // namespace Gui
