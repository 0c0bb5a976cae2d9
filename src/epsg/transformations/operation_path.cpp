/*
 * Finds chains of operations that lead from one CRS to another, and works out in which direction
 * each step of a chain runs. Both overloads of FindOperationPath use one breadth-first search over
 * places given as integers: CRS codes at first, then numbers handed out per frame. For
 * concatenated operations GetSteps settles the directions, and GetOpenEndCode and FindGap build on
 * its result. Throughout, an inverse step begins at the target CRS of its operation and arrives at
 * the source CRS.
 */
#include "epsg/transformations/operation_path.h"

#include <algorithm>
#include <map>
#include <unordered_map>

namespace Domain::EPSG {

namespace {

constexpr std::size_t MaxSteps = 9;

/// How a place was reached first.
struct Arrival {
    OperationStep step;
    int from = 0;
};

/// Breadth first: each place is entered once, in the order of the paths that lead there. `endsOf` gives the places
/// between which an operation leads, 0 for an end that it lacks.
std::optional<OperationPath> FindPath(const std::vector<CoordOp *> &operations, int source, int target, auto endsOf) {
    // The source counts as entered from the start, so no operation leads back into it, and a
    // target equal to the source gives an empty path at once.
    std::unordered_map<int, Arrival> arrivals = {{source, {}}};
    std::vector<int> reached = {source};
    // `reached` is both queue and record and grows while the loop runs, which is why it is walked
    // by index: an iterator could become invalid on push_back.
    for (std::size_t next = 0; next < reached.size() && !arrivals.contains(target); ++next) {
        const int from = reached[next];
        const auto enter = [&](const CoordOp *operation, bool inverse, int to) {
            // An arrival that is already there stays. With two operations from 1 to 2, the one
            // earlier in the list is kept, and place 2 is queued once.
            if (arrivals.try_emplace(to, Arrival{{operation, inverse}, from}).second) {
                reached.push_back(to);
            }
        };
        for (const CoordOp *const operation : operations) {
            // A null entry in the list is treated like an operation without ends and skipped.
            const auto [begin, end] = operation ? endsOf(*operation) : std::pair(0, 0);
            if (begin == 0 || end == 0) {
                continue;
            }
            if (begin == from) {
                enter(operation, false, end);
            } else if (end == from && operation->IsReversible()) {
                enter(operation, true, begin);
            }
        }
    }
    if (!arrivals.contains(target)) {
        return std::nullopt;
    }
    OperationPath path;
    // Walks back from the target, so the steps come out last first. For 1 to 2 to 3 it collects
    // the step into 3, then the step into 2, and the reversal below puts them in order.
    for (int place = target; place != source; place = arrivals[place].from) {
        path.push_back(arrivals[place].step);
    }
    std::ranges::reverse(path);
    // The path found is a shortest one, so when it is too long, no other can be within the limit.
    return path.size() <= MaxSteps ? std::optional(path) : std::nullopt;
}

/// What positions refer to: a datum of the dataset by its code, which all databases share, any other by itself.
using Frame = std::pair<int, const Datum *>;

Frame FrameOf(const CoordRefSys *crs) {
    constexpr int WGS84Datum = 6326;
    const Datum *datum = crs->GetDatum();
    const bool isWGS84 = crs->IsWGS84() || (datum && datum->name.starts_with("World Geodetic System 1984"));
    // The order of the cases matters: a WGS 84 realization with a datum code of its own must
    // become 6326 before that code is looked at. A CRS without a datum gets its negated code, so
    // CRS 5714 can't be mistaken for a datum 5714 and matches just itself.
    return isWGS84                            ? Frame{WGS84Datum, nullptr}
           : datum && IsEpsgCode(datum->code) ? Frame{datum->code, nullptr}
           : datum                            ? Frame{0, datum}
                                              : Frame{-crs->code, nullptr};
}

bool IsSameDatum(const CoordRefSys *a, const CoordRefSys *b) {
    // Two CRSs that both lack a datum don't count as the same unless their codes agree.
    return a && b && (a->code == b->code || (a->GetDatum() && a->GetDatum() == b->GetDatum()));
}

std::string NameOf(const CoordRefSys *crs) { return crs ? crs->GetCodeAndName(" ") : "an unknown CRS"; }

} // namespace

OperationPath GetSteps(const CoordOp &concatenated) {
    OperationPath path;
    const CoordRefSys *reached = concatenated.sourceCRS;
    for (const CoordOp *const step : concatenated.steps) {
        // The size of `path` is the index of the current step, so the push has to come after this.
        // A direction given in `inverseSteps` wins. Without one, a step is turned only when its
        // target fits the place reached and its source doesn't: from datum A, a step listed as B
        // to A is run inversely and arrives at B. When both ends fit or neither does, it runs
        // forward.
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

bool HaveSameFrame(const CoordRefSys &a, const CoordRefSys &b) { return FrameOf(&a) == FrameOf(&b); }

std::string FindGap(const CoordOp &concatenated) {
    const auto join = [](const CoordRefSys *a, const CoordRefSys *b) {
        return a && b && (a->code == b->code || HaveSameFrame(*a, *b));
    };
    const CoordRefSys *reached = concatenated.sourceCRS;
    for (const auto &[step, inverse] : GetSteps(concatenated)) {
        if (!step) {
            return "One of its steps is missing.";
        }
        const CoordRefSys *const begin = inverse ? step->targetCRS : step->sourceCRS;
        if (!join(reached, begin)) {
            return "Its step " + step->GetCodeAndName(" ") + " doesn't begin at " + NameOf(reached) + ".";
        }
        reached = inverse ? step->sourceCRS : step->targetCRS;
    }
    return join(reached, concatenated.targetCRS)
               ? ""
               : "Its steps end at " + NameOf(reached) + ", not at " + NameOf(concatenated.targetCRS) + ".";
}

std::optional<OperationPath> FindOperationPath(const std::vector<CoordOp *> &operations, int sourceCRSCode,
                                               int targetCRSCode) {
    return FindPath(operations, sourceCRSCode, targetCRSCode, [](const CoordOp &operation) {
        return std::pair(operation.sourceCRSCode, operation.targetCRSCode);
    });
}

std::optional<OperationPath> FindOperationPath(const std::vector<CoordOp *> &operations, const CoordRefSys &source,
                                               const CoordRefSys &target) {
    // A way that joins at the very same CRSs is preferred, even if joining by frames would give a
    // shorter one.
    if (auto path = FindOperationPath(operations, source.code, target.code)) {
        return path;
    }
    std::map<Frame, int> places;
    const auto placeOf = [&](const CoordRefSys *crs) {
        // The size is taken before the insertion, so the first frame gets 1 and 0 stays free for a
        // missing CRS. A known frame keeps its number. An operation within one frame leads from a
        // place to itself and so never becomes a step.
        return crs ? places.try_emplace(FrameOf(crs), static_cast<int>(places.size()) + 1).first->second : 0;
    };
    return FindPath(operations, placeOf(&source), placeOf(&target), [&](const CoordOp &operation) {
        return std::pair(placeOf(operation.sourceCRS), placeOf(operation.targetCRS));
    });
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
            // The first operation must leave the CRS and the second return to it. If both are
            // listed from the CRS to WGS 84, the first runs forward and the second inversely; the
            // branch below is the mirror image.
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
    // Inverse when the bin grid is the target of the operation, so that the step starts from the
    // bin grid either way.
    return OperationStep{*found, (*found)->sourceCRSCode != binGridCode};
}

} // namespace Domain::EPSG
