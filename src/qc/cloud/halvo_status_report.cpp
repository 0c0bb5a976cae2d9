/*
 * Composes the QC status mail and sends it by SMTP or opens it in the user's mail program.
 * `BuildBodies` gathers the facts, the table rows and the closing lines once in a `Content`, from
 * which the HTML and the text body are both made, so the two agree. `SendReport` and
 * `SendTestReport` differ in subject and lines and meet in `Send`, which picks the way out. The
 * columns for the checks come from `Checks` wherever they are needed, which keeps captions, cells
 * and key in the same order.
 */
#include "qc/cloud/halvo_status_report.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"
#include "project/qc_type_table.h"
#include "reports/english_date.h"
#include "reports/html_report_writer.h"
#include "reports/net/email.h"
#include "reports/net/network_settings.h"

#include <algorithm>
#include <filesystem>
#include <span>
#include <utility>

namespace Domain {

namespace {

using App::EscapeHtml;
using Row = std::vector<std::string>;

// An array rather than a pointer, because `TextBody` takes the length of the underline from
// `sizeof`.
constexpr char Title[] = "Halvora P1 QC Processing Report";
// The styles stand in the tags themselves, as many mail programs ignore style sheets.
constexpr char BorderedTable[] = "<table style=\"border:1px solid black;padding-top:6px;padding-left:0px;"
                                 "padding-right:30px;padding-bottom:0px;text-align:left;border-spacing:20px;\">\n";
constexpr char PlainTable[] = "<table style=\"border:0;padding-top:0px;padding-left:0px;padding-right:20px;"
                              "padding-bottom:0px;text-align:left;border-spacing:5px;\">\n";

// Holds bare pointers, so the texts must outlive the entry. `CheckEntries` fills it from a
// temporary list of checks.
struct KeyEntry {
    const char *letter;
    const char *meaning;
};
/// By their codes.
constexpr KeyEntry Statuses[] = {
    {"?", "Not run"}, {"X", "Failed some tests"}, {"Y", "Passed all tests"}, {"!", "Processing failed"}};

/// The checks with a status.
std::vector<QCTypeInfo> Checks() {
    std::vector<QCTypeInfo> checks;
    // The member pointer serves as the condition: a check is copied if its `statusColumn` isn't
    // null.
    std::ranges::copy_if(QCTypes, std::back_inserter(checks), &QCTypeInfo::statusColumn);
    return checks;
}

std::vector<KeyEntry> CheckEntries() {
    std::vector<KeyEntry> entries;
    for (const QCTypeInfo &check : Checks()) {
        entries.push_back({check.letter, check.caption});
    }
    return entries;
}

/// What both bodies say.
struct Content {
    // The values and cells are plain UTF-8 text. Escaping is left to the HTML functions, since the
    // text body needs them as they are.
    std::vector<std::pair<std::string, std::string>> facts;
    std::string date;
    std::vector<Row> rows;
    std::string diskLine;
    std::string generatedLine;
};

// Gives an empty text for a missing time, and also if the result doesn't fit into the buffer,
// because `strftime` then returns 0. The locale's own encoding is turned into UTF-8 last.
std::string InUsersForm(App::DateTime time, const char *pattern) {
    if (time.IsNone()) {
        return {};
    }
    const std::tm calendar = App::ToCalendarTime(time);
    char text[100];
    return Utils::ToUtf8(Utils::TrimRight({text, std::strftime(text, sizeof text, pattern, &calendar)}));
}

// The status is the index into `Statuses`: 2 gives "Y" and 3 gives "!". Any number outside the
// table leaves the cell empty.
std::string StatusText(int status) {
    return status >= 0 && status < std::ssize(Statuses) ? Statuses[status].letter : "";
}

// The six fixed cells and the checks after them must stay in step with `Captions` and with the
// widths in `TextRow`.
Row RowOf(const P1FileDetails &line) {
    Row row = {Utils::ToUtf8(line.lineName), std::to_string(line.sequenceNumber), std::to_string(line.firstSP),
               std::to_string(line.lastSP),  InUsersForm(line.modified, "%x %X"), Utils::FormatFileSize(line.size)};
    for (const QCTypeInfo &check : Checks()) {
        row.push_back(StatusText(line.GetQCStatus(check.type)));
    }
    return row;
}

// The caption of the sequence number is passed in because the text column is 5 wide: "Seq" fits,
// while the "Sequence" of the HTML table would not.
Row Captions(const char *sequence) {
    Row row = {"Line Name", sequence, "FSP", "LSP", "Modified", "Size"};
    for (const QCTypeInfo &check : Checks()) {
        row.emplace_back(check.letter);
    }
    return row;
}

// Escapes the cells, so callers pass them raw. `tag` goes in as it is and is "th" or "td" here.
std::string HtmlRow(const Row &row, const std::string &tag) {
    std::string html = "<tr>\n";
    for (const std::string &cell : row) {
        html += "<" + tag + ">" + EscapeHtml(cell) + "</" + tag + ">\n";
    }
    return html + "</tr>\n";
}

std::string HtmlKey(std::span<const KeyEntry> entries) {
    std::string html = std::string("<p\n>") + PlainTable;
    for (const auto &[letter, meaning] : entries) {
        html += Utils::StrFormat("<tr><th>%s</th><td>=></td><td>%s</td></tr>\n", letter, meaning);
    }
    return html + "</table>\n</p\n>";
}

std::string HtmlBody(const Content &content) {
    std::string html = Utils::StrFormat("<h1>%s</h1></p>\n<p>\n%s", Title, PlainTable);
    for (const auto &[label, value] : content.facts) {
        // The labels are the literals from `BuildBodies` and need no escaping; the values can hold
        // what the user has typed.
        html += "<tr><th>" + label + "</th><td>" + EscapeHtml(value) + "</td></tr>\n";
    }
    html += "</table>\n</p>\n";
    if (content.rows.empty()) {
        html += "<h2>No lines were processed on " + EscapeHtml(content.date) + ".</h2>\n";
    } else {
        html += "<h2>The following lines were processed on " + EscapeHtml(content.date) + ":</h2>\n<p>\n";
        html += BorderedTable + HtmlRow(Captions("Sequence"), "th");
        for (const Row &row : content.rows) {
            html += HtmlRow(row, "td");
        }
        html += "</table>\n</p>\n";
    }
    html += "<br\n><h2>Key</h2>\n" + HtmlKey(CheckEntries()) + HtmlKey(Statuses) + "<br>\n";
    html += "<br>\n<p>" + content.diskLine + "</p>\n<p>" + EscapeHtml(content.generatedLine) + "</p>\n<br>\n<br>\n";
    return html + App::GetEmailSignatureHtml();
}

// Needs at least one cell. Cells 1 to 5 are the other fixed ones, and the width of 5 for cell 6
// sets the first check apart from the size. From cell 7 on the width is 1, so an empty status
// still keeps its place and the letters below the captions stay in line.
std::string TextRow(const Row &row) {
    constexpr int Widths[] = {20, 5, 5, 5, 25, 10, 5}; // the other checks' letters stand close together
    std::string text = Utils::PadText(row[0], Widths[0]);
    for (std::size_t i = 1; i < row.size(); ++i) {
        text += " " + Utils::PadText(row[i], i < std::size(Widths) ? Widths[i] : 1, true);
    }
    return text + "\n";
}

std::string TextKey(std::span<const KeyEntry> entries) {
    std::string text = "\n";
    for (const auto &[letter, meaning] : entries) {
        text += Utils::StrFormat("%s => %s\n", letter, meaning);
    }
    return text;
}

std::string TextBody(const Content &content) {
    // The brackets make the line break and the underline a `std::string` first; two character
    // arrays can't be added.
    std::string text = Title + ("\n" + std::string(sizeof Title - 1, '=')) + "\n\n";
    for (const auto &[label, value] : content.facts) {
        // The longest label, "Number of Lines:", has 16 characters, which leaves 3 spaces before
        // its value.
        text += Utils::PadText(label, 19) + value + "\n";
    }
    text += "\n";
    if (content.rows.empty()) {
        text += "No lines were processed on " + content.date + ".\n";
    } else {
        text += "\nThe following lines were processed on " + content.date + ":\n\n" + TextRow(Captions("Seq")) + "\n";
        for (const Row &row : content.rows) {
            text += TextRow(row);
        }
        text += "\n";
    }
    text += "\nKey\n===\n" + TextKey(CheckEntries()) + TextKey(Statuses) + "\n\n";
    return text + "\n" + content.diskLine + "\n" + content.generatedLine + "\n\n\n" + App::GetEmailSignatureText();
}

} // namespace

HalvoStatusReport::HalvoStatusReport(std::string projectTitle, std::string projectName, std::string recipients,
                                     std::string projectFolder, int lineCount)
    : projectTitle_(std::move(projectTitle)), projectName_(std::move(projectName)), recipients_(std::move(recipients)),
      projectFolder_(std::move(projectFolder)), lineCount_(lineCount) {}

std::string HalvoStatusReport::DateText(App::DateTime date) { return InUsersForm(date, "%x"); }

std::string HalvoStatusReport::DiskSpaceText() const {
    std::int64_t total = 0;
    std::int64_t used = 0;
    // An empty folder stands for the root. If the folder doesn't exist, both figures stay 0 and
    // the line still appears in the report.
    if (const std::string folder = projectFolder_.empty() ? "/" : projectFolder_; Utils::FolderExists(folder)) {
        std::error_code error;
        const std::filesystem::space_info space = std::filesystem::space(Utils::ExistingPath(folder), error);
        // After an error the fields of `space` hold the largest possible number, so they must not
        // be used.
        total = error ? 0 : static_cast<std::int64_t>(space.capacity);
        // Counts as used what isn't available to ordinary users, including space that the system
        // reserves. Of 500 GB with 120 GB available, 380 GB are used.
        used = error ? 0 : total - static_cast<std::int64_t>(space.available);
    }
    return "Disk space used: " + Utils::FormatFileSize(used) + " out of " + Utils::FormatFileSize(total);
}

// Also fetches the disk space and the current time, so two calls with the same lines can give
// different bodies.
void HalvoStatusReport::BuildBodies(const std::string &dateText, const Lines &lines, std::string &html,
                                    std::string &text) const {
    Content content{.facts = {{"Project Title:", Utils::ToUtf8(projectTitle_)},
                              {"Project Name:", Utils::ToUtf8(projectName_)},
                              {"Number of Lines:", std::to_string(lineCount_)},
                              {"Report Date:", dateText}},
                    .date = dateText,
                    .diskLine = DiskSpaceText(),
                    .generatedLine = "Report generated: " + InUsersForm(App::DateTime::Now(), "%x %X")};
    // A title may name the facts below it: "Block 7, {NUM_LINES} lines".
    constexpr const char *Placeholders[] = {"{PROJECT_TITLE}", "{PROJECT_NAME}", "{NUM_LINES}", "{REPORT_DATE}"};
    // `Placeholders` has the order of the facts, and a fact can name just those below it. Going
    // downwards lets inserted text be replaced in turn: the title takes in the project name at 1,
    // and a "{NUM_LINES}" that came with it is filled in at 2. The values are still unescaped
    // here, so the HTML body escapes the finished text.
    for (std::size_t below = 1; below < content.facts.size(); ++below) {
        for (auto &[label, value] : std::span(content.facts).first(below)) {
            value = Utils::ReplaceText(value, Placeholders[below], content.facts[below].second);
        }
    }
    for (const P1FileDetails &line : lines) {
        content.rows.push_back(RowOf(line));
    }
    html = HtmlBody(content);
    text = TextBody(content);
}

bool HalvoStatusReport::Send(const std::string &subject, const std::string &dateText, const Lines &lines, Way way,
                             std::string &errorText) const {
    App::EmailDetails mail{.to = recipients_, .subject = subject};
    BuildBodies(dateText, lines, mail.htmlBody, mail.textBody);
    // The mail program uses its own account, so this way loads no account and doesn't ask the stop
    // test.
    if (way == Way::MailProgram) {
        // Sets the text in both cases, so an error from an earlier call can't make this one look
        // failed.
        errorText = App::EmailSender::OpenInMailClient(mail)
                        ? ""
                        : "This computer has no email program. Choose one in the settings of your desktop.";
        return errorText.empty();
    }
    mail.account = App::MailAccount::Load();
    return App::EmailSender::Send(mail, errorText, {App::NetworkSettings::Load().certificateFile, isStopped_});
}

bool HalvoStatusReport::SendReport(const std::string &dateText, const Lines &lines, Way way,
                                   std::string &errorText) const {
    return Send(Title, dateText, lines, way, errorText);
}

// Uses the project's real facts and line count from the constructor, but made-up lines. The second
// one is "ABC1001P002" with sequence number 102 and shot points 2001 to 2099. The sizes grow
// tenfold from 10,000 to 1,000,000 bytes, which shows different lengths in that column.
bool HalvoStatusReport::SendTestReport(Way way, std::string &errorText) const {
    Lines lines;
    std::int64_t size = 10'000;
    for (int i = 1; i <= 3; ++i, size *= 10) {
        P1FileDetails &line = lines.emplace_back();
        line.lineName = "ABC1001P00" + std::to_string(i);
        line.sequenceNumber = 100 + i;
        line.firstSP = 1000 * i + 1;
        line.lastSP = 1000 * i + 99;
        line.modified = App::DateTime::Encode(2020, 3, 5 + i, 10, 30, 55);
        line.size = size;
        constexpr int Samples[] = {2, 1, 0, 2, 1, 3};
        // Starts again for each line, so all three show the same row of statuses: Y, X, ?, Y, X,
        // !. The remainder repeats the samples if there are more than six checks.
        std::size_t next = 0;
        for (const QCTypeInfo &check : Checks()) {
            line.SetQCStatus(check.type, Samples[next++ % std::size(Samples)]);
        }
    }
    return Send(Utils::StrFormat("TEST %s TEST", Title), DateText(App::DateTime::Now()), lines, way, errorText);
}

} // namespace Domain
