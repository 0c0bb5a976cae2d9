/*
 * Makes the concrete writers and hands them out as ReportWriter, so that a caller owns what it
 * gets and needn't know the class behind it. The file name and the HTML parts go on unchecked,
 * just as they came.
 */
#include "reports/report_writer_factory.h"

#include "reports/html_report_writer.h"
#include "reports/pdf_report_writer.h"
#include "reports/text_report_writer.h"

namespace App::ReportWriterFactory {

std::unique_ptr<ReportWriter> CreateTextReportWriter(const std::string &fileName) {
    return std::make_unique<TextReportWriter>(fileName);
}

std::unique_ptr<ReportWriter> CreateHtmlReportWriter(const std::string &fileName, const std::string &head,
                                                     const std::string &tail) {
    return std::make_unique<HtmlReportWriter>(fileName, head, tail);
}

std::unique_ptr<ReportWriter> CreatePDFReportWriter(const std::string &fileName) {
    return std::make_unique<PdfReportWriter>(fileName);
}

} // namespace App::ReportWriterFactory
