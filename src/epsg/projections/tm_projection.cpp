#include "epsg/projections/ellipsoid_functions.h"
#include "epsg/projections/projection_method.h"

namespace Domain::EPSG {

/// Transverse Mercator, and its South Orientated twin with axes to the west and south: Kruger's series in the third
/// flattening, EPSG Guidance Note 7-2, methods 9807 ("JHS formulas") and 9808. Functions of multiple angles are
/// products here, since every call of sin or cosh costs as much as a series.
class TM_Projection final : public ProjectionMethod<TM_Projection> {
  public:
    explicit TM_Projection(const Definition &definition)
        : ProjectionMethod(definition, definition.GetNaturalOrigin()),
          isSouthOrientated_(definition.methodCode == MethodCode::TransverseMercatorSouthOrientated),
          scale0_(definition[ParmCode::ScaleFactorAtNaturalOrigin]),
          toConformal_(LatitudeSeries::GeographicToConformal(definition.ellipsoid.n)),
          toGeographic_(LatitudeSeries::ConformalToGeographic(definition.ellipsoid.n)) {
        const double gridScale = isSouthOrientated_ ? -scale0_ : scale0_;
        radius_ = gridScale * MeridianArc::RectifyingRadius(definition.ellipsoid);
        equatorNorthing_ = origin_.northing - gridScale * MeridianArc(definition.ellipsoid).Length(origin_.latitude);

        const double n = definition.ellipsoid.n;
        const double n2 = n * n;
        const double n3 = n2 * n;
        const double n4 = n2 * n2;
        forward_ = {n / 2 - n2 * 2 / 3 + n3 * 5 / 16 + n4 * 41 / 180, n2 * 13 / 48 - n3 * 3 / 5 + n4 * 557 / 1440,
                    n3 * 61 / 240 - n4 * 103 / 140, n4 * 49561 / 161280};
        inverse_ = {n / 2 - n2 * 2 / 3 + n3 * 37 / 96 - n4 / 360, n2 / 48 + n3 / 15 - n4 * 437 / 1440,
                    n3 * 17 / 480 - n4 * 37 / 840, n4 * 4397 / 161280};
    }

    std::string GetMethodName() const override {
        return isSouthOrientated_ ? "Transverse Mercator South Oriented" : "Transverse Mercator";
    }

    GridPoint Forward(GeographicPoint point) const override {
        const double difference = WrapLongitude(point.longitude - origin_.longitude);
        const Angle latitude{std::sin(point.latitude), std::cos(point.latitude)};
        const Angle conformal = Turn(latitude, toConformal_.Shift(latitude.Sin2(), latitude.Cos2()));

        // The spherical transverse Mercator: sin and cos of xi and sinh of eta, all divided by cosh eta.
        const double u = conformal.sin;
        const double v = conformal.cos * std::cos(difference);
        const double w = conformal.cos * std::sin(difference);
        const double cosh2 = 1 / (u * u + v * v);
        const Correction correction =
            Sum(forward_, 2 * u * v * cosh2, (v - u) * (v + u) * cosh2, 2 * w * cosh2, (1 + w * w) * cosh2);
        // Near the central meridian xi is nearly the latitude, and the difference quick to find.
        const double xi =
            point.latitude + Atan2(u * latitude.cos - v * latitude.sin, v * latitude.cos + u * latitude.sin);
        return {origin_.easting + radius_ * (Atanh(w) + correction.eta),
                equatorNorthing_ + radius_ * (xi + correction.xi)};
    }

    GeographicPoint Inverse(GridPoint point) const override {
        const double xi = (point.northing - equatorNorthing_) / radius_;
        const double eta = (point.easting - origin_.easting) / radius_;
        const Angle meridian{std::sin(xi), std::cos(xi)};
        const double exponential = std::exp(eta);
        const double sinh = (exponential - 1 / exponential) / 2;
        const double cosh = (exponential + 1 / exponential) / 2;
        const Correction correction =
            Sum(inverse_, meridian.Sin2(), meridian.Cos2(), 2 * sinh * cosh, sinh * sinh + cosh * cosh);

        // Back on the sphere: xi, and the sinh of eta.
        const Angle s = Turn(meridian, -correction.xi);
        const double e = correction.eta;
        const double w = sinh * (1 + e * e / 2) - cosh * e * (1 + e * e / 6);
        // The conformal latitude has the tangent s.sin / adjacent, and near the central meridian it is nearly xi.
        const double adjacent = std::sqrt(s.cos * s.cos + w * w);
        const double hypotenuse2 = 1 / (1 + w * w);
        const double conformal =
            xi - correction.xi - Atan2(s.sin * (adjacent - s.cos), adjacent * s.cos + s.sin * s.sin);
        const double shift = toGeographic_.Shift(2 * s.sin * adjacent * hypotenuse2,
                                                 (adjacent - s.sin) * (adjacent + s.sin) * hypotenuse2);
        return {conformal + shift, WrapLongitude(origin_.longitude + Atan2(w, s.cos))};
    }

