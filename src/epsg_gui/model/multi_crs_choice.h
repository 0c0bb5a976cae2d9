#pragma once

#include "epsg/multi_crs_selection.h"
#include "epsg/projections/projection.h"
#include "epsg_gui/model/epsg_names.h"

#include <string>
#include <vector>

namespace Domain::EPSG {
class EPSG_ModuleData;
}

namespace Gui {

/// A chosen entity and its database; code 0 or no database for none.
struct Picked {
    EPSG_DB *database = nullptr;
    int code = 0;

    EPSG::CoordRefSys *GetCRS() const;
    EPSG::CoordOp *GetOperation() const;
    /// The base geographic CRS of this projected one.
    Picked GetBase() const;
    /// A code of the dataset means the same everywhere, a user code only in its own database.
    bool IsSameAs(const Picked &other) const;
};

/// What the rows of the multi-CRS picker hold at one moment, hidden ones too, and what follows from it.
struct MultiCRSChoice {
    Picked input;
    Picked output; ///< none while the output isn't used
    Picked transformation;
    Picked inputLeg; ///< between the input's base and WGS 84
    Picked outputLeg;
    bool throughWGS84 = false;
    bool sourceLinksToOutput = false; ///< see `NeedsLink`
    bool alwaysNeedsTransformation = false;
    std::vector<EPSG::GridPoint> lineEnds = {}; ///< in the input CRS

    bool NeedsTransformation() const;
    /// The two CRSs have one base, and may still be converted through WGS 84.
    bool OffersLegs() const;
    bool UsesLegs() const { return throughWGS84 && OffersLegs(); }
    /// The transformation touches neither base and can run both ways: the user has to say which end is which.
    bool NeedsLink() const;
    /// The transformation doesn't lead between the two CRSs as far as the dataset knows them. Users may want it so.
    bool IsTransformationForeign() const;

    /// What the list of transformations holds: all that shift a datum, or those of them that suit the two bases.
    EPSG::Filter GetTransformationFilter(bool showAll) const;
    /// What the list of a leg holds of this database.
    EPSG::Filter GetLegFilter(const EPSG_DB *database) const;

    /// False, with a message for the user and the selection untouched, when something is missing or can't be run.
    bool MakeSelection(EPSG::EPSG_ModuleData &module, Domain::MultiCRSSelectionEPSGParms &selection,
                       std::string &message) const;
};

} // namespace Gui
