#include "px11/mapping/grid_fault.h"

#include "foundation/text/string_utils.h"
#include "px11/header_decoder.h"
#include "px11/mapping/mapped_entities.h"

#include <algorithm>

namespace Domain {

namespace {

using namespace Px11;

constexpr RecordType UsedTypes[] = {
    RecordType::HC_1_1_0, RecordType::HC_1_3_0, RecordType::HC_1_4_0, RecordType::HC_1_4_3, RecordType::HC_1_4_4,
    RecordType::HC_1_4_5, RecordType::HC_1_4_6, RecordType::HC_1_5_0, RecordType::HC_1_5_1, RecordType::HC_1_5_2};

/// Of a type that depends on the record's unit.
template <class Record> bool HasUnreadableValue(PxRecord &record, Variant Record::*value) {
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

std::string DescribeMissing(const Px11Header &header, int grid) {
    const auto *link = FirstRecordOf<HC_BaseCRSDetails>(header, grid);
    const auto *method = FirstRecordOf<HC_ProjectionConversionMethodDetails>(header, grid);
    const int base = link ? link->BaseCRSNumber : grid;
    const auto has = [&header]<class Record>(int crs, const Record *) {
        return FirstRecordOf<Record>(header, crs) != nullptr;
    };
    constexpr const HC_CoordinateReferenceSystemImplicitIdentification *Identification = nullptr;
    constexpr const HC_CoordinateReferenceSystemDetails_ExplicitDefinition *Definition = nullptr;
    constexpr const HC_ProjectionConversionDetails *Projection = nullptr;
    constexpr const HC_GeodeticDatumDetails *Datum = nullptr;
    constexpr const HC_EllipsoidDetails *Ellipsoid = nullptr;
    const struct {
        bool isThere;
        RecordType type;
        int crs;
    } needs[] = {
        {has(grid, Identification), RecordType::HC_1_3_0, grid},
        {has(grid, Definition), RecordType::HC_1_4_0, grid},
        {has(grid, Projection), RecordType::HC_1_5_0, grid},
        {method != nullptr, RecordType::HC_1_5_1, grid},
        {!method ||
             std::ssize(RecordsOf<HC_ProjectionConversionParameterDetails>(header, grid)) >= method->NumberOfParameters,
         RecordType::HC_1_5_2, grid},
        {link != nullptr, RecordType::HC_1_4_3, grid},
        {has(base, Identification), RecordType::HC_1_3_0, base},
        {has(base, Definition), RecordType::HC_1_4_0, base},
        {has(base, Datum), RecordType::HC_1_4_4, base},
        {has(base, Ellipsoid), RecordType::HC_1_4_6, base},
        {has(grid, Ellipsoid) || !has(grid, Datum), RecordType::HC_1_4_6, grid},
    };
    const auto *missing = std::ranges::find_if(needs, [](const auto &need) { return !need.isThere; });
    return missing == std::end(needs) ? std::string()
                                      : "The header lacks a record " + FormatPxRecordTypeLabel(missing->type) +
                                            " of CRS " + std::to_string(missing->crs);
}

} // namespace

std::string FindGridFault(const Px11HeaderDecoder &decoded, int crsNumber) {
    if (decoded.header.All<HC_CoordinateReferenceSystemImplicitIdentification>().empty()) {
        return "The header lacks record HC,1,3,0, the coordinate reference systems";
    }
    std::string fault = DescribeFirst(decoded, [](const auto &line) { return IsUnreadable(*line.record); });
    const int grid = crsNumber != 0 ? crsNumber : FindProjectedCRS(decoded.header);
    if (fault.empty() && grid != 0) {
        fault = DescribeMissing(decoded.header, grid);
    }
    return !fault.empty() ? fault : DescribeFirst(decoded, [](const auto &line) { return !line.messages.empty(); });
}

} // namespace Domain
