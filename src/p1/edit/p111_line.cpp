#include "p1/edit/p111_line.h"

#include "foundation/text/string_utils.h"
#include "p1/field.h"

namespace Domain {

void P111Line::Assign(std::string_view text) {
    text_ = text;
    changes_.clear();
    newTexts_.clear();
    ends_.clear();
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == ',') {
            ends_.push_back(i);
        }
    }
    ends_.push_back(text.size());
}

std::string_view P111Line::Field(int number) const {
    return number < 1 || number > FieldCount() ? std::string_view()
                                               : text_.substr(BeginOf(number), EndOf(number) - BeginOf(number));
}

void P111Line::Set(int number, std::string_view text) {
    if (number < 1 || number > FieldCount()) {
        return;
    }
    const Change change{number, newTexts_.size(), text.size()};
    newTexts_ += text;
    if (changes_.empty() || changes_.back().field < number) {
        changes_.push_back(change);
    } else if (const auto place = std::ranges::lower_bound(changes_, number, {}, &Change::field);
               place->field == number) {
        *place = change;
    } else {
        changes_.insert(place, change);
    }
}

void P111Line::AppendTo(std::string &output) const {
    std::size_t copied = 0;
    for (const Change &change : changes_) {
        output += text_.substr(copied, BeginOf(change.field) - copied);
        output.append(newTexts_, change.begin, change.size);
        copied = EndOf(change.field);
    }
    output += text_.substr(copied);
}

std::string P111Line::Text() const {
    std::string text;
    AppendTo(text);
    return text;
}

bool IsBroken(const P111Line &line) {
    constexpr int LastCoordinate = 21;
    constexpr int FirstReceiverEnd = FieldsBeforeReceivers + FieldsOfFirstReceiver;
    const int count = line.FieldCount();
    if (HasZeroBytes(line.OriginalText())) {
        return true;
    }
    if (count <= FirstReceiverEnd || !line.Field(1).starts_with('R')) {
        return count < LastCoordinate;
    }
    const auto isBlank = [&](int field) { return Utils::Trim(line.Field(field)).empty(); };
    for (int number = FirstReceiverEnd + 1; number <= count; number += FieldsOfFurtherReceiver) {
        if (isBlank(number) && !(isBlank(number + 1) && isBlank(number + 2))) {
            return true;
        }
    }
    const int rest = (count - FirstReceiverEnd) % FieldsOfFurtherReceiver;
    return rest > 0 && !isBlank(count - rest + 1);
}

std::string_view TrimmedField(std::string_view line, int number) {
    if (number > 1) {
        TakeFields(line, number - 1);
    }
    return Utils::Trim(TakeFields(line, 1));
}

} // namespace Domain
