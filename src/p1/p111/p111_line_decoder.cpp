/*
 * Reads a P1/11 data line field by field, straight from its text, and adds its records to a shot.
 * AddRecords walks a FieldCursor along the line: the fixed fields come first and make the first
 * record through the extractor, then repeated groups add receivers to an R1 line. Whatever isn't
 * plain makes it return false with the shot's record count as before, so the caller can read the
 * line another way. The cursor only points into the line, whose text must outlive it.
 */
#include "p1/p111/p111_line_decoder.h"

#include "foundation/text/number_text.h"
#include "p1/field.h"
#include "p1/plain_number.h"

#include <algorithm>
#include <utility>

namespace Domain {

namespace {

/// Blanks only, like the record layer.
std::string_view WithoutBlanks(std::string_view text) {
    // For a text of blanks the search gives npos, which is cut to the size here; in the next line
    // npos + 1 wraps to 0. Both end in an empty text.
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

/// Walks along the fields of a line.
class FieldCursor {
  public:
    explicit FieldCursor(std::string_view line) : next_(line.data()), end_(line.data() + line.size()) {}

    /// Behind the last field.
    bool IsAtEnd() const { return !next_; }
    /// Only blank fields follow, if any: some programs end all lines with commas.
    bool IsRestBlank() const {
        return !next_ || std::all_of(next_, end_, [](char c) { return c == ',' || c == ' '; });
    }

    // False if the line has fewer fields than asked for. Passing the last field itself still
    // succeeds and leaves the cursor at the end.
    bool Skip(int count) {
        for (; count > 0 && next_; --count) {
            MoveBehind(std::find(next_, end_, ','));
        }
        return count == 0;
    }
    /// The text of a field; empty, too, behind the last one.
    std::string_view Take() {
        const char *start = next_;
        // When a comma ended the field, next_ - 1 points to it; otherwise the field reaches to
        // end_.
        return Skip(1) ? WithoutBlanks({start, static_cast<std::size_t>((next_ ? next_ - 1 : end_) - start)})
                       : std::string_view();
    }
    /// A decimal number, or `NoValue` for a blank field.
    bool TakeNumber(double &value) {
        // From " -12.5 ,7" this takes -12.5 and moves on to the 7. With "12x" something other than
        // a blank or comma follows the digits, so it returns false and the cursor stays where it
        // was.
        if (!next_) {
            return false;
        }
        const char *first = BehindBlanks(next_);
        const bool isNegative = first != end_ && *first == '-';
        first += isNegative;
        const char *behind = ReadPlainNumber(first, end_, value);
        if (behind == first) {
            value = NoValue;
        } else if (isNegative) {
            value = -value;
        }
        behind = BehindBlanks(behind);
        if (behind != end_ && *behind != ',') {
            return false;
        }
        MoveBehind(behind);
        return true;
    }

  private:
    void MoveBehind(const char *comma) { next_ = comma == end_ ? nullptr : comma + 1; }
    const char *BehindBlanks(const char *next) const {
        while (next != end_ && *next == ' ') {
            ++next;
        }
        return next;
    }

    // Start of the next field. Null means behind the last one, while end_ means that an empty last
    // field is still to come, as after the comma in "P1,".
    const char *next_;
    const char *end_;
};

/// Whether the record layer takes the text as it is.
bool IsPlain(std::string_view text, std::string_view reserved) {
    return std::ranges::all_of(text, [reserved](char c) {
        return c >= ' ' && c <= '~' && c != '\\' && reserved.find(c) == std::string_view::npos;
    });
}
// A name with a colon is not plain, but a value such as a time or a coordinate may have one.
bool IsPlainText(std::string_view text) { return IsPlain(text, ":;&"); }
bool IsPlainValue(std::string_view text) { return IsPlain(text, ";&"); }

bool IsPlainNumber(std::string_view text) {
    double number = 0;
    return text.empty() || Utils::ParseDouble(text, number);
}

// A blank text leaves the value alone, so what the caller has set before stays.
bool ReadInteger(std::string_view text, int &value) { return text.empty() || Utils::ParseInt(text, value); }

/// Fields 2 to 18. False when one of them isn't plain.
bool ReadFields(FieldCursor &cursor, P111Fields &fields) {
    int version = 0;
    // The version must be blank or an integer, but its value is not used.
    if (!ReadInteger(cursor.Take(), version)) {
        return false;
    }
    fields.lineName = cursor.Take();
    fields.preplotLineName = cursor.Take();
    const std::string_view point = cursor.Take();
    fields.preplotPoint = cursor.Take();
    const std::string_view index = cursor.Take();
    fields.time = cursor.Take();
    const std::string_view object = cursor.Take();
    fields.objectNames = cursor.Take();
    const std::string_view recordType = cursor.Take();
    fields.receiver = cursor.Take();
    // Object and record type go straight to ParseInt, without the allowance for blanks that the
    // index has. The point is only checked, not handed on in the fields.
    bool isPlain = ReadInteger(index, fields.index) && Utils::ParseInt(object, fields.object) &&
                   Utils::ParseInt(recordType, fields.recordType) && IsPlainText(fields.lineName) &&
                   IsPlainText(fields.preplotLineName) && IsPlainText(fields.objectNames) && IsPlainValue(point) &&
                   IsPlainValue(fields.preplotPoint) && IsPlainValue(fields.time) &&
                   (fields.kind != 'R' || IsPlainNumber(fields.receiver));
    for (std::string_view &coordinate : fields.coordinates) {
        coordinate = cursor.Take();
        isPlain = isPlain && IsPlainValue(coordinate);
    }
    return isPlain;
}

/// Four fields; a blank one gives 0. False when one of them is no plain number.
bool ReadErrorEllipse(FieldCursor &cursor, ErrorEllipse &ellipse) {
    for (double *value : {&ellipse.semiMajorAxis, &ellipse.semiMinorAxis, &ellipse.azimuth, &ellipse.vertical}) {
        if (!cursor.TakeNumber(*value)) {
            return false;
        }
        *value = *value == NoValue ? 0 : *value;
    }
    return true;
}

} // namespace

bool IsP111DataLine(std::string_view line) {
    return line.size() >= 2 && line[1] == '1' && (line[0] == 'P' || line[0] == 'S' || line[0] == 'R');
}

int P111LineDecoder::StreamerOfLine(std::string_view line) const {
    FieldCursor cursor(line);
    // Starts as a number no object can have, since ObjectReader keeps references from 0 up.
    int reference = -1;
    cursor.Skip(8);
    Utils::ParseInt(cursor.Take(), reference);
    const ObjectSummary *object = refs_.FindObject(reference);
    return object ? object->numbers.nodeNumber : 0;
}

bool P111LineDecoder::AddRecords(std::string_view line, const P1LinePlace &place, bool firstOnly,
                                 bool withErrorEllipses, P1ShotFiller &shot) {
    P111Fields fields;
    fields.kind = line.front();
    FieldCursor cursor(line);
    ErrorEllipse ellipse;
    // Both ways pass exactly four fields, so the fields behind the ellipse stay in step whether or
    // not it is wanted.
    const auto passEllipse = [&] { return withErrorEllipses ? ReadErrorEllipse(cursor, ellipse) : cursor.Skip(4); };
    // Behind field 18 come three skipped fields, four of the ellipse and another skipped one,
    // which makes the additional data field 27. A line that ends before it is refused.
    if (HasZeroBytes(line) || cursor.Take().size() != 2 || !ReadFields(cursor, fields) || !cursor.Skip(3) ||
        !passEllipse() || !cursor.Skip(1) || cursor.IsAtEnd()) {
        return false;
    }
    fields.additionalData = cursor.Take();
    const P111RecordType &type = refs_.ReceiverType(fields.recordType);
    if (!cursor.IsRestBlank() && (fields.kind != 'R' || type.projected != 0)) {
        return false;
    }
    // Taken before any record is added: it finds the first record again and marks how far to go
    // back on failure.
    const int firstIndex = shot.Count();
    P1RecordExtras &extras = extractor_.AddRecord(fields, place, shot);
    ellipses_.assign(1, ellipse);
    if (cursor.IsRestBlank()) {
        P111ReaderRecordExtractor::SetErrorEllipses(ellipses_, extras);
        return true;
    }
    // A copy, because adding receivers below changes the shot that holds the original.
    const P1Record first = shot.Record(firstIndex);
    P111ReaderRecordExtractor::Receiver receiver;
    auto &[c1, c2, c3] = receiver.coordinates;
    // Each turn takes ten fields: the number, three coordinates, four of the ellipse and two
    // skipped. With firstOnly the groups are still read, so the same lines are accepted or
    // refused.
    while (!cursor.IsRestBlank()) {
        const bool isPlain = cursor.TakeNumber(receiver.number) && cursor.TakeNumber(c1) && cursor.TakeNumber(c2) &&
                             cursor.TakeNumber(c3) && passEllipse() && cursor.Skip(2);
        const bool isBlank = receiver.number == NoValue && c1 == NoValue && c2 == NoValue;
        // A group without a number is passed over when its first two coordinates are blank too;
        // with either of them filled, the whole line is refused. The loop then takes back all
        // records this line has added.
        if (!isPlain || (receiver.number == NoValue && !isBlank)) {
            while (shot.Count() > firstIndex) {
                shot.RemoveLastRecord();
            }
            return false;
        }
        if (!firstOnly && !isBlank) {
            // Counted before AddRecord changes the count. Blank groups don't use up an index: with
            // the first record at 10 and a count of 11, the next filled group gets 1.
            const int index = shot.Count() - firstIndex;
            P111ReaderRecordExtractor::SetReceiver(receiver, first, index, type, shot.AddRecord());
            // Keeps one ellipse for each record, in the same order, for SetErrorEllipses.
            if (withErrorEllipses) {
                ellipses_.push_back(ellipse);
            }
        }
    }
    P111ReaderRecordExtractor::SetErrorEllipses(ellipses_, extras);
    return true;
}

} // namespace Domain
