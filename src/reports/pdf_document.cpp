/*
 * Writes a PDF file with cairo and lays out its text with Pango. Callers give report units, which
 * become points on the way to cairo. There is a single text layout: setting a text or markup fills
 * it, and measuring, fitting and drawing then read it, so these calls belong together. Pages must
 * begin before anything is drawn, and finishing comes last, once. A cairo error sticks to the
 * context or surface while later calls go on without effect, so it is reported at the end, when
 * the file is committed or given up.
 */
#include "reports/pdf_document.h"

#include "foundation/files/safe_file.h"
#include "foundation/text/number_text.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <optional>
#include <utility>
#include <vector>

#include <cairo-pdf.h>
#include <pango/pangocairo.h>

namespace App {

namespace {

// 0.75: the 96 units of an inch are 72 points.
constexpr double PointsPerUnit = 72.0 / ReportUnitsPerInch;

// The release function is part of the type, so an owner stores nothing but its pointer; unique_ptr
// doesn't call it for null.
template <auto Release> struct Releaser {
    void operator()(auto *object) const { Release(object); }
};
template <class T, auto Release> using Owned = std::unique_ptr<T, Releaser<Release>>;
using Surface = Owned<cairo_surface_t, cairo_surface_destroy>;

// Pango counts 1024 to the point: 12288 are 12 points, which are 16 report units.
double FromPango(int size) { return pango_units_to_double(size) / PointsPerUnit; }

/// For the attributes of tags: cairo would read a fraction by the user's locale.
int WholePoints(double units) { return Utils::SaturatedToInt(std::round(units * PointsPerUnit)); }

/// Without what would end the attribute, or make cairo write it as Unicode, which no viewer follows.
std::string PlainUri(std::string_view url) {
    std::string uri;
    for (const unsigned char byte : url) {
        // Works on bytes, so a character beyond ASCII becomes several escapes, and a blank becomes
        // %20. "%" stays as it is, so an address that is already escaped isn't escaped twice.
        if (byte <= ' ' || byte >= 0x7F || std::strchr("'\\()", byte)) {
            uri += Utils::StrFormat("%%%02X", byte);
        } else {
            uri += static_cast<char>(byte);
        }
    }
    return uri;
}

void SetColour(cairo_t *context, Colour colour) {
    // Red is in the lowest byte: 0xFF8000 has no red, about half green and full blue.
    cairo_set_source_rgb(context, (colour & 0xFF) / 255.0, (colour >> 8 & 0xFF) / 255.0, (colour >> 16 & 0xFF) / 255.0);
}

// Without a current point the first cairo_line_to only moves there. The path stays open: fill and
// clip close it themselves, a stroke doesn't. By the even-odd rule, areas that a polygon encloses
// twice are left out.
void SetPath(cairo_t *context, std::span<const Gui::PixelPoint> points) {
    cairo_new_path(context);
    cairo_set_fill_rule(context, CAIRO_FILL_RULE_EVEN_ODD);
    for (const Gui::PixelPoint &point : points) {
        cairo_line_to(context, point.x * PointsPerUnit, point.y * PointsPerUnit);
    }
}

cairo_status_t WriteBytes(void *file, const unsigned char *data, unsigned length) {
    // The file keeps its own failure and the reason; cairo can go on.
    static_cast<SafeFile *>(file)->Write({reinterpret_cast<const char *>(data), length});
    return CAIRO_STATUS_SUCCESS;
}

Owned<PangoLayout, g_object_unref> MakeLayout() {
    const Owned<PangoFontMap, g_object_unref> fonts(pango_cairo_font_map_new());
    const Owned<PangoContext, g_object_unref> context(pango_font_map_create_context(fonts.get()));
    const Owned<cairo_font_options_t, cairo_font_options_destroy> options(cairo_font_options_create());
    cairo_font_options_set_hint_style(options.get(), CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics(options.get(), CAIRO_HINT_METRICS_OFF);
    pango_cairo_context_set_font_options(context.get(), options.get());
    pango_cairo_context_set_resolution(context.get(), 72);
    pango_context_set_round_glyph_positions(context.get(), false);

    Owned<PangoLayout, g_object_unref> layout(pango_layout_new(context.get()));
    pango_layout_set_single_paragraph_mode(layout.get(), true);
    pango_layout_set_auto_dir(layout.get(), false);
    return layout;
}

} // namespace

struct PdfDocument::State {
    explicit State(const std::string &fileName)
        : file(fileName), surface(cairo_pdf_surface_create_for_stream(WriteBytes, &file, 1, 1)),
          context(cairo_create(surface.get())) {
        // "fi" stays two letters, so that a search finds the name that it is part of.
        pango_attr_list_insert(plain.get(), pango_attr_font_features_new("liga=0"));
    }