    /// Redfearn's series; Thomas 1952, "Conformal projections in geodesy and cartography".
    GridFactors FactorsAt(GeographicPoint point) const override {
        const double difference = WrapLongitude(point.longitude - origin_.longitude);
        const double sine = std::sin(point.latitude);
        const double s2 = sine * sine;
        const double c2 = 1 - s2;
        const double psi = (1 - GetEllipsoid().e2 * s2) / (1 - GetEllipsoid().e2); // nu / rho
        const double psi2 = psi * psi;
        // Tangents of the latitude only come with cosines: t2 c2 is s2.
        const double d2 = difference * difference;
        const double term2 = psi;
        const double term4 = 4 * psi2 * psi * (c2 - 6 * s2) + psi2 * (c2 + 24 * s2) - 4 * psi * s2;
        const double term6 = 61 * c2 * c2 - 148 * c2 * s2 + 16 * s2 * s2;
        return {-sine * difference * (1 + d2 * c2 / 3 * (2 * psi2 - psi)),
                scale0_ * (1 + d2 * c2 * (term2 / 2 + d2 * (term4 / 24 + d2 * term6 / 720)))};
    }

    double LineScaleFactor(double easting1, double northing1, double easting2, double northing2) const override {
        return SimpsonLineScaleFactor(easting1, northing1, easting2, northing2);
    }

  private:
    struct Angle {
        double sin;
        double cos;

        double Sin2() const { return 2 * sin * cos; }
        double Cos2() const { return (cos - sin) * (cos + sin); }
    };
    struct Correction {
        double xi;
        double eta;
    };
    using Series = std::array<double, 4>;

    /// By some minutes of arc, for which Taylor's series needs no more terms.
    static Angle Turn(Angle angle, double by) {
        const double by2 = by * by;
        const double sine = by * (1 - by2 / 6 * (1 - by2 / 20));
        const double cosine = 1 - by2 / 2 * (1 - by2 / 12 * (1 - by2 / 30));
        return {angle.sin * cosine + angle.cos * sine, angle.cos * cosine - angle.sin * sine};
    }

    /// The sum of series[k - 1] sin(2k (xi + i eta)): a polynomial in z = 2 cos(2 (xi + i eta)), times a sine.
    static Correction Sum(const Series &series, double sin2Xi, double cos2Xi, double sinh2Eta, double cosh2Eta) {
        const double re = 2 * cos2Xi * cosh2Eta;
        const double im = -2 * sin2Xi * sinh2Eta;
        const double squareRe = re * re - im * im;
        const double squareIm = 2 * re * im;
        const double linear = series[1] - 2 * series[3];
        const double highRe = series[2] + series[3] * re;
        const double highIm = series[3] * im;
        const double sumRe = series[0] - series[2] + linear * re + squareRe * highRe - squareIm * highIm;
        const double sumIm = linear * im + squareRe * highIm + squareIm * highRe;
        const double sineRe = sin2Xi * cosh2Eta;
        const double sineIm = cos2Xi * sinh2Eta;
        return {sineRe * sumRe - sineIm * sumIm, sineRe * sumIm + sineIm * sumRe};
    }

    bool isSouthOrientated_;
    double scale0_;
    LatitudeSeries toConformal_;
    LatitudeSeries toGeographic_;
    double radius_ = 0; ///< grid metres per radian of the meridian; negative for axes to the west and south
    double equatorNorthing_ = 0;
    Series forward_{};
    Series inverse_{};
};

std::unique_ptr<Projection> MakeTM_Projection(const Projection::Definition &definition) {
    return std::make_unique<TM_Projection>(definition);
}

} // namespace Domain::EPSG
