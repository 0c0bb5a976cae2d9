/*
 * Turns the EPSG entities behind an output file's coordinates into fixed-width header texts, in
 * one spelling for P1/90 and P6/98 and often a second for SPS. `DescribeGeodetics` runs three
 * steps over one `UkooaGeodeticsStrings`: datums with their shifts, the projection, and the units;
 * then it adds the bin grid and the EPSG code. Shifts travel as an optional set of seven
 * parameters, and an empty one becomes "N/A" in the header and brings in notes in words. The
 * entities are borrowed, and nothing is kept between calls.
 */
#include "p1/ukooa/ukooa_geodetics_epsg.h"

#include "epsg/entities/crs_resolution.h"
#include "epsg/transformations/operation_path.h"
#include "epsg/ukooa/ukooa_datum.h"
#include "foundation/app_constants.h"
#include "foundation/math/angles.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace Domain {

using namespace EPSG;
using Utils::StrFormat;

namespace {

/// A text for P1/90 and P6/98, and the same for SPS, which fills columns with zeros.
struct TextPair {
    std::string text;
    std::string sps;
};

// Exactly 12 columns, since numbers follow directly behind the name and would move with a shorter
// or longer one.
std::string Column(const std::string &text) { return Utils::PadText(Utils::TruncateText(text, 12, false), 12); }

/// "  2 5 3.250N", in SPS "0020503.250N"
TextPair AngleTexts(double radians, Utils::AngleKind kind) {
    Utils::DMS angle = Utils::DegreesToDMS(radians * App::RadToDeg, kind);
    // Has to come before the formatting, with the same number of decimals as there: seconds such
    // as 59.9996 would otherwise round to "60.000" instead of raising the minutes.
    Utils::CarryDMS(angle, 3);
    // 3 + 2 + 6 + 1 = 12 columns in both forms. `DescribeParallels` relies on this width for its
    // blanks.
    return {StrFormat("%3d%2d%6.3f%c", angle.degrees, angle.minutes, angle.seconds, angle.letter),
            StrFormat("%03d%02d%06.3f%c", angle.degrees, angle.minutes, angle.seconds, angle.letter)};
}

/// "  2 5 3.2500", in SPS "00205 3.2500"
TextPair BearingTexts(double degrees) {
    Utils::DMS angle = Utils::DegreesToDMS(degrees);
    // Four decimals here, to match the `%7.4f` of the seconds below. Without a letter at the end
    // this is again 12 columns.
    Utils::CarryDMS(angle, 4);
    return {StrFormat("%3d%2d%7.4f", angle.degrees, angle.minutes, angle.seconds),
            StrFormat("%03d%02d%7.4f", angle.degrees, angle.minutes, angle.seconds)};
}

/// With fewer decimals where the columns are too narrow.
std::string NumberColumn(double value, int width, int decimals) {
    std::string text;
    // Each round starts from the unrounded value, so rounding errors don't add up. With width 6
    // and 1 decimal, -1234.56 first gives "-1234.6", which is 7 long, then " -1235". Digits before
    // the point are never cut: a number too wide even without decimals comes back longer than
    // `width`.
    do {
        text = StrFormat("%*.*f", width, decimals, Utils::RoundToDecimals(value, decimals));
    } while (text.size() > static_cast<std::size_t>(width) && decimals-- > 0);
    return text;
}

void DescribeDatum(const CoordRefSys &crs, std::string &datumName, std::string &ellipsoidName, std::string &datumText,
                   std::string &ellipsoidText) {
    Ellipsoid *const ellipsoid = crs.datum ? crs.datum->ellipsoid : nullptr;
    // Without an ellipsoid all four texts stay as they were, which is empty for a new
    // `UkooaGeodeticsStrings`.
    if (!ellipsoid) {
        return;
    }
    // Must precede the reads of `constants` below.
    ellipsoid->ComputeConstants();
    // The header gives longitudes from Greenwich, so a name must not claim another meridian: "NTF
    // (Paris)" becomes "NTF". A name without " (" stays whole, as `rfind` then returns `npos`.
    const std::string name = PrimeMeridianLongitude(&crs) == 0 ? crs.name : crs.name.substr(0, crs.name.rfind(" ("));
    datumName = Utils::TruncateText(name, 12, false);
    ellipsoidName = Utils::TruncateText(ellipsoid->name, 12, false);
    // 12 columns each for name, semi-major axis and inverse flattening, 36 in all; the datum's
    // name in front makes it 48.
    ellipsoidText = Column(ellipsoid->name) +
                    StrFormat("%12.3f%12.7f", ellipsoid->constants.a, ellipsoid->constants.inverseFlattening);
    datumText = Column(name) + ellipsoidText;
}

/// Nothing unless seven parameters tell all that the operation does, but for a change of the prime meridian.
std::optional<Rot7Values> PositionVectorOf(const CoordOp &operation, bool reverse) {
    constexpr int LongitudeRotation = 9601;
    std::optional<Rot7Values> shift;
    // A single operation is treated as a path of one step, so that both kinds pass the same
    // checks.
    for (const OperationStep &step : operation.IsConcatenated() ? GetSteps(operation) : OperationPath{{&operation}}) {
        const CoordOpMethod *const method = step.operation->method;
        // A change of the prime meridian is left out here because the header's longitudes already
        // include it, see `PrimeMeridianLongitude`.
        if (method && method->code == LongitudeRotation) {
            continue;
        }
        // A second shift can't be merged into the first, and a step of another or unknown method
        // can't be told in seven parameters. Either one makes the whole result empty, as does a
        // path of longitude rotations alone.
        if (shift || !method || !method->IsRot7Method()) {
            return {};
        }
        // The two directions cancel out: a step that the path takes in reverse runs forward again
        // when the whole path is reversed.
        shift = step.operation->GetPositionVector(reverse != step.inverse);
    }
    return shift;
}

/// The one operation that leads from the survey datum to the plot datum without touching WGS 84, if that is the way.
const CoordOp *DirectTransformation(const UkooaGeodeticsEPSG &geodetics) {
    const bool isDirect = geodetics.Transformations.size() == 1 && geodetics.SurveyCRS && geodetics.PlotCRS &&
                          geodetics.SurveyCRS->code != geodetics.PlotCRS->code && !geodetics.SurveyCRS->IsWGS84() &&
                          !geodetics.PlotCRS->IsWGS84();
    return isDirect ? geodetics.Transformations.front() : nullptr;
}

/// To WGS 84, as readers take the header's parameters: as a position vector. Nothing for a shift of another kind.
std::optional<Rot7Values> ShiftToWGS84(const CoordRefSys *crs, const CoordOp *transformation) {
    // WGS 84 needs no transformation and gets a default shift, so the header shows numbers here
    // and not "N/A".
    if (crs && crs->IsWGS84()) {
        return Rot7Values();
    }
    if (transformation) {
        // The operation may be defined from or to WGS 84. When WGS 84 is its source, the
        // parameters are asked for in reverse, so that the result leads to WGS 84 either way.
        return PositionVectorOf(*transformation, transformation->sourceCRS && transformation->sourceCRS->IsWGS84());
    }
    return {};
}

// An empty shift gives "N/A" in both forms. Otherwise the columns follow each other without
// separators, so their widths alone tell a reader where a number ends.
TextPair ShiftTexts(const std::optional<Rot7Values> &shift) {
    if (!shift) {
        return {"N/A", "N/A"};
    }
    TextPair texts;
    for (const double translation : {shift->dx, shift->dy, shift->dz}) {
        // Large translations lose decimals, not digits: -1234.56 becomes " -1235" here, and
        // "-1234.56" in the 8 columns of SPS.
        texts.text += NumberColumn(translation, 6, 1);
        texts.sps += NumberColumn(translation, 8, 3);
    }
    for (const double rotation : {shift->rx, shift->ry, shift->rz}) {
        // Rotations are held in radians and written in arc seconds, with the same 6 columns in
        // both forms.
        const std::string text = NumberColumn(rotation * App::RadToArcSec, 6, 3);
        texts.text += text;
        texts.sps += text;
    }
    texts.text += NumberColumn(shift->scale, 10, 7);
    texts.sps += NumberColumn(shift->scale, 6, 3);
    return texts;
}

void AddPolynomialNotes(const char *axis, const std::array<double, 15> &coefficients, std::vector<std::string> &notes) {
    notes.push_back(std::string(axis) + " constants:");
    // 15 coefficients in three groups of five, each a line of names above a line of values: the
    // second has A5 to A9. A name takes 14 columns, as does a value with sign, two-digit exponent
    // and blank, so they stand below each other.
    for (std::size_t first = 0; first < coefficients.size(); first += 5) {
        std::string names;
        std::string values;
        for (std::size_t i = first; i < first + 5; ++i) {
            names += StrFormat("A%-13d", static_cast<int>(i));
            values += StrFormat("%+e ", coefficients[i]);
        }
        notes.emplace_back(Utils::TrimRight(names));
        notes.emplace_back(Utils::TrimRight(values));
    }
}

void AddOperationNotes(const CoordOp &operation, std::vector<std::string> &notes) {
    const CoordOpMethod *const method = operation.method;
    // An operation without a method adds nothing, though its title may already be in the notes.
    if (!method) {
        return;
    }
    if (method->IsRot7Method()) {
        // With the signs of the method that is named.
        const Rot7Values shift = operation.GetRot7Values();
        notes.push_back("Rotation convention: " + method->name);
        notes.emplace_back("    dX     dY     dZ    rX\"    rY\"    rZ\" scale(ppm)");
        notes.push_back(StrFormat("%6.1f %6.1f %6.1f %6.3f %6.3f %6.3f %10.7f", shift.dx, shift.dy, shift.dz,
                                  shift.rx * App::RadToArcSec, shift.ry * App::RadToArcSec, shift.rz * App::RadToArcSec,
                                  shift.scale * 1000000));
        return;
    }
    notes.push_back("Transformation type: " + method->name);
    if (method->IsPolynomialMethod()) {
        const Poly4Coefficients coefficients = operation.GetPolynomialCoefficients();
        AddPolynomialNotes("Latitude", coefficients.a, notes);
        AddPolynomialNotes("Longitude", coefficients.b, notes);
    }
}

std::vector<std::string> TransformationNotes(const UkooaGeodeticsEPSG &geodetics) {
    std::vector<std::string> notes;
    if (geodetics.SurveyCRS && geodetics.SurveyCRS->datum) {
        notes.push_back("Survey datum is " + geodetics.SurveyCRS->name);
    }
    // Each operation is followed by its own steps. The loop below then passes over the
    // concatenated ones, so that their steps are described instead.
    std::vector<const CoordOp *> operations;
    for (const CoordOp *operation : geodetics.Transformations) {
        operations.push_back(operation);
        if (operation) {
            operations.insert(operations.end(), operation->steps.begin(), operation->steps.end());
        }
    }
    for (const CoordOp *operation : operations) {
        if (!operation || operation->type == CoordOpType::Conversion || operation->IsConcatenated()) {
            continue;
        }
        if (operation->sourceCRS && operation->targetCRS) {
            const std::string title =
                "Datum transformation from " + operation->sourceCRS->name + " to " + operation->targetCRS->name + ":";
            // An operation can be listed by itself and again as a step of another. The title
            // serves as the key: of several between the same two CRSs only the first is described.
            if (std::ranges::find(notes, title) != notes.end()) {
                continue;
            }
            notes.push_back(title);
        }
        AddOperationNotes(*operation, notes);
    }
    return notes;
}

void DescribeDatums(const UkooaGeodeticsEPSG &geodetics, UkooaGeodeticsStrings &texts) {
    if (geodetics.SurveyCRS) {
        DescribeDatum(*geodetics.SurveyCRS, texts.SurveyDatumName, texts.SurveyEllipsoidName, texts.SurveyDatumText,
                      texts.SurveyEllipsoidText);
    }
    if (geodetics.PlotCRS && geodetics.PlotCRS->datum) {
        DescribeDatum(*geodetics.PlotCRS, texts.PlotDatumName, texts.PlotEllipsoidName, texts.PlotDatumText,
                      texts.PlotEllipsoidText);
    } else {
        // Without a plot datum of its own, the plot has that of the survey. Only this text is
        // copied; the plot's names and ellipsoid text stay empty.
        texts.PlotDatumText = texts.SurveyDatumText;
    }

    const std::optional<Rot7Values> survey = ShiftToWGS84(geodetics.SurveyCRS, geodetics.SurveyTransformation);
    // With no plot CRS the survey's shift holds for the plot too, which makes the shift between
    // them zero below.
    const std::optional<Rot7Values> plot =
        geodetics.PlotCRS || !survey ? ShiftToWGS84(geodetics.PlotCRS, geodetics.PlotTransformation) : survey;
    std::optional<Rot7Values> surveyToPlot;
    if (const CoordOp *const direct = DirectTransformation(geodetics)) {
        // Reversed when the operation is defined from plot to survey. If it has no seven
        // parameters the result stays empty; the difference below isn't tried, as it would tell of
        // a way that wasn't taken.
        surveyToPlot = PositionVectorOf(*direct, direct->targetCRSCode == geodetics.SurveyCRS->code);
    } else if (survey && plot) {
        // To WGS 84 and back from it, taken as a plain difference of parameters: dX of -87 and -84
        // give -3. That is close as long as rotations and scales are small.
        surveyToPlot = {survey->dx - plot->dx, survey->dy - plot->dy, survey->dz - plot->dz,      survey->rx - plot->rx,
                        survey->ry - plot->ry, survey->rz - plot->rz, survey->scale - plot->scale};
    }
    // One shift that can't be given in numbers is enough to have all operations described in
    // words.
    if (!survey || !plot || !surveyToPlot) {
        texts.TransformationNotes = TransformationNotes(geodetics);
    }
    const auto store = [](TextPair pair, std::string &text, std::string &sps) {
        text = std::move(pair.text);
        sps = std::move(pair.sps);
    };
    store(ShiftTexts(survey), texts.SurveyShiftText, texts.SurveyShiftTextSPS);
    store(ShiftTexts(plot), texts.PlotShiftText, texts.PlotShiftTextSPS);
    store(ShiftTexts(surveyToPlot), texts.SurveyToPlotShiftText, texts.SurveyToPlotShiftTextSPS);
    // Two halves of 24 columns, so the second text starts at a fixed place.
    texts.VerticalDatumText =
        Utils::PadText(geodetics.VerticalDatumText1, 24) + Utils::PadText(geodetics.VerticalDatumText2, 24);
}

int UkooaProjectionType(const UkooaGeodeticsEPSG &geodetics) {
    const CoordOp *const conversion = geodetics.ProjectedCRS ? geodetics.ProjectedCRS->projection : nullptr;
    // 0 stands for a missing CRS or conversion; it matches no case and ends as `Other`.
    switch (conversion ? conversion->methodCode : 0) {
    case MethodCode::TransverseMercator:
        // UTM is told from other Transverse Mercator projections by the conversion's name alone.
        // Dots are removed first, so "U.T.M." counts as well.
        if (!Utils::ContainsText(Utils::RemoveText(conversion->name, "."), "UTM", true)) {
            return ProjectionType::TransverseMercator;
        }
        // Southern UTM zones have a false northing of 10,000,000 m, northern ones 0. Without a
        // `Projection` to ask, the zone counts as northern.
        return geodetics.Projection && geodetics.Projection->GetParameterValue(ParmCode::FalseNorthing) > 0
                   ? ProjectionType::UtmSouth
                   : ProjectionType::UtmNorth;
    case MethodCode::TransverseMercatorSouthOrientated:
        return ProjectionType::TransverseMercatorSouth;
    case MethodCode::LambertConic1SP:
        return ProjectionType::LambertOneParallel;
    case MethodCode::LambertConic2SP:
        return ProjectionType::LambertTwoParallels;
    case MethodCode::MercatorA:
    case MethodCode::MercatorB:
        return ProjectionType::Mercator;
    case MethodCode::CassiniSoldner:
        return ProjectionType::CassiniSoldner;
    case MethodCode::HotineObliqueMercatorA:
    case MethodCode::HotineObliqueMercatorB:
        return ProjectionType::ObliqueMercator;
    case MethodCode::ObliqueStereographic:
    case MethodCode::PolarStereographicA:
    case MethodCode::PolarStereographicB:
    case MethodCode::PolarStereographicC:
        return ProjectionType::Stereographic;
    case MethodCode::NewZealandMapGrid:
        return ProjectionType::NewZealandMapGrid;
    case MethodCode::AmericanPolyconic:
        return ProjectionType::AmericanPolyconic;
    }
    return ProjectionType::Other;
}

void DescribeParallels(const Projection &projection, int type, UkooaGeodeticsStrings &texts) {
    const auto latitude = [&](int parameterCode) {
        // A missing parameter gives 12 blanks, the width of an angle, so a parallel beside it
        // keeps its columns.
        return projection.HasParameter(parameterCode)
                   ? AngleTexts(projection.GetParameterValue(parameterCode), Utils::AngleKind::Latitude)
                   : TextPair{std::string(12, ' '), std::string(12, ' ')};
    };
    // With one parallel the latitude of natural origin is itself the standard parallel.
    if (type == ProjectionType::LambertOneParallel) {
        const TextPair origin = latitude(ParmCode::LatitudeOfNaturalOrigin);
        texts.StandardParallelsText = origin.text;
        texts.StandardParallelsTextSPS = origin.sps;
        return;
    }
    // A projection has its parallel under one of two parameter codes. If it has neither, the texts
    // stay empty; if there is no second parallel, its half is blank.
    for (const int first : {ParmCode::LatitudeOfStandardParallel1, ParmCode::LatitudeOfStandardParallel}) {
        if (projection.HasParameter(first)) {
            const TextPair parallel1 = latitude(first);
            const TextPair parallel2 = latitude(ParmCode::LatitudeOfStandardParallel2);
            texts.StandardParallelsText = parallel1.text + parallel2.text;
            texts.StandardParallelsTextSPS = parallel1.sps + parallel2.sps;
        }
    }
}

/// As the header names it; the factor is metres.
struct GridUnit {
    // 1 for metres, 2 for any other unit.
    int code = 0;
    const char *name = "";
    double factor = 1;
};

GridUnit GridUnitOf(const UkooaGeodeticsEPSG &geodetics) {
    if (!geodetics.MetricGrid && geodetics.GridUnitFactor != 1) {
        return {2, "Non-Metric", geodetics.GridUnitFactor};
    }
    return geodetics.CentimetreGrid ? GridUnit{2, "Centimetres", 0.01} : GridUnit{1, "Metres", 1};
}

void DescribeProjection(const UkooaGeodeticsEPSG &geodetics, UkooaGeodeticsStrings &texts) {
    const int type = UkooaProjectionType(geodetics);
    texts.ProjectionTypeText = StrFormat("%03d ", type) + std::string(UkooaProjectionTypeName(type));
    // The pointers need no check here: a UTM type is only returned when the projected CRS and its
    // conversion exist.
    texts.ProjectionZoneText = type == ProjectionType::UtmNorth || type == ProjectionType::UtmSouth
                                   ? UTMZoneFromName(geodetics.ProjectedCRS->projection->name)
                                   : "N/A";
    // Type and zone come from the CRS and are set by now; all that follows needs the parameters of
    // the projection.
    if (!geodetics.Projection) {
        return;
    }
    const Projection &projection = *geodetics.Projection;
    DescribeParallels(projection, type, texts);

    const double originLatitude = projection.GetOriginLatitude();
    const double originLongitude = projection.GetOriginLongitude();
    const TextPair latitude = AngleTexts(originLatitude, Utils::AngleKind::Latitude);
    // Only the text is moved to Greenwich: an origin at 0 degrees from Paris reads "  22014.025E".
    // `GeographicToGrid` below gets the longitude without this addition, as the projection counts
    // from its own meridian.
    const TextPair longitude =
        AngleTexts(originLongitude + PrimeMeridianLongitude(geodetics.ProjectedCRS), Utils::AngleKind::Longitude);
    // Depends on the numeric order of the type codes, so a new or changed code must be checked
    // against this comparison.
    if (type <= ProjectionType::LambertTwoParallels) {
        texts.CentralMeridianText = longitude.text;
        texts.CentralMeridianTextSPS = longitude.sps;
    }
    texts.GridOriginLatLonText = latitude.text + longitude.text;
    texts.GridOriginLatLonTextSPS = latitude.sps + longitude.sps;
    texts.GridOriginLatLonTextP6 = " " + latitude.text + "  " + longitude.text;

    double easting = 0;
    double northing = 0;
    projection.GeographicToGrid(originLatitude, originLongitude, easting, northing);
    // The projection returns the grid's unit, while the header must match the unit it names. For a
    // metre grid written in centimetres this is 1 / 0.01 = 100, and 500000 becomes "50000000.00",
    // which just fills its 11 columns.
    const double unitRatio = geodetics.GridUnitFactor / GridUnitOf(geodetics).factor;
    easting *= unitRatio;
    northing *= unitRatio;
    texts.GridOriginENText = NumberColumn(easting, 11, 2) + "E" + NumberColumn(northing, 11, 2) + "N";
    texts.GridOriginENTextP6 = NumberColumn(easting, 12, 2) + "E " + NumberColumn(northing, 12, 2) + "N";

    if (type != ProjectionType::NewZealandMapGrid) {
        const double atOrigin = projection.GetParameterValue(ParmCode::ScaleFactorAtNaturalOrigin);
        const double onLine = projection.GetParameterValue(ParmCode::ScaleFactorOnInitialLine);
        // A value of 0 counts as absent: first the factor at the origin, then the one on the
        // initial line, then 1.
        texts.ScaleFactorText = StrFormat("%12.10f", atOrigin != 0 ? atOrigin : onLine != 0 ? onLine : 1.0);
    }
    if (type == ProjectionType::ObliqueMercator) {
        const double azimuth = projection.GetParameterValue(ParmCode::AzimuthOfInitialLine) * App::RadToDeg;
        // Bearings are written without a sign, so -30 degrees become 330.
        const TextPair bearing = BearingTexts(azimuth < 0 ? azimuth + 360 : azimuth);
        // Written as the rest of a full circle: an angle of 30 degrees gives 330.
        const TextPair skew =
            BearingTexts(360 - projection.GetParameterValue(ParmCode::AngleFromRectifiedToSkewGrid) * App::RadToDeg);
        texts.InitialLineBearingText = bearing.text;
        texts.InitialLineBearingTextSPS = bearing.sps;
        texts.SkewAngleText = skew.text;
        texts.SkewAngleTextSPS = skew.sps;
    }
}

void DescribeUnits(const UkooaGeodeticsEPSG &geodetics, UkooaGeodeticsStrings &texts) {
    const GridUnit unit = GridUnitOf(geodetics);
    // 1 + 24 + 15 = 40 columns for code, name and factor. `HeightUnitsText` is laid out in the
    // same way.
    texts.GridUnitsText = StrFormat("%d%-24s%15.12f", unit.code, unit.name, unit.factor);
    texts.GridUnitName = unit.name;
    texts.GridUnitFactorText = StrFormat("%14.8f", unit.factor);
    texts.GridUnitFactorTextP6 = StrFormat("%15.12f", unit.factor);
    texts.HeightUnitsText = StrFormat("%d", geodetics.HeightUnitFactor == 1 ? 1 : 2) +
                            Utils::PadText(geodetics.HeightUnitName, 24) +
                            StrFormat("%15.12f", geodetics.HeightUnitFactor);
}

} // namespace

