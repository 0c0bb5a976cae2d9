#include "epsg/transformations/ntv2.h"

#include "foundation/app_constants.h"

#include <algorithm>
#include <cmath>

namespace Domain::EPSG {

namespace {

/// The point is in radians. Beside its grids a file still converts, with a shift that fades out: the way back has to
/// start there for points near an edge, but no result there is right.
bool IsInsideGrids(const NTv2GridFile &file, NTv2Point point) {
    constexpr double Margin = 1e-8; // degrees: a millimetre, so that a point on an edge finds its way back
    return std::ranges::any_of(file.GetTopLevelSubFiles(), [point](const NTv2SubFile *grid) {
        const auto &[west, south, east, north] = grid->region;
        // A grid across the antimeridian counts on beyond 180 degrees on one side.
        const double eastOfMiddle = std::remainder(point.longitude * App::RadToDeg - (west + east) / 2, 360);
        const double northOfMiddle = point.latitude * App::RadToDeg - (south + north) / 2;
        return std::abs(eastOfMiddle) <= (east - west) / 2 + Margin &&
               std::abs(northOfMiddle) <= (north - south) / 2 + Margin;
    });
}

} // namespace

NTv2::NTv2(const std::string &path) {
    NTv2Code code = NTv2Code::Ok;
    gridFile_ = NTv2GridFile::Open(path, {}, code);
    if (!gridFile_) {
        errorText_ = NTv2ErrorText(code);
    }
}

bool NTv2::Transform(double &latitude, double &longitude, bool reverse) const {
    const NTv2Point given{longitude, latitude};
    NTv2Point point = given;
    if (!gridFile_ || gridFile_->Transform({&point, 1}, App::RadToDeg, !reverse) == 0 ||
        !IsInsideGrids(*gridFile_, reverse ? point : given)) {
        return false;
    }
    latitude = point.latitude;
    longitude = point.longitude;
    return true;
}

} // namespace Domain::EPSG
