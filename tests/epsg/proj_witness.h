#pragma once

#include <cmath>
#include <memory>
#include <regex>
#include <string>

#include <proj.h>

// A map projection, a transformation or a chain of them as the PROJ library computes it, to compare ours with.
class ProjWitness {
  public:
    ProjWitness() = default;
    explicit ProjWitness(const std::string &text) : definition(text) {
        context_.reset(proj_context_create());
        proj_log_level(context_.get(), PJ_LOG_NONE);
        projection_.reset(proj_create(context_.get(), definition.c_str()));
    }

    // The projection of a CRS in PROJ's own copy of the dataset, with longitudes from the CRS's prime meridian.
    static ProjWitness OfEpsgCode(int code) {
        const ProjWitness crs("EPSG:" + std::to_string(code));
        const char *text = crs.projection_
                               ? proj_as_proj_string(crs.context_.get(), crs.projection_.get(), PJ_PROJ_4, nullptr)
                               : nullptr;
        std::string definition = text ? text : "";
        // With this datum PROJ takes the ellipsoid of WGS 84, a tenth of a millimetre off.
        if (const auto datum = definition.find("+datum=NAD83"); datum != std::string::npos) {
            definition.replace(datum, 12, "+ellps=GRS80");
        }
        for (const char *part : {" +pm=", " +type="}) {
            if (const auto begin = definition.find(part); begin != std::string::npos) {
                definition.erase(begin, definition.find(' ', begin + 1) - begin);
            }
        }
        return ProjWitness(definition);
    }

    // A transformation of PROJ's own copy of the dataset. Points of geographic CRSs are radians, longitude first.
    static ProjWitness OfOperation(int code) {
        ProjWitness stored("");
        stored.projection_.reset(proj_create_from_database(stored.context_.get(), "EPSG", std::to_string(code).c_str(),
                                                           PJ_CATEGORY_COORDINATE_OPERATION, false, nullptr));
        const char *text = stored.projection_ ? proj_as_proj_string(stored.context_.get(), stored.projection_.get(),
                                                                    PJ_PROJ_5, nullptr)
                                              : nullptr;
        const std::regex units(R"( \+step \+proj=(axisswap|unitconvert)( \+(order|xy_in|xy_out)=\S+)+)");
        return ProjWitness(std::regex_replace(text ? text : "", units, ""));
    }

    bool IsValid() const { return projection_ != nullptr; }

    // From radians to the grid's unit; not finite where PROJ fails.
    PJ_XY Forward(double latitude, double longitude) const {
        return proj_trans(projection_.get(), PJ_FWD, proj_coord(longitude, latitude, 0, HUGE_VAL)).xy;
    }
    PJ_COORD Transform(PJ_COORD point, PJ_DIRECTION direction = PJ_FWD) const {
        return proj_trans(projection_.get(), direction, point);
    }
    PJ_FACTORS Factors(double latitude, double longitude) const {
        return proj_factors(projection_.get(), proj_coord(longitude, latitude, 0, 0));
    }

    std::string definition;

  private:
    struct Destroy {
        void operator()(PJ_CONTEXT *context) const { proj_context_destroy(context); }
        void operator()(PJ *projection) const { proj_destroy(projection); }
    };
    std::unique_ptr<PJ_CONTEXT, Destroy> context_;
    std::unique_ptr<PJ, Destroy> projection_;
};
