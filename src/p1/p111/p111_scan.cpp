/*
 * Gathers what a reader tells about a file beyond its single shots: general information, the last
 * shot, streamers, sequence number, preplot waypoints and vertical datums. Most of it comes from
 * the decoded header and the reference cache. The last shot is found by reading data lines
 * backwards from the end, and its results are compared with the first shot point and line name,
 * which must be known by then.
 */
#include "foundation/text/string_utils.h"
#include "p1/p111/p111_reader.h"
#include "px11/entities/entities_hc.h"
#include "px11/entities/entities_p1_definitions.h"
#include "px11/entities/entities_preplot.h"

#include <cmath>

namespace Domain {

namespace {

constexpr int SequenceAttribute = 8;

/// Makes waypoints of the points of preplot lines, in the grid that positions have.
class WaypointMaker {
  public:
    WaypointMaker(const Px11Header &header, const P111RefCache &refs) {
        // Needed only while the lines are set up. The CRS pointers kept in `lines_` belong to
        // `refs`, which must outlive the maker.
        std::map<int, const Px11::P1_N1PreplotRecordTypeDefinition *> types;
        for (const auto &type : header.All<Px11::P1_N1PreplotRecordTypeDefinition>()) {
            types[type.PreplotTypeReferenceNumber] = &type;
        }
        for (const auto &details : header.All<Px11::P1_PreplotLineDetails>()) {
            Line &line = lines_[details.PreplotLineReferenceNumber];
            line.name = details.PreplotLineName;
            // A line whose preplot type isn't defined keeps null CRSs, so its waypoints get a name
            // but no grid position.
            if (const auto type = types.find(details.PreplotTypeReferenceNumber); type != types.end()) {
                line.crs = {refs.FindCRS(type->second->CRSNumberA), refs.FindCRS(type->second->CRSNumberB)};
            }
        }
    }

    /// `coordinates` are the first two of CRS A and of CRS B.
    P1Waypoint Make(int lineNumber, const Px11::Variant &number,
                    const std::array<std::array<const Px11::Variant *, 2>, 2> &coordinates) const {
        P1Waypoint waypoint;
        waypoint.number = Utils::SaturatedToInt(Number(number, 0));
        const auto line = lines_.find(lineNumber);
        // A point of an unknown line has just its number.
        if (line == lines_.end()) {
            return waypoint;
        }
        waypoint.name = line->second.name;
        // The first projected CRS supplies the position. If it has northing first, easting is read
        // from the second coordinate. A coordinate without a number becomes -1.
        for (std::size_t i = 0; i < 2; ++i) {
            const CRSSummary *crs = line->second.crs[i];
            if (crs && crs->kind == CRSSummary::Kind::Projected) {
                waypoint.easting = Number(*coordinates[i][crs->northFirst ? 1 : 0], -1);
                waypoint.northing = Number(*coordinates[i][crs->northFirst ? 0 : 1], -1);
                break;
            }
        }
        return waypoint;
    }

  private:
    struct Line {
        std::string name;
        std::array<const CRSSummary *, 2> crs{};
    };
    static double Number(const Px11::Variant &value, double valueOfNone) {
        // The parameter is a copy that doubles as the result, so it keeps the fallback value when
        // nothing is parsed.
        Utils::ParseDouble(value.GetText(), valueOfNone);
        return valueOfNone;
    }

