/*
 * Finds the receivers in a P1/11 line, pairs them with the reader's records and builds a line from
 * those of one side. FindReceivers leaves the sides unset, and CutLine picks receivers by the side
 * they were given in between. When another receiver moves into first place, AsFirstReceiver
 * spreads its fields and BaseCoordinates computes its latitude and longitude from its grid
 * position. That helper is built from the reader's header on first need and then kept, so a later
 * header has to agree with the first.
 */
#include "tools/split/split_file_processor_p111.h"

#include "epsg/database/epsg_db.h"
#include "epsg/entities/epsg_entities.h"
#include "epsg/projections/projection.h"
#include "foundation/text/string_utils.h"
#include "p1/edit/p111_angles.h"
#include "p1/edit/p111_line.h"
#include "p1/p111/p111_reader.h"
#include "p1/p111/p111_ref_cache.h"
#include "p1/shared_header.h"
#include "px11/entities/entities_crs.h"
#include "px11/header_decoder.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace Domain {

namespace {

constexpr int RecordTypeField = 11;
constexpr int HeightAField = 15;
constexpr int HeightBField = 18;

// Also true for empty text, so a receiver without any characters counts as blank.
bool IsBlank(std::string_view fields) { return fields.find_first_not_of(", ") == fields.npos; }

void Decode(const std::vector<P1HeaderRecord> &header, Px11HeaderDecoder &decoded) {
    for (const P1HeaderRecord &record : header) {
        decoded.Add(record.text, record.lineNumber);
    }
    decoded.Finish();
}

} // namespace

/// Gives receivers their coordinates in CRS B, for the record types where that is the base of CRS A's projection.
class SplitFileProcessorP111::BaseCoordinates {
  public:
    // The reference cache is built from the decoded header, so decoding has to come first; `refs_`
    // is optional to allow that order.
    explicit BaseCoordinates(IP1Reader &reader) : reader_(reader) {
        Decode(reader.GetHeaderRecords(), decoded_);
        refs_.emplace(decoded_.header, decoded_.dataTypes, decoded_.Revision());
    }

    /// Two fields; nothing where they can't be computed.
    std::optional<std::string> Of(const P1Record &receiver, int typeNumber) {
        const P111RecordType &type = refs_->ReceiverType(typeNumber);
        // A failed search is stored too, as an entry without projection, so it isn't repeated for
        // each receiver of that type.
        if (!inverses_.contains(typeNumber)) {
            inverses_[typeNumber] = FindInverse(type);
        }
        const auto &[projection, toUnitOfCRS] = inverses_[typeNumber];
        double latitude = 0;
        double longitude = 0;
        if (!projection || !receiver.HasGrid() ||
            !projection->GridToGeographic(receiver.easting * toUnitOfCRS, receiver.northing * toUnitOfCRS, latitude,
                                          longitude)) {
            return {};
        }
        return P111AngleText(*type.crs[1], 0, latitude, longitude) + ',' +
               P111AngleText(*type.crs[1], 1, latitude, longitude);
    }

  private:
    struct Inverse {
        std::unique_ptr<EPSG::Projection> projection;
        double toUnitOfCRS = 1; ///< from the header's grid unit
    };

    // Works when CRS A is the projected one, CRS B the geographic one and an EPSG database is
    // there. Otherwise the projection stays null, and Of() gives nothing.
    Inverse FindInverse(const P111RecordType &type) const {
        if (type.projected != 0 || type.geographic != 1 || !reader_.GetEPSGDB()) {
            return {};
        }
        const auto &[grid, geographic] = type.crs;
        // A copy, because looking up with [] adds missing numbers; those get code 0.
        std::map<int, int> codes = reader_.GetRefCodeMap();
        const auto *crs = reader_.GetEPSGDB()->DAO<EPSG::CoordRefSys>().GetByCode(codes[grid->horizontalNumber]);
        if (!crs || !crs->baseCRS) {
            return {};
        }
        const auto &bases = decoded_.header.All<Px11::HC_BaseCRSDetails>();
        const auto base = std::ranges::find(bases, grid->horizontalNumber, &Px11::HC_BaseCRSDetails::CRSNumber);
        // The header's own statement of the base CRS decides. Without one, the EPSG code of CRS B
        // must be that of the projection's base.
        const bool isBase = base == bases.end() ? codes[geographic->horizontalNumber] == crs->baseCRS->code
                                                : geographic->horizontalNumber == base->BaseCRSNumber;
        std::string reason;
        // With a header factor of 0.3048 and a CRS factor of 1, an easting of 1000 is passed to
        // the projection as 304.8.
        return {isBase ? EPSG::CreateProjection(crs, reason) : nullptr, grid->unitFactor / crs->GetLinearUnitFactor()};
    }

