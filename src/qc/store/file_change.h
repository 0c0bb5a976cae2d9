#pragma once

#include "p1/files/file_stamp.h"
#include "p1/files/p1_file_details.h"

#include <chrono>
#include <cstdint>
#include <optional>
#include <stop_token>
#include <string>

namespace Domain {

class IP1Reader;

/// To the millisecond, as a row keeps it.
inline bool IsSameTime(App::DateTime a, App::DateTime b) { return a.Decode() == b.Decode(); }

enum class FileChange {
    None,
    TimeAlone, ///< copies and backups do that: the row has the new time now, and wants to be stored
    Content,
    Unknown ///< it can't be read to its end, something writes to it, or the look was to stop
};

/// Reads the file to its end. None when that fails, or was to stop.
std::optional<std::uint32_t> ReadChecksum(const std::string &path, const std::stop_token &stop);
/// Whether a file is still the version that its row tells of: QC, its watch and Compare all go by this. To be asked on
/// a worker when the answer is needed, since only the file's content can tell when its time is another one. A copy
/// under way looks like another version: let the file settle before its results go. The stamp is that of the present
/// file. Of a superseded line only size or checksum prove another content: a mere copy must not bring it back.
FileChange FindChange(P1FileDetails &row, const FileStamp &present, const std::stop_token &stop = {});
/// Waits until the file has kept its stamp for two seconds since that time. False when it hasn't, or was to stop.
bool StandsStill(const std::string &path, const FileStamp &stamp, std::chrono::steady_clock::time_point since,
                 const std::stop_token &stop);

/// Whether two records tell of one version, whatever its time.
bool IsSameVersion(const P1FileDetails &a, const P1FileDetails &b);
/// For the log, once `present` has kept what it could of the choices made for `former`: the good SPs that are lost.
/// Empty for none.
std::string DescribeLostGoodSPs(const P1FileDetails &former, const P1FileDetails &present);
/// Once a file has been read to its end: the row tells of that version now. The stamp is from before it was opened.
void NoteVersion(P1FileDetails &row, const FileStamp &stamp, const IP1Reader &reader);

} // namespace Domain
