#pragma once

#include "epsg/entities/epsg_entities.h"

#include <optional>
#include <string>
#include <vector>

namespace Domain::EPSG {

struct OperationStep {
    const CoordOp *operation = nullptr;
    bool inverse = false; ///< from its target CRS to its source CRS
};
using OperationPath = std::vector<OperationStep>;

/// The steps of a concatenated operation as it runs them from its source CRS: the dataset lists a few the wrong way
/// round.
OperationPath GetSteps(const CoordOp &concatenated);
/// The CRS at which its last step arrives, where a further one has to begin; 0 without steps.
int GetOpenEndCode(const CoordOp &concatenated);

/// Whether positions need no transformation between two CRSs: they have one datum and differ in their axes alone, or
/// are both WGS 84, in whatever realizations.
bool HaveSameFrame(const CoordRefSys &a, const CoordRefSys &b);

/// Why the steps of a concatenated operation don't lead from its source CRS to its target CRS, for the user; empty when
/// they do. At each joint a CRS with the same frame will do.
std::string FindGap(const CoordOp &concatenated);

/// The way between two CRSs with the fewest operations; among equals the one whose first step comes earliest in the
/// list, then its second step, and so on. None when there is no way of at most nine steps.
std::optional<OperationPath> FindOperationPath(const std::vector<CoordOp *> &operations, int sourceCRSCode,
                                               int targetCRSCode);
/// The same, and where there is none, the way by which operations also join where two CRSs have the same frame. Empty
/// when source and target have.
std::optional<OperationPath> FindOperationPath(const std::vector<CoordOp *> &operations, const CoordRefSys &source,
                                               const CoordRefSys &target);

/// From a CRS to WGS 84 by the first of exactly two operations, and back by the second.
std::optional<OperationPath> FindWGS84RoundTrip(const std::vector<CoordOp *> &operations, int crsCode);

/// The operation between a seismic bin grid and the projected CRS that it is laid out on, as it runs from the bin grid.
std::optional<OperationStep> FindBinGridOperation(const std::vector<CoordOp *> &operations, int binGridCode);

} // namespace Domain::EPSG
