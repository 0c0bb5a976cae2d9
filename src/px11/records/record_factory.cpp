/*
 * Finds the type of a line from its first characters and makes the parsed record for it. The
 * characters are packed into a number that is looked up in a sorted table; the type found then
 * selects the family whose maker creates the record. The type depends on the revision too, so the
 * same line can give different types.
 */
#include "px11/records/record_factory.h"

#include "px11/records/record_makers.h"

#include <algorithm>
#include <array>
#include <cstdint>

namespace Domain {

namespace {

using Px11::RecordType;

/// The characters that tell record types apart: the code and up to three digits. Their commas aren't looked at.
std::uint64_t KeyOf(std::string_view line, std::size_t length) {
    // "HC,1,3,0" gives H, C, 1, 3 and 0, one byte each. Where the line ends early the byte is 0,
    // so "N1" doesn't match "N1,0".
    constexpr std::array<std::size_t, 5> positions = {0, 1, 3, 5, 7};
    std::uint64_t key = 0;
    for (std::size_t i = 0; i < length; ++i) {
        key = key << 8 | (positions[i] < line.size() ? static_cast<unsigned char>(line[positions[i]]) : 0);
    }
    return key;
}

struct KeyedType {
    std::uint64_t key;
    RecordType type;
};

const std::vector<KeyedType> &TypesByKey() {
    static const std::vector<KeyedType> types = [] {
        std::vector<KeyedType> list;
        for (auto type = RecordType::HC_0_0_0; type <= RecordType::M6; type = RecordType(static_cast<int>(type) + 1)) {
            const std::string_view identifier = RecordTypeIdentifier(type);
            // Identifiers of 2, 4 and 8 characters give key lengths of 2, 3 and 5, the ones that
            // `RecordTypeOfLine` tries. The loop relies on consecutive enumerator values.
            list.push_back({KeyOf(identifier, (identifier.size() + 2) / 2), type});
        }
        std::sort(list.begin(), list.end(), [](const KeyedType &a, const KeyedType &b) { return a.key < b.key; });
        return list;
    }();
    return types;
}

RecordType FindType(std::uint64_t key) {
    const auto &types = TypesByKey();
    const auto found = std::lower_bound(types.begin(), types.end(), key,
                                        [](const KeyedType &type, std::uint64_t wanted) { return type.key < wanted; });
    return found != types.end() && found->key == key ? found->type : RecordType::Unknown;
}

} // namespace

RecordType RecordTypeOfLine(std::string_view line, Px11Revision revision) {
    if (line.starts_with("IOGP")) {
        return RecordType::IOGP;
    }
    if (line.starts_with("OGP")) {
        return RecordType::OGP;
    }
    if (line.starts_with("CC")) {
        return !IsPx11Version2(revision)                ? RecordType::CC_1_0_0
               : KeyOf(line, 5) == KeyOf("CC,0,0,0", 5) ? RecordType::CC_0_0_0
                                                        : RecordType::CC;
    }
    // The shortest match wins, so digits after a code that is a type by itself aren't looked at. A
    // match that the revision lacks ends the search as `Unknown`.
    for (const std::size_t length : {2, 3, 5}) {
        const RecordType type = line.size() < 2 ? RecordType::Unknown : FindType(KeyOf(line, length));
        if (type != RecordType::Unknown) {
            return ExistsInRevision(type, revision) ? type : RecordType::Unknown;
        }
    }
    return RecordType::Unknown;
}

std::unique_ptr<PxRecord> PxRecordFactory::CreateRecord(Px11::SharedText line, int lineNumber, bool full) const {
    const RecordType type = RecordTypeOfLine(line.Text(), revision_);
    std::unique_ptr<PxRecord> record;
    switch (RecordTypeFileFormat(type)) {
    case 0:
        record = MakeCommonRecord(type, line, lineNumber);
        break;
    case 1:
        record = MakeP1Record(type, line, lineNumber);
        break;
    case 2:
        record = MakeP2Record(type, line, lineNumber);
        break;
    default:
        record = MakeP6Record(type, line, lineNumber);
    }
    if (!record) {
        // The makers take `line` by const reference, so it is still whole here and can be moved.
        record = std::make_unique<PxRecord>(RecordType::Unknown, std::move(line), lineNumber);
    }
    record->Parse(revision_, full);
    return record;
}

} // namespace Domain