    void UseStyle(const Style &wanted) {
        if (style == wanted) {
            return;
        }
        style = wanted;
        const Owned<PangoFontDescription, pango_font_description_free> font(pango_font_description_new());
        pango_font_description_set_family(font.get(), InstalledFontFamily(wanted.fontName).c_str());
        pango_font_description_set_size(font.get(), std::max(wanted.size, 1) * PANGO_SCALE);
        pango_font_description_set_weight(font.get(), wanted.bold ? PANGO_WEIGHT_BOLD : PANGO_WEIGHT_NORMAL);
        pango_font_description_set_style(font.get(), wanted.italic ? PANGO_STYLE_ITALIC : PANGO_STYLE_NORMAL);
        pango_layout_set_font_description(layout.get(), font.get());
    }

    struct Metrics {
        Style style;
        double height;
        double baseline;
    };

    /// Of the style's own font: a character from another one doesn't move the line.
    Metrics GetMetrics(const Style &wanted) {
        // A style is measured once and then found here. The first time, the "X" replaces the text
        // in the layout, so SetText asks for the metrics before it sets its own text.
        const auto known = std::ranges::find(metrics, wanted, &Metrics::style);
        if (known != metrics.end()) {
            return *known;
        }
        UseStyle(wanted);
        // Attributes left from markup would change the measured height.
        pango_layout_set_attributes(layout.get(), plain.get());
        pango_layout_set_text(layout.get(), "X", 1);
        int height = 0;
        pango_layout_get_size(layout.get(), nullptr, &height);
        return metrics.emplace_back(
            Metrics{wanted, FromPango(height), FromPango(pango_layout_get_baseline(layout.get()))});
    }

    void SetText(std::string_view text, const Style &wanted, PangoAttrList *attributes) {
        baseline = GetMetrics(wanted).baseline;
        UseStyle(wanted);
        pango_layout_set_attributes(layout.get(), attributes);
        // An empty view may hold a null pointer. The length is passed because the text need not
        // end with a zero.
        pango_layout_set_text(layout.get(), text.empty() ? "" : text.data(), static_cast<int>(text.size()));
    }

    PangoLayoutLine *Line() const { return pango_layout_get_line_readonly(layout.get(), 0); }

    /// The same surface again for the same picture, so that the file holds the logo once.
    cairo_surface_t *SurfaceOf(const Bitmap &bitmap) {
        const std::size_t size = bitmap.pixels.size() * sizeof bitmap.pixels[0];
        // Only the last picture is kept, so two in turn are stored anew each time. The sides are
        // compared first, so that memcmp stays within both pictures; ARGB32 rows have no padding.
        if (picture && cairo_image_surface_get_width(picture.get()) == bitmap.width &&
            cairo_image_surface_get_height(picture.get()) == bitmap.height &&
            std::memcmp(cairo_image_surface_get_data(picture.get()), bitmap.pixels.data(), size) == 0) {
            return picture.get();
        }
        picture.reset(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, bitmap.width, bitmap.height));
        // A surface in error has no pixels to copy into. As the source of a drawing it passes its
        // error to the context, where Finish finds it.
        if (cairo_surface_status(picture.get()) == CAIRO_STATUS_SUCCESS) {
            std::memcpy(cairo_image_surface_get_data(picture.get()), bitmap.pixels.data(), size);
            cairo_surface_mark_dirty(picture.get());
        }
        return picture.get();
    }

