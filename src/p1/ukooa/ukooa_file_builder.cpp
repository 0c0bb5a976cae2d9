/*
 * Holds what the P1/90, SPS and P6/98 builders share: the choice of builder, the order of the
 * header, and the writing of fixed-width lines. Header records and comments go through WriteLine,
 * which makes them exactly 80 columns, while WriteRawLine takes lines whose width the caller has
 * settled. Fields are gathered in the member line_, so a line must be finished before another
 * method that clears it is called.
 */
#include "p1/ukooa/ukooa_file_builder.h"

#include "foundation/text/date_time.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"
#include "p1/ukooa/p190_file_builder.h"
#include "p1/ukooa/p698_file_builder.h"
#include "p1/ukooa/sps_file_builder.h"

#include <algorithm>
#include <array>

namespace Domain {

namespace {

constexpr std::size_t LineWidth = 80;

// Sunday must stay first, as TapeDate computes the index from a Sunday.
constexpr std::array<const char *, 7> DayNames = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                                                  "Thursday", "Friday", "Saturday"};
constexpr std::array<const char *, 12> MonthNames = {"January",   "February", "March",    "April",
                                                     "May",       "June",     "July",     "August",
                                                     "September", "October",  "November", "December"};

} // namespace

// A format outside the switch gives a null pointer, so the caller must check before use.
std::unique_ptr<UkooaFileBuilder> MakeUkooaFileBuilder(UkooaFormat format, App::StreamWriter &output,
                                                       const UkooaFileBuilderParms &parms) {
    switch (format) {
    case UkooaFormat::P190:
        return std::make_unique<P190FileBuilder>(output, parms);
    case UkooaFormat::SPS10:
    case UkooaFormat::SPS21:
        return std::make_unique<SPSFileBuilder>(format, output, parms);
    case UkooaFormat::P698:
        return std::make_unique<P698FileBuilder>(output, parms);
    }
    return nullptr;
}

UkooaFileBuilder::UkooaFileBuilder(App::StreamWriter &output, const UkooaFileBuilderParms &parms, int headerIdWidth)
    : parms_(parms), output_(output), headerIdWidth_(headerIdWidth) {}

// The derived class supplies the first two blocks; ready lines and free comments follow them. EPSG
// records aren't part of this and need their own call.
void UkooaFileBuilder::WriteHeader(const UkooaHeader &header) {
    WriteGeneralRecords(header.general);
    WriteGeodetics(header.geodetics);
    for (const std::string &line : header.headerLines) {
        WriteLine(line);
    }
    WriteComments(header.comments);
}

void UkooaFileBuilder::WriteEPSGRecords(const UkooaGeodeticsStrings &) {}
// Without an override this still writes a line, an empty one, whereas the other two defaults write
// nothing.
void UkooaFileBuilder::WritePartialDataRecord(const UkooaDataRecordPartial &) { WriteRawLine({}); }
void UkooaFileBuilder::WriteShotReceivers(const UkooaRxRecordsForShot &) {}

// The value starts at column 33 unless the id and label are longer; the resizes only ever pad, so
// a long label pushes the value on instead of losing its end. With an id width of 5, "H0100" is
// followed by its label at once; with 6 there is a blank between. Texts are converted before
// padding so that columns are counted in the output encoding.
void UkooaFileBuilder::WriteHeaderRecord(std::string_view id, std::string_view label, std::string_view value) {
    constexpr int ValueColumn = 32;
    std::string line(id);
    line.resize(std::max(line.size(), static_cast<std::size_t>(headerIdWidth_)), ' ');
    line += Utils::ToAnsi(label);
    line.resize(std::max<std::size_t>(line.size(), ValueColumn), ' ');
    WriteLine(line + Utils::ToAnsi(value));
}

void UkooaFileBuilder::WriteDetailsRecord(std::string_view id, std::string_view label, const UkooaDetailsEntry &entry) {
    WriteHeaderRecord(id, label,
                      Utils::PadText(entry.name, 24) + Utils::StrFormat("%4s%4s%4s%4s%4s", entry.code1.c_str(),
                                                                        entry.code2.c_str(), entry.code3.c_str(),
                                                                        entry.code4.c_str(), entry.code5.c_str()));
}

// A long comment is cut, not wrapped: after "H2600 " 74 characters are left.
void UkooaFileBuilder::WriteComment(std::string_view text) { WriteLine(CommentRecordId() + ' ' + Utils::ToAnsi(text)); }

void UkooaFileBuilder::WriteComments(const std::vector<std::string> &texts) {
    for (const std::string &text : texts) {
        WriteComment(text);
    }
}

