/*
 * Gathers format messages line by line and turns them into texts for the report. AddLine splits
 * the messages of a line: those about the time are counted by message, with a text for just the
 * first line that has it, and the rest form one text for the line, up to a limit. GetTexts merges
 * both kinds by line number and leaves the stored ones as they are.
 */
#include "qc/processors/integrity/format_exceptions.h"

#include "foundation/text/string_utils.h"

#include <algorithm>
#include <limits>

namespace Domain {

namespace {

int PlaceInFile(const std::string &text) {
    const std::string_view start = Utils::Trim(std::string_view(text).substr(0, text.find(':')));
    const int lineNumber = text.find("Line") == std::string::npos ? 0 : Utils::TrailingNumber(start);
    return lineNumber > 0 ? lineNumber : std::numeric_limits<int>::max();
}

std::string TextOfLine(int lineNumber, std::string_view line, const std::vector<std::string> &messages) {
    std::string text = "Line " + std::to_string(lineNumber) + ":\n" + std::string(line) +
                       "\ncontains the following format exceptions:\n";
    for (const std::string &message : messages) {
        text += "    " + message + "\n";
    }
    return text;
}

/// All position records of P1/11 have their time there.
bool IsAboutTime(std::string_view message) { return Utils::ContainsText(message, "Field 8 \"Time\""); }

} // namespace

void FormatExceptions::AddLine(int lineNumber, std::string_view line, const std::vector<std::string> &messages) {
    std::vector<std::string> others;
    for (const std::string &message : messages) {
        if (!IsAboutTime(message)) {
            others.push_back(message);
        } else if (Repeated &fault = timeFaults_[message]; ++fault.count == 1) {
            fault.firstLine = TextOfLine(lineNumber, line, {message});
        }
    }
    // A line with time messages alone doesn't use up the limit. Beyond it, lineCount_ still rises
    // for the closing count.
    if (!others.empty() && ++lineCount_ <= MostLines) {
        Add(TextOfLine(lineNumber, line, others));
    }
}

std::vector<std::string> FormatExceptions::GetTexts() const {
    std::vector<std::string> texts = texts_;
    for (const auto &[message, fault] : timeFaults_) {
        // A message that was added 3 times shows its first line and a note of 2 further ones.
        const int further = static_cast<int>(fault.count - 1);
        texts.push_back(fault.firstLine + (further > 0 ? "So " + Utils::ChooseNounForm(further, "does", "do") + " " +
                                                             Utils::FormatCount(further, "further line") + ".\n"
                                                       : ""));
    }
    std::ranges::stable_sort(texts, {}, PlaceInFile);
    if (lineCount_ > MostLines) {
        // Added after the sorting, so that it ends the list; 10,003 such lines give 3 here.
        texts.push_back("Further lines with format exceptions, not listed here: " +
                        std::to_string(lineCount_ - MostLines));
    }
    return texts;
}

} // namespace Domain