    std::map<int, Line> lines_;
};

/// Segments of one line that follow one another share a point.
void AddSegmentEnd(const P1Waypoint &end, std::vector<P1Waypoint> &ends) {
    // Only the last point is compared. On the same line, 1000.4 after 1000 is the same place if
    // the northings agree too, while 1001 is a new point because a difference of 1 is enough.
    if (ends.empty() || end.name != ends.back().name || std::abs(end.easting - ends.back().easting) >= 1 ||
        std::abs(end.northing - ends.back().northing) >= 1) {
        ends.push_back(end);
    }
}

} // namespace

void P111Reader::ScanFile() {
    const PlaceKeeper place(*this);
    generalInfo_.dataStartPosition = dataStart_;
    generalInfo_.revision = revision_;
    for (const auto &project : decoded_.header.All<Px11::HC_ProjectName>()) {
        // With several project records the last one sets the year; 0 means unknown.
        generalInfo_.surveyYear = project.StartDateOfProject.Decode().year;
    }
    generalInfo_.surveyYearKnown = generalInfo_.surveyYear != 0;
    // Without a grid CRS the factor is 1, so values stay unscaled.
    generalInfo_.gridUnitFactor = refs_->GridCRS() ? refs_->GridCRS()->unitFactor : 1;
    generalInfo_.streamers = FindStreamers();
    // Without first shots `hasShots_` isn't set and the streamers stay unsorted.
    if (!ScanFirstShots()) {
        return;
    }
    generalInfo_.streamers.SortByAcrossOffset();
    hasShots_ = true;
}

void P111Reader::ScanLastShot() {
    const PlaceKeeper place(*this);
    const Run last = FindLastRun();
    lastShotPosition_ = last.position;
    // A last run without a shot point counts as the first one, which makes the direction 1. From
    // 1001 to 950 it is -1.
    generalInfo_.lastSP = last.sp ? *last.sp : generalInfo_.firstSP;
    generalInfo_.spDirection = generalInfo_.lastSP >= generalInfo_.firstSP ? 1 : -1;
    // The name in the data line is still escaped, so it is decoded before the comparison.
    generalInfo_.hasSeveralLines =
        !last.lineName.empty() && Utils::DecodeUnicodeEscapes(last.lineName) != generalInfo_.lineName;
}

// Collects the lines of a shot from its end to its start. When a line of another shot turns up,
// the run is complete: it is returned if at least one of its lines could be decoded, otherwise it
// is discarded and the search goes on with the earlier shot.
P111Reader::Run P111Reader::FindLastRun() {
    const auto isReadable = [this](std::string_view line) {
        // Decodes into a shot that is thrown away; only the success matters.
        P1Shot shot;
        P1ShotFiller filler(shot);
        return DecodeLine(line, {}, filler);
    };
    Run run;
    ShotAtHand atHand;
    bool isNextReadable = false; // lines without a shot point belong to those before them
    P1Line line;
    lines_.MoveToEnd();
    while (lines_.Position() > dataStart_ && lines_.Previous(line)) {
        const P1LineHead head = HasPositions(line.kind) ? HeadOfP111Line(line.text) : P1LineHead{.isReadable = false};
        if (!head.isReadable) {
            continue;
        }
        // One readable line is enough for a run, so decoding stops once there is one. The result
        // waits in the flag until a line with a shot point shows which run it belongs to.
        isNextReadable = isNextReadable || (!run.isReadable && isReadable(line.text));
        if (!head.sp) {
            continue;
        }
        if (atHand.IsEndedBy(head)) {
            if (run.isReadable) {
                return run;
            }
            run = {};
            atHand = {};
        }
        atHand.Add(head);
        // Overwritten at each step backwards, so in the end these describe the earliest line of
        // the run that has a shot point.
        run.lineName = head.lineName;
        run.sp = head.sp;
        run.position = line.position;
        run.isReadable = run.isReadable || isNextReadable;
        isNextReadable = false;
    }
    // The first shot has what stands before its first shot point, too.
    run.isReadable = run.isReadable || isNextReadable;
    // The start of the data was reached: the run begins there, or at -1 if none of its lines was
    // readable.
    run.position = run.isReadable ? dataStart_ : -1;
    return run;
}

P1Streamers P111Reader::FindStreamers() const {
    P1Streamers streamers;
    for (const ObjectSummary &object : refs_->Objects()) {
        if (object.nodeType == NodeType::Streamer) {
            streamers.AddStreamer(object.shortName, object.numbers.streamerNumber);
            streamers.SetStreamerDetails(object.numbers.streamerNumber, object.across, object.along, object.above);
        }
    }
    return streamers;
}

std::optional<int> StatedSequenceNumber(const Px11Header &header) {
    std::optional<int> stated;
    for (const auto &attribute : header.All<Px11::P1_FileContentsAttribute>()) {
        // A value that isn't a number is passed over, and of several good ones the last counts.
        if (double number = 0; attribute.AttributeReferenceNumber == SequenceAttribute &&
                               Utils::ParseDouble(attribute.AttributeValue.GetText(), number)) {
            stated = Utils::SaturatedToInt(number);
        }
    }
    return stated;
}

int P111Reader::FindSequenceNumber(const App::SeqParms &seqParms, bool &fromHeader) {
    const std::optional<int> stated = StatedSequenceNumber(decoded_.header);
    // Tests for presence and not for the value, so a stated 0 also counts as coming from the
    // header.
    fromHeader = stated.has_value();
    return stated ? *stated : GetLineSequence(seqParms);
}

P1ReaderWaypoints P111Reader::ReadWaypoints() {
    // Has to come first, because the maker takes in the header's preplot lines when it is
    // constructed.
    ReadLatePreplotLines();
    const WaypointMaker maker(decoded_.header, *refs_);
    P1ReaderWaypoints waypoints;
    for (const auto &e : decoded_.header.All<Px11::P1_PreplotLine_SinglePositionRecord>()) {
        waypoints.singlePositions.push_back(
            maker.Make(e.PreplotLineReferenceNumber, e.PreplotPointNumber,
                       {{{&e.CoordinateA1, &e.CoordinateA2}, {&e.CoordinateB1, &e.CoordinateB2}}}));
    }
    for (const auto &e : decoded_.header.All<Px11::P1_PreplotLine_StraightLineSegmentRecord>()) {
        // Both ends of each segment are offered: segments from 1 to 2 and from 2 to 3 on one line
        // give three points, not four.
        AddSegmentEnd(maker.Make(e.PreplotLineReferenceNumber, e.StartPointNumber,
                                 {{{&e.StartPointCoordinateA1, &e.StartPointCoordinateA2},
                                   {&e.StartPointCoordinateB1, &e.StartPointCoordinateB2}}}),
                      waypoints.lineSegments);
        AddSegmentEnd(maker.Make(e.PreplotLineReferenceNumber, e.EndPointNumber,
                                 {{{&e.EndPointCoordinateA1, &e.EndPointCoordinateA2},
                                   {&e.EndPointCoordinateB1, &e.EndPointCoordinateB2}}}),
                      waypoints.lineSegments);
    }
    return waypoints;
}

std::vector<std::string> P111Reader::GetVerticalDatums() {
    const PlaceKeeper place(*this);
    std::vector<std::string> datums;
    const P1ShotPtr shot = GetFirstShot();
    // Without a first shot the loop runs over an empty list.
    for (const P1Record &record : shot ? shot->GetRecords() : std::vector<P1Record>()) {
        // The depth code is the CRS number listed for the depth field that the record's depth came
        // from.
        const CRSSummary *crs = refs_->FindCRS(record.depthCode);
        if (crs && crs->kind == CRSSummary::Kind::Vertical) {
            datums.push_back("Record " + record.GetShortName() + " has vertical datum: " + crs->name);
        }
    }
    return datums;
}

} // namespace Domain
