#pragma once

#include "reports/report_writer.h"

#include <memory>
#include <string>

/// A writer for each kind of file, whose name the caller gives with its extension. The one for paper is in
/// `gui/reports/printer_report_writer.h`.
namespace App::ReportWriterFactory {

std::unique_ptr<ReportWriter> CreateTextReportWriter(const std::string &fileName);
/// `head` is the HTML from <head> to <body>, `tail` that from </body> on; an empty one stands for the usual.
std::unique_ptr<ReportWriter> CreateHtmlReportWriter(const std::string &fileName, const std::string &head = {},
                                                     const std::string &tail = {});
std::unique_ptr<ReportWriter> CreatePDFReportWriter(const std::string &fileName);

} // namespace App::ReportWriterFactory
