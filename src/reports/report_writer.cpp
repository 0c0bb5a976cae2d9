/*
 * Holds what report writers share: named styles, the texts of header and footer, indents, and the
 * first error. Headings, lists and whole files are built here from simpler calls such as
 * `WriteLine` and `SetStyle`, so a derived class that overrides those gets the rest with them.
 * Other methods have defaults that do nothing or fall back to plain text, for formats that lack
 * the feature.
 */
#include "reports/report_writer.h"

#include "foundation/files/file_utils.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"
#include "foundation/version_info.h"
#include "reports/english_date.h"
#include "reports/rich_text.h"

#include <utility>

namespace App {

namespace {

// A style in a form that fits a constant table. The constructor unpacks the fields by position, so
// their order has to match both the rows and the names there.
struct BuiltInStyle {
    const char *name;
    const char *font;
    int size;
    bool bold;
    Colour colour;
    int headingLevel;
};

using Colours::Black;
using Colours::Blue;

constexpr BuiltInStyle BuiltInStyles[] = {
    {"DocumentTitle", "Arial", 16, true, Black, 1},
    {"DocumentTitleBlue", "Arial", 16, true, Blue, 1},
    {"Heading1", "Arial", 12, true, Blue, 1},
    {"Heading2", "Arial", 10, true, Black, 2},
    {"Heading3", "Arial", 10, true, Black, 3},
    {"Heading4", "Arial", 10, true, Black, 4},
    {"NormalLarge", "Arial", 12, false, Black, 0},
    {"Normal", "Arial", 10, false, Black, 0},
    {"NormalSmall", "Arial", 8, false, Black, 0},
    {"NormalSmallBold", "Arial", 8, true, Black, 0},
    {"NormalFixedLarge", "Consolas", 12, false, Black, 0},
    {"NormalFixed", "Consolas", 10, false, Black, 0},
    {"NormalFixedSmall", "Consolas", 8, false, Black, 0},
    {"NormalFixedSmallBold", "Consolas", 8, true, Black, 0},
    {"HeaderLarge", "Arial", 12, false, Black, 1},
    {"HeaderLargeBoldBlue", "Arial", 12, true, Blue, 1},
    {"Header", "Arial", 10, false, Black, 2},
    {"HeaderSmall", "Arial", 8, false, Black, 3},
    {"FooterLarge", "Arial", 12, false, Black, 1},
    {"Footer", "Arial", 10, false, Black, 2},
    {"FooterSmall", "Arial", 8, false, Black, 3},
};

} // namespace

ReportWriter::ReportWriter() {
    // Comes before the header and footer calls below, which refer to two of these styles by name.
    for (const auto &[name, font, size, bold, colour, headingLevel] : BuiltInStyles) {
        DefineStyle(name, {font, size, bold, false, colour, headingLevel});
    }
    SetHeaderLeft("Header", " " + Utils::GetProgramName() + " " + Utils::GetProgramVersion());
    SetFooterLeft("FooterSmall", MakerNameAndWebSite);
    // The time is taken once, when the writer is created, so it doesn't change from page to page.
    SetFooterRight("FooterSmall", DateTime::Now().ToText());
}

// Ignored unless a derived class has a place for it, as the PDF writer does.
void ReportWriter::SetDocumentInfo(std::string_view, std::string_view, std::string_view, std::string_view) {}

// Keeps the first reason, since later errors are often only its consequences. The result is false
// in every case, so a caller can report and return in one expression.
bool ReportWriter::Fail(const std::string &reason) {
    if (errorText_.empty()) {
        errorText_ = reason;
    }
    return false;
}

int ReportWriter::InchesToUnits(double inches) { return Utils::SaturatedToInt(inches * ReportUnitsPerInch); }

double ReportWriter::UnitsToInches(int units) { return static_cast<double>(units) / ReportUnitsPerInch; }

// The page width comes from the derived class. The margins are subtracted in inches, so the
// conversion to whole units happens only once.
int ReportWriter::UsableWidthUnits() const { return InchesToUnits(PageWidthInches() - leftMargin_ - rightMargin_); }

int ReportWriter::UsableHeightUnits() const { return InchesToUnits(PageHeightInches() - topMargin_ - bottomMargin_); }

void ReportWriter::SetHeaderLeft(std::string_view style, std::string_view text) {
    // Converted on the way in, like the other header and footer texts, so that what is stored is
    // UTF-8.
    headerLeft_ = {std::string(style), Utils::ToUtf8(text)};
}

void ReportWriter::SetHeader(std::string_view style, std::string_view text) {
    title_ = {std::string(style), Utils::ToUtf8(text)};
}

void ReportWriter::SetHeaderLine2(std::string_view text) { headerLine2_ = Utils::ToUtf8(text); }

void ReportWriter::SetFooterLeft(std::string_view style, std::string_view text) {
    footerLeft_ = {std::string(style), Utils::ToUtf8(text)};
}

void ReportWriter::SetFooterRight(std::string_view style, std::string_view text) {
    footerRight_ = {std::string(style), Utils::ToUtf8(text)};
}

void ReportWriter::SetPageNumbering(std::string_view style, PageNumberPlace place, Alignment alignment) {
    pageNumberStyle_ = style;
    pageNumberPlace_ = place;
    pageNumberAlignment_ = alignment;
}

// An existing name is overwritten, so a report can change a built-in style.
void ReportWriter::DefineStyle(std::string_view name, Style style) { styles_[std::string(name)] = std::move(style); }

const Style &ReportWriter::GetStyle(std::string_view name) const {
    // An unknown name is no error and gets this default. It is static because the method returns a
    // reference, which has to outlive the call.
    static const Style defaultStyle;
    const auto found = styles_.find(name);
    return found == styles_.end() ? defaultStyle : found->second;
}

void ReportWriter::AddToContents(std::string_view text, int level) {
    // Entries that come while `hasContents_` is false are dropped and not made up for later.
    if (hasContents_) {
        AddContentsEntry(text, level);
    }
}

void ReportWriter::AddContentsEntry(std::string_view, int) {}

void ReportWriter::WriteHyperlink(std::string_view prefix, std::string_view linkText, std::string_view suffix,
                                  std::string_view url) {
    using Utils::ToUtf8;
    // Spells the address out as text: "See ", "manual" and "for details" with the address A give
    // "See manual:A, for details". The comma stands there even if the suffix is empty.
    WriteText(ToUtf8(prefix) + ToUtf8(linkText) + ":" + ToUtf8(url) + ", " + ToUtf8(suffix));
}

void ReportWriter::WriteLines(const std::vector<std::string> &lines) {
    for (const std::string &line : lines) {
        WriteLine(line);
    }
}

void ReportWriter::WriteHeading(int level, std::string_view text) {
    // A copy, because `SetStyle` below changes the current style and the old one has to come back
    // at the end.
    const std::string styleBefore = styleName_;
    NewParagraph();
    // Level 2 selects "Heading2"; the built-in table has levels 1 to 4. The paragraph break above
    // still belongs to the old style, the one after the text to the heading's.
    SetStyle("Heading" + std::to_string(level));
    WriteLine(text);
    NewParagraph();
    SetStyle(styleBefore);
}

void ReportWriter::WriteDateLine() { WriteLine(FormatReportDate(DateTime::Now())); }

// Reads the whole file before writing, so on failure nothing has been added to the report. The
// result is the only sign of it: `Fail` isn't called.
bool ReportWriter::AppendTextFile(std::string_view path) {
    std::vector<std::string> lines;
    if (!Utils::ReadTextFileLines(path, lines)) {
        return false;
    }
    WriteLines(lines);
    return true;
}

bool ReportWriter::AppendRichTextFile(std::string_view path) {
    std::string bytes;
    if (!Utils::ReadWholeFile(path, bytes)) {
        return false;
    }
    // The content decides, not the file's name. Anything else is read again as plain text.
    if (!IsRichText(bytes)) {
        return AppendTextFile(path);
    }
    // Only the lines of text are taken over, and they appear in the current style.
    WriteLines(PlainLinesOfRichText(bytes));
    return true;
}

void ReportWriter::SetIndents(double left, double right) {
    leftIndent_ = left;
    rightIndent_ = right;
}

// A fixed number for writers that can't measure text; it doesn't depend on the argument.
double ReportWriter::TextWidth(std::string_view) { return 10; }

// Without positions on a page there is nowhere to move to or draw on, so this and the next method
// do nothing by default.
void ReportWriter::MoveDownTo(int) {}

void ReportWriter::DrawRectangle(double, double, double, double) {}

} // namespace App
