#include "epsg/multi_crs_selection.h"

#include "epsg/entities/epsg_entities.h"

namespace Domain {

bool MultiCRSSelectionEPSGParms::IsComplete() const {
    const auto hasAxis = [](const EPSG::CoordRefSys *crs) { return crs && crs->coordSys && crs->coordSys->axis1; };
    return hasAxis(InputGeogCRS) && hasAxis(InputCRS) && InputProjection && hasAxis(OutputGeogCRS) &&
           hasAxis(OutputCRS) && OutputProjection && ConcatenatedOp;
}

void MultiCRSSelectionEPSGParms::ReleaseObjects() {
    InputProjection.reset();
    OutputProjection.reset();
    ConcatenatedOp.reset();
}

} // namespace Domain
