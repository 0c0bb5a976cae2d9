#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace App {
class ReportWriter;
}

/// What the checks of receiver depths and of receiver intervals say alike.
namespace Domain {

struct P1FileDetails;

std::string NoReceiversText(const P1FileDetails &file);

/// Page header and title; the style is "Normal" afterwards.
void BeginReceiverSummary(App::ReportWriter &writer, std::string_view title);
/// The end of a report: the text on late receivers, and the names of what no shot has given a value for. Nothing when
/// there are neither.
void WriteUnmeasured(App::ReportWriter &writer, const std::string &lateReceivers,
                     const std::vector<std::string> &names);

} // namespace Domain
