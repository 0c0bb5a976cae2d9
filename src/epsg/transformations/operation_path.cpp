#include "epsg/transformations/operation_path.h"

#include <algorithm>
#include <unordered_map>

namespace Domain::EPSG {

namespace {

constexpr std::size_t MaxSteps = 9;

/// How a CRS was reached first.
struct Arrival {
    OperationStep step;
    int fromCRSCode = 0;
};

bool IsSameDatum(const CoordRefSys *a, const CoordRefSys *b) {
    return a && b && (a->code == b->code || (a->GetDatum() && a->GetDatum() == b->GetDatum()));
}

} // namespace

OperationPath GetSteps(const CoordOp &concatenated) {
    OperationPath path;
    const CoordRefSys *reached = concatenated.sourceCRS;
    for (const CoordOp *const step : concatenated.steps) {
        const bool inverse =
            path.size() < concatenated.inverseSteps.size()
                ? concatenated.inverseSteps[path.size()]
                : step && !IsSameDatum(reached, step->sourceCRS) && IsSameDatum(reached, step->targetCRS);
        path.push_back({step, inverse});
        reached = !step ? nullptr : inverse ? step->sourceCRS : step->targetCRS;
    }
    return path;
}

int GetOpenEndCode(const CoordOp &concatenated) {
    const OperationPath path = GetSteps(concatenated);
    if (path.empty() || !path.back().operation) {
        return 0;
    }
    return path.back().inverse ? path.back().operation->sourceCRSCode : path.back().operation->targetCRSCode;
}

std::optional<OperationPath> FindOperationPath(const std::vector<CoordOp *> &operations, int sourceCRSCode,
                                               int targetCRSCode) {
    // Breadth first: each CRS is entered once, in the order of the paths that lead there.
    std::unordered_map<int, Arrival> arrivals = {{sourceCRSCode, {}}};
    std::vector<int> reached = {sourceCRSCode};
    for (std::size_t next = 0; next < reached.size() && !arrivals.contains(targetCRSCode); ++next) {
        const int from = reached[next];
        const auto enter = [&](const CoordOp *operation, bool inverse, int to) {
            if (arrivals.try_emplace(to, Arrival{{operation, inverse}, from}).second) {
                reached.push_back(to);
            }
        };
        for (const CoordOp *const operation : operations) {
            if (!operation || operation->sourceCRSCode == 0 || operation->targetCRSCode == 0) {
                continue;
            }
            if (operation->sourceCRSCode == from) {
                enter(operation, false, operation->targetCRSCode);
            } else if (operation->targetCRSCode == from && operation->IsReversible()) {
                enter(operation, true, operation->sourceCRSCode);
            }
        }
    }
    if (!arrivals.contains(targetCRSCode)) {
        return std::nullopt;
    }
    OperationPath path;
    for (int code = targetCRSCode; code != sourceCRSCode; code = arrivals[code].fromCRSCode) {
        path.push_back(arrivals[code].step);
    }
    std::ranges::reverse(path);
    return path.size() <= MaxSteps ? std::optional(path) : std::nullopt;
}

std::optional<OperationPath> FindWGS84RoundTrip(const std::vector<CoordOp *> &operations, int crsCode) {
    if (operations.size() != 2) {
        return std::nullopt;
    }
    OperationPath path;
    for (const CoordOp *const operation : operations) {
        const bool leaves = path.empty(); // the first one leads to WGS 84, the second one away
        const auto isBetween = [=](int ownCode, const CoordRefSys *other) {
            return ownCode == crsCode && other && other->IsWGS84();
        };
        if (operation && isBetween(operation->sourceCRSCode, operation->targetCRS)) {
            path.push_back({operation, !leaves});
        } else if (operation && isBetween(operation->targetCRSCode, operation->sourceCRS)) {
            path.push_back({operation, leaves});
        } else {
            return std::nullopt;
        }
    }
    return path;
}

std::optional<OperationStep> FindBinGridOperation(const std::vector<CoordOp *> &operations, int binGridCode) {
    const auto found = std::ranges::find_if(operations, [binGridCode](const CoordOp *operation) {
        return operation && operation->IsTransformation() &&
               (operation->sourceCRSCode == binGridCode || operation->targetCRSCode == binGridCode);
    });
    if (found == operations.end()) {
        return std::nullopt;
    }
    return OperationStep{*found, (*found)->sourceCRSCode != binGridCode};
}

} // namespace Domain::EPSG
