#pragma once

#include "project/qc_type.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

/// What each QC type measures, and how its files are named. The position of a series in its list is its index in
/// results, databases, CSV files and acceptance tests.
namespace Domain {

struct P1FileDetails;

inline constexpr std::string_view OffsetsSeries[] = {"Radial", "Xline", "Inline", "Azimuth"};
inline constexpr std::string_view NodesSeries[] = {"dRadial", "Xline", "Inline", "dXline", "dInline",
                                                   "Bearing", "Depth", "dTime",  "Speed",  "SMA"};
inline constexpr std::string_view ReceiverDepthSeries[] = {"Delta Depth", "Depth", "Nominal"};
inline constexpr std::string_view StreamerDepthSeries[] = {"Mean Depth", "Min Depth", "Max Depth", "Nominal",
                                                           "Mean Delta", "Min Delta", "Max Delta"};
inline constexpr std::string_view ReceiverIntervalSeries[] = {"Interval"};
inline constexpr std::string_view FeatherSeries[] = {"Feather Angle"};
inline constexpr std::string_view CompareSeries[] = {"Radial", "Xline", "Inline", "Depth"};

struct QCTypeSeries {
    QCType type;
    std::span<const std::string_view> names;
};

/// The types that have series, and so a database for each line.
inline constexpr QCTypeSeries SeriesCatalogue[] = {
    {QCType::Offsets, OffsetsSeries},
    {QCType::Nodes, NodesSeries},
    {QCType::ReceiverDepth, ReceiverDepthSeries},
    {QCType::StreamerDepth, StreamerDepthSeries},
    {QCType::ReceiverInterval, ReceiverIntervalSeries},
    {QCType::Feather, FeatherSeries},
    {QCType::Compare, CompareSeries},
};

constexpr std::span<const std::string_view> SeriesOfQCType(QCType type) {
    for (const QCTypeSeries &entry : SeriesCatalogue) {
        if (entry.type == type) {
            return entry.names;
        }
    }
    return {};
}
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
