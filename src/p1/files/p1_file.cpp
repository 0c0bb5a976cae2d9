/*
 * Turns a path into an object for its format, and reads the summary only when it is asked for.
 * Opening looks at the content to choose the class; the first `GetDetails` opens the file again
 * and has that class fill `details_`, which later calls return as it is. `ReadP1FileDetails`
 * completes a copy, so the object keeps what the file itself said.
 */
#include "p1/files/p1_file.h"

#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "foundation/math/angles.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "p1/files/format_detection.h"
#include "p1/files/p1_file_scans.h"

#include <cmath>
#include <utility>

namespace Domain {

namespace {

/// In whole degrees, from the first to the last position.
int Azimuth(const P1FileDetails &details) {
    double rise = details.lastNorthing - details.firstNorthing;
    // No line is 5,000 km long, but many cross the equator, where files begin anew with northing 0.
    if (std::abs(rise) > App::TenMillion / 2) {
        // From northing 9,999,000 to 1,000 the rise is -9,998,000, which becomes 2,000: a short
        // way north.
        rise -= std::copysign(App::TenMillion, rise);
    }
    const double bearing = Utils::GridBearingDegrees(0, 0, details.lastEasting - details.firstEasting, rise);
    return Utils::SaturatedToInt(Utils::RoundToDecimals(bearing, 0));
}

/// Day of the year x 24 + hour; days before the survey's first one belong to the next year.
int SequenceFromTime(const P1FileTime &time, const std::string &startDate) {
    int startDay = 0;
    int daysInYear = 0;
    Utils::DayOfYearFromDateText(startDate, startDay, daysInYear);
    const int day = time.GetDayOfYear();
    // With a survey that starts on day 360 of 365, day 2 at 5 h gives (2 + 365) x 24 + 5 = 8813,
    // behind the 8783 of the old year's last hour.
    return (day < startDay ? day + daysInYear : day) * 24 + time.GetHour();
}

/// Null for a file that can't be opened.
std::unique_ptr<App::IStreamSource> OpenSource(const std::string &path) {
    std::unique_ptr<App::IStreamSource> source = App::CreateStreamSource(path);
    if (!source || !source->IsOpen()) {
        return nullptr;
    }
    // A byte order mark would stand in front of the first line's code and hide it from format
    // detection.
    source->SetStripBOM();
    return source;
}

} // namespace

P1File::P1File(std::string path, std::string member, DataFormat format, bool readToEnd) : readToEnd_(readToEnd) {
    details_.SetFilePath(std::move(path), std::move(member));
    details_.dataFormat = format;
}

const P1FileDetails &P1File::GetDetails() {
    // Set before reading, so a file that fails to open is not tried again.
    if (std::exchange(scanned_, true)) {
        return details_;
    }
    if (const auto source = OpenSource(GetFullPathName())) {
        details_.size = source->Size();
        details_.modified = source->FileDateTime();
        ScanDetails(*source);
        if (details_.IsFileInZipFile()) { // a plain file may fail because it still grows
            // Taken after the scan, which is what meets the damage.
            errorText_ = source->ErrorText();
        }
    }
    if (details_.hasFirstPosition && details_.hasLastPosition) {
        details_.azimuth = Azimuth(details_);
    }
    return details_;
}

std::unique_ptr<P1File> CreateP1File(const std::string &path, const std::string &member, bool readToEnd,
                                     DataFormat defaultFormat) {
    if (Utils::FolderExists(path)) {
        return nullptr;
    }
    DataFormat format = defaultFormat;
    if (const auto source = OpenSource(App::MakeZipPath(path, member))) {
        // The default stands in only when no line told: `None` for P2/11 is a result and stays.
        format = DetectFormat(*source).value_or(defaultFormat);
    }
    switch (format) {
    case DataFormat::P190:
        return std::make_unique<P1FileP190>(path, member, readToEnd);
    case DataFormat::SPS10:
        return std::make_unique<P1FileSPS1>(path, member, readToEnd);
    case DataFormat::SPS21:
        return std::make_unique<P1FileSPS2>(path, member, readToEnd);
    case DataFormat::P111:
        return std::make_unique<P1FileP111>(path, member, readToEnd);
    default:
        return nullptr;
    }
}

std::unique_ptr<P1File> OpenP1File(const std::string &path, bool readToEnd, DataFormat defaultFormat) {
    std::string fullPath = path;
    if (!App::IsZipPath(path)) {
        // From here on the first member's full path takes the place of the archive's.
        if (const auto members = App::ListZipMembers(path); !members.empty()) {
            fullPath = members.front();
        }
    }
    const std::string member = App::IsZipPath(fullPath) ? App::GetZipMemberName(fullPath) : std::string();
    return CreateP1File(App::GetZipArchivePath(fullPath), member, readToEnd, defaultFormat);
}

DataFormat GetP1FileFormat(const std::string &path, DataFormat defaultFormat) {
    const auto file = OpenP1File(path, false, defaultFormat);
    // P2/94 and the relatives of P1/11 have no object, so they too come back as the default.
    return file ? file->GetDataFormat() : defaultFormat;
}

bool IsP1DataFormat(DataFormat format) { return format == DataFormat::P190 || format == DataFormat::P111; }

P1FileDetails ReadP1FileDetails(P1File &file, const App::SeqParms &seqParms) {
    P1FileDetails details = file.GetDetails();
    if (details.sequenceNumber == 0) {
        details.sequenceNumber = seqParms.fromTime ? SequenceFromTime(details.firstTime, seqParms.startDate)
                                                   : seqParms.ExtractInt(details.lineName);
    }
    return details;
}

} // namespace Domain
