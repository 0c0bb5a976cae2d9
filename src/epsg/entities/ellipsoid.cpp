/*
 * Derives the constants of an ellipsoid from any two of semi-major axis, semi-minor axis and
 * inverse flattening, and fills in the third. The result is cached in `constants` and travels with
 * Assign. A zero stands for a value that isn't given.
 */
#include "epsg/entities/entity_dump.h"
#include "epsg/entities/epsg_entities.h"

#include <cmath>

namespace Domain::EPSG {

bool Ellipsoid::ComputeConstants() {
    if (!uom) {
        return false;
    }
    // The first success is kept: after a change to an axis or the flattening, this flag must be
    // cleared before new constants can come out.
    if (constants.computed) {
        return true;
    }
    // Work goes on in a local, so a failure below leaves the entity as it was.
    EllipsoidConstants c;
    c.a = uom->ToStandardUnit(semiMajorAxis);
    c.b = uom->ToStandardUnit(semiMinorAxis);
    c.inverseFlattening = inverseFlattening;
    const bool lacksA = c.a == 0;
    const bool lacksB = c.b == 0;
    const bool lacksFlattening = c.inverseFlattening == 0;
    if (lacksA + lacksB + lacksFlattening > 1) {
        return false;
    }
    if (lacksFlattening) {
        c.f = 1 - c.b / c.a;
        // Equal axes make a sphere, whose inverse flattening stays 0 instead of becoming infinite.
        c.inverseFlattening = c.f == 0 ? 0 : 1 / c.f;
    } else {
        c.f = 1 / c.inverseFlattening;
        if (lacksA) {
            c.a = c.b / (1 - c.f);
        } else if (lacksB) {
            // For WGS 84, 6378137 * (1 - 1 / 298.257223563) gives about 6356752.314 m.
            c.b = c.a * (1 - c.f);
        }
    }
    c.e2 = (c.a * c.a - c.b * c.b) / (c.a * c.a);
    // Written so that NaN fails as well.
    if (!(std::isfinite(c.a) && c.e2 >= 0 && c.e2 < 1)) {
        return false;
    }
    c.e = std::sqrt(c.e2);
    c.ep2 = c.e2 / (1 - c.e2);
    // Equals (a - b) / (a + b) when axes and flattening agree.
    c.n = c.f / (2 - c.f);
    const double axisRatio = std::sqrt(1 - c.e2);
    c.e1 = (1 - axisRatio) / (1 + axisRatio);

    c.computed = true;
    c.semiMajorAxisDerived = lacksA;
    c.semiMinorAxisDerived = lacksB;
    c.inverseFlatteningDerived = lacksFlattening;
    constants = c;
    // Only the missing value is written back, in the ellipsoid's own unit; given ones keep their
    // exact figures.
    if (lacksA) {
        semiMajorAxis = uom->FromStandardUnit(c.a);
    } else if (lacksB) {
        semiMinorAxis = uom->FromStandardUnit(c.b);
    } else if (lacksFlattening) {
        inverseFlattening = c.inverseFlattening;
    }
    return true;
}

void Ellipsoid::DumpText(std::vector<std::string> &lines, int level) const {
    EntityDump dump(lines, level, "Ellipsoid");
    dump.Add("code", code);
    dump.Add("name", name);
    dump.Add("semi major axis", semiMajorAxis);
    dump.Add("inverse flattening", inverseFlattening);
    dump.Add("semi minor axis", semiMinorAxis);
    if (uom) {
        dump.Add("UOM", uom->GetCodeAndName(","));
    }
}

void Ellipsoid::Assign(const Entity &other) {
    EntityOf::Assign(other);
    // The cast throws std::bad_cast if `other` is not an ellipsoid.
    constants = dynamic_cast<const Ellipsoid &>(other).constants;
}

void Ellipsoid::Validate() { RequirePart(uom, "UOM is missing"); }

std::vector<const Entity *> Ellipsoid::GetReferences() const { return {uom}; }

} // namespace Domain::EPSG
