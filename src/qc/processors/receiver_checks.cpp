/*
 * Builds a refusal text and writes the opening and the closing of a report through the writer that
 * it is given, keeping no state of its own. The interval report puts its body between the two.
 */
#include "qc/processors/receiver_checks.h"

#include "foundation/text/string_utils.h"
#include "p1/files/p1_file_details.h"
#include "reports/report_writer.h"

namespace Domain {

std::string NoReceiversText(const P1FileDetails &file) {
    return "Could not find first shot with receivers in file " + file.GetFileDisplayName();
}

void BeginReceiverSummary(App::ReportWriter &writer, std::string_view title) {
    writer.SetHeader("", "TARVOMI " + Utils::UpperCase(title) + " REPORT");
    writer.BeginDocument();
    writer.SetStyle("DocumentTitleBlue");
    writer.WriteLine(title);
    writer.NewParagraph();
    writer.SetStyle("Normal");
    writer.WriteDateLine();
}

void WriteUnmeasured(App::ReportWriter &writer, const std::string &lateReceivers,
                     const std::vector<std::string> &names) {
    // The two sections do not depend on each other: each heading is written only together with its
    // text, so an empty one leaves no bare heading.
    if (!lateReceivers.empty()) {
        writer.WriteHeading(1, "Receivers that were not checked");
        writer.WriteLine(lateReceivers);
        writer.NewParagraph();
    }
    if (!names.empty()) {
        writer.WriteHeading(1, "Not measured at any shot");
        writer.WriteLines(names);
        writer.NewParagraph();
    }
}

} // namespace Domain
