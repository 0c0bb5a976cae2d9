#include "epsg/entities/crs_resolution.h"

#include "epsg/entities/epsg_entities.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cmath>

namespace Domain::EPSG {

namespace {

constexpr double MetresPerDegree = 111319.44; // on the equator
constexpr double DefaultResolution = 0.01;

/// Metres between the nodes of a bin grid, the larger of its two widths; 0 when no operation tells.
double BinSizeOf(const CoordRefSys &crs, const std::vector<CoordOp *> &operations) {
    for (const CoordOp *operation : operations) {
        if (operation && operation->IsTransformation() && operation->method && operation->method->IsBinGridMethod() &&
            (operation->sourceCRSCode == crs.code || operation->targetCRSCode == crs.code)) {
            double size = 0;
            for (const int parameter : {ParmCode::BinWidthI, ParmCode::BinWidthJ}) {
                const CoordOpParmVal *width = operation->FindParmValue(parameter);
                size = std::max(size, width ? width->GetStandardValue() : BinGridParms().binWidthI);
            }
            return size;
        }
    }
    return 0;
}

/// How many steps of the ground resolution one unit of the CRS's coordinates holds.
double StepsPerUnit(const CoordRefSys &crs, double groundResolution, const std::vector<CoordOp *> &operations) {
    if (crs.IsProjected()) {
        return crs.GetLinearUnitFactor() / groundResolution;
    }
    if (crs.IsGeographic()) {
        return MetresPerDegree / groundResolution;
    }
    const double binSize = crs.IsEngineering() || crs.IsDerived() ? BinSizeOf(crs, operations) : 0;
    return binSize > 0 ? binSize / groundResolution : 1 / DefaultResolution;
}

} // namespace

double ComputeCRSResolution(CoordRefSys *crs, double groundResolution, const std::vector<CoordOp *> &operations) {
    if (!crs || groundResolution == 0) {
        return DefaultResolution;
    }
    if (crs->IsCompound() && crs->horizontalCRS && !crs->horizontalCRS->IsCompound()) {
        ComputeCRSResolution(crs->horizontalCRS, groundResolution, operations);
        crs->SetResolution(crs->horizontalCRS->GetDecimals(), crs->horizontalCRS->GetResolution());
    } else if (crs->IsVertical()) {
        crs->SetResolution(1, 0.1);
    } else {
        constexpr int MostDecimals = 10;
        const double steps = StepsPerUnit(*crs, groundResolution, operations);
        int decimals = 0;
        while (decimals < MostDecimals && !(steps <= std::pow(10.0, decimals))) {
            ++decimals;
        }
        crs->SetResolution(decimals, 1 / steps);
    }
    return crs->GetResolution();
}

std::string UTMZoneFromName(std::string_view name) {
    constexpr int PrefixLength = 9; // of "UTM zone "; a name with more in front is cut there just the same
    if (!Utils::ContainsText(name, "UTM ZONE", true)) {
        return {};
    }
    return std::string(Utils::SubText(name, PrefixLength, name.size()));
}

} // namespace Domain::EPSG
