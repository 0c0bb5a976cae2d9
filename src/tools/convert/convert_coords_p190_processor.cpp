#include "tools/convert/convert_coords_p190_processor.h"

#include "foundation/text/number_text.h"
#include "p1/edit/p190_line.h"
#include "p1/ukooa/p190_file_builder.h"
#include "p1/ukooa/ukooa_geodetics_epsg.h"
#include "px11/file_stamps.h"

#include <array>
#include <cmath>
#include <numbers>

namespace Domain {

namespace {

constexpr std::size_t LineWidth = 80;
constexpr Columns Easting{47, 55};
constexpr Columns Northing{56, 64};
constexpr Columns WaypointEasting{46, 55};
constexpr Columns WaypointNorthing{56, 65};
constexpr double NoNumber = ConvertPoints::NoNumber;

bool IsGeodeticLine(std::string_view line) {
    const std::string_view group = line.substr(0, 3);
    return group.size() == 3 && group >= "H14" && group <= "H25" && group[2] >= '0' && group[2] <= '9';
}

bool IsH2600Line(std::string_view line) { return line.starts_with("H2600"); }
bool IsWaypointLine(std::string_view line) { return line.starts_with("H2600 WAYPOINT (E, N)"); }

UkooaGeodeticsEPSG GeodeticsOf(const MultiCRSSelectionEPSGParms &selection) {
    UkooaGeodeticsEPSG geodetics;
    geodetics.SurveyCRS = selection.InputGeogCRS;
    geodetics.SurveyTransformation = selection.InputWGS84Op;
    geodetics.PlotCRS = selection.OutputGeogCRS;
    geodetics.PlotTransformation = selection.OutputWGS84Op;
    geodetics.ProjectedCRS = selection.OutputCRS;
    geodetics.Projection = selection.OutputProjection.get();
    geodetics.Transformations.assign(selection.Operations.begin(), selection.Operations.end());
    geodetics.GridUnitFactor = selection.OutputUnitFactor;
    return geodetics;
}

/// One that knows the grid as a reader does from the header.
P190LineParser ParserOf(const EPSG::CoordRefSys &crs, const EPSG::Projection &projection) {
    P190LineParser parser;
    double easting = 0;
    double northing = 0;
    if (crs.GetLinearUnitFactor() == 1 &&
        projection.GeographicToGrid(projection.GetOriginLatitude(), projection.GetOriginLongitude(), easting,
                                    northing)) {
        parser.SetFalseNorthing(northing, projection.GetOriginLatitude());
    }
    return parser;
}

bool DoReadersRestoreNorthings(const MultiCRSSelectionEPSGParms &selection) {
    return HasUkooaProjectionType(GeodeticsOf(selection)) &&
           ParserOf(*selection.OutputCRS, *selection.OutputProjection).RestoresNorthings();
}

} // namespace

ConvertCoordsP190Processor::ConvertCoordsP190Processor(const ConvertCoordsProcessParms &parms)
    : ConvertCoordsProcessor(parms), inputMeridian_(PrimeMeridianLongitude(parms.EPSGSelection.InputGeogCRS)),
      outputMeridian_(PrimeMeridianLongitude(parms.EPSGSelection.OutputGeogCRS)),
      northingMode_(parms.UseIntegerNorthings || !DoReadersRestoreNorthings(parms.EPSGSelection) ? 1 : 0),
      parser_(ParserOf(*parms.EPSGSelection.InputCRS, *parms.EPSGSelection.InputProjection)) {
    parser_.SetAllowShortLines(true); // a line that holds its columns has all that is converted
}

std::unique_ptr<ConvertCoordsProcessor> ConvertCoordsP190Processor::Clone() const {
    return std::make_unique<ConvertCoordsP190Processor>(*this);
}

std::string ConvertCoordsP190Processor::WriteHeader(const P1FileDetails &details, IP1Reader &,
                                                    const std::vector<P1HeaderRecord> &header,
                                                    App::StreamWriter &output) {
    const MultiCRSSelectionEPSGParms &selection = parms_.EPSGSelection;
    const UkooaGeodeticsEPSG geodetics = GeodeticsOf(selection);
    UkooaGeodeticsStrings texts = DescribeGeodetics(geodetics);
    if (!HasUkooaProjectionType(geodetics)) {
        notes.push_back("Warning: P1/90 has no code for the projection of " + selection.OutputCRS->name +
                        ": only a comment in the header names the CRS.");
    }
    P190FileBuilder builder(output, {});
    for (const P1HeaderRecord &record : header) {
        parser_.TakeHeaderLine(record.text);
        const auto value = [&] { return FullLine(record.text).substr(32, 48); };
        if (record.text.starts_with("H1700")) {
            texts.VerticalDatumText = value();
        } else if (record.text.starts_with("H2001")) {
            texts.HeightUnitsText = value();
        } else if (IsP190HeaderLine(record.text) && !IsGeodeticLine(record.text) && !IsH2600Line(record.text)) {
            builder.WriteLine(record.text);
        } else if (!IsP190HeaderLine(record.text)) { // behind the header it would be taken for a broken position
            tally.unknown.Add(record.lineNumber);
            output.WriteLine(record.text);
        }
    }
    builder.WriteGeodetics(texts);
    for (const P1HeaderRecord &record : header) {
        if (IsWaypointLine(record.text)) {
            AddHeaderLine(record.text, record.lineNumber);
        } else if (IsH2600Line(record.text)) {
            builder.WriteLine(record.text);
        }
    }
    builder.WriteComments({MakeFileWrittenByComment("Convert", true, parms_.StampTime),
                           "    Original file: " + details.GetFileName(),
                           "    From: " + selection.InputCRS->GetNameWithCode(" "),
                           "    To:   " + selection.OutputCRS->GetNameWithCode(" ")});
    if (!comments.empty()) {
        builder.WriteComment("");
        builder.WriteComments(comments);
    }
    Finish();
    WriteText(output);
    return {};
}

void ConvertCoordsP190Processor::Follow(std::string_view line) {
    const P1LineKind kind = KindOfP190Line(line);
    if (kind == P1LineKind::Receivers) {
        parser_.IsCompleteReceiverLine(line);
        shotOfReceivers_.AddReceivers();
    } else if (kind == P1LineKind::Position) {
        P1Record record;
        FollowPosition(line, record);
    } else if (kind == P1LineKind::Other || kind == P1LineKind::OtherLetter) {
        shotOfReceivers_.FollowOther(line);
    }
}

bool ConvertCoordsP190Processor::FollowPosition(std::string_view line, P1Record &record) {
    P1LineHead head = HeadOfP190Line(line);
    head.isReadable = parser_.IsComplete(line) && parser_.ParseDataLine(line, {}, record);
    shotOfReceivers_.Follow(head, line);
    if (head.isReadable) {
        lineName = head.lineName;
        shotPoint = head.sp;
    }
    return head.isReadable;
}

void ConvertCoordsP190Processor::ConvertLine(std::string_view line, int lineNumber) {
    const P1LineKind kind = KindOfP190Line(line);
    tally.dataLines += HasPositions(kind);
    switch (kind) {
    case P1LineKind::Receivers:
        AddReceiverLine(line, lineNumber);
        break;
    case P1LineKind::Position:
        AddPositionLine(line, lineNumber);
        break;
    case P1LineKind::Header:
    case P1LineKind::EndOfFile:
        AddHeaderLine(line, lineNumber);
        break;
    case P1LineKind::OtherLetter:
    case P1LineKind::Other:
        shotOfReceivers_.FollowOther(line);
        tally.unknown.Add(lineNumber);
        AddLine(line);
        break;
    default:
        AddLine(line);
        break;
    }
    constexpr std::size_t PointsInCache = 2048;
    if (places_.size() >= PointsInCache) {
        Finish();
    }
}

void ConvertCoordsP190Processor::AddHeaderLine(std::string_view line, int lineNumber) {
    if (IsGeodeticLine(line)) {
        return;
    }
    if (IsWaypointLine(line)) {
        double easting = NoNumber;
        double northing = NoNumber;
        Utils::ParseDouble(WaypointEasting.Of(line), easting);
        Utils::ParseDouble(WaypointNorthing.Of(line), northing);
        if (!std::isnan(easting) || !std::isnan(northing)) {
            points_.Add(easting, northing);
            places_.push_back({PointKind::Waypoint, text.size() + WaypointEasting.first - 1, lineNumber});
        }
    }
    AddLine(FullLine(line.substr(0, LineWidth)));
}

void ConvertCoordsP190Processor::AddPositionLine(std::string_view line, int lineNumber) {
    P1Record record;
    if (!FollowPosition(line, record)) {
        tally.unreadable.Add(lineNumber);
        return;
    }
    const bool hasNumbers = !IsPlaceholder(Easting.NumberIn(line), Northing.NumberIn(line));
    if (hasNumbers && record.HasGrid()) {
        points_.Add(record.easting, record.northing);
    } else if (record.hasGeographic) {
        points_.AddGeographic(parms_.EPSGSelection, record.latitude, record.longitude - inputMeridian_);
        tally.withoutGrid.Add(lineNumber, HasNoNumber(Easting.Of(line)) || HasNoNumber(Northing.Of(line)));
    } else if (hasNumbers) { // half a pair
        points_.Add(NoNumber, NoNumber);
    } else {
        AddLine(line);
        return;
    }
    places_.push_back({PointKind::Position, text.size() + P190Columns::Position.first - 1, lineNumber});
    text += line;
    text.append(P190Columns::Position.last - std::min(line.size(), P190Columns::Position.last), ' ');
    AddLine({});
}

void ConvertCoordsP190Processor::AddReceiverLine(std::string_view line, int lineNumber) {
    shotOfReceivers_.AddReceivers();
    if (!parser_.IsCompleteReceiverLine(line) || !shotOfReceivers_.IsKnown()) {
        tally.unreadable.Add(lineNumber);
        return;
    }
    struct Receiver {
        FieldKind kind = FieldKind::Blank;
        double easting = 0;
        double northing = 0;
    };
    std::array<Receiver, P190Columns::ReceiverGroups> receivers;
    const std::string full = line.size() < LineWidth ? FullLine(line) : std::string();
    const char *group = full.empty() ? line.data() : full.data();
    for (Receiver &receiver : receivers) {
        int number = 0;
        receiver.kind = parser_.ReadReceiver(group + 1, number, receiver.easting, receiver.northing);
        group += P190Columns::ReceiverNumber(1).first - P190Columns::ReceiverNumber(0).first;
        if (receiver.kind == FieldKind::Unreadable) {
            tally.unreadable.Add(lineNumber);
            return;
        }
    }
    for (std::size_t i = 0; i < receivers.size(); ++i) {
        const Receiver &receiver = receivers[i];
        const Columns grid = P190Columns::ReceiverGrid(i);
        const bool isNumber = receiver.kind == FieldKind::Number;
        const auto isBlank = [&](std::size_t first) { return Columns{first, first + 8}.Of(line).empty(); };
        if (line.size() < grid.last ||
            (receiver.kind == FieldKind::Blank && isBlank(grid.first) == isBlank(grid.first + 9))) {
            continue;
        }
        points_.Add(isNumber ? receiver.easting : NoNumber, receiver.northing); // half a pair has none
        places_.push_back({PointKind::Receiver, text.size() + grid.first - 1, lineNumber});
    }
    AddLine(line);
}

bool ConvertCoordsP190Processor::FormatPoint(std::size_t index, PointKind kind) {
    const double easting = points_.eastings[index];
    const double northing = points_.northings[index];
    if (std::isnan(easting)) {
        return false;
    }
    if (kind == PointKind::Waypoint) {
        return columns_.AddNumber(easting, 10, 1) && columns_.AddNumber(northing, 10, 1);
    }
    if (kind == PointKind::Position) {
        AddP190Angle(columns_, points_.latitudes[index], Utils::AngleKind::Latitude);
        AddP190Angle(columns_, std::remainder(points_.longitudes[index] + outputMeridian_, 2 * std::numbers::pi),
                     Utils::AngleKind::Longitude);
    }
    const P190GridFormat format(northing, northingMode_, kind == PointKind::Position ? 1 : 0);
    tally.wholeNorthings.Add(places_[index].lineNumber, !parms_.UseIntegerNorthings && format.northingDecimals == 0);
    return columns_.AddNumber(easting, 9, format.eastingDecimals) &&
           columns_.AddNumber(northing - format.reduction, 9, format.northingDecimals);
}

void ConvertCoordsP190Processor::Finish() {
    points_.Convert(parms_.EPSGSelection);
    for (std::size_t i = 0; i < places_.size(); ++i) {
        const Place &place = places_[i];
        columns_.Clear();
        if (FormatPoint(i, place.kind)) {
            ++(place.kind == PointKind::Waypoint ? tally.planned : tally.converted);
        } else {
            tally.failed.Add(place.lineNumber);
            columns_.Clear();
            columns_.AddBlanks(place.kind == PointKind::Position ? 39 : place.kind == PointKind::Receiver ? 18 : 20);
        }
        columns_.Text().copy(text.data() + place.offset, columns_.Text().size());
    }
    places_.clear();
    points_.Clear();
}

} // namespace Domain
