#include "qc/run/qc_outputs.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/output_check.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "qc/run/qc_file_writer.h"
#include "reports/report_writer_factory.h"

namespace Domain {

void QCOutputs::WriteCsv(const QCFileWriter &csv, const std::string &path, const std::string &userFile) {
    if (!csv.Write(path)) {
        AddError("Unable to save CSV file: " + path);
        return;
    }
    AddOutputFile(path);
    CopyOutputFile(path, userFile);
}

void QCOutputs::WriteReports(const std::string &textPath, QCReportFormats formats,
                             const std::function<void(App::ReportWriter &)> &write, const std::string &userFile) {
    namespace Factory = App::ReportWriterFactory;
    const auto writeOne = [&](const auto &writer, const std::string &path, const std::string &copy) {
        if (!IsStopped()) {
            write(*writer);
        }
        if (IsStopped()) {
            return;
        }
        if (!writer->EndDocument()) {
            AddError("Unable to save report: " + writer->ErrorText());
            return;
        }
        AddOutputFile(path);
        CopyOutputFile(path, copy);
    };
    const bool withPdf = formats == QCReportFormats::TextPdfAndHtml;
    const auto copyAs = [&](const char *extension) {
        return withPdf && !userFile.empty() ? Utils::ChangeFileExt(userFile, extension) : std::string();
    };
    Utils::ForceFolderExists(Utils::ExtractFileDir(textPath));
    writeOne(Factory::CreateTextReportWriter(textPath), textPath, userFile);
    if (withPdf) {
        const std::string pdfPath = Utils::ChangeFileExt(textPath, "pdf");
        writeOne(Factory::CreatePDFReportWriter(pdfPath), pdfPath, copyAs("pdf"));
    }
    const std::string htmlPath = Utils::ChangeFileExt(textPath, "html");
    writeOne(Factory::CreateHtmlReportWriter(htmlPath), htmlPath, copyAs("html"));
}

void QCOutputs::Reset() {
    Clear();
    files_.clear();
}

void QCOutputs::CopyOutputFile(const std::string &writtenFile, const std::string &userFile) {
    if (userFile.empty() || Utils::ExpandFullPath(userFile) == writtenFile) {
        return;
    }
    std::string bytes;
    std::string reason;
    if (const App::OutputCheck check = App::CheckOutputs(inputs_, {userFile}); !check.problems.empty()) {
        reason = check.problems.front();
    } else if (!Utils::ReadWholeFile(writtenFile, bytes)) {
        reason = "it can't be read";
    } else if (App::SafeFile::WriteAll(userFile, bytes, &reason)) {
        AddOutputFile(userFile);
        return;
    }
    AddError("Unable to copy " + writtenFile + ": " + reason);
}

} // namespace Domain
