/*
 * Converts the coordinates of a P1/11 file from one CRS to another and keeps the rest of each
 * line. WriteHeader has to run first: it swaps the CRS in the header and sets the units, the
 * notation and the table of record types that the lines depend on. Each line then passes through
 * ConvertFields, where FindPoints names the fields, ReadPoint collects the values, one call
 * converts them together and WritePoint puts them back. Follow keeps track of shots and planned
 * lines along the way, as later lines refer to them.
 */
#include "tools/convert/convert_coords_p111_processor.h"

#include "epsg/entities/epsg_entities.h"
#include "epsg/projections/projection.h"
#include "foundation/streams/stream_writer.h"
#include "foundation/text/string_utils.h"
#include "p1/edit/p111_angles.h"
#include "p1/edit/px11_header_rewriter.h"
#include "p1/field.h"
#include "p1/p111/p111_line_decoder.h"
#include "p1/reader/p1_reader.h"
#include "px11/entities/entities_preplot.h"

#include <algorithm>
#include <cmath>

namespace Domain {

namespace {

constexpr double NoNumber = ConvertPoints::NoNumber;

// Blank or unreadable text gives 0.
int IntegerOf(std::string_view field) { return Utils::TextToIntDef(Utils::Trim(field), 0); }

// A key that the table lacks counts as off. FindPoints asks separately whether a type is defined
// at all.
bool IsOn(const std::map<int, bool> &table, std::string_view key) {
    const auto found = table.find(IntegerOf(key));
    return found != table.end() && found->second;
}

/// "505231.60" has two.
int DecimalsOf(std::string_view number) {
    const std::size_t point = number.find('.');
    return point == std::string_view::npos ? 0 : static_cast<int>(number.size() - point) - 1;
}

/// How many more fields the identifier of a preplot line has than "N1,1": two in "H2,0,2,1".
int PreplotShift(const P111Line &line) {
    return line.Field(1) == "H2" && line.Field(2) == "0" && line.Field(3) == "2" ? 2 : 0;
}

/// 0 to 6 for "N1,0" to "N1,6" and "H2,0,2,0" to "H2,0,2,6"; -1 for all other lines.
int PreplotKind(const P111Line &line) {
    const int shift = PreplotShift(line);
    return shift > 0 || Utils::Trim(line.Field(1)) == "N1" ? IntegerOf(line.Field(2 + shift)) : -1;
}

/// The exporter doesn't write H2,0,1,0, whose CRSs may have new numbers.
std::string WithNewCRSNumbers(const std::string &text, const Px11Header &header) {
    if (!text.starts_with("H2,0,1,0,")) {
        return text;
    }
    P111Line line;
    line.Assign(text);
    for (const auto &type : header.All<Px11::P2_PreplotRecordTypeDefinition>()) {
        for (const auto &[field, number] : {std::pair{11, type.CRSNumberA}, {12, type.CRSNumberB}}) {
            // Fields 11 and 12 hold the numbers of the two CRSs. They are replaced only for the
            // type that field 6 names, and a number that isn't set leaves the field alone.
            if (type.PreplotTypeReferenceNumber == IntegerOf(line.Field(6)) && number != Px11::NullInteger) {
                line.Set(field, std::to_string(number));
            }
        }
    }
    return line.Text();
}

/// Where the planned line begins, in CRS B; else the origin of its projection.
EPSG::GridPoint FindExamplePoint(IP1Reader &reader, const MultiCRSSelectionEPSGParms &selection, double toUnitOfCRS) {
    ConvertPoints begin;
    if (const std::vector<P1Waypoint> waypoints = reader.GetJoinedWaypoints(); !waypoints.empty()) {
        // The waypoints are in the header's unit and the conversion expects that of the CRS.
        begin.Add(waypoints.front().easting * toUnitOfCRS, waypoints.front().northing * toUnitOfCRS);
        begin.Convert(selection);
    }
    EPSG::GridPoint point;
    // Not a number means that the conversion failed. Then, or without a planned line, the origin
    // of the output projection serves.
    if (begin.eastings.empty() || std::isnan(begin.eastings.front())) {
        const EPSG::Projection &projection = *selection.OutputProjection;
        projection.GeographicToGrid(projection.GetOriginLatitude(), projection.GetOriginLongitude(), point.easting,
                                    point.northing);
    } else {
        point = {begin.eastings.front(), begin.northings.front()};
    }
    const auto rounded = [](double value) { return std::round(value * 100) / 100; };
    return {rounded(point.easting), rounded(point.northing)};
}

} // namespace

std::unique_ptr<ConvertCoordsProcessor> ConvertCoordsP111Processor::Clone() const {
    return std::make_unique<ConvertCoordsP111Processor>(*this);
}

// Returns why the file can't be converted, or an empty text. The refusal comes before the first
// line is written.
std::string ConvertCoordsP111Processor::WriteHeader(const P1FileDetails &details, IP1Reader &reader,
                                                    const std::vector<P1HeaderRecord> &header,
                                                    App::StreamWriter &output) {
    const MultiCRSSelectionEPSGParms &selection = parms_.EPSGSelection;
    Px11HeaderRewriter rewriter(header, parms_.ReaderParms.DatabasesFolder);
    const HeaderCRSNumbers numbers =
        FindHeaderCRSNumbers(rewriter.Header(), reader.GetRefCodeMap(), inputCRSCode, selection.InputGeogCRS->code);
    if (numbers.projected == -1 || numbers.base == -1) {
        return std::string("The header doesn't define ") + (numbers.projected == -1 ? "" : "the base CRS of ") +
               "the input CRS, " + selection.InputCRS->GetNameWithCode(" ") + ".";
    }
    const auto notationOf = [&](Px11HeaderRewriter &decoded) {
        std::map<int, CRSSummary> all = FindCRSs(decoded.Header(), decoded.DataTypes());
        return Notation{all[numbers.projected], all[numbers.base]};
    };
    // The old notation, unit and types have to be read before ReplaceHeaderCRS changes the same
    // header.
    input_ = notationOf(rewriter);
    // Leads from the unit of the file to that of the CRS: with factors in metres, feet in the file
    // and a CRS in metres give 0.3048 / 1.
    toUnitOfCRS_ = input_.grid.unitFactor / selection.InputCRS->GetLinearUnitFactor();
    types_ = FindConvertedTypes(rewriter.Header(), numbers, notes);
    if (rewriter.LostLines().count > 0) {
        notes.push_back("Warning: " +
                        rewriter.LostLines().Text("Geodetic header lines left out because they can't be read"));
    }

    Px11FileBuilder &builder = rewriter.Builder();
    builder.SetEPSGDatabaseVersion(selection.ReferenceDBVersion);
    const int wgs84Number = ReplaceHeaderCRS(rewriter.Header(), builder, selection, numbers, types_, notes);
    const auto [easting, northing] = FindExamplePoint(reader, selection, toUnitOfCRS_);
    const Px11ExamplePoint example{1,           "Example point 1", numbers.projected, numbers.base,
                                   wgs84Number, easting,           northing};
    for (const std::string &reason :
         builder.AddExamplePointConversion(selection.OutputCRS, selection.OutputWGS84Op, example)) {
        notes.push_back("Warning: " + reason);
    }
    rewriter.Stamp("Convert", comments, details.GetFileName(), parms_.StampTime);

    const std::vector<P1HeaderRecord> newHeader = rewriter.Export(output.FileName());
    // The exported header is decoded again, so the points follow the axis order and unit that were
    // really written.
    Px11HeaderRewriter written(newHeader, {});
    output_ = notationOf(written);
    // A larger unit needs more decimals for the same resolution. From metres to kilometres the
    // growth is 1000, its logarithm is 3, and "505231.6" becomes 505.2316.
    if (const double growth = output_.grid.unitFactor / input_.grid.unitFactor; growth >= 10) {
        moreDecimals_ = static_cast<int>(std::ceil(std::log10(growth)));
    }
    for (const P1HeaderRecord &record : newHeader) {
        output.WriteLine(record.text);
    }
    // Two passes: the first registers all planned lines, so that the second knows the type of a
    // point that stands ahead of its line's details.
    for (const P1HeaderRecord &record : rewriter.OtherLines()) { // the details of a line may follow its points
        Follow(record.text);
    }
    for (const P1HeaderRecord &record : rewriter.OtherLines()) {
        if (!record.text.starts_with("HC,1,9,")) { // goes with the old example point
            ConvertFields(WithNewCRSNumbers(record.text, rewriter.Header()), record.lineNumber);
        }
    }
    WriteText(output);
    return {};
}

// Updates what later lines rely on without converting or writing anything.
void ConvertCoordsP111Processor::Follow(std::string_view line) {
    if (IsP111DataLine(line)) {
        // Receivers that follow position lines belong to the shot already known. In a file that
        // has shown none so far, the receiver lines are followed as shots themselves.
        if (line[0] == 'R' && hasPositionLines_) {
            shotOfReceivers_.AddReceivers();
            return;
        }
        hasPositionLines_ = line[0] != 'R';
        line_.Assign(line);
        FollowShot();
        return;
    }
    if (KindOfLine(DataFormat::P111, line) == P1LineKind::Other) {
        shotOfReceivers_.FollowOther(line);
    }
    P111Line fields;
    fields.Assign(line);
    // The maps tell for each planned line whether its points are converted, keyed by the number
    // that the points carry. In N1 lines number and type are fields 4 and 3; two more identifier
    // fields and the description make them 7 and 6 in H2 lines.
    if (PreplotKind(fields) == 0 && PreplotShift(fields) > 0) { // which has a description, too
        p2PreplotLines_[IntegerOf(fields.Field(7))] = IsOn(types_.p2Preplots, fields.Field(6));
    } else if (PreplotKind(fields) == 0) {
        preplotLines_[IntegerOf(fields.Field(4))] = IsOn(types_.preplots, fields.Field(3));
    }
}

// Expects the line in line_. False means that the line is broken, or that it names no shot and
// none is known from before.
bool ConvertCoordsP111Processor::FollowShot() {
    P1LineHead head = HeadOfP111Line(line_.OriginalText());
    const bool isWhole = !IsBroken(line_);
    // Has to be worked out before the next line lowers isReadable, or a broken line would look as
    // if its head were the trouble.
    const bool namesShot = head.sp || !head.isReadable;
    head.isReadable = head.isReadable && isWhole;
    shotOfReceivers_.Follow(head, line_.OriginalText());
    if (head.sp && isWhole) {
        lineName = head.lineName;
        shotPoint = head.sp;
    }
    return isWhole && (namesShot || shotOfReceivers_.IsKnown());
}

// Fills fields_ with the places of the points to convert. False means that the line can't be used;
// true with no fields means that it goes out unchanged.
bool ConvertCoordsP111Processor::FindPoints(int lineNumber) {
    // Adds groups while both fields of the grid pair exist. An M1 line of 20 fields gets 7 and 16,
    // but not 25. A geographic place of 0 means that the group has none, so it isn't moved.
    const auto addGroups = [&](PointFields first, int step) {
        for (; first.grid < line_.FieldCount(); first.grid += step, first.geographic += first.geographic ? step : 0) {
            fields_.push_back(first);
        }
    };
    const std::string_view kind = Utils::Trim(line_.Field(1));
    const int preplotKind = PreplotKind(line_);
    const int shift = PreplotShift(line_);
    int leastFields = 0;
    bool isCut = false;
    bool isConverted = preplotKind > 0 && IsOn(shift > 0 ? p2PreplotLines_ : preplotLines_, line_.Field(3 + shift));
    fields_.clear();
    if (kind == "P1" || kind == "S1" || kind == "R1") {
        isCut = !FollowShot();
        if (!isCut && HasNoNumber(line_.Field(5))) {
            tally.withoutShot.Add(lineNumber);
        }
        const std::map<int, bool> &types = kind == "R1" ? types_.receivers : types_.positions;
        isConverted = IsOn(types, line_.Field(11));
        // Without a definition the CRS isn't known, so the line is counted and copied as it is.
        if (!isCut && !types.contains(IntegerOf(line_.Field(11)))) {
            tally.undefinedType.Add(lineNumber);
            return true;
        }
        fields_.push_back({13, 16});
        if (kind == "R1") {
            // Receivers have a grid pair only.
            addGroups({FieldsBeforeReceivers + FieldsOfFirstReceiver + 2}, FieldsOfFurtherReceiver);
        }
    } else if (kind == "M1") {
        isConverted = IsOn(types_.perimeters, line_.Field(3));
        addGroups({7, 10}, 9);
    } else if (preplotKind == 1) {
        // Enough for the first grid pair and its angles, which end at field 10, or 12 in an H2
        // line.
        leastFields = 10 + shift;
        addGroups({6 + shift, 9 + shift}, 8);
    } else if (preplotKind >= 2 && preplotKind <= 4) {
        leastFields = preplotKind == 2 ? 20 + shift : 0;
        // Two points with grid and angles each. For "H2,0,2,2" the shift makes them 11 and 14,
        // then 18 and 21, and at least 22 fields are required.
        fields_ = {{9 + shift, 12 + shift}, {16 + shift, 19 + shift}};
        if (preplotKind != 2) {
            fields_.push_back({22 + shift}); // the centre
        }
    } else if (preplotKind == 6) {
        fields_.push_back({8 + shift, 11 + shift});
        addGroups({17 + shift}, 6);
    }
    if (isCut || line_.FieldCount() < leastFields) {
        return false;
    }
    // The points are in a CRS that isn't being converted, so they are counted and left alone.
    if (!isConverted && !fields_.empty()) {
        tally.otherCRS.Add(lineNumber);
        fields_.clear();
    }
    return true;
}

void ConvertCoordsP111Processor::ConvertLine(std::string_view line, int lineNumber) {
    if (KindOfLine(DataFormat::P111, line) == P1LineKind::Other) { // maybe a position that has lost its first letter
        shotOfReceivers_.FollowOther(line);
        tally.unknown.Add(lineNumber);
    }
    // Such lines are dropped here. An unknown line isn't: it is counted above and still goes on to
    // the output.
    if (!line.starts_with("HC,1,")) { // describes the old CRS
        ConvertFields(line, lineNumber);
    }
}

void ConvertCoordsP111Processor::ConvertFields(std::string_view line, int lineNumber) {
    line_.Assign(line);
    // A planned line has to be registered before its points arrive, as they look up its type.
    if (PreplotKind(line_) == 0) {
        Follow(line);
    }
    const bool isDataLine = IsP111DataLine(line);
    tally.dataLines += isDataLine;
    if (!FindPoints(lineNumber)) {
        // Returns ahead of AppendTo, so the line is missing from the output and appears in the
        // tally instead.
        tally.unreadable.Add(lineNumber);
        return;
    }
    points_.Clear();
    // ReadPoint adds exactly one point when it returns true and none when it returns false. That
    // keeps fields_[i] and point i together, which the loop below relies on.
    std::erase_if(fields_, [&](PointFields fields) { return !ReadPoint(fields, lineNumber); });
    points_.Convert(parms_.EPSGSelection);
    for (std::size_t i = 0; i < fields_.size(); ++i) {
        if (WritePoint(fields_[i], i)) {
            ++(isDataLine ? tally.converted : tally.planned);
        } else {
            tally.failed.Add(lineNumber);
        }
    }
    line_.AppendTo(text);
    AddLine({});
}

// Prefers the grid pair and falls back on the angles when either grid value can't be read. False
// means that the group is blank and is to be left out.
bool ConvertCoordsP111Processor::ReadPoint(PointFields fields, int lineNumber) {
    // The flag counts as 0 or 1: with the northing first, the easting is the second field of the
    // pair.
    const std::string_view eastingText = line_.Field(fields.grid + input_.grid.northFirst);
    const std::string_view northingText = line_.Field(fields.grid + !input_.grid.northFirst);
    double easting = 0;
    double northing = 0;
    if (ReadFieldNumber(eastingText, easting) && ReadFieldNumber(northingText, northing)) {
        points_.Add(easting * toUnitOfCRS_, northing * toUnitOfCRS_);
        return true;
    }
    const auto angleText = [&](int coordinate) {
        return fields.geographic ? Utils::Trim(line_.Field(fields.geographic + coordinate - 1)) : std::string_view();
    };
    const auto readAngle = [&](int coordinate) {
        const std::string_view angle = angleText(coordinate);
        return angle.empty() ? NoValue : input_.geographic.ReadAngle(angle, coordinate);
    };
    if (IsBlankLine(eastingText) && IsBlankLine(northingText) && angleText(1).empty() && angleText(2).empty()) {
        return false;
    }
    const double latitude = readAngle(input_.geographic.northFirst ? 1 : 2);
    const double longitude = readAngle(input_.geographic.northFirst ? 2 : 1);
    if (latitude == NoValue || longitude == NoValue) { // half a pair, or what can't be read
        // Keeps the place in the list with a point that fails, so that the loss is counted and the
        // old values are cleared.
        points_.Add(NoNumber, NoNumber);
        return true;
    }
    tally.withoutGrid.Add(lineNumber, HasNoNumber(eastingText) || HasNoNumber(northingText));
    points_.AddGeographic(parms_.EPSGSelection, latitude, longitude);
    return true;
}

bool ConvertCoordsP111Processor::WritePoint(PointFields fields, std::size_t index) {
    const bool isConverted = !std::isnan(points_.eastings[index]);
    // Half a pair is filled up: the other axis may come first now.
    const auto hasPair = [&](int first) {
        return first != 0 && !(Utils::Trim(line_.Field(first)).empty() && Utils::Trim(line_.Field(first + 1)).empty());
    };
    // A pair that was blank stays blank. After a failed conversion both fields are emptied, as the
    // old values would pass for coordinates in the new CRS.
    for (int i = 0, count = hasPair(fields.grid) ? 2 : 0; i < count; ++i) {
        number_.Clear();
        if (isConverted) {
            // Keeps the decimals of the field, but at least one and at most nine, before those for
            // a larger unit are added: "505231" gets one, "505231.60" keeps two.
            const int decimals = DecimalsOf(Utils::Trim(line_.Field(fields.grid + i)));
            // True for the northing in either axis order: for the first field when north comes
            // first, for the second when it doesn't.
            number_.AddFixed((i == 0) == output_.grid.northFirst ? points_.northings[index] : points_.eastings[index],
                             std::clamp(decimals, 1, 9) + moreDecimals_);
        }
        line_.Set(fields.grid + i, number_.Text());
    }
    for (int i = 0, count = hasPair(fields.geographic) ? 2 : 0; i < count; ++i) {
        line_.Set(fields.geographic + i, isConverted ? P111AngleText(output_.geographic, i, points_.latitudes[index],
                                                                     points_.longitudes[index])
                                                     : "");
    }
    return isConverted;
}

} // namespace Domain
