/*
 * Finds one reason why a header can't give the CRS of a grid and words it for the user; the text
 * is empty if there is none. FindGridFault goes through the causes in turn: no CRS records at all,
 * a line that can't be read, a record that the projected CRS or its base lacks, and last a message
 * on a line of the types used. Unreadable lines come before missing records because such a line
 * may be the very record that seems to be missing.
 */
#include "px11/mapping/grid_fault.h"

#include "foundation/text/string_utils.h"
#include "px11/header_decoder.h"
#include "px11/mapping/mapped_entities.h"

#include <algorithm>

namespace Domain {

namespace {

using namespace Px11;

// DescribeFirst looks at lines of these types alone, so a fault in another record doesn't count
// against the grid.
constexpr RecordType UsedTypes[] = {
    RecordType::HC_1_1_0, RecordType::HC_1_3_0, RecordType::HC_1_4_0, RecordType::HC_1_4_3, RecordType::HC_1_4_4,
    RecordType::HC_1_4_5, RecordType::HC_1_4_6, RecordType::HC_1_5_0, RecordType::HC_1_5_1, RecordType::HC_1_5_2};

/// Of a type that depends on the record's unit.
template <class Record> bool HasUnreadableValue(PxRecord &record, Variant Record::*value) {
    // A value that is set but couldn't be read counts; one that is simply blank doesn't. A record
    // without entities of this type passes.
    const std::vector<Record> *entities = record.EntitiesOf<Record>();
    return entities && std::ranges::any_of(*entities, [value](const Record &entity) {
               return (entity.*value).IsSet() && !(entity.*value).HasValue();
           });
}

bool IsUnreadable(PxRecord &record) {
    return !record.IsReadable() ||
           HasUnreadableValue(record, &HC_ProjectionConversionParameterDetails::ParameterValue) ||
           HasUnreadableValue(record, &HC_PrimeMeridianDetails::GreenwichLongitude);
}

/// Empty when the condition holds for none.
std::string DescribeFirst(const Px11HeaderDecoder &decoded, auto condition) {
    const auto found = std::ranges::find_if(decoded.lines, [&](const Px11HeaderDecoder::Line &line) {
        return std::ranges::count(UsedTypes, line.type) > 0 && condition(line);
    });
    if (found == decoded.lines.end()) {
        return {};
    }
    std::string text = "The header record in line " + std::to_string(found->record->LineNumber()) +
                       " can't be used: \"" + std::string(Utils::TrimRight(found->record->Line().Text())) + '"';
    if (!found->messages.empty()) {
        // The first message of a record with bad fields only says that there are some.
        const std::string &message = found->messages[found->messages.size() > 1 && !found->record->IsDecoded() ? 1 : 0];
        // A message may go on over several lines, and only its first is quoted. Without a line
        // break `find` gives npos, and the whole text stays.
        text += ". " + message.substr(0, message.find('\n'));
    }
    return text;
}

/// The CRS that the header gives a projection; 0 for none.
int FindProjectedCRS(const Px11Header &header) {
    const auto &projections = header.All<HC_ProjectionConversionDetails>();
    const auto &methods = header.All<HC_ProjectionConversionMethodDetails>();
    return !projections.empty() ? projections.front().CRSNumber : !methods.empty() ? methods.front().CRSNumber : 0;
}

struct Need {
    bool isMet;
    RecordType type;
    int crs;
};

template <class Record> Need NeedFor(const Px11Header &header, int crs) {
    return {FirstRecordOf<Record>(header, crs) != nullptr, Record::type, crs};
}

std::string DescribeMissing(const Px11Header &header, int grid) {
    using Identification = HC_CoordinateReferenceSystemImplicitIdentification;
    using Definition = HC_CoordinateReferenceSystemDetails_ExplicitDefinition;
    using Method = HC_ProjectionConversionMethodDetails;
    using Parameter = HC_ProjectionConversionParameterDetails;

    const auto *link = FirstRecordOf<HC_BaseCRSDetails>(header, grid);
    // Without a link the base falls back to the grid itself. The missing link is still reported
    // ahead of anything about the base, as its need stands earlier in the list.
    const int base = link ? link->BaseCRSNumber : grid;
    const auto *method = FirstRecordOf<Method>(header, grid);
    // A method that states 5 parameters with only 4 records leaves that need unmet. Without a
    // method the number is 0, and the method's own need, which comes earlier, is the one that
    // fails.
    const int parameters = method ? method->NumberOfParameters : 0;
    std::vector<Need> needs = {
        NeedFor<Identification>(header, grid),
        NeedFor<Definition>(header, grid),
        NeedFor<HC_ProjectionConversionDetails>(header, grid),
        NeedFor<Method>(header, grid),
        {std::ssize(RecordsOf<Parameter>(header, grid)) >= parameters, Parameter::type, grid},
        NeedFor<HC_BaseCRSDetails>(header, grid),
        NeedFor<Identification>(header, base),
        NeedFor<Definition>(header, base),
        NeedFor<HC_GeodeticDatumDetails>(header, base),
        NeedFor<HC_EllipsoidDetails>(header, base),
    };
    if (FirstRecordOf<HC_GeodeticDatumDetails>(header, grid)) { // repeats that of the base
        needs.push_back(NeedFor<HC_EllipsoidDetails>(header, grid));
    }
    // Only the first unmet need is reported, so the order of the list decides the message.
    const auto missing = std::ranges::find(needs, false, &Need::isMet);
    return missing == needs.end() ? std::string()
                                  : "The header lacks a record " + FormatPxRecordTypeLabel(missing->type) + " of CRS " +
                                        std::to_string(missing->crs);
}

} // namespace

std::string FindGridFault(const Px11HeaderDecoder &decoded, int crsNumber) {
    if (decoded.header.All<HC_CoordinateReferenceSystemImplicitIdentification>().empty()) {
        return "The header lacks record HC,1,3,0, the coordinate reference systems";
    }
    std::string fault = DescribeFirst(decoded, [](const auto &line) { return IsUnreadable(*line.record); });
    // The caller's number wins. When both it and the projection records give 0, there is no grid
    // to look into, and the search for missing records is left out.
    const int grid = crsNumber != 0 ? crsNumber : FindProjectedCRS(decoded.header);
    if (fault.empty() && grid != 0) {
        fault = DescribeMissing(decoded.header, grid);
    }
    return !fault.empty() ? fault : DescribeFirst(decoded, [](const auto &line) { return !line.messages.empty(); });
}

} // namespace Domain
