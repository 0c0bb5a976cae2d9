#pragma once

#include <string_view>

namespace Domain {

/// Versions of the P1/11, P2/11 and P6/11 formats.
enum class Px11Revision { Version10 = 0, Version11 = 1, Version20 = 2 };

/// Every number but 1.0 and 1.1 counts as 2.0.
Px11Revision Px11VersionToRevision(double version);
double Px11RevisionToVersion(Px11Revision revision);
bool IsPx11Version11OrLater(Px11Revision revision);
bool IsPx11Version1(Px11Revision revision);
bool IsPx11Version2(Px11Revision revision);

/// Energy sources beyond the format's own list of type codes: 37 "air gun source", 38 "sparker source", 39 "boomer
/// source", in any letter case.
bool MatchesSourceTypeCode(int code, std::string_view typeText);

} // namespace Domain
