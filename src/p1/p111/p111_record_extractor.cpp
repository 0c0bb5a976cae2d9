/*
 * Turns one decoded P1, S1 or R1 line into records of a shot. `AddRecords` picks the kind of
 * entity, the texts go as views into a `P111Fields`, and `AddRecord` makes the line's first record
 * from them, asking the header cache which CRS holds the grid position, which the angles, and
 * which additional values are depths. Further receivers of an R1 line are filled from a copy of
 * that first record and share its extras. Blank values are normal, whereas malformed ones raise a
 * counter. The counter, the undefined types and the last time read persist from line to line.
 */
#include "p1/p111/p111_record_extractor.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "p1/field.h"
#include "px11/entities/entities_p1.h"
#include "px11/records/record.h"

#include <algorithm>

namespace Domain {

namespace {

// Blank and malformed texts both come back as `NoValue`; `IsUnreadable` tells them apart where
// that matters.
double ReadNumber(std::string_view text) {
    double value = NoValue;
    Utils::ParseDouble(text, value);
    return value;
}

double ValueOr(double value, double valueOfNone) { return value == NoValue ? valueOfNone : value; }

/// One value of an additional data field, "125.3;8.1"; empty where the line lacks it.
std::string_view ExtensionText(std::string_view text, const P111RecordType::Extension &extension) {
    // Drops one value with its semicolon at each step: in "125.3;8.1" index 1 leaves "8.1", while
    // index 2 finds no second semicolon and gives an empty text.
    for (int i = 0; i < extension.index; ++i) {
        const std::size_t end = text.find(';');
        if (end == std::string_view::npos) {
            return {};
        }
        text.remove_prefix(end + 1);
    }
    // An index of -1 skips the loop, so without this test a field that the records don't have
    // would return the first value.
    return extension.index < 0 ? std::string_view() : text.substr(0, text.find(';'));
}
double ExtensionValue(std::string_view text, const P111RecordType::Extension &extension) {
    return ReadNumber(ExtensionText(text, extension));
}

// `first` and `second` come in the axis order of the CRS. Where northing is first, 6500000 and
// 450000 become northing 6500000 and easting 450000.
void SetGridPosition(double first, double second, const CRSSummary &crs, P1Record &record) {
    record.easting = crs.northFirst ? second : first;
    record.northing = crs.northFirst ? first : second;
}

// A blank text is no error, only one that has content and yields no number.
bool IsUnreadable(std::string_view text) { return !text.empty() && ReadNumber(text) == NoValue; }

bool HasUnreadableDepth(const P111Fields &fields, const P111RecordType &type) {
    const auto isUnreadable = [&](const P111RecordType::Extension &depth) {
        // Trimmed, so that spaces between two semicolons count as blank and not as unreadable.
        return IsUnreadable(Utils::Trim(ExtensionText(fields.additionalData, depth)));
    };
    // Receivers have their depth in the third coordinate of CRS A, the other kinds have it in
    // their additional data.
    return fields.kind == 'R' ? IsUnreadable(fields.coordinates[2])
                              : isUnreadable(type.waterDepth) || isUnreadable(type.pointDepth);
}

/// False when there is one that can't be read.
bool SetAngles(std::string_view first, std::string_view second, const CRSSummary &crs, P1Record &record) {
    const double angle1 = crs.ReadAngle(first, 1);
    const double angle2 = crs.ReadAngle(second, 2);
    // The position needs both angles; a lone readable one is dropped. If the other text is blank
    // the result is still true, as nothing was malformed.
    if (angle1 != NoValue && angle2 != NoValue) {
        record.latitude = crs.northFirst ? angle1 : angle2;
        record.longitude = crs.northFirst ? angle2 : angle1;
        record.hasGeographic = true;
    }
    return (angle1 != NoValue || first.empty()) && (angle2 != NoValue || second.empty());
}

/// False when there is a coordinate that can't be read.
bool SetPosition(const P111Fields &fields, const P111RecordType &type, P1Record &record) {
    // Starts with no grid position and a blank height, which is what stays for a type without a
    // projected CRS.
    record.easting = NoValue;
    record.northing = NoValue;
    record.hasBlankHeight = true;
    bool isReadable = true;
    if (type.projected >= 0) {
        const auto place = static_cast<std::size_t>(type.projected);
        // Each CRS has three coordinates, so place 1 starts at `coordinates[3]`, the first of CRS
        // B.
        const auto *text = &fields.coordinates[3 * place];
        SetGridPosition(ReadNumber(text[0]), ReadNumber(text[1]), *type.crs[place], record);
        // A blank coordinate passes here although the grid position is then incomplete; a
        // malformed one doesn't.
        isReadable = record.HasGrid() || (!IsUnreadable(text[0]) && !IsUnreadable(text[1]));
        const double height = ReadNumber(text[2]);
        // A blank height is stored as 0, so only `hasBlankHeight` still tells it from a real
        // height of 0.
        record.projectedHeight = ValueOr(height, 0);
        record.hasBlankHeight = height == NoValue;
    }
    if (type.geographic >= 0) {
        const auto place = static_cast<std::size_t>(type.geographic);
        const auto *text = &fields.coordinates[3 * place];
        // `SetAngles` stands first because `&&` would skip it after a malformed grid position, and
        // latitude and longitude would be lost.
        isReadable = SetAngles(text[0], text[1], *type.crs[place], record) && isReadable;
        record.geographicHeight = ValueOr(ReadNumber(text[2]), 0);
    }
    return isReadable;
}

void SetReceiverDepth(double depth, P1Record &record) {
    // Unlike the heights, a blank receiver depth stays `NoValue` and isn't turned into 0.
    record.depth = depth;
    record.hasBlankDepth = depth == NoValue;
}

// Needs `SetPosition` to have run, as the depth falls back on the projected height. Point depth is
// applied after water depth and wins in the record: with a water depth of 125.3 and a point depth
// of 8.1, the record gets 8.1 and the CRS number of the point depth, while the extras keep both.
void SetDepth(const P111Fields &fields, const P111RecordType &type, P1RecordExtras &extras, P1Record &record) {
    const double waterDepth = ExtensionValue(fields.additionalData, type.waterDepth);
    const double pointDepth = ExtensionValue(fields.additionalData, type.pointDepth);
    const double tide = ExtensionValue(fields.additionalData, type.tide);
    record.depth = record.projectedHeight;
    // Blank only if neither the height nor one of the two depth fields has a value.
    record.hasBlankDepth = record.hasBlankHeight && waterDepth == NoValue && pointDepth == NoValue;
    if (waterDepth != NoValue) {
        extras.waterDepthSet = true;
        extras.waterDepthValue = record.depth = waterDepth;
        extras.waterDepthCode = record.depthCode = type.waterDepth.number;
    }
    if (pointDepth != NoValue) {
        extras.pointDepthSet = true;
        extras.pointDepthValue = record.depth = pointDepth;
        extras.pointDepthCode = record.depthCode = type.pointDepth.number;
    }
    // The tide goes to the extras alone; the depth isn't corrected by it.
    if (tide != NoValue) {
        extras.tideSet = true;
        extras.tideValue = tide;
    }
}

void SetTime(const P111Time &time, P1Record &record) {
    record.time = time.time;
    record.day = time.day;
    record.microseconds = time.microseconds;
    record.hasMicroseconds = time.hasMicroseconds;
}

/// Values without data type, as long as the line wasn't checked.
ErrorEllipse ErrorEllipseOf(const auto &entity) {
    // Blank and malformed values both count as 0 and don't raise the unreadable count.
    const auto value = [](const Px11::Variant &variant) { return ValueOr(ReadNumber(variant.GetText()), 0); };
    return {value(entity.ErrorEllipseSemiMajorAxis), value(entity.ErrorEllipseSemiMinorAxis),
            value(entity.ErrorEllipseAzimuth), value(entity.ErrorEllipseVerticalAxis)};
}

/// What all kinds of line have. The texts are good as long as the entity.
P111Fields FieldsOf(const auto &entity, char kind) {
    // Object, object names, receiver number and additional data are stored differently in each
    // kind of entity, so the callers fill them in.
    P111Fields fields;
    fields.kind = kind;
    fields.lineName = entity.AcquisitionLineName;
    fields.preplotLineName = entity.PreplotLineName;
    fields.preplotPoint = entity.PreplotPointNumber.GetText();
    fields.index = entity.IndexNumber == Px11::NullInteger ? -1 : entity.IndexNumber;
    fields.time = entity.Time.GetText();
    fields.recordType = entity.RecordTypeNumber;
    fields.coordinates = {entity.CoordinateA1.GetText(), entity.CoordinateA2.GetText(), entity.CoordinateA3.GetText(),
                          entity.CoordinateB1.GetText(), entity.CoordinateB2.GetText(), entity.CoordinateB3.GetText()};
    return fields;
}

} // namespace

void P111ReaderRecordExtractor::AddRecords(PxRecord &line, const P1LinePlace &place, bool firstOnly,
                                           bool withErrorEllipses, P1ShotFiller &shot) {
    // Only the first kind found is used, and for P1 and S1 only its first entity.
    if (const auto *nodes = line.EntitiesOf<Px11::P1_PositionRecord>()) {
        AddNodeRecord(nodes->front(), place, withErrorEllipses, shot);
    } else if (const auto *sources = line.EntitiesOf<Px11::P1_FiredEnergySourcePositionRecord>()) {
        AddNodeRecord(sources->front(), place, withErrorEllipses, shot);
    } else if (const auto *receivers = line.EntitiesOf<Px11::P1_ReceiverPositionRecord>()) {
        AddReceivers(*receivers, place, firstOnly, withErrorEllipses, shot);
    }
}

template <class Entity>
void P111ReaderRecordExtractor::AddNodeRecord(const Entity &entity, const P1LinePlace &place, bool withErrorEllipses,
                                              P1ShotFiller &shot) {
    // The fields hold views of these two strings, so both must stay alive until `AddRecord`
    // returns.
    const std::string names = Utils::JoinStrings(entity.ObjectShortNames, " + ");
    const std::string additionalData = entity.AdditionalDataFields.ToText();
    P111Fields fields = FieldsOf(entity, Entity::type == Px11::RecordType::S1 ? 'S' : 'P');
    fields.hasSeveralObjects = entity.ObjectReferenceNumbers.size() > 1;
    fields.object = entity.ObjectReferenceNumbers.empty() ? -1 : entity.ObjectReferenceNumbers.front();
    fields.objectNames = names;
    fields.additionalData = additionalData;
    P1RecordExtras &extras = AddRecord(fields, place, shot);
    if (withErrorEllipses) {
        SetErrorEllipses(std::array{ErrorEllipseOf(entity)}, extras);
    }
}

void P111ReaderRecordExtractor::AddReceivers(const std::vector<Px11::P1_ReceiverPositionRecord> &receivers,
                                             const P1LinePlace &place, bool firstOnly, bool withErrorEllipses,
                                             P1ShotFiller &shot) {
    // Where this line's records begin in the shot; further receivers get their index relative to
    // it.
    const int firstIndex = shot.Count();
    const P111RecordType &type = refs_.ReceiverType(receivers.front().RecordTypeNumber);
    P111Fields fields = FieldsOf(receivers.front(), 'R');
    fields.object = receivers.front().ObjectReferenceNumber;
    fields.receiver = receivers.front().ReceiverGroupNumber.GetText();
    // The first record is made even if its receiver has no usable number, because the further ones
    // take their time, place, object numbers and extras from it.
    P1RecordExtras &extras = AddRecord(fields, place, shot);
    // Has to be a copy, since the record itself may be removed just below.
    const P1Record first = shot.Record(firstIndex); // has what all share
    if (HasNoNumber(fields.receiver)) {
        shot.RemoveLastRecord();
    }
    std::vector<ErrorEllipse> ellipses;
    for (const Px11::P1_ReceiverPositionRecord &entity : receivers) {
        // `AddRecord` has dealt with the first receiver already, so in this loop it only gets its
        // number checked and its error ellipse collected.
        const bool isFirst = &entity == &receivers.front();
        const std::string &number = entity.ReceiverGroupNumber.GetText();
        const std::string &text1 = entity.CoordinateA1.GetText();
        const std::string &text2 = entity.CoordinateA2.GetText();
        const bool isBlank =
            !entity.ReceiverGroupNumber.IsSet() && !entity.CoordinateA1.IsSet() && !entity.CoordinateA2.IsSet();
        if (!isFirst && isBlank) { // spreadsheets fill lines up with commas
            continue;
        }
        // Applies to the first receiver too, whose record was removed above.
        if (HasNoNumber(number)) {
            ++unreadableCount_;
            continue;
        }
        if (!isFirst) {
            // Adds at most 1 for a receiver, however many of its three texts are malformed. It
            // comes before the `firstOnly` test, so that receivers which get no record are counted
            // as well.
            unreadableCount_ += type.projected == 0 && (IsUnreadable(text1) || IsUnreadable(text2) ||
                                                        IsUnreadable(entity.CoordinateA3.GetText()));
            // Testing the count of records, not the place in the line, lets a later receiver step
            // in when the first one was removed.
            if (firstOnly && shot.Count() > firstIndex) {
                continue;
            }
            // With 480 records before this line, the second receiver gets index 1, or 0 if the
            // first one was removed.
            const int index = shot.Count() - firstIndex;
            P1Record &record = shot.AddRecord();
            SetReceiver(
                {ReadNumber(number), {ReadNumber(text1), ReadNumber(text2), ReadNumber(entity.CoordinateA3.GetText())}},
                first, index, type, record);
            // `SetReceiver` sets grid positions only; latitude and longitude are added here when
            // CRS A is the geographic one.
            if (type.geographic == 0) {
                unreadableCount_ += !SetAngles(text1, text2, *type.crs[0], record);
            }
        }
        // Only receivers that have a record get this far, which keeps the ellipses in step with
        // the record indexes.
        if (withErrorEllipses) {
            ellipses.push_back(ErrorEllipseOf(entity));
        }
    }
    SetErrorEllipses(ellipses, extras);
}

void P111ReaderRecordExtractor::SetErrorEllipses(std::span<const ErrorEllipse> ellipses, P1RecordExtras &extras) {
    // One ellipse that differs from the default is enough to store them all, so that their places
    // still match the records. Otherwise the extras stay as they were.
    if (std::ranges::any_of(ellipses, [](const ErrorEllipse &ellipse) { return ellipse != ErrorEllipse(); })) {
        extras.errorEllipses = std::make_shared<std::vector<ErrorEllipse>>(ellipses.begin(), ellipses.end());
    }
}

P1RecordExtras &P111ReaderRecordExtractor::AddRecord(const P111Fields &fields, const P1LinePlace &place,
                                                     P1ShotFiller &shot) {
    const bool isReceiver = fields.kind == 'R';
    const P111RecordType &type =
        isReceiver ? refs_.ReceiverType(fields.recordType) : refs_.PositionType(fields.recordType);
    // The record is added all the same, without a CRS or a defined time system. `try_emplace`
    // keeps the first line number when the type turns up again.
    if (!type.isDefined) {
        const std::string name =
            (isReceiver ? "R1 record type " : "P1/S1 record type ") + std::to_string(fields.recordType);
        undefinedTypes_.try_emplace(name, place.lineNumber);
    }
    shot.SetLineName(fields.lineName);
    P1Record &record = shot.AddRecord();
    record.formatCode = DataFormat::P111;
    record.sp = place.sp;
    record.lineNumber = place.lineNumber;
    record.streamPosition = place.position;
    SetTime(ReadTime(fields.time, type.timeSystem), record);
    unreadableCount_ += !SetPosition(fields, type, record);

    auto sharedExtras = std::make_shared<P1RecordExtras>();
    P1RecordExtras &extras = *sharedExtras;
    extras.preplotLineName = fields.preplotLineName;
    extras.preplotPointNumber = ValueOr(ReadNumber(fields.preplotPoint), -1);
    extras.indexNumber = fields.index;
    SetNode(fields, extras, record);
    if (isReceiver) {
        SetReceiverDepth(ReadNumber(fields.coordinates[2]), record);
    } else {
        SetDepth(fields, type, extras, record);
    }
    // A malformed depth counts only if no other source gave one: a bad water depth beside a good
    // point depth adds nothing.
    unreadableCount_ += record.hasBlankDepth && HasUnreadableDepth(fields, type);
    // Moving the pointer leaves the extras where they are, so the returned reference stays good as
    // long as a record holds them.
    record.SetExtras(std::move(sharedExtras));
    return extras;
}

void P111ReaderRecordExtractor::SetNode(const P111Fields &fields, P1RecordExtras &extras, P1Record &record) const {
    const ObjectSummary *object = refs_.FindObject(fields.object);
    // Several objects have no single reference, hence -1, though the node type of a P1 line still
    // comes from the first of them.
    record.objectReference = fields.hasSeveralObjects ? -1 : fields.object;
    record.nodeType = fields.kind == 'R'   ? NodeType::Receiver
                      : fields.kind == 'S' ? NodeType::FiringSource
                      : object             ? object->nodeType
                                           : NodeType::Unknown;
    // The object of a receiver is taken as its streamer, so the object's node number becomes the
    // streamer number.
    if (fields.kind == 'R') {
        record.numbers.vesselNumber = object ? object->numbers.vesselNumber : 0;
        record.numbers.streamerNumber = object ? object->numbers.nodeNumber : 0;
        record.SetReceiverNumber(Utils::SaturatedToInt(ReadNumber(fields.receiver)));
    } else if (object && !fields.hasSeveralObjects) {
        record.numbers = object->numbers;
        extras.name = object->name;
        extras.shortName = object->shortName;
    } else {
        // Joined names such as "G1 + G2" serve as short name; without names the reference does, so
        // object 12 becomes "12".
        extras.shortName = fields.objectNames.empty() ? std::to_string(fields.object) : fields.objectNames;
    }
    // Has to follow the branches above, as they may replace all of `numbers`.
    if (fields.kind == 'S') {
        record.numbers.sourceNumber = record.numbers.nodeNumber;
    }
}

void P111ReaderRecordExtractor::SetReceiver(const Receiver &receiver, const P1Record &first, int index,
                                            const P111RecordType &type, P1Record &record) {
    // Shared values are copied one by one, because copying the whole record would also carry over
    // the first receiver's coordinates and depth.
    record.sp = first.sp;
    record.lineNumber = first.lineNumber;
    record.streamPosition = first.streamPosition;
    record.time = first.time;
    record.day = first.day;
    record.microseconds = first.microseconds;
    record.hasMicroseconds = first.hasMicroseconds;
    record.geographicHeight = first.geographicHeight;
    record.objectReference = first.objectReference;
    record.nodeType = NodeType::Receiver;
    record.formatCode = DataFormat::P111;
    record.numbers = first.numbers;
    // A negative number is stored as 0.
    record.numbers.receiverNumber = std::max(Utils::SaturatedToInt(receiver.number), 0);
    record.positionIndex = index;
    record.ShareExtras(first);
    record.easting = NoValue;
    record.northing = NoValue;
    SetReceiverDepth(receiver.coordinates[2], record);
    // Further receivers have coordinates of CRS A alone, so they have a grid position and a height
    // only if that CRS is the projected one. The third coordinate then serves as both depth and
    // height.
    record.hasBlankHeight = record.hasBlankDepth || type.projected != 0;
    if (type.projected == 0) {
        SetGridPosition(receiver.coordinates[0], receiver.coordinates[1], *type.crs[0], record);
        record.projectedHeight = ValueOr(record.depth, 0);
    }
}

const P111Time &P111ReaderRecordExtractor::ReadTime(std::string_view text, const TRSSummary &system) {
    // Parses only when the text or the time system differs from the last call. The result refers
    // to the cached time and changes with the next parse, so `AddRecord` copies it at once.
    if (text != timeText_ || system != timeSystem_) {
        timeText_ = text;
        timeSystem_ = system;
        time_ = system.Read(text);
    }
    return time_;
}

} // namespace Domain
