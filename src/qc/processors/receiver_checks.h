#pragma once

#include <string>
#include <string_view>

namespace App {
class ReportWriter;
}

/// What the checks of receiver depths and of receiver intervals say alike.
namespace Domain {

struct P1FileDetails;

std::string NoReceiversText(const P1FileDetails &file);
/// For a shot with receivers that the line's first shot hasn't.
std::string StrangeReceiversText(double sp);

/// Page header and title; the style is "Normal" afterwards.
void BeginReceiverSummary(App::ReportWriter &writer, std::string_view title);
/// The user's copy of the report lies beside that of the CSV file; empty without one.
std::string UserReportFile(const std::string &userCsvFile);

} // namespace Domain
