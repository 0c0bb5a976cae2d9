/*
 * Decides whether a P1 file is still the version that its row tells of, going from cheap evidence
 * to dear: FindChange looks at the size, then at the time, and reads the content only when these
 * leave doubt. Members of archives go to FindChangeOfMember. Rows without a checksum go to
 * CompareTimes, which asks CompareSPs about earlier times. NoteVersion fills in what a later
 * FindChange compares.
 */
#include "qc/store/file_change.h"

#include "foundation/streams/stream_source.h"
#include "foundation/text/string_utils.h"
#include "p1/files/p1_file.h"
#include "p1/reader/p1_reader.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <thread>
#include <vector>

namespace Domain {

namespace {

/// Restored copies have earlier times, but so has an earlier export that is put back.
FileChange CompareSPs(const P1FileDetails &row) {
    // Without SPs an earlier time is taken for that of a restored copy. A single 0 is compared
    // like any other number.
    if (row.firstSP == 0 && row.lastSP == 0) {
        return FileChange::TimeAlone; // they aren't known
    }
    const auto file = OpenP1File(row.GetFullPathName(), true);
    if (!file) {
        return FileChange::Unknown;
    }
    const P1FileDetails &present = file->GetDetails();
    return present.firstSP == row.firstSP && present.lastSP == row.lastSP ? FileChange::TimeAlone : FileChange::Content;
}

/// For rows of older versions, which have no checksum, and times in the zone of the computer that wrote them. Zones
/// differ by quarters of an hour and are at most 26 hours apart; archives round times to two seconds.
FileChange CompareTimes(const P1FileDetails &row, App::DateTime present) {
    constexpr double MillisecondsPerDay = 86'400'000;
    constexpr long long Rounding = 2'000;
    constexpr long long Quarter = 900'000;
    const long long later = std::llround((present.Days() - row.modified.Days()) * MillisecondsPerDay);
    if (later == 0 || row.IsSuperseded()) {
        return FileChange::None;
    }
    const long long rest = std::llabs(later) % Quarter;
    // What counts is the distance to the nearest quarter, on either side. An hour less a second,
    // 3,599,000 ms, leaves a rest of 899,000 and so a distance of 1,000: time alone. Five minutes,
    // 300,000 ms, are too far from both ends. The limit is 93,600,000 ms plus the rounding.
    const bool isSame = std::min(rest, Quarter - rest) <= Rounding && std::llabs(later) <= 26 * 4 * Quarter + Rounding;
    return isSame ? FileChange::TimeAlone : later > 0 ? FileChange::Content : CompareSPs(row);
}

/// Archives have the checksums of their members, but only the local times of who packed them.
FileChange FindChangeOfMember(P1FileDetails &row) {
    const auto member = App::CreateStreamSource(row.GetFullPathName());
    if (!member->IsOpen()) {
        return FileChange::Unknown;
    }
    if (row.checkedVersion) {
        const bool isSame = row.size == member->Size() && row.checkedVersion->checksum == member->Checksum();
        return isSame ? FileChange::None : FileChange::Content;
    }
    const FileChange change = CompareTimes(row, member->FileDateTime());
    // FindChange passes this answer straight on, so the new time has to enter the row here.
    if (change == FileChange::TimeAlone) {
        row.modified = member->FileDateTime();
    }
    return change;
}

} // namespace

std::optional<std::uint32_t> ReadChecksum(const std::string &path, const std::stop_token &stop) {
    const auto source = App::CreateStreamSource(path);
    source->KeepChecksum();
    while (!stop.stop_requested() && source->VerifyMore()) {
    }
    return source->Failed() ? std::nullopt : source->Checksum();
}

FileChange FindChange(P1FileDetails &row, const FileStamp &present, const std::stop_token &stop) {
    if (row.IsFileInZipFile()) {
        return FindChangeOfMember(row);
    }
    if (present.modified.IsNone()) {
        return FileChange::Unknown;
    }
    if (present.size != row.size) {
        return FileChange::Content;
    }
    FileChange change = FileChange::None;
    if (!row.checkedVersion) {
        change = CompareTimes(row, present.modified);
    } else if (!IsSameTime(row.checkedVersion->modifiedUtc, present.modifiedUtc)) {
        const auto checksum = ReadChecksum(row.GetFullPathName(), stop);
        // The stamp is taken again after the reading, as a checksum of a file that changed
        // meanwhile proves nothing.
        const bool isLater = StampOf(row.GetFullPathName()) != present; // a copy has begun since
        change = !checksum || isLater                        ? FileChange::Unknown
                 : *checksum == row.checkedVersion->checksum ? FileChange::TimeAlone
                                                             : FileChange::Content;
    }
    if (change == FileChange::TimeAlone) {
        row.modified = present.modified;
        // The next call compares with this time. Left as it was, it would have the whole file read
        // again.
        if (row.checkedVersion) {
            row.checkedVersion->modifiedUtc = present.modifiedUtc;
        }
    }
    return change;
}

bool StandsStill(const std::string &path, const FileStamp &stamp, std::chrono::steady_clock::time_point since,
                 const std::stop_token &stop) {
    constexpr std::chrono::seconds SettleTime(2);
    // Time already gone counts: if `since` was 1.5 seconds ago, half a second is left to wait.
    // After two seconds the stamp is compared at once, without asking `stop`.
    while (std::chrono::steady_clock::now() - since < SettleTime) {
        if (stop.stop_requested()) {
            return false;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    return StampOf(path) == stamp;
}

// Two records without checksums are compared by size alone. When just one has a checksum they
// differ, even at equal size.
bool IsSameVersion(const P1FileDetails &a, const P1FileDetails &b) {
    return a.size == b.size && a.checkedVersion.has_value() == b.checkedVersion.has_value() &&
           (!a.checkedVersion || a.checkedVersion->checksum == b.checkedVersion->checksum);
}

std::string DescribeLostGoodSPs(const P1FileDetails &former, const P1FileDetails &present) {
    std::vector<std::string> lost;
    if (present.firstGoodSP != former.firstGoodSP) {
        lost.push_back("FSP " + std::to_string(former.firstGoodSP));
    }
    if (present.lastGoodSP != former.lastGoodSP) {
        lost.push_back("LSP " + std::to_string(former.lastGoodSP));
    }
    return lost.empty() ? ""
                        : "The good SPs that were chosen are not all in the new file, and no longer count: " +
                              Utils::JoinStrings(lost, ", ");
}

void NoteVersion(P1FileDetails &row, const FileStamp &stamp, const IP1Reader &reader) {
    // Without a checksum the row stays wholly as it was.
    if (const auto checksum = reader.Checksum()) {
        row.size = reader.GetFileSize();
        row.modified = row.IsFileInZipFile() ? row.modified : stamp.modified;
        // As the stamp is from before the opening, a file written to meanwhile shows another time
        // than the row, and the next FindChange reads its checksum.
        row.checkedVersion = {stamp.modifiedUtc, *checksum};
    }
}

} // namespace Domain
