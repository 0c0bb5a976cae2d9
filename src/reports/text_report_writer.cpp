/*
 * Builds a plain text report as a list of lines, which EndDocument completes with contents and
 * footer before it calls Save. The entries of the contents gather in a list of their own while the
 * body is written, since they aren't known when the header goes out.
 */
#include "reports/text_report_writer.h"

#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"

#include <utility>

namespace App {

namespace {

constexpr char ShortRule[] = "---------------------------";

} // namespace

TextReportWriter::TextReportWriter(std::string fileName)
    : LineReportWriter(std::move(fileName), "", std::string(RuleLength, '=')) {}

void TextReportWriter::BeginDocument() {
    AddBorder();
    WriteLine(HeaderLine());
    if (!headerLine2_.empty()) {
        WriteLine(Utils::PadText(" ", static_cast<int>(Utils::TextLength(headerLeft_.text))) + Gap + headerLine2_);
    }
    AddBorder();
    AddSpace();
    if (hasContents_) {
        WriteLines({ShortRule, "TABLE OF CONTENTS", ShortRule, ""});
        // An index and not an iterator, which would become invalid as lines_ grows.
        contentsPlace_ = lines_.size();
    }
}

bool TextReportWriter::EndDocument() {
    if (hasContents_) {
        contents_.insert(contents_.end(), {"", ShortRule, "", "", ""});
        lines_.insert(lines_.begin() + static_cast<std::ptrdiff_t>(contentsPlace_), contents_.begin(), contents_.end());
    }
    WriteFooter();
    return Save();
}

void TextReportWriter::WriteText(std::string_view text) { AddFragment(Utils::ToUtf8(text)); }

void TextReportWriter::WriteLine(std::string_view text) { AddLine(Utils::ToUtf8(text)); }

void TextReportWriter::AddContentsEntry(std::string_view text, int level) {
    // Items of level 2 are indented by four blanks, other levels not at all.
    contents_.push_back((level == 2 ? "    " : "") + Utils::ToUtf8(text));
}

} // namespace App
