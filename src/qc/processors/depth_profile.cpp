/*
 * Turns a streamer depth profile into a list of nominal depths. ReadSDPFile trims each line, lets
 * ValuesOfLine cut it into texts and NominalDepth turn each number into a depth. The result is all
 * or nothing: a text that doesn't parse sets the error and drops the depths read before it.
 */
#include "qc/processors/depth_profile.h"

#include "foundation/files/file_utils.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/decimal_text.h"
#include "foundation/text/string_utils.h"

namespace Domain {

namespace {

std::vector<std::string_view> ValuesOfLine(std::string_view line) {
    // The values start at columns 6, 18, 30, 42, 54 and 66, counted from 0 at the R; a shorter
    // line gives fewer.
    constexpr std::size_t FirstColumn = 6, Width = 6, Step = 12, End = 72;
    if (!line.starts_with('R')) {
        return {line};
    }
    std::vector<std::string_view> values;
    for (std::size_t column = FirstColumn; column < End && column < line.size(); column += Step) {
        values.push_back(Utils::Trim(line.substr(column, Width)));
    }
    return values;
}

double NominalDepth(double value, const QCStreamerDepthParms &parms) {
    // With a nominal depth of 8, a value of 0.5 gives 7.5 for Heights, 8.5 for Depths and 0.5
    // otherwise.
    const double depth = parms.sdpMode == SdpMode::Heights  ? parms.nominalDepth - value
                         : parms.sdpMode == SdpMode::Depths ? parms.nominalDepth + value
                                                            : value;
    return Utils::RoundToDecimals(depth, 3);
}

} // namespace

std::vector<double> ReadSDPFile(const QCStreamerDepthParms &parms, std::string &error) {
    std::vector<std::string> lines;
    if (!parms.useSdp || !Utils::ReadTextFileLines(parms.sdpFile, lines)) {
        return {};
    }
    std::vector<double> depths;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        for (const std::string_view text : ValuesOfLine(Utils::Trim(lines[i]))) {
            double value = 0;
            if (text.empty()) {
                continue;
            }
            if (!Utils::ParseDecimal(text, value)) {
                error = parms.sdpFile + ", line " + std::to_string(i + 1) + ": " + Utils::Quoted(text) + " is no depth";
                return {};
            }
            depths.push_back(NominalDepth(value, parms));
        }
    }
    return depths;
}

} // namespace Domain
