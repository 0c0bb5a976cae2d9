#pragma once

#include "project/qc_type_table.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

/// What each QC type measures, and how its files are named.
namespace Domain {

struct P1FileDetails;

constexpr std::span<const std::string_view> SeriesOfQCType(QCType type) { return QCInfo(type).series; }
constexpr int SeriesCountForQCType(QCType type) { return static_cast<int>(SeriesOfQCType(type).size()); }
std::vector<std::string> SeriesNamesForQCType(QCType type);

/// "Degrees", "Seconds" or "Knots" by the words in the name; lengths have the default unit.
std::string SeriesUnitForName(std::string_view name, std::string_view defaultUnit);
bool IsXlineSeriesName(std::string_view name);
bool IsInlineSeriesName(std::string_view name);

/// The full path of "L1001.p190.offsets.csv" in the folder; empty for a type without a name. A member of an archive
/// goes by its own name.
std::string QCOutputFileName(const P1FileDetails &file, QCType type, std::string_view folder,
                             std::string_view extension);
std::string QCOutputFileNameFromFileName(std::string_view fileName, QCType type, std::string_view folder,
                                         std::string_view extension);

} // namespace Domain
