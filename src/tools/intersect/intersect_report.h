#pragma once

#include "tools/intersect/line_intersection.h"

#include <string>
#include <vector>

namespace Domain {

enum class IntersectFormat { Text = 0, Omega = 1 };

/// Replaces the file when all could be written; otherwise returns the reason. With `includeReverse` each crossing
/// follows once more with its lines exchanged.
std::string WriteIntersectReport(const std::string &path, const std::vector<IntersectSummary> &crossings,
                                 IntersectFormat format, bool includeReverse);

} // namespace Domain
