/*
 * Writes the CSV files and reports of a line, lists each one that succeeds and then makes the
 * user's copy of it. Failures become errors and are remembered until `TakeWhetherWritten` asks. A
 * stop from another thread ends report writing between steps, while CSV files are still written.
 */
#include "qc/run/qc_outputs.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "qc/run/qc_file_writer.h"
#include "reports/report_writer_factory.h"

namespace Domain {

void QCOutputs::WriteCsv(const QCFileWriter &csv, const std::string &path, QCType check) {
    if (!csv.Write(path)) {
        Fail("Unable to save CSV file: " + path);
        return;
    }
    AddOutputFile(path);
    CopyOutputFile(path, check);
}

void QCOutputs::WriteReports(const std::string &textPath, QCReportFormats formats,
                             const std::function<void(App::ReportWriter &)> &write, QCType check) {
    namespace Factory = App::ReportWriterFactory;
    const auto writeOne = [&](const auto &writer, const std::string &path) {
        if (!IsStopped()) {
            write(*writer);
        }
        // Asked again because a stop may come while `write` runs. The half-made report is then
        // neither ended nor listed, and no error is added.
        if (IsStopped()) {
            return;
        }
        if (!writer->EndDocument()) {
            Fail("Unable to save report: " + writer->ErrorText());
            return;
        }
        AddOutputFile(path);
        CopyOutputFile(path, check);
    };
    Utils::ForceFolderExists(Utils::ExtractFileDir(textPath));
    writeOne(Factory::CreateTextReportWriter(textPath), textPath);
    // Text and HTML are written for every format; only the PDF depends on the choice.
    if (formats == QCReportFormats::TextPdfAndHtml) {
        const std::string pdfPath = Utils::ChangeFileExt(textPath, "pdf");
        writeOne(Factory::CreatePDFReportWriter(pdfPath), pdfPath);
    }
    const std::string htmlPath = Utils::ChangeFileExt(textPath, "html");
    writeOne(Factory::CreateHtmlReportWriter(htmlPath), htmlPath);
}

void QCOutputs::Fail(const std::string &error) {
    AddError(error);
    areWritten_ = false;
}

// `stopped_` is left alone, since a stop also holds for the lines that follow.
void QCOutputs::Reset() {
    Clear();
    files_.clear();
    areWritten_ = true;
    userFiles_ = {};
}

void QCOutputs::CopyOutputFile(const std::string &writtenFile, QCType check) {
    const QCUserFiles::File *copy = userFiles_.Find(check, Utils::ExtractFileExtNoDot(writtenFile));
    // A copy onto the written file itself would gain nothing.
    if (!copy || copy->path == writtenFile) {
        return;
    }
    std::string bytes;
    // A problem known beforehand skips both reading and writing, and becomes the reason in the
    // error.
    std::string reason = copy->problem;
    if (reason.empty() && !Utils::ReadWholeFile(writtenFile, bytes)) {
        reason = "it can't be read";
    }
    if (reason.empty() && App::SafeFile::WriteAll(copy->path, bytes, &reason)) {
        AddOutputFile(copy->path);
        return;
    }
    // Not `Fail`, because a missing copy must not count as a result that wasn't written.
    AddError("Unable to copy " + writtenFile + ": " + reason);
}

} // namespace Domain
