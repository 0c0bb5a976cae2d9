#pragma once

#include "foundation/text/date_time.h"

#include <string>
#include <string_view>

namespace Domain {

/// The comment that a tool leaves in the header of each file it writes: "File written by Velkor Tarvomi 15.70 Extract
/// module 16/12/24 14:05". Names longer than 17 characters are cut. P1/90 files have the colon, most P1/11 files not.
/// Give all P1/11 files of a run the same time, or they can't be concatenated.
std::string MakeFileWrittenByComment(std::string_view moduleName, bool withColon,
                                     App::DateTime time = App::DateTime::Now());

/// A record of P1/11 that tells which program wrote this very file and when, or from which file.
bool IsP111StampRecord(std::string_view line);

/// The identification record ("OGP" or "IOGP") of a copied header, with date, time, file name and preparer of the new
/// file. Other lines, and records without these fields, come back as they are.
std::string RestampFileIdentificationRecord(std::string_view line, std::string_view outputFileName,
                                            App::DateTime time = App::DateTime::Now());

} // namespace Domain
