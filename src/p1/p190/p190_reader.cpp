/*
 * Opens a P1/90 file, sets up the line parser from its header and fills in the general info about
 * the line. The constructor does all that depends on the header alone: survey date, units,
 * projection and node descriptions. ScanFile then reads the first shots, and ScanLastShot finds
 * the end of the line and the direction of its shot points. The other methods answer from the
 * header records that the constructor has kept.
 */
#include "p1/p190/p190_reader.h"

#include "foundation/text/string_utils.h"
#include "p1/columns.h"
#include "p1/reader/header_geodetics.h"

namespace Domain {

namespace {

constexpr Columns SurveyDate{33, 80};

} // namespace

P190Reader::P190Reader(const std::string &fileName) : P1ReaderBase(fileName, DataFormat::P190) {
    if (!IsOpen()) {
        return;
    }
    const P1Header &header = lines_.Header();
    headerRecords_ = header.records;
    dataStart_ = header.end;
    dataStartLine_ = header.endLine;
    generalInfo_.surveyYear = FindSurveyYear(headerRecords_);
    generalInfo_.surveyYearKnown = generalInfo_.surveyYear != 0;
    const auto surveyDates = FindHeaderTexts("H0200", headerRecords_);
    // Of several such header lines the last one counts; without any the date is empty.
    generalInfo_.surveyDate = surveyDates.empty() ? std::string_view() : SurveyDate.Of(surveyDates.back());
    parser_.SetSurveyYear(generalInfo_.surveyYear, generalInfo_.surveyDate);
    datum_struct datum;
    projection_struct projection;
    P190ReaderGeodetics geodetics(datum, projection, units_);
    const bool hasProjection = geodetics.Read(headerRecords_);
    geodeticsFault_ = hasProjection ? "" : geodetics.GetFault();
    // Has to be done before data lines are parsed, since the header decides how their angles are
    // read.
    for (const P1HeaderRecord &record : headerRecords_) {
        parser_.TakeHeaderLine(record.text);
    }
    generalInfo_.gridUnitFactor = projection.grid_unit_factor;
    // A factor of 1 means a grid in metres, the unit in which the parser expects the false
    // northing.
    if (hasProjection && projection.grid_unit_factor == 1) {
        parser_.SetFalseNorthing(projection.false_northing, projection.origin_latitude);
    }
    generalInfo_.restoresNorthings = parser_.RestoresNorthings();
    SetParms(parms_);
}

void P190Reader::SetParms(const P1ReaderParms &parms) {
    P1ReaderBase::SetParms(parms);
    parser_.SetAllowShortLines(parms.AllowShortLines);
    // The descriptions depend on the option for short lines, so they are parsed anew with each
    // change. The header records must be there by then, which is why the constructor calls this
    // last.
    parser_.SetNodeDetails(ParseNodeDescriptions(headerRecords_, parms.AllowShortLines));
}

std::string P190Reader::GetSkippedLinesText() const {
    // A text that was cut off counts as one short line that the option wouldn't help. With it, one
    // short line gives no hint, but two do.
    const int cutLines = place_.cutOffText.empty() ? 0 : 1;
    const bool needsOption = place_.shortLines > cutLines && !parms_.AllowShortLines;
    return P1ReaderBase::GetSkippedLinesText() + (needsOption
                                                      ? " Lines shorter than 80 characters are read with the option "
                                                        "\"Allow short lines (UKOOA files)\" in Project / Edit Project."
                                                      : "");
}

int P190Reader::FindSequenceNumber(const App::SeqParms &seqParms, bool &fromHeader) {
    fromHeader = false;
    return GetLineSequence(seqParms);
}

const std::vector<P1HeaderRecord> &P190Reader::GetHeaderRecords() {
    if (formatChecker_) {
        for (P1HeaderRecord &record : headerRecords_) {
            // Without this, each call would add the same messages once more.
            record.messages.clear();
            formatChecker_->CheckHeaderRecord(record);
        }
    }
    return headerRecords_;
}

void P190Reader::PrepareFormatChecking(P1FormatCheckParms &checkParms) const {
    checkParms.gridUnitCode = units_.gridUnitCode;
    checkParms.heightUnitCode = units_.heightUnitCode;
    checkParms.angleUnitCode = units_.angularUnitCode;
}

std::vector<std::string> P190Reader::GetVerticalDatums() {
    const auto lines = FindHeaderTexts("H1700", headerRecords_);
    // Columns 33 to 56 of the first such line. The filled-up line is a temporary, so the text is
    // copied into a string before it goes.
    return lines.empty() ? std::vector<std::string>()
                         : std::vector{std::string(Utils::Trim(ColumnText(FullLine(lines.front()), 33, 24)))};
}

P1Geodetics P190Reader::MapGeodetics() { return MapHeaderGeodetics(headerRecords_, parms_.DatabasesFolder); }

P1ReaderWaypoints P190Reader::ReadWaypoints() {
    P1ReaderWaypoints waypoints;
    for (const std::string_view text : FindHeaderTexts("H2600 WAYPOINT (E, N)", headerRecords_)) {
        // Kept in a variable because the column texts only point into it. A coordinate that can't
        // be read becomes 0, and waypoints are numbered from 1.
        const std::string line = FullLine(text);
        waypoints.singlePositions.emplace_back(Utils::TextToFloatDef(ColumnText(line, 46, 10), 0),
                                               Utils::TextToFloatDef(ColumnText(line, 56, 10), 0),
                                               static_cast<int>(waypoints.singlePositions.size()) + 1);
    }
    return waypoints;
}

void P190Reader::ScanFile() {
    const PlaceKeeper place(*this);
    generalInfo_.dataStartPosition = dataStart_;
    if (!ScanFirstShots()) {
        return;
    }
    // The parser knows the day only after it has parsed a time, so this follows the scan.
    generalInfo_.firstDay = parser_.FirstDay();
    ApplyStreamerOffsets();
    hasShots_ = true;
}

void P190Reader::ScanLastShot() {
    const PlaceKeeper place(*this);
    const Run last = FindLastRun(generalInfo_.lineName);
    lastShotPosition_ = last.position;
    generalInfo_.lastSP = last.sp;
    // Compares with the first shot point, which must be known by now. From 1001 to 2000 gives 1,
    // from 2000 to 1001 gives -1, and so do equal numbers.
    generalInfo_.spDirection = generalInfo_.lastSP > generalInfo_.firstSP ? 1 : -1;
}

} // namespace Domain
