/*
 * Makes transformations out of grid files that an operation names. The two factory functions look
 * for the files below the data folder, load them and move the loaded grids into a transformation,
 * which owns them from then on. What goes wrong with the files ends in a TransformationError
 * before a transformation exists. Convert therefore deals with single points alone and answers
 * NoPoint for those that the grids can't convert.
 */
#include "epsg/epsg_paths.h"
#include "epsg/transformations/nadcon.h"
#include "epsg/transformations/ntv2.h"
#include "epsg/transformations/transformation_method.h"
#include "foundation/files/paths.h"

namespace Domain::EPSG {

namespace {

/// The name of an operation's grid file, without a folder: it comes out of a database and must not lead anywhere else.
std::string GridFileName(const TransformationDefinition &definition, std::size_t index) {
    // The index is a position among the operation's parameter values, not a parameter code, so
    // their order matters and the list must be long enough.
    return Utils::ExtractFileName(definition.operation.parmValues[index].fileRef);
}

void RequireFile(const std::string &path, const char *message) {
    if (!Utils::FileExists(path)) {
        throw TransformationError(message + path);
    }
}

} // namespace

/// EPSG method 9613.
class Nadcon_CoordinateTransformation final : public TransformationMethod<Nadcon_CoordinateTransformation> {
  public:
    Nadcon_CoordinateTransformation(NadCon grids, bool inverse) : grids_(std::move(grids)), inverse_(inverse) {}

    // The point is a copy that the grids change in place; its height passes through as it came.
    // The condition is evaluated first, so the point returned is the shifted one.
    GeodeticPoint Convert(GeodeticPoint point) const {
        return grids_.Transform(point.latitude, point.longitude, inverse_) ? point : NoPoint;
    }

  private:
    NadCon grids_;
    bool inverse_;
};

std::unique_ptr<CoordinateTransformation>
MakeNadcon_CoordinateTransformation(const TransformationDefinition &definition) {
    if (definition.dataFolder.empty()) {
        throw TransformationError("No Nadcon directory given");
    }
    const std::string folder = NadconDirectory(definition.dataFolder);
    // The latitude file must be the first parameter value and the longitude file the second.
    const std::string latitudeFile = GridFileName(definition, 0);
    const std::string longitudeFile = GridFileName(definition, 1);
    RequireFile(Utils::CombinePath(folder, latitudeFile), "File not found:\n\n");
    RequireFile(Utils::CombinePath(folder, longitudeFile), "File not found:\n\n");
    NadCon grids(folder, latitudeFile, longitudeFile);
    // Loading doesn't throw on files that exist but hold no usable grid; it leaves them out, so
    // the outcome has to be asked for.
    if (!grids.HasGrids()) {
        throw TransformationError("Error initialising NADCON: " + Utils::CombinePath(folder, latitudeFile) + ", " +
                                  longitudeFile);
    }
    return std::make_unique<Nadcon_CoordinateTransformation>(std::move(grids), definition.inverse);
}

/// EPSG method 9615.
class NTv2_CoordinateTransformation final : public TransformationMethod<NTv2_CoordinateTransformation> {
  public:
    NTv2_CoordinateTransformation(NTv2 gridFile, bool inverse) : gridFile_(std::move(gridFile)), inverse_(inverse) {}

    GeodeticPoint Convert(GeodeticPoint point) const {
        return gridFile_.Transform(point.latitude, point.longitude, inverse_) ? point : NoPoint;
    }

  private:
    NTv2 gridFile_;
    bool inverse_;
};

std::unique_ptr<CoordinateTransformation>
MakeNTv2_CoordinateTransformation(const TransformationDefinition &definition) {
    if (definition.dataFolder.empty()) {
        throw TransformationError("No NTv2 directory given");
    }
    const std::string path = Utils::CombinePath(NTv2Directory(definition.dataFolder), GridFileName(definition, 0));
    RequireFile(path, "NTv2 gridfile not found:\n\n");
    NTv2 gridFile(path);
    if (!gridFile.IsOpen()) {
        throw TransformationError("Error initialising NTv2: " + path + ": " + gridFile.GetErrorText());
    }
    return std::make_unique<NTv2_CoordinateTransformation>(std::move(gridFile), definition.inverse);
}

} // namespace Domain::EPSG
