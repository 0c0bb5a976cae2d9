/*
 * Lays out the acceptance test report of one line through a writer, which decides the format. A
 * head with the time, files, line, shot range and set name comes first, followed by a table with a
 * row for each result. The rows are put together from padded columns, whose widths must match
 * those of the table's heading.
 */
#include "qc/acceptance/acceptance_test_report.h"

#include "foundation/text/string_utils.h"
#include "qc/acceptance/stat_test_texts.h"
#include "qc/acceptance/taste_names.h"
#include "reports/english_date.h"
#include "reports/report_writer.h"

namespace Domain {

namespace {

using Utils::PadText;
using Utils::StrFormat;

constexpr char Title[] = "TARVOMI ACCEPTANCE TEST REPORT";

/// "Monday 16 December 2024 - 02:05pm"
std::string NowText() {
    // Read once, so that date and time belong to the same moment, even around midnight.
    const App::DateTime now = App::DateTime::Now();
    const App::DateTimeFields time = now.Decode();
    const std::string text = App::FormatReportDate(now);
    // Cuts the date text at its last space and puts the time there. Hour 0 becomes 12am, 12
    // becomes 12pm and 14 becomes 02pm.
    return text.substr(0, text.rfind(' ')) +
           StrFormat(" %02d:%02d%s", (time.hour + 11) % 12 + 1, time.minute, time.hour < 12 ? "am" : "pm");
}

std::string FailuresText(const QCProcessStatTestResult &row) {
    // Counts have no decimals and other values one: 12 or 3.3. The last character is a blank when
    // it isn't a percent sign, which keeps the next column in place.
    return StrFormat("%8.*f %c", row.test.IsCountTest() ? 0 : 1, row.result.value,
                     row.test.IsPercentTest() ? '%' : ' ');
}

std::string ResultLine(const QCResultsPlotData &line, const QCProcessStatTestResult &row) {
    // An index without a name throws here, by `at`, instead of reading past the list.
    return PadText(line.plotNames.at(row.plot_idx), 40) + " " + PadText(line.seriesNames.at(row.series_idx), 20) +
           StrFormat("%8s    %8s    ", Utils::FormatGeneral(row.test.min).c_str(),
                     Utils::FormatGeneral(row.test.max).c_str()) +
           PadText(Utils::Trim(row.description), 60) + FailuresText(row) + "  " +
           Utils::UpperCase(StatTestStateText(row.result.state));
}

} // namespace

void WriteAcceptanceTestReport(App::ReportWriter &writer, QCType type, const QCResultsPlotData &line,
                               const std::string &setName, const std::vector<QCProcessStatTestResult> &results) {
    writer.SetHeader("", Title);
    writer.BeginDocument();
    writer.SetStyle("DocumentTitleBlue");
    writer.WriteLines({Title, ""});
    writer.SetStyle("Normal");
    writer.WriteLine(NowText());
    writer.WriteLine("Data type: P1 " + Utils::UpperCase(AcceptanceTestTypeName(type)));
    writer.WriteLine("P1 file: " + line.header.extended_file_path);
    if (type == QCType::Compare) {
        writer.WriteLine("    and: " + line.header.extended_file_path_2);
    }
    writer.WriteLine("Line: " + line.header.line_name);
    const bool hasShots = !line.shots.empty();
    writer.WriteLine(StrFormat(type == QCType::StreamerDepth ? "Receivers: %d to %d" : "Shots: %d to %d",
                               hasShots ? line.shots.front().sp : 0, hasShots ? line.shots.back().sp : 0));
    writer.WriteLines({"Parameter set: " + setName, ""});
    if (results.empty()) {
        writer.WriteLine("NO TESTS RUN");
        return;
    }
    writer.WriteHeading(2, "ACCEPTANCE TESTS:");
    writer.SetStyle("NormalFixed");
    // Each limit takes 12 characters, 8 and 4 blanks in ResultLine, and the failures take 10.
    writer.WriteLine(StrFormat("%-40s %-20s%-12s%-12s%-60s%-10s  Result", "Item", "Series", "     Min", "     Max",
                               "Test", "Failures"));
    for (const QCProcessStatTestResult &row : results) {
        writer.WriteLine(ResultLine(line, row));
    }
}

} // namespace Domain
