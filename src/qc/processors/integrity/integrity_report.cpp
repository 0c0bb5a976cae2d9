/*
 * Writes what the integrity check has found in one file as a landscape document: a title, a
 * summary of the line and its geodesy, then a section for each group of exceptions.
 * WriteIntegrityReport describes the sections in a table, and WriteSection turns each entry into a
 * title, a subtitle and either its exceptions or a short text in their place. The findings are
 * only read here. HasExceptions judges the same lists for the verdict.
 */
#include "qc/processors/integrity/integrity_report.h"

#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "reports/report_writer.h"

namespace Domain {

namespace {

using Texts = std::vector<std::string>;

// The exceptions are held by reference, so the findings must outlive the section. An entry that
// leaves out the last two fields counts as done and has the usual text for an empty list.
struct Section {
    std::string title;
    std::string subtitle;
    const Texts &exceptions;
    bool done = true;
    std::string textForNone = "No exceptions found.";
};

void WriteTitle(App::ReportWriter &writer, const std::string &title) {
    writer.WriteRule();
    writer.AddToContents(title, 1);
    writer.WriteHeading(1, title);
}

void WriteSummary(App::ReportWriter &writer, const IntegrityFindings &findings, const P1FileDetails &file) {
    WriteTitle(writer, "Integrity Summary");
    writer.NewParagraph();
    writer.WriteLine("File: " + file.GetFileDisplayName());
    writer.WriteLine("Line: " + file.lineName);
    writer.WriteLine("FSP:  " + std::to_string(file.GetFirstGoodSP()));
    writer.WriteLine("LSP:  " + std::to_string(file.GetLastGoodSP()));
    writer.WriteLine("FST:  " + findings.firstShotTime);
    writer.WriteLine("LST:  " + findings.lastShotTime);
    writer.NewParagraph();
    if (!findings.geodesySummary.empty()) {
        writer.WriteHeading(1, "Geodesy:");
        writer.WriteLines(findings.geodesySummary);
    }
    writer.NewParagraph();
    writer.NewPage(App::PageBreak::Always);
}

void WriteExceptions(App::ReportWriter &writer, const Texts &exceptions, const std::function<bool()> &isStopped) {
    constexpr std::size_t LongestLine = 200;
    writer.SetStyle("NormalFixedSmall");
    for (const std::string &exception : exceptions) {
        // Asked before each exception, not each line, so one that has been started is written to
        // its end.
        if (isStopped()) {
            break;
        }
        for (const std::string &line : Utils::SplitString(exception, '\n')) {
            // A line of exactly 200 characters stays whole; a longer one is cut to the limit and
            // the dots come on top of it.
            const bool fits = Utils::TextLength(line) <= LongestLine;
            writer.WriteLine(fits ? line : Utils::TruncateText(line, LongestLine, false) + "...");
        }
    }
    // Reached after a stop too, so that what follows is back in the normal style.
    writer.SetStyle("NormalFixed");
}

void WriteSection(App::ReportWriter &writer, const Section &section, const std::function<bool()> &isStopped) {
    WriteTitle(writer, section.title);
    if (!section.subtitle.empty()) {
        writer.WriteLine(section.subtitle);
        writer.NewParagraph();
    }
    // Tested before the empty list, because a check that wasn't made may have no exceptions either
    // and would otherwise read as passed.
    if (!section.done) {
        writer.WriteLine("Not done.");
    } else if (section.exceptions.empty()) {
        writer.WriteLine(section.textForNone);
    } else {
        WriteExceptions(writer, section.exceptions, isStopped);
    }
    writer.NewParagraph();
}

} // namespace

// The shot times and the geodesy summary don't count. The format list does, and
// QCIntegrityProcessor fills it only in Finalise, so an earlier call would miss it.
bool IntegrityFindings::HasExceptions() const {
    return !(format.empty() && header.empty() && geodesy.exceptions.empty() && vessels.IsEmpty() &&
             streamers.IsEmpty() && receivers.IsEmpty() && sources.IsEmpty() && shots.IsEmpty());
}

bool ComparesHeaders(const QCParms &parms) { return parms.integrity.compareHeaders && !parms.referenceFile.empty(); }

void WriteIntegrityReport(App::ReportWriter &writer, const IntegrityFindings &findings, const P1FileDetails &file,
                          const QCParms &parms, const std::function<bool()> &isStopped) {
    writer.EnableContents();
    writer.SetHeader("", "Integrity Report - Line " + file.lineName);
    writer.SetOrientation(App::Orientation::Landscape);
    writer.BeginDocument();
    writer.SetStyle("DocumentTitleBlue");
    writer.WriteLine("QC Integrity Report");
    writer.SetStyle("NormalFixed");
    WriteSummary(writer, findings, file);

    const QCIntegrityParms &expected = parms.integrity;
    const bool hasStreamers = expected.streamers > 0;
    // Empty when no reference file is set; the header section then has no subtitle, and
    // ComparesHeaders marks it as not done.
    const std::string reference = Utils::ExtractFileName(parms.referenceFile);
    const Section sections[] = {
        {"Format and Integrity Exceptions", "", findings.format},
        {"Header Comparison", reference.empty() ? "" : "Compared against reference file: " + reference, findings.header,
         ComparesHeaders(parms), "No differences."},
        {"Geodesy Integrity", "Check against EPSG Ref DB " + findings.geodesy.referenceVersion,
         findings.geodesy.exceptions, expected.checkGeodesy},
        {"Vessel Integrity", "Expected No. Vessels: " + std::to_string(expected.vessels), findings.vessels.Texts()},
        {"Streamer Integrity", "Expected No. Streamers: " + std::to_string(expected.streamers),
         findings.streamers.Texts()},
        {"Receiver Integrity",
         hasStreamers ? "Expected No. Receivers/Streamer: " + std::to_string(expected.receiversPerStreamer)
                      : "No streamers.",
         findings.receivers.Texts(), hasStreamers},
        {"Source Integrity", "Expected Source Sequence: " + expected.sourceSequence, findings.sources.Texts()},
        {"Shot Integrity", "Expected Shot No. Increment: " + std::to_string(expected.shotIncrement),
         findings.shots.Texts()},
    };
    // After a stop the remaining sections still get their titles, only without their exceptions.
    for (const Section &section : sections) {
        WriteSection(writer, section, isStopped);
    }
}

} // namespace Domain
