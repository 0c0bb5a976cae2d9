#pragma once

#include "epsg/transformations/ntv2_grid_file.h"

#include <memory>
#include <string>

namespace Domain::EPSG {

/// One NTv2 grid file for transforming points from any thread: all is read at construction.
class NTv2 {
  public:
    explicit NTv2(const std::string &path);

    bool IsOpen() const { return gridFile_ != nullptr; }
    /// Why the file can't be used.
    std::string GetErrorText() const { return errorText_; }

    /// From the file's first datum to its second, or back when `reverse`. Radians. False, with the point unchanged,
    /// when no grid holds its position in the first datum.
    bool Transform(double &latitude, double &longitude, bool reverse) const;

  private:
    std::unique_ptr<NTv2GridFile> gridFile_;
    std::string errorText_;
};

} // namespace Domain::EPSG
