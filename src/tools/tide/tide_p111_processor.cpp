/*
 * Writes a P1/11 file anew with corrected depths. WriteHeader has to run first: it finds the CRS
 * numbers and the fields that hold depths, may replace the CRS, and fills positions_ and
 * receivers_, by which CorrectLine later treats the data lines. For a position line, BeginDataLine
 * sets the shot and the time, and CorrectFields goes through the depth fields. Text is copied in
 * stretches from uncopied_ on, so that what isn't replaced stays character for character as it
 * was.
 */
#include "tools/tide/tide_p111_processor.h"

#include "epsg/entities/epsg_entities.h"
#include "foundation/math/math_utils.h"
#include "foundation/process/threadable_process.h"
#include "foundation/streams/stream_writer.h"
#include "foundation/text/string_utils.h"
#include "p1/edit/px11_header_rewriter.h"
#include "p1/p111/p111_ref_cache.h"

#include <algorithm>

namespace Domain {

namespace {

constexpr int LineNameField = 3;
constexpr int PointField = 5;
constexpr int TimeField = 8;
constexpr int TypeField = 11;
// Three coordinates for each of up to three CRSs, hence three apart; the index is the same as in
// VerticalFields::coordinates.
constexpr std::array<int, 3> ThirdCoordinateFields = {15, 18, 21};
constexpr int ExtensionField = 27;

const EPSG::CoordRefSys &AsCRS(const EPSG::Entity *entity) { return dynamic_cast<const EPSG::CoordRefSys &>(*entity); }

bool IsDefinition(std::string_view line) {
    return std::ranges::any_of(std::array{"HC,1,4,0,", "HC,1,4,2,", "HC,1,6,1,", "H1,1,0,0,", "H1,2,0,0,"},
                               [&](const char *start) { return line.starts_with(start); });
}

/// Without outer blanks; a blank one is empty at its end.
std::string_view Bare(std::string_view text) {
    while (!text.empty() && text.front() <= ' ' && text.front() >= 0) {
        text.remove_prefix(1);
    }
    while (!text.empty() && text.back() <= ' ' && text.back() >= 0) {
        text.remove_suffix(1);
    }
    return text;
}

/// Of a field like "125.3;0.8", from 0; none beyond the last, or when the line lacks the field.
std::optional<std::string_view> ExtensionValue(std::string_view field, int place) {
    // Place 1 of "125.3;0.8" drops "125.3;" and leaves "0.8"; place 2 finds no further semicolon
    // and gives none.
    for (; place > 0; --place) {
        const std::size_t end = field.find(';');
        if (end == std::string_view::npos) {
            return std::nullopt;
        }
        field.remove_prefix(end + 1);
    }
    // A null data pointer marks a field the line lacks, while a field that is there but blank
    // gives an empty value, which may still be filled.
    return field.data() ? std::optional(Bare(field.substr(0, field.find(';')))) : std::nullopt;
}

} // namespace

// Keeps the output from stating fewer decimals than the first value that had some. After "12.50"
// least is 2, so "13.1" is written with 2 and "13.125" with 3.
int TideP111Processor::Decimals::For(std::string_view text) {
    const int own = DecimalsOf(text);
    if (least == 0 && !text.empty()) {
        least = own;
    }
    return std::max(own, least);
}

std::string TideP111Processor::SearchedPlaces() const {
    return (correction_.ReplacesTide() ? "in a tide field of CRS \"" : "in CRS \"") +
           file_.parms.ExistingVerticalCrs->GetName() + '"';
}

void TideP111Processor::WriteHeader(const std::vector<P1HeaderRecord> &header) {
    const EPSG::CoordRefSys &existing = AsCRS(file_.parms.ExistingVerticalCrs);
    const CRSNumbers vertical = FindVerticalCRS(file_.reader, existing);
    if (vertical.empty()) {
        throw std::runtime_error("The header doesn't define the existing vertical CRS, \"" + existing.name + "\".");
    }
    Px11HeaderRewriter rewriter(header, {});
    // The header may define the CRS under several numbers. The run works with one unit, so the
    // others have to agree with the first.
    HeightUnit unit = UnitOfVerticalCRS(rewriter.Header(), *vertical.begin());
    if (std::ranges::any_of(vertical,
                            [&](int crs) { return UnitOfVerticalCRS(rewriter.Header(), crs).Differs(unit); })) {
        throw std::runtime_error("The header defines \"" + existing.name + "\" in two different units.");
    }
    if (HasOtherDirection(rewriter.Header(), vertical, existing)) { // which the question before the run can't see
        file_.log.LogWarning("In this header the axis of \"" + existing.name +
                             "\" points the other way than in the chosen CRS. The numbers are taken as they stand: "
                             "check the signs.");
    }
    // Has to come before ReplaceCRS, which turns the references to the existing CRS, by which the
    // depth fields are found, to the new one.
    SetUpTypes(rewriter, vertical);
    if (file_.parms.replace_crs) {
        unit = ReplaceCRS(rewriter, vertical, unit);
    }
    LogUnit(unit);
    if (correction_.ReplacesTide()) {
        WarnOfTideReplacement();
    }
    // Remembers the definitions for CheckOtherLine. With a replaced CRS the set stays empty, so
    // that even a repeat of the first header's definitions is refused.
    for (const P1HeaderRecord &record : header) {
        if (IsDefinition(record.text) && !file_.parms.replace_crs) {
            definitions_.insert(record.text);
        }
    }

    rewriter.Stamp("Bathymetry", DatedComments(), file_.details.GetFileName(), file_.stampTime);
    for (const auto &records : {rewriter.Export(file_.output.FileName()), rewriter.OtherLines()}) {
        for (const P1HeaderRecord &record : records) {
            file_.output.WriteLine(record.text);
        }
    }
}

// Maps type numbers to their depth fields and time system, so that a data line needs one lookup. A
// line whose type is missing here counts as unreadable.
void TideP111Processor::SetUpTypes(Px11HeaderRewriter &rewriter, const CRSNumbers &vertical) {
    const Px11Header &header = rewriter.Header();
    const VerticalTypes types = FindVerticalFields(
        header, vertical, {.replacesTide = correction_.ReplacesTide(), .replacesCRS = file_.parms.replace_crs});
    const P111RefCache references(header, rewriter.DataTypes(), header.FormatRevision());
    for (const auto &[number, fields] : types.positions) {
        positions_[number] = {fields, references.PositionType(number).timeSystem};
    }
    for (const auto &[number, fields] : types.receivers) {
        receivers_[number] = {fields, references.ReceiverType(number).timeSystem};
    }
}

HeightUnit TideP111Processor::ReplaceCRS(Px11HeaderRewriter &rewriter, const CRSNumbers &vertical,
                                         const HeightUnit &unit) {
    const EPSG::CoordRefSys &crs = AsCRS(file_.parms.NewVerticalCrs);
    Px11Header &header = rewriter.Header();
    CRSNumbers known = FindVerticalCRS(file_.reader, crs);
    // The new CRS may be in the header already and can then be used again, but not under a number
    // that is about to be replaced.
    std::erase_if(known, [&](int number) { return vertical.contains(number); });
    rewriter.Builder().SetEPSGDatabaseVersion(file_.parms.EpsgVersion);
    const int number = DefineVerticalCRS(header, rewriter.Builder(), crs, known);
    const HeightUnit newUnit = UnitOfVerticalCRS(header, number);
    if (!unit.IsKnown() || !newUnit.IsKnown()) {
        throw std::runtime_error(std::string("The CRS can't be replaced: the ") +
                                 (unit.IsKnown() ? "new" : "existing") + " one has no axis with a unit.");
    }
    if (unit.Differs(newUnit)) {
        if (correction_.ReplacesTide()) {
            throw std::runtime_error("The file's depths are in the unit " + unit.name +
                                     ", and replacing the tide changes no unit: make that in a run of its own.");
        }
        // From here on data lines are changed even when no correction is chosen. For feet to
        // metres the arguments are 0.3048 and 1.
        correction_.SetUnits(unit.metres, newUnit.metres);
    }
    if (HasPlannedHeights(header, vertical)) {
        file_.log.LogWarning("Preplot or perimeter points share a compound CRS with the positions. They get the new "
                             "vertical CRS, but their third coordinates stay as they are.");
    }
    ReplaceVerticalCRS(header, vertical, number, correction_.ReplacesTide());
    return newUnit;
}

void TideP111Processor::WarnOfTideReplacement() const {
    std::vector<std::string> names;
    for (const RecordTypes *types : {&positions_, &receivers_}) {
        for (const auto &[number, type] : *types) {
            // A negative tide place means that the type has no tide field. PrepareTideReplacement
            // leaves its lines alone, so types that do have depths are named here.
            if (type.fields.tide < 0 && type.fields.HasDepths()) {
                names.push_back((types == &positions_ ? "P1/S1 type " : "R1 type ") + std::to_string(number));
            }
        }
    }
    if (!names.empty()) {
        file_.log.LogWarning(std::string("Records without a tide field stay as they are") +
                             (file_.parms.replace_crs ? ", though under the new CRS: " : ": ") +
                             Utils::JoinStrings(names, ", ") + ".");
    }
    if (file_.parms.tide_operation == TideOperation::ReplaceTideByCorrection) {
        file_.log.LogWarning("The recorded tides are taken as reductions, but those of the output are corrections: "
                             "it is no input for either operation that replaces the tide.");
    }
}

/// A second header may give the numbers of the data lines another meaning, and would bring a replaced CRS back.
void TideP111Processor::CheckOtherLine(std::string_view line) const {
    // The comparison is by the whole text: a repeat of the header with the same lines passes,
    // unless the CRS is replaced.
    if (IsDefinition(line) && !definitions_.contains(line)) {
        throw std::runtime_error("Line " + std::to_string(lineNumber_) +
                                 " defines a CRS or a record type behind the first positions, which would not agree "
                                 "with the output's header. Split the file there first.");
    }
}

App::DateTime TideP111Processor::ReadTime(std::string_view text, const TRSSummary &system) {
    if (text == timeText_ && system == timeSystem_) {
        return time_;
    }
    timeText_ = text;
    timeSystem_ = system;
    const P111Time read = system.Read(text);
    time_ = read.day < 1 ? App::DateTime() : read.time;
    // An unset yearShift_ also differs from 0, so the first dated time gets in and works the shift
    // out; once it is 0, the years are left alone.
    if (!time_.IsNone() && yearShift_ != 0) {
        const int year = time_.Decode().year;
        // Worked out once: if the first time reads 2000 and FirstYear() is 2023, the shift is 23
        // for the rest of the file, and a time in 2001 becomes one in 2024.
        yearShift_ = yearShift_.value_or(file_.details.firstTime.GetYear() == 0 ? 0 : FirstYear() - year);
        const auto newYear = [](int of) { return App::DateTime::Encode(of, 1, 1).Days(); };
        // Keeps the day of the year and the time of day, not the date: 1 March 2023 is day 60, and
        // moved to 2024 it becomes 29 February.
        time_ = App::DateTime(time_.Days() + (newYear(year + *yearShift_) - newYear(year)));
    }
    return time_;
}

// Sets the shot and the time for the corrections and gives the line's type, or null for a line
// that can't be corrected. CorrectLine copies such a line as it is.
const TideP111Processor::RecordType *TideP111Processor::BeginDataLine(std::string_view line) {
    line_.Assign(line);
    const RecordTypes &types = line[0] == 'R' ? receivers_ : positions_;
    const auto type = types.find(Utils::TextToIntDef(line_.Field(TypeField), -1));
    const bool isSound = type != types.end() && !IsBroken(line_);
    const bool namesShot = line[0] != 'R' || !Bare(line_.Field(PointField)).empty(); // receivers may leave that to it
    P1LineHead head;
    if (namesShot) {
        head = HeadOfP111Line(line);
        head.isReadable = head.isReadable && isSound;
        shotOfReceivers_.Follow(head, line);
    } else {
        shotOfReceivers_.AddReceivers();
    }
    if (!isSound || (!namesShot && !shotOfReceivers_.IsKnown())) {
        unreadableLines_.Add(lineNumber_);
        return nullptr;
    }
    ++positionLines_;
    if (namesShot) {
        SetShot(Bare(line_.Field(LineNameField)), head.sp);
        // Cleared before the line is added, so that the first time of the new shot becomes
        // shotTime_.
        if (shot_.IsEndedBy(head)) {
            shot_ = {};
            shotTime_ = {};
        }
        shot_.Add(head);
    }
    const std::string_view timeText = Bare(line_.Field(TimeField));
    const App::DateTime time = ReadTime(timeText, type->second.timeSystem);
    shotTime_ = shotTime_.IsNone() ? time : shotTime_;
    SetTime(line[0] == 'R' && timeText.empty() ? shotTime_ : time);
    return &type->second;
}

void TideP111Processor::CorrectLine(P1LineKind kind, std::string_view line) {
    uncopied_ = line.data();
    if (!HasPositions(kind)) {
        CheckOtherLine(line);
        if (kind == P1LineKind::Other) {
            shotOfReceivers_.FollowOther(line);
            unreadableLines_.Add(lineNumber_);
        }
    } else if (const RecordType *const type = BeginDataLine(line)) {
        if (correction_.ReplacesTide() ? PrepareTideReplacement(type->fields)
                                       : correction_.Corrects() || correction_.ChangesUnit()) {
            CorrectFields(type->fields, line[0] == 'R');
        }
    }
    text_.Add({uncopied_, line.data() + line.size()});
}

bool TideP111Processor::ReadWholeValue(std::string_view text, const Decimals &decimals, double &value) {
    // A value that runs up to openEnd_ may be cut off. The count includes the point: with least 2,
    // "12.5" has 2 characters from the point on and is refused, "12.50" has 3 and is read.
    if (text.data() + text.size() == openEnd_ && decimals.least > 0 &&
        std::ssize(text.substr(std::min(text.find('.'), text.size()))) <= decimals.least) {
        unreadableValues_.Add(lineNumber_);
        return false;
    }
    return ReadValue(text, value);
}

bool TideP111Processor::PrepareTideReplacement(const VerticalFields &fields) {
    if (fields.tide < 0) {
        return false;
    }
    const auto text = ExtensionValue(line_.Field(ExtensionField), fields.tide);
    recordedTide_ = 0;
    if (!text) {
        unreadableLines_.Add(lineNumber_);
        return false;
    }
    const auto tide =
        text->empty() || ReadWholeValue(*text, tideDecimals_, recordedTide_) ? FindTideValue() : std::nullopt;
    if (tide) { // the depth goes with the tide as the line will state it
        tidePlaces_ = tideDecimals_.For(*text);
        // At 2 places a tide of 1.237 is written as 1.24, and the depths are changed with 1.24
        // too.
        dataTide_ = Utils::RoundToDecimals(*tide, tidePlaces_);
    }
    return tide.has_value();
}

// Goes through the line from left to right, since Replace copies the text between the last value
// and the next; a step back would ruin the line.
void TideP111Processor::CorrectFields(const VerticalFields &fields, bool isReceiverLine) {
    for (std::size_t crs = 0; crs < ThirdCoordinateFields.size(); ++crs) {
        if (fields.coordinates[crs]) {
            CorrectCoordinateField(ThirdCoordinateFields[crs]);
        }
    }
    CorrectExtensionValues(ExtensionField, fields);
    // Further receivers follow the extension field in blocks of equal length, with the third
    // coordinate 3 fields in and the extension at the block's end.
    for (int first = ExtensionField + 1; isReceiverLine && first < line_.FieldCount();
         first += FieldsOfFurtherReceiver) {
        if (fields.coordinates[0]) {
            CorrectCoordinateField(first + 3);
        }
        // Spreadsheets fill lines up with commas: those are no receivers.
        if (!fields.heights.empty() && !(Bare(line_.Field(first)).empty() && Bare(line_.Field(first + 1)).empty())) {
            CorrectExtensionValues(first + FieldsOfFurtherReceiver - 1, fields);
        }
    }
}

void TideP111Processor::CorrectCoordinateField(int number) {
    CorrectValue(Bare(line_.Field(number)), coordinateDecimals_, false);
}

// Walks the places in ascending order, again for Replace. heights has to be sorted: binary_search
// needs that, and its last entry bounds the loop.
void TideP111Processor::CorrectExtensionValues(int number, const VerticalFields &fields) {
    const int tidePlace = correction_.ReplacesTide() ? fields.tide : -1;
    const int lastPlace = std::max(tidePlace, fields.heights.empty() ? -1 : fields.heights.back());
    for (int place = 0; place <= lastPlace; ++place) {
        const auto text = ExtensionValue(line_.Field(number), place);
        if (text && std::ranges::binary_search(fields.heights, place)) {
            CorrectValue(*text, heightDecimals_, true);
        } else if (text && place == tidePlace && (text->empty() || dataTide_ != recordedTide_)) {
            Replace(*text, dataTide_, tidePlaces_);
        }
    }
}

void TideP111Processor::CorrectValue(std::string_view text, Decimals &decimals, bool isWaterDepth) {
    double depth = 0;
    std::optional<double> corrected;
    if (text.empty()) {
        // A blank water depth may be filled in; a blank coordinate stays blank.
        corrected = isWaterDepth ? FillBlankDepth() : std::nullopt;
    } else if (ReadWholeValue(text, decimals, depth)) {
        corrected = correction_.ReplacesTide() ? correction_.ReplaceTideInDepth(depth, recordedTide_, dataTide_)
                                               : CorrectDepth(depth);
    }
    if (!corrected) {
        return;
    }
    const int places = decimals.For(text);
    const double rounded = Utils::RoundToDecimals(*corrected, places);
    // A change lost in rounding leaves the text alone: 12.50 plus 0.002 is 12.50 again at 2
    // places.
    if (text.empty() || (rounded != depth && *corrected != depth)) {
        Replace(text, rounded, places);
    }
}

// The part has to lie in the current line and not before uncopied_. In "0.8;12.5" with 13.0 for
// the second value, "0.8;" is copied, "13.0" is added and uncopied_ moves behind "12.5". An empty
// part inserts the number where it stands.
void TideP111Processor::Replace(std::string_view part, double value, int decimals) {
    text_.Add({uncopied_, part.data()});
    text_.AddFixed(value, decimals);
    uncopied_ = part.data() + part.size();
}

} // namespace Domain