void UkooaFileBuilder::WriteCommentRecord(std::string_view label, std::string_view value) {
    WriteHeaderRecord(CommentRecordId(), label, value);
}

void UkooaFileBuilder::WriteCommentRecordIfSet(std::string_view label, std::string_view value) {
    if (!value.empty()) {
        WriteCommentRecord(label, value);
    }
}

void UkooaFileBuilder::WriteWaypoint(double easting, double northing) {
    const int decimals = parms_.NorthingMode == 2 ? 0 : 1;
    line_.Clear();
    line_.AddLeft(CommentRecordId() + " WAYPOINT (E, N)", 45);
    AddNumber(easting, 10, decimals);
    AddNumber(northing, 10, decimals);
    WriteLine(line_.Text());
}

// The view is pointed at the member fitted_, which holds the text until the next line that needs
// fitting. Lines of 80 columns skip the copy.
void UkooaFileBuilder::WriteLine(std::string_view line) {
    if (line.size() != LineWidth) {
        fitted_ = line.substr(0, LineWidth);
        fitted_.resize(LineWidth, ' ');
        line = fitted_;
    }
    WriteRawLine(line);
}

void UkooaFileBuilder::WriteFRecord(const UkooaFRecord &record) {
    line_.Clear();
    line_.Add('F');
    line_.AddLeft(record.lineName, 12);
    line_.AddBlanks(6);
    AddInteger(record.pointNumber, 6);
    line_.AddBlanks(1);
    line_.AddLeft(record.text, 17);
    line_.AddBlanks(3);
    AddNumber(record.value, 10, 2);
    line_.AddBlanks(14);
    AddRecordTime(record.time);
    WriteLine(line_.Text());
}

void UkooaFileBuilder::AddDepth(double value, int width, std::string_view tooLarge) {
    const double unit = width == 4 ? 1 : 100;
    if (value == App::NullValue) {
        line_.AddBlanks(width);
    } else if (value >= 0.1 - 10 * unit && value <= 100 * unit - 0.1) {
        line_.AddNumber(value, width, 1);
    } else if (value >= 1 - 1000 * unit && value <= 10000 * unit - 1) {
        line_.AddNumber(value, width, 0);
    } else {
        line_.AddRight(tooLarge, width);
    }
}

// Takes 9 columns with whole seconds and 16 with microseconds; callers choose their line width to
// match.
void UkooaFileBuilder::AddRecordTime(const UkooaRecordTime &time) {
    AddInteger(time.dayOfYear, 3, '0');
    AddInteger(time.hour, 2, '0');
    AddInteger(time.minute, 2, '0');
    if (parms_.HighResolutionTime && !parms_.SPSExtendedRecord && !parms_.SPSTimeRecord) {
        AddSeconds(time.seconds);
    } else {
        AddInteger(time.second, 2, '0');
    }
}

void UkooaFileBuilder::AddSeconds(double seconds) {
    constexpr double LastMicrosecond = 59.999999; // rounding must not make it 60
    // Values of 60 and more, as in a leap second, are left alone.
    line_.AddNumber(seconds < 60 ? std::min(seconds, LastMicrosecond) : seconds, 9, 6, '0');
}

std::string UkooaFileBuilder::TapeDate(const UkooaGeneralHeader &general) {
    if (!general.tapeDate.empty()) {
        return general.tapeDate;
    }
    const App::DateTime time = App::DateTime::Now();
    const App::DateTimeFields now = time.Decode();
    // Day 2, 1 January 1900, gives index 1, a Monday.
    const auto day = static_cast<std::size_t>(time.Days() - 1) % DayNames.size(); // 1899-12-31 was a Sunday
    // The hour goes to a 12-hour clock without a zero: 0 becomes 12 am, 12 stays 12 pm and 13
    // becomes 1 pm.
    return Utils::StrFormat("%s %02d %s %04d - %02d:%02d%s", DayNames[day], now.day,
                            MonthNames[static_cast<std::size_t>(now.month - 1)], now.year, (now.hour + 11) % 12 + 1,
                            now.minute, now.hour < 12 ? "am" : "pm");
}

// Null is no error, as its columns are meant to be blank. Only the first number without room is
// reported for each builder; the text gathered in line_ so far shows which record it was.
void UkooaFileBuilder::ReportNoRoom(double value) {
    if (value == App::NullValue || noRoomReported_) {
        return;
    }
    noRoomReported_ = true; // a file may have millions of them
    output_.AddError(output_.FileName() + ": the number " + Utils::FormatGeneral(value) +
                     " has no room in its columns, which are left blank. The line begins \"" +
                     std::string(Utils::TrimRight(line_.Text())) + "\".");
}

} // namespace Domain
