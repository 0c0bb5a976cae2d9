/*
 * Readies a picked pair of CRSs for use away from the picker: it duplicates the record with its
 * entities and chain, tests whether the parts for converting are there, and drops projections and
 * chain early.
 */
#include "epsg/multi_crs_selection.h"

#include "epsg/entities/entity_copier.h"
#include "epsg/transformations/custom_concatenated_operation.h"

namespace Domain {

MultiCRSSelectionEPSGParms MultiCRSSelectionEPSGParms::WithOwnEntities() const {
    MultiCRSSelectionEPSGParms own = *this;
    EPSG::EntityCopier copier;
    copier.Replace(own.InputGeogCRS, own.InputWGS84Op, own.InputCRS, own.InputWGS84CRS, own.OutputGeogCRS,
                   own.OutputWGS84Op, own.OutputCRS, own.OutputWGS84CRS, own.Geog3DTo2DOp);
    // By reference to the pointer, so that the elements of the vector itself are exchanged.
    for (EPSG::CoordOp *&operation : own.Operations) {
        copier.Replace(operation);
    }
    own.Copies = std::move(copier.copies);
    if (ConcatenatedOp) {
        // Copying the record has only shared this object. The projections stay shared.
        own.ConcatenatedOp = std::make_shared<EPSG::CustomConcatenatedOperation>(*ConcatenatedOp);
    }
    return own;
}

bool MultiCRSSelectionEPSGParms::IsComplete() const {
    const auto hasAxis = [](const EPSG::CoordRefSys *crs) { return crs && crs->coordSys && crs->coordSys->axis1; };
    // Operations may be empty and the WGS 84 members null.
    return hasAxis(InputGeogCRS) && hasAxis(InputCRS) && InputProjection && hasAxis(OutputGeogCRS) &&
           hasAxis(OutputCRS) && OutputProjection && ConcatenatedOp;
}

void MultiCRSSelectionEPSGParms::ReleaseObjects() {
    InputProjection.reset();
    OutputProjection.reset();
    ConcatenatedOp.reset();
}

} // namespace Domain
