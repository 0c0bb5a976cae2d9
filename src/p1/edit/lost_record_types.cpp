#include "p1/edit/lost_record_types.h"

#include "foundation/text/string_utils.h"
#include "p1/edit/p111_line.h"
#include "p1/p111/p111_line_decoder.h"

#include <algorithm>

namespace Domain {

namespace {

constexpr std::string_view Positions = "P1/S1";
constexpr std::string_view Receivers = "R1";

} // namespace

LostRecordTypes::LostRecordTypes(const std::vector<P1HeaderRecord> &ownHeader,
                                 const std::vector<P1HeaderRecord> &newHeader)
    : ownTypes_(TypesOf(ownHeader)), newTypes_(TypesOf(newHeader)) {
    isDefined_ = ownTypes_.empty() ? newTypes_.empty() : std::ranges::includes(newTypes_, ownTypes_);
}

std::set<LostRecordTypes::RecordType> LostRecordTypes::TypesOf(const std::vector<P1HeaderRecord> &header) {
    std::set<RecordType> types;
    for (const P1HeaderRecord &record : header) {
        const auto number = [&](int field) { return Utils::TextToIntDef(TrimmedField(record.text, field), -1); };
        const int kind = number(2);
        // Some programs write "H1, 1, 0, 0,".
        if (record.text.starts_with("H1") && (kind == 1 || kind == 2) && number(3) == 0 && number(4) == 0) {
            types.emplace(kind == 2 ? Receivers : Positions, std::max(number(6), 0));
        }
    }
    return types;
}

void LostRecordTypes::Follow(std::string_view line) {
    if (isDefined_ || !IsP111DataLine(line)) {
        return;
    }
    constexpr int TypeField = 11;
    RecordType type(line.starts_with('R') ? Receivers : Positions, 0);
    // A type that the own header doesn't define either may be a damaged line.
    if (Utils::ParseInt(TrimmedField(line, TypeField), type.second) && !newTypes_.contains(type) &&
        (ownTypes_.empty() || ownTypes_.contains(type))) {
        lostTypes_.insert(type);
    }
}

std::string LostRecordTypes::ErrorText() const {
    std::vector<std::string> names;
    for (const auto &[kind, number] : lostTypes_) {
        names.push_back(std::string(kind) + " type " + std::to_string(number));
    }
    return names.empty() ? ""
                         : "The header of the output file doesn't define the record types of these positions: " +
                               Utils::JoinStrings(names, ", ") + ". Nothing could read them.";
}

} // namespace Domain
