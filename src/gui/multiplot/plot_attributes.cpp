/*
 * Stores plot attributes as binary records, keyed by plot name without the line, and fits them to
 * the plots and series of the present window. Load reads the whole file into a map before it
 * touches the window's data. Save reads the file again, puts this window's plots over their old
 * records and writes the whole map back. TakeRecord and AppendRecord must agree on the order of
 * fields.
 */
#include "gui/multiplot/plot_attributes.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"
#include "gui/multiplot/file_words.h"

#include <algorithm>
#include <bit>

namespace Gui {
namespace {

constexpr std::size_t NameSize = 64;
// 64 bytes of name and ten words of 4 bytes.
constexpr std::size_t RecordSize = 104; ///< without the two lists behind it

int TakeInt(std::string_view &bytes) { return static_cast<int>(TakeWord(bytes)); }

bool TakeList(std::string_view &bytes, int count, std::vector<int> &list) {
    // The count is checked against the bytes that are left before the list grows, so a damaged
    // count can't ask for a huge list. With 8 bytes left, a count of 3 fails and takes nothing.
    if (count < 0 || std::ssize(bytes) / 4 < count) {
        return false;
    }
    list.resize(count);
    for (int &entry : list) {
        entry = TakeInt(bytes);
    }
    return true;
}

/// False when the place of the next record isn't known.
bool TakeRecord(std::string_view &bytes, PlotAttributesManager::AttributeMap &map) {
    if (bytes.size() < RecordSize) {
        return false;
    }
    // A name that fills all 64 bytes has no zero behind it, hence the limit.
    const std::string key = Utils::ToUtf8(bytes.substr(0, std::min(NameSize, bytes.find('\0'))));
    bytes.remove_prefix(NameSize);
    single_plot_attribute_struct record;
    PlotScale &scale = record.scale;
    scale.scale_mode = TakeInt(bytes);
    for (float *number : {&scale.scale_min, &scale.scale_max, &scale.mean_range, &scale.nominal_range}) {
        *number = std::bit_cast<float>(TakeWord(bytes));
    }
    // This word and `reserved_index` are carried along unchanged, so that Save writes back what
    // was read.
    scale.scale_reserved = TakeWord(bytes);
    const int seriesCount = TakeInt(bytes);
    const int overlayCount = TakeInt(bytes);
    record.reserved_index = TakeInt(bytes);
    // The word that AppendRecord writes as 0.
    TakeWord(bytes);
    // A count above the limit still gives a usable record, with its list cut to the limit.
    if (!TakeList(bytes, std::min(seriesCount, MaxPlotSeries), record.series) ||
        !TakeList(bytes, std::min(overlayCount, MaxPlotOverlays), record.overlays)) {
        return false;
    }
    // A later record with the same key replaces the earlier one.
    map[key] = std::move(record);
    // After a cut list, the next bytes needn't be the start of a record, so reading ends here
    // although this record is kept.
    return seriesCount <= MaxPlotSeries && overlayCount <= MaxPlotOverlays;
}

void AppendRecord(std::string &bytes, const std::string &key, const single_plot_attribute_struct &record) {
    std::array<char, NameSize> name;
    Utils::CopyToFixedText64(name, key);
    bytes.append(name.data(), name.size());
    const PlotScale &scale = record.scale;
    AppendWord(bytes, scale.scale_mode);
    for (const float number : {scale.scale_min, scale.scale_max, scale.mean_range, scale.nominal_range}) {
        AppendWord(bytes, std::bit_cast<std::uint32_t>(number));
    }
    AppendWord(bytes, scale.scale_reserved);
    AppendWord(bytes, record.series.size());
    AppendWord(bytes, record.overlays.size());
    AppendWord(bytes, record.reserved_index);
    AppendWord(bytes, 0);
    // The lists must keep to MaxPlotSeries and MaxPlotOverlays, or TakeRecord stops behind this
    // record when the file is read.
    for (const std::vector<int> *list : {&record.series, &record.overlays}) {
        for (const int entry : *list) {
            AppendWord(bytes, entry);
        }
    }
}

} // namespace

bool PlotAttributesManager::Load(const std::string &fileName) {
    AttributeMap map;
    // Without a file the map stays empty and all plots get defaults, yet the result is false, as
    // it is after a failed read that changes nothing.
    const bool exists = Utils::FileExists(fileName);
    if (exists && !ReadFile(fileName, map)) {
        return false;
    }
    for (int plot = 0; plot < data_.PlotCount(); ++plot) {
        const auto stored = map.find(MakeKey(data_.plot_names[plot]));
        if (stored == map.end()) {
            SetDefaults(plot);
            continue;
        }
        // A copy, because plots of several lines can share one key and so one record.
        single_plot_attribute_struct &attributes = data_.plots[plot].attributes = stored->second;
        FitToWindow(attributes);
        // Comes after FitToWindow, so that the window's own list has no index that was dropped.
        data_.overlay_lists[plot] = attributes.overlays;
    }
    return exists;
}

void PlotAttributesManager::FitToWindow(single_plot_attribute_struct &attributes) const {
    std::erase_if(attributes.series, [&](int series) { return series < 0 || series >= data_.SeriesCount(); });
    std::erase_if(attributes.overlays, [&](int plot) { return plot < 0 || plot >= data_.PlotCount(); });
    int &mode = attributes.scale.scale_mode;
    // A nominal scale is accepted only if there are nominals; otherwise the mode falls back to the
    // one that SetDefaults gives.
    const ScaleKind lastKind = data_.parms.nominals.empty() ? ScaleKind::Mean : ScaleKind::Nominal;
    if (mode < 0 || ScaleKindOf(mode, data_.SeriesCount()) > lastKind) {
        mode = data_.SeriesCount();
    }
}

void PlotAttributesManager::Save(const std::string &fileName) {
    AttributeMap map;
    if (fileName.empty() || (Utils::FileExists(fileName) && !ReadFile(fileName, map))) {
        return;
    }
    for (int plot = 0; plot < data_.PlotCount(); ++plot) {
        // The window works with `overlay_lists`, so the attributes have to catch up before they
        // are stored.
        data_.plots[plot].attributes.overlays = data_.overlay_lists[plot];
        // If two plots share a key, the one with the higher index is kept.
        map[MakeKey(data_.plot_names[plot])] = data_.plots[plot].attributes;
    }
    WriteFile(fileName, map);
}

void PlotAttributesManager::SetDefaults(int plot) {
    single_plot_attribute_struct &attributes = data_.plots[plot].attributes;
    // The right side is worked out before the assignment, so `scale_reserved` survives. The
    // overlays aren't touched.
    attributes.scale = {.scale_mode = data_.SeriesCount(),
                        .scale_max = 1000,
                        .mean_range = 10,
                        .nominal_range = 10,
                        .scale_reserved = attributes.scale.scale_reserved};
    // Series 0 if there is one, or else an empty list.
    attributes.series.assign(std::min(data_.SeriesCount(), 1), 0);
    data_.plots[plot].active_series = 0;
}

bool PlotAttributesManager::ReadFile(const std::string &fileName, AttributeMap &map) {
    std::string bytes;
    if (!Utils::ReadWholeFile(fileName, bytes)) {
        return false;
    }
    std::string_view rest = bytes;
    while (TakeRecord(rest, map)) {
    }
    // True also for an empty or damaged file: the records before the damage are in the map.
    return true;
}

void PlotAttributesManager::WriteFile(const std::string &fileName, const AttributeMap &map) {
    std::string bytes;
    for (const auto &[key, record] : map) {
        AppendRecord(bytes, key, record);
    }
    App::SafeFile::WriteAll(fileName, bytes);
}

std::string PlotAttributesManager::MakeKey(const std::string &plotName) {
    std::string line;
    std::string key;
    // "L100 Mag" gives "Mag", so the settings also serve the same channel on another line.
    Utils::SplitAtFirstDelimiter(plotName, line, key, ' ', true);
    return key;
}

} // namespace Gui