    // Owned by the base class, whose members are destroyed after `baseCoordinates_`, so the
    // reference holds for the helper's whole life.
    IP1Reader &reader_;
    Px11HeaderDecoder decoded_;
    std::optional<P111RefCache> refs_;
    std::map<int, Inverse> inverses_; ///< by record type
};

SplitFileProcessorP111::SplitFileProcessorP111(SplitJob job) : SplitFileProcessorP1(std::move(job)) {}

// Defined here because the unique_ptr needs the complete BaseCoordinates to delete it, and the
// class definition merely declares that type.
SplitFileProcessorP111::~SplitFileProcessorP111() = default;

void SplitFileProcessorP111::TakeLaterHeader(const std::vector<P1HeaderRecord> &header) {
    // The reader knows only the first.
    if (!SharedHeader(DataFormat::P111, reader_->GetHeaderRecords()).Compare(header).empty()) {
        throw std::runtime_error("A second header defines other reference systems, objects or record types than the "
                                 "first. Part the file with Utilities / Split by Line Name, and split those parts.");
    }
    Px11HeaderDecoder decoded;
    Decode(header, decoded);
    headerSequence_ = StatedSequenceNumber(decoded.header);
}

void SplitFileProcessorP111::FindReceivers(std::string_view line, std::span<const P1Record> records,
                                           std::vector<Receiver> &receivers) const {
    ForEachReceiver(line, [&](const P111Receiver &receiver) {
        // One view from the number to the end of the values; it relies on both lying side by side
        // in the line.
        const std::string_view text(receiver.numberText.data(), receiver.numberText.size() + receiver.values.size());
        std::string_view rest = text;
        // TakeFields shortens `rest`, while `text` stays whole for the cut. A further receiver
        // with its first three fields blank takes no record, but is still kept if something stands
        // behind them.
        const bool hasRecord =
            !records.empty() && receiver.isReadable && (receiver.isFirst || !IsBlank(TakeFields(rest, 3)));
        if (hasRecord || !IsBlank(text)) { // spreadsheets fill lines up with commas
            receivers.push_back({text, hasRecord ? records.data() : nullptr});
        }
        // Moves on by one record if this receiver took one, else by none. Records therefore have
        // to come in the order of the receivers.
        records = records.subspan(hasRecord);
    });
}

std::string SplitFileProcessorP111::CutLine(std::string_view line, const std::vector<Receiver> &receivers, Sides side) {
    std::string_view rest = line;
    std::string cut(TakeFields(rest, FieldsBeforeReceivers));
    bool isFirst = true;
    for (const Receiver &receiver : receivers) {
        if (receiver.side != side) {
            continue;
        }
        cut += ',';
        // The flag falls with the first receiver kept, even if that one already led the line and
        // needs no change. If 2 and 3 of three receivers are kept, 2 is rewritten and 3 stays as
        // it is.
        if (std::exchange(isFirst, false) && &receiver != receivers.data()) {
            cut += AsFirstReceiver(line, receiver);
        } else {
            cut += receiver.text;
        }
    }
    return cut;
}

std::string SplitFileProcessorP111::AsFirstReceiver(std::string_view line, const Receiver &receiver) {
    if (!baseCoordinates_) {
        baseCoordinates_ = std::make_unique<BaseCoordinates>(*reader_);
    }
    const int type = Utils::TextToIntDef(TrimmedField(line, RecordTypeField), 0);
    const auto angles = receiver.record ? baseCoordinates_->Of(*receiver.record, type) : std::nullopt;
    // The line's own first receiver shows whether both CRSs have the same heights.
    const bool sharesHeight = angles && !TrimmedField(line, HeightBField).empty() &&
                              TrimmedField(line, HeightBField) == TrimmedField(line, HeightAField);

    std::string fields(receiver.text);
    // Fields are one more than their commas, so a text that is two fields short gets two commas.
    // Without them the fields added below would shift those behind.
    fields.append(static_cast<std::size_t>(FieldsOfFurtherReceiver - 1 - std::ranges::count(fields, ',')), ',');
    std::string_view rest = fields;
    std::string first(TakeFields(rest, 4)); // the number and CRS A
    // The single comma stands for two empty fields, which keeps the height in its place when no
    // angles could be computed.
    first.append(",").append(angles.value_or(",")).append(",").append(sharesHeight ? TrimmedField(fields, 4) : "");
    return first.append(",,,,").append(rest);
}

} // namespace Domain
