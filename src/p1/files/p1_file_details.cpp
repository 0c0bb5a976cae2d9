/*
 * Holds the logic of the file summary: times with or without a date, names for display and output,
 * and the user's range of good shots. A time keeps either a full date or a day of the year, and a
 * flag tells which one was set last. In the range, 0 stands for no choice and the file's own SP
 * takes its place, so code that compares ranges goes through the getters.
 */
#include "p1/files/p1_file_details.h"

#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "p1/file_years.h"
#include "project/qc_type_table.h"

#include <algorithm>
#include <utility>

namespace Domain {

namespace {

/// Members of archives may be named "line/a.p190" or "../a.p190": their output must not leave its folder.
std::string FlatMemberName(const std::string &member) {
    // Parent steps go first, "../a.p190" to "_/a.p190"; what else a file name can't hold is left
    // to `MakeValidFileName`.
    const std::string name = Utils::ReplaceText(Utils::ReplaceText(member, "../", "_/"), "..\\", "_/");
    return Utils::MakeValidFileName(name, "_");
}

} // namespace

void P1FileTime::SetDateTime(App::DateTime time) {
    isDateTime_ = true;
    dateTime_ = time;
}

void P1FileTime::SetDayOfYear(int day, int hour, int minute, int second) {
    isDateTime_ = false;
    dayOfYear_ = day;
    hour_ = hour;
    minute_ = minute;
    second_ = second;
}

void P1FileTime::SetYear(int year) {
    // An empty date counts as no date, so its year is kept apart in `year_`.
    if (!HasDate()) {
        year_ = year;
    } else if (year > 0) {
        App::DateTimeFields fields = dateTime_.Decode();
        fields.year = year;
        fields.day = std::min(fields.day, Utils::DaysInMonth(year, fields.month)); // 29 February
        dateTime_ = App::DateTime::Encode(fields);
    }
}

int P1FileTime::GetYear() const { return HasDate() ? dateTime_.Decode().year : year_; }

int P1FileTime::GetDayOfYear() const {
    if (!HasDate()) {
        return dayOfYear_;
    }
    const App::DateTimeFields fields = dateTime_.Decode();
    return Utils::DayOfYear(fields.year, fields.month, fields.day);
}

int P1FileTime::GetHour() const { return HasDate() ? dateTime_.Decode().hour : hour_; }

std::string P1FileTime::ToText() const {
    if (isDateTime_) {
        return dateTime_.ToText();
    }
    // Day 45 of 2023 at 6:07:08 gives "2023 045 06:07:08"; without a year the text begins with the
    // day.
    return (year_ > 0 ? Utils::StrFormat("%04d ", year_) : std::string()) +
           Utils::StrFormat("%03d %02d:%02d:%02d", dayOfYear_, hour_, minute_, second_);
}

App::DateTime P1FileTime::GetDate(App::DateTime middle) const {
    if (isDateTime_) {
        return dateTime_;
    }
    const int year = year_ > 0 ? year_ : YearNear(middle, dayOfYear_);
    return Utils::DateTimeFromDayOfYear(year, dayOfYear_, hour_, minute_, second_);
}

void P1FileDetails::SetFilePath(std::string path, std::string member) {
    filePath = std::move(path);
    memberName = std::move(member);
}

void P1FileDetails::SetFullPathName(const std::string &path) {
    SetFilePath(App::GetZipArchivePath(path), App::IsZipPath(path) ? App::GetZipMemberName(path) : std::string());
}

std::string P1FileDetails::GetDataFormatName() const { return FileFormatName(dataFormat); }

std::string P1FileDetails::GetFileName() const {
    return Utils::ExtractFileName(IsFileInZipFile() ? memberName : filePath);
}

std::string P1FileDetails::GetFullPathName() const { return App::MakeZipPath(filePath, memberName); }

std::string P1FileDetails::GetFileDisplayName() const { return App::GetZipDisplayName(GetFullPathName()); }

std::string P1FileDetails::GetFlatFileName() const {
    return IsFileInZipFile() ? Utils::ExtractFileStem(filePath) + '_' + FlatMemberName(memberName)
                             : Utils::ExtractFileName(filePath);
}

std::string P1FileDetails::GetFlatFilePath() const {
    // Unlike the flat file name, this keeps the archive's folder: "d/a.zip" with member "b.p190"
    // gives "d/a_b.p190".
    return IsFileInZipFile() ? Utils::RemoveFileExt(filePath) + '_' + FlatMemberName(memberName) : filePath;
}

void P1FileDetails::ClearGoodSPs() {
    firstGoodSP = 0;
    lastGoodSP = 0;
}

void P1FileDetails::ChooseGoodSPs(int first, int last) {
    // The ranges in effect are compared, not the stored values: choosing 1001 where the file
    // begins at 1001 anyway changes nothing for QC.
    const int formerFirst = GetFirstGoodSP();
    const int formerLast = GetLastGoodSP();
    firstGoodSP = first;
    lastGoodSP = last;
    if (GetFirstGoodSP() == formerFirst && GetLastGoodSP() == formerLast) {
        return;
    }
    qcStatuses = {};
    // Only a finding of QC goes with its statuses; the other states stay.
    if (processingStatus == P1ProcessingStatus::QCFound) {
        processingStatus = P1ProcessingStatus::None;
    }
}

void P1FileDetails::KeepChoicesOf(const P1FileDetails &other) {
    firstGoodSP = IsSPInFile(other.firstGoodSP) ? other.firstGoodSP : 0;
    lastGoodSP = IsSPInFile(other.lastGoodSP) ? other.lastGoodSP : 0;
    const auto rises = [](int from, int to) { return (to > from) - (to < from); };
    // Choices that run against the file are dropped: 1001 to 1100 rises and 1080 to 1020 falls, so
    // the product is -1. Equal ends give 0 and pass.
    if (rises(firstSP, lastSP) * rises(GetFirstGoodSP(), GetLastGoodSP()) < 0) {
        ClearGoodSPs();
    }
    if (const int year = other.firstTime.GetYear(); year > 0 && !firstTime.HasDate()) {
        firstTime.SetYear(year);
    }
}

bool P1FileDetails::IsSPInFile(int sp) const {
    // SPs may fall along a line, so either end can be the smaller one.
    return sp >= std::min(firstSP, lastSP) && sp <= std::max(firstSP, lastSP);
}

int P1FileDetails::GetQCStatus(QCType type) const {
    return QCInfo(type).statusColumn ? qcStatuses[static_cast<std::size_t>(type)] : 0;
}

void P1FileDetails::SetQCStatus(QCType type, int value) {
    // Types without a status must stay 0, as `HasAnyQCStatus` compares the whole array.
    if (QCInfo(type).statusColumn) {
        qcStatuses[static_cast<std::size_t>(type)] = value;
    }
}

} // namespace Domain
