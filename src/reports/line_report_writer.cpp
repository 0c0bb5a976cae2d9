/*
 * Builds a report as a list of lines in memory and writes them to a file at the end. One flag
 * tells whether the next text opens a line or continues the last one, and whole lines, fragments
 * and paragraphs keep it up to date. Derived writers supply the lines that stand for an empty one
 * and for a border.
 */
#include "reports/line_report_writer.h"

#include "foundation/files/safe_file.h"

#include <utility>

namespace App {

LineReportWriter::LineReportWriter(std::string fileName, std::string emptyLine, std::string border)
    : fileName_(std::move(fileName)), emptyLine_(std::move(emptyLine)), border_(std::move(border)) {}

void LineReportWriter::AddLine(std::string line) {
    lines_.push_back(std::move(line));
    atLineStart_ = true;
}

void LineReportWriter::AddFragment(const std::string &fragment) {
    // The flag starts out true, so the first fragment opens a line before `back()` is used.
    if (std::exchange(atLineStart_, false)) {
        lines_.emplace_back();
    }
    lines_.back() += fragment;
}

void LineReportWriter::NewParagraph() {
    // After a fragment this merely ends the line; at a line start it adds an empty one. So
    // `AddSpace` gives two empty lines after a fragment, and three otherwise.
    if (std::exchange(atLineStart_, true)) {
        lines_.push_back(emptyLine_);
    }
}

void LineReportWriter::AddSpace() {
    for (int i = 0; i < 3; ++i) {
        NewParagraph();
    }
}

void LineReportWriter::WriteRule() { WriteLine(std::string(RuleLength, '-')); }

void LineReportWriter::NewPage(PageBreak mode) {
    if (mode != PageBreak::UnlessEmpty) {
        AddSpace();
        AddBorder();
        AddSpace();
    }
}

void LineReportWriter::WriteImage(const Bitmap &, double, Alignment, bool) { WriteLines({"", "", ""}); }

void LineReportWriter::WriteImageFile(std::string_view, double scale, Alignment alignment, bool advance) {
    WriteImage({}, scale, alignment, advance);
}

std::string LineReportWriter::HeaderLine() const { return headerLeft_.text + Gap + title_.text + Gap; }

void LineReportWriter::WriteFooter() {
    AddSpace();
    AddBorder();
    WriteLine(footerLeft_.text + Gap + Gap + footerRight_.text);
    AddBorder();
}

bool LineReportWriter::Save() {
    SafeFile file(fileName_);
    for (const std::string &line : lines_) {
        file.Write(line);
        file.Write("\r\n");
    }
    return file.Commit() || Fail(file.ErrorText());
}

} // namespace App
