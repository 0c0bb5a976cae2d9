#pragma once

#include "epsg/entities/epsg_entities.h"

#include <optional>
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

/// The way between two CRSs with the fewest operations; among equals the one whose first step comes earliest in the
/// list, then its second step, and so on. None when there is no way of at most nine steps.
std::optional<OperationPath> FindOperationPath(const std::vector<CoordOp *> &operations, int sourceCRSCode,
                                               int targetCRSCode);

/// From a CRS to WGS 84 by the first of exactly two operations, and back by the second.
std::optional<OperationPath> FindWGS84RoundTrip(const std::vector<CoordOp *> &operations, int crsCode);

/// The operation between a seismic bin grid and the projected CRS that it is laid out on, as it runs from the bin grid.
std::optional<OperationStep> FindBinGridOperation(const std::vector<CoordOp *> &operations, int binGridCode);

} // namespace Domain::EPSG