    // The order matters: members go in reverse, so the context is released before the surface, and
    // the surface, which may still write, before the file.
    SafeFile file;
    Owned<PangoLayout, g_object_unref> layout = MakeLayout();
    Owned<PangoAttrList, pango_attr_list_unref> plain{pango_attr_list_new()};
    Surface picture;
    Surface surface;
    Owned<cairo_t, cairo_destroy> context;
    std::optional<Style> style; ///< of the layout
    double baseline = 0;        ///< of its text
    std::vector<Metrics> metrics;
    int page = 0;
};

PdfDocument::PdfDocument(const std::string &fileName) : state_(std::make_unique<State>(fileName)) {
    cairo_pdf_surface_set_metadata(state_->surface.get(), CAIRO_PDF_METADATA_CREATOR, MakerFullName);
}

PdfDocument::~PdfDocument() = default;

void PdfDocument::SetInfo(const std::string &author, const std::string &keywords, const std::string &subject,
                          const std::string &title) {
    cairo_surface_t *surface = state_->surface.get();
    cairo_pdf_surface_set_metadata(surface, CAIRO_PDF_METADATA_AUTHOR, author.c_str());
    cairo_pdf_surface_set_metadata(surface, CAIRO_PDF_METADATA_KEYWORDS, keywords.c_str());
    cairo_pdf_surface_set_metadata(surface, CAIRO_PDF_METADATA_SUBJECT, subject.c_str());
    cairo_pdf_surface_set_metadata(surface, CAIRO_PDF_METADATA_TITLE, title.c_str());
}

void PdfDocument::BeginPage(double width, double height) {
    if (state_->page > 0) {
        cairo_show_page(state_->context.get());
    }
    // cairo applies a size to the page at hand, so this stands after the old page is shown and
    // before the new one is drawn on: 768 x 1056 units become 576 x 792 points.
    cairo_pdf_surface_set_size(state_->surface.get(), width * PointsPerUnit, height * PointsPerUnit);
    if (++state_->page == 1) {
        cairo_tag_begin(state_->context.get(), "Document", nullptr); // a link outside of it damages the file
    }
}

// Needs a page, as the first one opens the tag that is closed here. Finishing the surface writes
// the rest of the file, so its status is read after that. Failed writes don't show in either
// status, since WriteBytes reports success; Commit tells of them.
bool PdfDocument::Finish(std::string &errorText) {
    cairo_tag_end(state_->context.get(), "Document");
    cairo_show_page(state_->context.get());
    cairo_status_t status = cairo_status(state_->context.get());
    cairo_surface_finish(state_->surface.get());
    if (status == CAIRO_STATUS_SUCCESS) {
        status = cairo_surface_status(state_->surface.get());
    }
    if (status != CAIRO_STATUS_SUCCESS) {
        errorText = "Unable to write " + state_->file.FileName() + ": " + cairo_status_to_string(status);
        return false;
    }
    if (!state_->file.Commit()) {
        errorText = state_->file.ErrorText();
        return false;
    }
    return true;
}

void PdfDocument::SetText(std::string_view text, const Style &style) {
    state_->SetText(text, style, state_->plain.get());
}

// Markup that can't be parsed leaves the earlier text in place. Otherwise the layout holds the
// text without its markup, and that is what FittingBytes counts. The layout keeps its own
// reference to the attributes, so ours is given back.
bool PdfDocument::SetMarkup(std::string_view markup, const Style &style) {
    PangoAttrList *attributes = nullptr;
    char *text = nullptr;
    if (!pango_parse_markup(std::string(markup).c_str(), -1, 0, &attributes, &text, nullptr, nullptr)) {
        return false;
    }
    state_->SetText(text, style, attributes);
    pango_attr_list_unref(attributes);
    g_free(text);
    return true;
}

double PdfDocument::TextWidth() const {
    PangoRectangle extent;
    // The logical extent, unlike that of the ink, includes blanks at the ends.
    pango_layout_line_get_extents(state_->Line(), nullptr, &extent);
    return FromPango(extent.width);
}

// Takes clusters off the width until one doesn't fit, and returns the byte where that one starts,
// so a letter is not parted from its accents. With three one-byte letters 10 wide, width 25 leaves
// 15, 5 and -5 and gives 2. An exact fit counts as fitting. The result is 0 when even the first is
// too wide, so a caller that loops must take care to move on.
std::size_t PdfDocument::FittingBytes(double width) const {
    // Characters in the order of the text, which need not be that on the page.
    std::vector<std::pair<int, double>> clusters;
    const Owned<PangoLayoutIter, pango_layout_iter_free> cluster(pango_layout_get_iter(state_->layout.get()));
    do {
        PangoRectangle extent;
        pango_layout_iter_get_cluster_extents(cluster.get(), nullptr, &extent);
        clusters.emplace_back(pango_layout_iter_get_index(cluster.get()), FromPango(extent.width));
    } while (pango_layout_iter_next_cluster(cluster.get()));
    std::ranges::sort(clusters);
    for (const auto &[start, size] : clusters) {
        width -= size;
        if (width < 0) {
            return static_cast<std::size_t>(start);
        }
    }
    return static_cast<std::size_t>(state_->Line()->length);
}

void PdfDocument::DrawText(double x, double y, double scale) {
    cairo_t *context = state_->context.get();
    SetColour(context, state_->style->colour);
    // `y` is the top, but Pango draws from the baseline: at y = 100, a baseline of 80 and scale
    // 0.12 give 109.6 units. The point is set before scaling, so it isn't scaled itself.
    cairo_move_to(context, x * PointsPerUnit, (y + scale * state_->baseline) * PointsPerUnit);
    if (scale != 1) {
        cairo_scale(context, scale, scale);
    }
    pango_cairo_show_layout_line(context, state_->Line());
    // This also drops what MoveOrigin set, until the next Restore, so text comes last between Save
    // and Restore.
    cairo_identity_matrix(context);
    cairo_new_path(context);
}

// For a style not measured before, this replaces the text in the layout; the style of the current
// text is known already.
double PdfDocument::LineHeight(const Style &style) { return state_->GetMetrics(style).height; }

void PdfDocument::DrawBitmap(const Bitmap &bitmap, const PageRect &place) {
    cairo_t *context = state_->context.get();
    cairo_save(context);
    cairo_translate(context, place.x * PointsPerUnit, place.y * PointsPerUnit);
    // From here on a unit is one pixel of the bitmap, so neither side may be 0.
    cairo_scale(context, place.width * PointsPerUnit / bitmap.width, place.height * PointsPerUnit / bitmap.height);
    cairo_set_source_surface(context, state_->SurfaceOf(bitmap), 0, 0);
    // Not cairo_paint: as the first drawing of a page it throws away what came before, and with that the opening tag.
    cairo_rectangle(context, 0, 0, bitmap.width, bitmap.height);
    cairo_fill(context);
    cairo_restore(context);
}

void PdfDocument::DrawRectangle(const PageRect &place) {
    cairo_t *context = state_->context.get();
    cairo_set_source_rgb(context, 0, 0, 0);
    cairo_set_line_width(context, PointsPerUnit);
    cairo_rectangle(context, place.x * PointsPerUnit, place.y * PointsPerUnit, place.width * PointsPerUnit,
                    place.height * PointsPerUnit);
    cairo_stroke(context);
}

// Clips can only shrink, so Restore is what widens them again; each Save needs its Restore.
void PdfDocument::Save() { cairo_save(state_->context.get()); }

void PdfDocument::Restore() { cairo_restore(state_->context.get()); }

void PdfDocument::MoveOrigin(double x, double y, double degrees) {
    // Moved first, then turned, so the rotation is about the new origin. Calls add up, and
    // positive angles turn clockwise, as y points down.
    cairo_translate(state_->context.get(), x * PointsPerUnit, y * PointsPerUnit);
    cairo_rotate(state_->context.get(), degrees * DegToRad);
}

void PdfDocument::Clip(std::span<const Gui::PixelPoint> polygon) {
    SetPath(state_->context.get(), polygon);
    cairo_clip(state_->context.get());
}

void PdfDocument::Fill(std::span<const Gui::PixelPoint> polygon, Colour colour) {
    cairo_t *context = state_->context.get();
    SetColour(context, colour);
    SetPath(context, polygon);
    cairo_fill(context);
}

void PdfDocument::Stroke(std::span<const Gui::PixelPoint> points, Colour colour, double width,
                         std::span<const double> dashes) {
    cairo_t *context = state_->context.get();
    std::vector<double> lengths;
    for (const double dash : dashes) {
        // Dashes count in pen widths: 3 at width 2 is 6 units, or 4.5 points.
        lengths.push_back(dash * width * PointsPerUnit);
    }
    SetColour(context, colour);
    cairo_set_line_width(context, width * PointsPerUnit);
    cairo_set_line_join(context, CAIRO_LINE_JOIN_ROUND);
    // Round caps would stick out half a width at both ends of a dash and close a gap of one width.
    cairo_set_line_cap(context, dashes.empty() ? CAIRO_LINE_CAP_ROUND : CAIRO_LINE_CAP_BUTT);
    cairo_set_dash(context, lengths.data(), static_cast<int>(lengths.size()), 0);
    SetPath(context, points);
    cairo_stroke(context);
}

void PdfDocument::AddLink(const PageRect &place, std::string_view url) {
    const std::string attributes =
        Utils::StrFormat("rect=[%d %d %d %d] uri='%s'", WholePoints(place.x), WholePoints(place.y),
                         WholePoints(place.width), WholePoints(place.height), PlainUri(url).c_str());
    // The tag encloses no drawing; its rectangle alone makes the area that can be clicked.
    cairo_tag_begin(state_->context.get(), CAIRO_TAG_LINK, attributes.c_str());
    cairo_tag_end(state_->context.get(), CAIRO_TAG_LINK);
}

// Returns the number to pass as `parent` for entries below this one; 0 is the root. The entry
// leads to the current page, so its page must have begun: y = 96 on page 3 gives "page=3 pos=[0
// 72]".
int PdfDocument::AddOutlineEntry(int parent, const std::string &text, double y) {
    if (cairo_status(state_->context.get()) != CAIRO_STATUS_SUCCESS) {
        return 0; // the page will never exist, and cairo aborts the program over an entry that leads there
    }
    const std::string target = Utils::StrFormat("page=%d pos=[0 %d]", state_->page, WholePoints(y));
    return cairo_pdf_surface_add_outline(state_->surface.get(), parent, text.c_str(), target.c_str(),
                                         cairo_pdf_outline_flags_t{});
}

} // namespace App
