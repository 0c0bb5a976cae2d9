/*
 * Works out what a record doesn't store: names from node type and numbers, texts for angles and
 * time, and defaults where there are no extras. Text and extras sit behind shared pointers to
 * const data, so the setters build a new object and swap it in instead of writing to one that
 * other records may share. The numbers lie in the record itself, so a name that isn't stored
 * follows them at once.
 */
#include "p1/p1_record.h"

#include "foundation/math/angles.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "p1/p1_node.h"

namespace Domain {

namespace {

std::string AngleText(double radians, Utils::AngleKind kind, int degreeDigits) {
    Utils::DMS angle = Utils::RadiansToDMS(radians, kind);
    // Printing rounds to two decimals, so 59.996 seconds would come out as 60.00; the carry works
    // with the same 2 and has to come first.
    Utils::CarryDMS(angle, 2);
    return Utils::StrFormat("%0*d %02d %05.2f%c", degreeDigits, angle.degrees, angle.minutes, angle.seconds,
                            angle.letter);
}

std::string NameFromNumbers(const P1Record &record) {
    const P1NodeNumbers &numbers = record.numbers;
    const std::string letter(1, record.GetTypeLetter());
    const std::string vessel = std::to_string(numbers.vesselNumber);
    const std::string source = std::to_string(numbers.sourceNumber);
    const std::string node = NumberWithZeros(numbers.nodeNumber, 2);
    switch (record.nodeType) {
    case NodeType::Receiver:
        return ReceiverName(numbers.streamerNumber, numbers.receiverNumber);
    case NodeType::Vessel:
        return letter + vessel;
    case NodeType::Source:
    case NodeType::FiringSource:
        return letter + vessel + source;
    case NodeType::CMP:
        return letter + vessel + source + NumberWithZeros(numbers.streamerNumber, 2);
    case NodeType::Gun:
    case NodeType::Other:
    case NodeType::NFH:
        // Vessel 1, source 2 and node 3 give the letter and 1203, or 203 when a streamer number is
        // set.
        return numbers.streamerNumber > 0 ? letter + source + node : letter + vessel + source + node;
    case NodeType::TypeQ:
        return letter + NumberWithZeros(Utils::SaturatedToInt(Utils::RoundHalfUp(record.sp)), 4);
    default:
        return letter + vessel + node;
    }
}

} // namespace

const P1RecordExtras &P1Record::Extras() const {
    static const P1RecordExtras None;
    return extras_ ? *extras_ : None;
}

ErrorEllipse P1Record::GetErrorEllipse() const {
    const auto &ellipses = Extras().errorEllipses;
    // A negative position index becomes a huge number here and so fails the size check too.
    const auto index = static_cast<std::size_t>(positionIndex);
    return ellipses && index < ellipses->size() ? (*ellipses)[index] : ErrorEllipse();
}

void P1Record::SetLineName(std::string_view name) { SetTexts(GetRecordIdText(), name); }

void P1Record::SetRecordIdText(std::string_view line) { SetTexts(line, GetLineName()); }

void P1Record::SetTexts(std::string_view line, std::string_view lineName) {
    // The views may point into the old text, so the new string must be complete before the old one
    // is let go. A line of 80 characters and a name of 5 put the name at offset 80 with length 85
    // - 80 = 5.
    text_ = std::make_shared<const std::string>(std::string(line).append(lineName));
    lineOffset_ = 0;
    lineLength_ = static_cast<std::uint32_t>(line.size());
    lineNameOffset_ = lineLength_;
    lineNameLength_ = static_cast<std::uint32_t>(text_->size()) - lineLength_;
}

void P1Record::SetNames(std::string name, std::string shortName) {
    // Without this, clearing names that are empty anyway would give the record extras of its own.
    if (name == Extras().name && shortName == Extras().shortName) {
        return;
    }
    const auto extras = std::make_shared<P1RecordExtras>(Extras());
    extras->name = std::move(name);
    extras->shortName = std::move(shortName);
    extras_ = extras;
}

void P1Record::SetNodeAttributes(const P1NodeAttributes &attributes) {
    numbers = attributes;
    SetNames(attributes.name, attributes.shortName);
}

std::string P1Record::GetNodeName() const { return Extras().name.empty() ? NameFromNumbers(*this) : Extras().name; }

std::string P1Record::GetShortName() const {
    return Extras().shortName.empty() ? NameFromNumbers(*this) : Extras().shortName;
}

// Names worked out from the numbers are filled in here; given back to SetNodeAttributes they are
// stored and no longer follow the numbers.
P1NodeAttributes P1Record::GetNodeAttributes() const { return {numbers, GetNodeName(), GetShortName()}; }

bool P1Record::IsGunOtherOrNFH() const { return Is(NodeType::Gun) || Is(NodeType::Other) || Is(NodeType::NFH); }

std::string P1Record::GetKeyText() const { return NodeKeyText(nodeType, numbers, GetShortName()); }

std::string P1Record::GetLatitudeText() const { return AngleText(latitude, Utils::AngleKind::Latitude, 2); }

std::string P1Record::GetLongitudeText() const { return AngleText(longitude, Utils::AngleKind::Longitude, 3); }

std::string P1Record::GetTimeText() const {
    const App::DateTimeFields fields = time.Decode();
    return Utils::StrFormat("%02d:%02d:%02d", fields.hour, fields.minute, fields.second);
}

} // namespace Domain
