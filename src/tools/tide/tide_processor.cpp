#include "tools/tide/tide_processor.h"

#include "foundation/process/threadable_process.h"
#include "foundation/streams/stream_writer.h"
#include "foundation/text/string_utils.h"
#include "p1/edit/p111_line.h"
#include "tools/tide/tide_checks.h"

#include <cmath>
#include <utility>

namespace Domain {

TideProcessor::TideProcessor(const TideFile &file) : file_(file), correction_(file.parms) {}

void TideProcessor::ProcessLine(const P1Line &line) {
    lineNumber_ = line.number;
    openEnd_ = line.isOpen ? line.text.data() + line.text.size() : nullptr;
    CorrectLine(line.kind, line.text);
    text_.Add("\r\n");
}

void TideProcessor::Flush() {
    if (const std::string_view text = text_.Text(); !text.empty()) {
        file_.output.WriteLine(text.substr(0, text.size() - 2)); // which adds the last line's end
        text_.Clear();
    }
}

bool TideProcessor::SetShot(std::string_view lineName, std::optional<int> sp) {
    if (sp == sp_ && lineName == lineName_) {
        return false;
    }
    lineName_ = lineName;
    sp_ = sp;
    isTideLookedUp_ = false;
    isShotWithoutTide_ = false;
    return true;
}

void TideProcessor::SetTime(App::DateTime time) {
    isTideLookedUp_ = isTideLookedUp_ && time == time_;
    time_ = time;
}

void TideProcessor::LookUpTide() {
    const bool byTime = file_.table.IsByTime();
    tide_.reset();
    if (byTime ? !time_.IsNone() : sp_.has_value()) {
        const double key = byTime ? TideTable::KeyOfTime(time_) : *sp_;
        tide_ = file_.table.Find(key);
        firstKey_ = firstKey_.value_or(key);
    }
    isTideLookedUp_ = true;
    if (!tide_ && !std::exchange(isShotWithoutTide_, true) && shotsWithoutTide_.Add()) {
        WarnOfShot();
    }
}

void TideProcessor::WarnOfShot() {
    const bool byTime = file_.table.IsByTime();
    std::string time = "-1";
    if (byTime && !time_.IsNone()) {
        const App::DateTimeFields fields = time_.Decode();
        time = Utils::StrFormat("%d time: %02d:%02d:%02d\n", Utils::DayOfYear(fields.year, fields.month, fields.day),
                                fields.hour, fields.minute, fields.second);
    }
    file_.log.LogWarning("WARNING:\n   line " + lineName_ + "\n   SP: " + (sp_ ? std::to_string(*sp_) : "none") +
                         " day: " + time + (byTime ? "   time" : "   shotpoint") +
                         " does not fall within data file, some records may not be reduced");
}

std::optional<double> TideProcessor::FillBlankDepth() {
    if (correction_.ReplacesDepth() && FindTideValue()) {
        return CorrectDepth(0);
    }
    return std::nullopt;
}

bool TideProcessor::ReadValue(std::string_view text, double &value) {
    if (ReadFieldNumber(text, value) && std::isfinite(value)) {
        return true;
    }
    unreadableValues_.Add(lineNumber_);
    return false;
}

int TideProcessor::FirstYear() const {
    const int year = file_.details.firstTime.GetYear();
    return year >= 1900                     ? year
           : file_.parms.ReferenceYear != 0 ? file_.parms.ReferenceYear
                                            : App::DateTime::Now().Decode().year;
}

std::vector<std::string> TideProcessor::DatedComments() const {
    const App::DateTimeFields today = file_.stampTime.Decode();
    std::vector<std::string> comments = BuildTideComments(file_.parms);
    for (std::string &comment : comments) {
        comment.insert(0, Utils::StrFormat("%02d/%02d/%02d ", today.day, today.month, today.year % 100));
    }
    return comments;
}

void TideProcessor::LogUnit(const HeightUnit &unit) const {
    const std::string name = unit.name.empty() ? "not named in the header" : unit.name;
    const std::string length = unit.IsKnown() ? " (" + Utils::FormatGeneral(unit.metres) + " m)" : "";
    file_.log.LogInfo("Unit of the output's depths, and of tides, draft and datum correction: " + name + length);
    HeightUnit &first = file_.unitOfRun;
    if (!first.IsKnown()) {
        first = unit;
    } else if (unit.Differs(first) && correction_.Corrects()) {
        file_.log.LogWarning("An earlier file of this run is in " + first.name + ", this one in " + name +
                             ": tides, draft and datum correction can't be right for both.");
    }
}

std::vector<std::string> TideProcessor::Gaps() const {
    std::vector<std::string> gaps;
    if (unreadableLines_.count > 0) {
        gaps.push_back(unreadableLines_.Text("Lines that can't be read, copied as they are"));
    }
    if (unreadableValues_.count > 0) {
        gaps.push_back(unreadableValues_.Text("Values that can't be read, left as they are"));
    }
    if (shotsWithoutTide_.Count() > 0) {
        gaps.push_back("No tide for " + Utils::FormatCount(shotsWithoutTide_.Count(), "shot") +
                       ", whose depths are not reduced: the tide data run " + file_.table.RangeText() + ".");
    }
    return gaps;
}

void TideProcessor::Finish() {
    Flush();
    if (positionLines_ == 0) {
        throw std::runtime_error("No shots found.");
    }
    if (correction_.UsesTide() && valuesWithTide_ == 0 && shotsWithoutTide_.Count() > 0) {
        const bool byTime = file_.table.IsByTime();
        throw std::runtime_error(
            "No depth was reduced: the tide data run " + file_.table.RangeText() + ", and the file " +
            (firstKey_ ? "begins at " + file_.table.KeyText(*firstKey_)
             : byTime  ? "has no times"
                       : "has no SPs") +
            (firstKey_ && byTime ? ". \"Set Year\" in the list's menu gives a file another year." : "."));
    }
    if (correction_.Corrects() && values_ + valuesWithTide_ == 0) {
        throw std::runtime_error("Nothing was corrected: there is no value " + SearchedPlaces() + ".");
    }
}

} // namespace Domain
