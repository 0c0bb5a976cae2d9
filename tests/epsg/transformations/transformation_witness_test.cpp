#include "epsg/transformations/coordinate_transformation.h"
#include "tests/epsg/dataset.h"

#include <cmath>
#include <map>
#include <numbers>
#include <regex>

#include <gtest/gtest.h>
#include <proj.h>

using namespace Domain::EPSG;

namespace {

constexpr double EarthRadius = 6378137;
constexpr double RadiansPerDegree = 0.017453292519943295;

// The operation of PROJ's own copy of the dataset. Geographic CRSs in radians, longitude first.
class ProjOperation {
  public:
    explicit ProjOperation(int code) {
        context_.reset(proj_context_create());
        proj_log_level(context_.get(), PJ_LOG_NONE);
        const Handle stored(proj_create_from_database(context_.get(), "EPSG", std::to_string(code).c_str(),
                                                      PJ_CATEGORY_COORDINATE_OPERATION, false, nullptr));
        const char *const text =
            stored ? proj_as_proj_string(context_.get(), stored.get(), PJ_PROJ_5, nullptr) : nullptr;
        if (text) {
            const std::regex units(R"( \+step \+proj=(axisswap|unitconvert)( \+(order|xy_in|xy_out)=\S+)+)");
            definition = std::regex_replace(text, units, "");
            operation_.reset(proj_create(context_.get(), definition.c_str()));
        }
    }

    bool IsValid() const { return operation_ != nullptr; }
    PJ_COORD Convert(PJ_COORD point, PJ_DIRECTION direction) const {
        return proj_trans(operation_.get(), direction, point);
    }

    std::string definition;

  private:
    struct Destroy {
        void operator()(PJ_CONTEXT *context) const { proj_context_destroy(context); }
        void operator()(PJ *operation) const { proj_destroy(operation); }
    };
    using Handle = std::unique_ptr<PJ, Destroy>;
    std::unique_ptr<PJ_CONTEXT, Destroy> context_;
    Handle operation_;
};

double Distance(double latitude, double longitude, const PJ_LP &other) {
    return EarthRadius * std::hypot(latitude - other.phi,
                                    std::cos(latitude) * std::remainder(longitude - other.lam, 2 * std::numbers::pi));
}

// Of rotations PROJ takes the transposed matrix, which isn't quite the inverse.
bool IsReversedExactly(int methodCode) {
    return methodCode == MethodCode::GeocentricTranslationsGeog2D || methodCode == MethodCode::LongitudeRotation ||
           methodCode == MethodCode::Geographic2DOffsets || methodCode == MethodCode::Geographic2DWithHeightOffsets;
}

} // namespace

// Every transformation of the dataset that needs no grid files, in the middle of its area.
TEST_F(DatasetTest, TransformationsAgreeWithProj) {
    std::vector<CoordOp *> operations;
    reference->DAO<CoordOp>().Select(operations, SimpleFilter(CannedFilter::AllTransformations));
    std::map<int, int> compared; // by method
    for (const CoordOp *const operation : operations) {
        std::string errorText;
        const auto ours = CreateCoordinateTransformation(operation, false, errorText, "");
        const ProjOperation theirs(ours ? operation->code : 0);
        if (!theirs.IsValid() || !operation->extent) {
            continue;
        }
        const bool isGeocentric = operation->sourceCRS->IsGeocentric();
        if (isGeocentric && theirs.definition.find("+proj=cart") != std::string::npos) {
            continue; // its target was a geographic CRS in PROJ's older dataset
        }
        const int method = operation->method ? operation->method->code : 0;
        ++compared[method];
        const Extent &area = *operation->extent;
        const double latitude = RadiansPerDegree * (area.southBoundLat + area.northBoundLat) / 2;
        const double longitude = RadiansPerDegree * (area.westBoundLon + area.eastBoundLon) / 2;
        const std::string label = operation->GetCodeAndName(" ") + ", " + theirs.definition;
        if (isGeocentric) {
            constexpr double Epoch = 2012.5; // PROJ rounds the rates: near their epochs
            double x = 0;
            double y = 0;
            double z = 0;
            double unused = 0;
            ASSERT_TRUE(GeographicToGeocentric(operation->sourceCRS->datum, latitude, longitude, 100, x, y, z));
            const PJ_COORD expected = theirs.Convert(proj_coord(x, y, z, Epoch), PJ_FWD);
            ours->SetCoordinateEpoch(Epoch);
            EXPECT_TRUE(ours->TransformNoThrow(unused, unused, unused, x, y, z)) << label;
            EXPECT_LT(std::hypot(x - expected.xyz.x, y - expected.xyz.y, z - expected.xyz.z), 0.001) << label;
            continue;
        }
        for (const PJ_DIRECTION direction : {PJ_FWD, PJ_INV}) {
            if (direction == PJ_INV && !IsReversedExactly(method)) {
                continue;
            }
            const auto used = CreateCoordinateTransformation(operation, direction == PJ_INV, errorText, "");
            const PJ_COORD expected = theirs.Convert(proj_coord(longitude, latitude, 0, HUGE_VAL), direction);
            double newLatitude = latitude;
            double newLongitude = longitude;
            EXPECT_TRUE(used->TransformLatLon(newLatitude, newLongitude)) << label;
            EXPECT_LT(Distance(newLatitude, newLongitude, expected.lp), 0.001) << label;
        }
    }
    using namespace MethodCode;
    for (const int method :
         {0, GeocentricTranslationsGeocentric, GeocentricTranslationsGeog2D, PositionVectorGeog2D,
          CoordinateFrameGeog2D, TimeDependentPositionVectorGeocentric, TimeDependentCoordinateFrameGeocentric,
          MolodenskyBadekasCFGeog2D, MolodenskyBadekasPVGeog2D, LongitudeRotation, Geographic2DOffsets}) {
        EXPECT_GT(compared[method], 1) << method;
    }
}
