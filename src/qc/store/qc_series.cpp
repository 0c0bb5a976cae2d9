#include "qc/store/qc_series.h"

#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "p1/files/p1_file_details.h"

namespace Domain {

std::vector<std::string> SeriesNamesForQCType(QCType type) {
    const std::span<const std::string_view> names = SeriesOfQCType(type);
    return {names.begin(), names.end()};
}

std::string SeriesUnitForName(std::string_view name, std::string_view defaultUnit) {
    constexpr struct {
        std::string_view word;
        std::string_view unit;
    } units[] = {
        {"azimuth", "Degrees"}, {"bearing", "Degrees"}, {"angle", "Degrees"}, {"time", "Seconds"}, {"speed", "Knots"}};
    for (const auto &[word, unit] : units) {
        if (Utils::ContainsText(name, word, true)) {
            return std::string(unit);
        }
    }
    return std::string(defaultUnit);
}

bool IsXlineSeriesName(std::string_view name) { return Utils::SameText(name, "xline"); }

bool IsInlineSeriesName(std::string_view name) { return Utils::SameText(name, "inline"); }

std::string QCOutputFileName(const P1FileDetails &file, QCType type, std::string_view folder,
                             std::string_view extension) {
    return QCOutputFileNameFromFileName(file.GetFileName(), type, folder, extension);
}

std::string QCOutputFileNameFromFileName(std::string_view fileName, QCType type, std::string_view folder,
                                         std::string_view extension) {
    const std::string typeName = Utils::LowerCase(ProcessTypeName(type));
    if (typeName.empty()) {
        return {};
    }
    const std::string name = std::string(fileName) + '.' + typeName + '.' + std::string(extension);
    return Utils::ExpandFullPath(Utils::CombinePath(folder, name));
}

} // namespace Domain
