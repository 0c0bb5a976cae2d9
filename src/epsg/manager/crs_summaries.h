#pragma once

#include <span>
#include <string_view>

/// The geographic CRSs that a name in a file header may mean.
namespace Domain::EPSG {

/// A geographic CRS with its datum and ellipsoid; code 0 names none. The texts are constants of the program.
struct CRS_Summary {
    int code = 0;
    std::string_view name; ///< as in the dataset, for a few with a blank at the end
    int datumCode = 0;
    std::string_view datumName;
    std::string_view publicationDate; ///< of the datum: "1968", "1985-12" or "2023-04-05"
    double frameReferenceEpoch = 0;   ///< decimal year, of a dynamic datum
    int ellipsoidCode = 0;
    std::string_view ellipsoidName;
    int ellipsoidUOMCode = 0; ///< of the next; a foot for some old ellipsoids
    double semiMajorAxis = 0;
    double inverseFlattening = 0; ///< 0 for a sphere
    bool operator==(const CRS_Summary &) const = default;
};

/// Another form of a name in the table below.
struct CRS_Alias {
    std::string_view name;
    std::string_view alias;
};

/// Both are complete before any other code of the program runs.
extern const std::span<const CRS_Summary> CRS_Summaries;
extern const std::span<const CRS_Alias> CRS_Aliases;

/// What names of CRSs are compared without.
inline constexpr std::string_view CRS_NameSeparators = " /\\-_'";

} // namespace Domain::EPSG
