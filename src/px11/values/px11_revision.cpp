/*
 * Converts between version numbers and revisions, and answers simple questions about revisions and
 * additional source codes.
 */
#include "px11/values/px11_revision.h"

#include "foundation/text/string_utils.h"

namespace Domain {

Px11Revision Px11VersionToRevision(double version) {
    // The comparison is exact: a 1.1 that comes out of arithmetic may differ in its last bit and
    // would then count as 2.0.
    return version == 1.0   ? Px11Revision::Version10
           : version == 1.1 ? Px11Revision::Version11
                            : Px11Revision::Version20;
}

double Px11RevisionToVersion(Px11Revision revision) {
    switch (revision) {
    case Px11Revision::Version10:
        return 1.0;
    case Px11Revision::Version11:
        return 1.1;
    case Px11Revision::Version20:
        return 2.0;
    }
    // Reached only by a value that is no enumerator.
    return 0.0;
}

bool IsPx11Version11OrLater(Px11Revision revision) { return revision != Px11Revision::Version10; }

bool IsPx11Version1(Px11Revision revision) { return !IsPx11Version2(revision); }

bool IsPx11Version2(Px11Revision revision) {
    // Defined by exclusion, so a value outside the enum counts as version 2, and `IsPx11Version1`
    // is its exact opposite.
    return revision != Px11Revision::Version10 && revision != Px11Revision::Version11;
}

bool MatchesSourceTypeCode(int code, std::string_view typeText) {
    switch (code) {
    case 37:
        return Utils::SameText(typeText, "air gun source");
    case 38:
        return Utils::SameText(typeText, "sparker source");
    case 39:
        return Utils::SameText(typeText, "boomer source");
    default:
        return false;
    }
}

} // namespace Domain
