#pragma once

#include "foundation/ini_settings.h"

#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

/// A parameter record lists its keys and members once, and this list loads, saves and copies it:
///
///     struct ExtractParms {
///         bool outputP1 = true;
///         double tolerance = 0.5;
///         void Fields(auto &f) {
///             f("output_p1", outputP1);
///             f("tolerance", tolerance, App::Keyed::Decimals(3));
///         }
///     };
///
/// Read into a fresh record: each member is its own default. Enums are stored as their numbers; a member that is itself a
/// record with `Fields` is listed with `member.Fields(f)`.
namespace App {

namespace Keyed {
struct Decimals {
    explicit constexpr Decimals(int n) : count(n) {}
    int count;
};
struct QuotedTag {};
struct ColourTag {};
struct NoUnderscoreTag {};
inline constexpr QuotedTag Quoted;               ///< text as "<<text>>", which keeps outer blanks
inline constexpr ColourTag AsColour;             ///< "0x%08X"
inline constexpr NoUnderscoreTag NoUnderscore;   ///< list items as key + index
inline constexpr int DefaultDecimals = 6;
} // namespace Keyed

template <class Record> void ReadFields(const IniSettings &settings, std::string_view section, Record &record);
template <class Record> void WriteFields(IniSettings &settings, std::string_view section, const Record &record);
/// Copies the members that have a key; the others keep their values.
template <class Record> void TakeOverFields(Record &to, const Record &from);

} // namespace App
