#include "epsg/transformations/ntv2.h"

#include "foundation/app_constants.h"

namespace Domain::EPSG {

NTv2::NTv2(const std::string &path) {
    NTv2Code code = NTv2Code::Ok;
    gridFile_ = NTv2GridFile::Open(path, {}, code);
    if (!gridFile_) {
        errorText_ = NTv2ErrorText(code);
    }
}

bool NTv2::Transform(double &latitude, double &longitude, bool reverse) const {
    NTv2Point point{longitude, latitude};
    if (!gridFile_ || gridFile_->Transform({&point, 1}, App::RadToDeg, !reverse) == 0) {
        return false;
    }
    latitude = point.latitude;
    longitude = point.longitude;
    return true;
}

} // namespace Domain::EPSG
