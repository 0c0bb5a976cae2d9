#pragma once

#include "epsg/epsg_version.h"
#include "epsg/history/value_history.h"

#include <string>
#include <string_view>

namespace Domain::EPSG {

class Datum;

/// Tells whether a value that a header states was right in the dataset version that the header names, when the
/// reference database holds another version. Either version may be empty, for not known.
class EPSG_ValueChecker {
  public:
    explicit EPSG_ValueChecker(std::string_view referenceVersion) : referenceVersion_(referenceVersion) {}

    /// Texts are compared without regard to case and outer blanks, numbers as numbers of 15 digits. Dates are
    /// "2005:06:30", kinds of CRS and types of operation their numbers. `expected` becomes the value to show in a
    /// finding.
    bool IsValueOfVersion(std::string_view statedVersion, const ValueKey &key, std::string_view value,
                          std::string_view referenceValue, std::string &expected) const;
    /// The same for the date of a datum of the reference database. Without a date there, `expected` becomes empty, and
    /// any other may be right.
    bool IsDateOfVersion(std::string_view statedVersion, const Datum &datum, std::string_view date,
                         std::string &expected) const;
    /// Whether a rejected value might have been right all the same, by a change after the last one that is known.
    bool MayHaveChanged(std::string_view statedVersion, const ValueKey &key) const;
    /// Than that of the reference database; false when one of them isn't known, as is the next.
    bool IsLaterVersion(std::string_view statedVersion) const;
    bool IsReferenceVersion(std::string_view statedVersion) const;
    const std::string &GetReferenceVersion() const { return referenceVersion_.text; }

  private:
    bool AreKnown(std::string_view statedVersion) const {
        return !statedVersion.empty() && !referenceVersion_.text.empty();
    }

    FullVersion referenceVersion_;
};

} // namespace Domain::EPSG
