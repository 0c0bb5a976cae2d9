#pragma once

#include "epsg/projections/projection.h"

#include <cmath>
#include <limits>

/// For the files that hold a map projection method each. To add one, write its class in a .cpp file of its own, declare
/// its maker below and enter it in the table of projection.cpp.
namespace Domain::EPSG {

std::unique_ptr<Projection> MakeTM_Projection(const Projection::Definition &definition);
std::unique_ptr<Projection> MakeLambert_Projection(const Projection::Definition &definition);
std::unique_ptr<Projection> MakeMercator_Projection(const Projection::Definition &definition);
std::unique_ptr<Projection> MakeCS_Projection(const Projection::Definition &definition);
std::unique_ptr<Projection> MakePS_Projection(const Projection::Definition &definition);
std::unique_ptr<Projection> MakeOS_Projection(const Projection::Definition &definition);
std::unique_ptr<Projection> MakeNZMG_Projection(const Projection::Definition &definition);
std::unique_ptr<Projection> MakeOM_Projection(const Projection::Definition &definition);
std::unique_ptr<Projection> MakeAmPoly_Projection(const Projection::Definition &definition);
std::unique_ptr<Projection> MakeAlbers_EA_Projection(const Projection::Definition &definition);
std::unique_ptr<Projection> MakeLambert_Az_EA_Projection(const Projection::Definition &definition);

/// Base of a method's class: converts many points without a virtual call for each.
///
///     class Example_Projection final : public ProjectionMethod<Example_Projection> { ... };
template <class Method> class ProjectionMethod : public Projection {
  protected:
    using Projection::Projection;

    void ForwardAll(std::span<double> latitudes, std::span<double> longitudes) const final {
        const Method &method = static_cast<const Method &>(*this);
        const double unitsPerMetre = GetUnitsPerMetre();
        for (std::size_t i = 0; i < latitudes.size(); ++i) {
            const GridPoint point = method.Method::Forward({latitudes[i], longitudes[i]});
            Store(point.easting * unitsPerMetre, point.northing * unitsPerMetre, latitudes[i], longitudes[i]);
        }
    }

    void InverseAll(std::span<double> eastings, std::span<double> northings) const final {
        const Method &method = static_cast<const Method &>(*this);
        const double metresPerUnit = GetMetresPerUnit();
        for (std::size_t i = 0; i < eastings.size(); ++i) {
            const GeographicPoint point =
                method.Method::Inverse({eastings[i] * metresPerUnit, northings[i] * metresPerUnit});
            Store(point.latitude, point.longitude, eastings[i], northings[i]);
        }
    }

  private:
    static void Store(double value1, double value2, double &result1, double &result2) {
        const bool valid = std::isfinite(value1) && std::isfinite(value2);
        result1 = valid ? value1 : std::numeric_limits<double>::quiet_NaN();
        result2 = valid ? value2 : std::numeric_limits<double>::quiet_NaN();
    }
};

} // namespace Domain::EPSG
