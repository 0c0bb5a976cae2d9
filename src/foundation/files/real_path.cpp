/*
 * Resolves a path to the canonical text of its place, and compares places by that text.
 */
#include "foundation/files/real_path.h"

#include "foundation/files/paths.h"

#include <filesystem>

namespace Utils {

std::string RealPath(std::string_view path) {
    try {
        const std::filesystem::path found = path.empty() ? "" : ExistingPath(ExpandFullPath(path));
        std::error_code unreachable;
        std::filesystem::path real = std::filesystem::weakly_canonical(found, unreachable);
        if (unreachable) {
            real = found;
        }
        // An empty last part means a "/" at the end, so the parent is taken: "/data/x/" gives
        // "/data/x", while "/" stays.
        return real.has_filename() || !real.has_relative_path() ? real.string() : real.parent_path().string();
    } catch (const PathError &) {
        return std::string(path);
    }
}

bool IsSamePlace(std::string_view path1, std::string_view path2) {
    return path1 == path2 || RealPath(path1) == RealPath(path2);
}

} // namespace Utils