double PrimeMeridianLongitude(const CoordRefSys *crs) {
    const Datum *const datum = crs ? crs->GetDatum() : nullptr;
    const PrimeMeridian *const meridian = datum ? datum->primeMeridian : nullptr;
    // Any missing link, the unit included, counts as Greenwich.
    return meridian && meridian->uom ? meridian->uom->ToStandardUnit(meridian->greenwichLongitude) : 0;
}

bool HasUkooaProjectionType(const UkooaGeodeticsEPSG &geodetics) {
    // Also false when there is no projected CRS or it has no conversion.
    return UkooaProjectionType(geodetics) != ProjectionType::Other;
}

UkooaGeodeticsStrings DescribeGeodetics(const UkooaGeodeticsEPSG &geodetics) {
    // The three calls below fill separate fields, so none depends on what another has written.
    UkooaGeodeticsStrings texts;
    DescribeDatums(geodetics, texts);
    DescribeProjection(geodetics, texts);
    DescribeUnits(geodetics, texts);
    texts.Comments = geodetics.Comments;

    if (const CoordOp *const operation = geodetics.BinGridOperation) {
        texts.BinGrid = operation->GetBinGridParms();
        if (const CoordOpParmVal *const bearing = operation->FindParmValue(ParmCode::BinGridBearingJ)) {
            // Replaces the bearing by the parameter's own value, turned from radians to degrees.
            // Without that parameter the one from `GetBinGridParms` stays.
            texts.BinGrid->mapGridBearingJ = bearing->GetStandardValue() * App::RadToDeg;
        }
        texts.ScaleFactorNodeI = geodetics.ScaleFactorNodeI;
        texts.ScaleFactorNodeJ = geodetics.ScaleFactorNodeJ;
    }
    // For a CRS with a code of another kind the number stays 0 and name and version empty, which
    // marks it as not from the EPSG dataset.
    if (const CoordRefSys *const crs = geodetics.ProjectedCRS; crs && IsEpsgCode(crs->code)) {
        texts.EPSGCode = crs->code;
        texts.EPSGName = crs->name;
        texts.EPSGVersion = crs->metaData.DataSourceVersion();
    }
    return texts;
}

} // namespace Domain
