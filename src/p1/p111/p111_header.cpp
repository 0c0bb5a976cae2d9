#include "epsg/database/epsg_db.h"
#include "p1/p111/p111_reader.h"
#include "px11/entities/entities_hc.h"
#include "px11/mapping/px11_to_epsg_mapper.h"

#include <utility>

namespace Domain {

namespace {

/// Roughly, with the room that lists keep in reserve.
std::int64_t MemoryOf(const P1HeaderRecord &record, const Px11HeaderDecoder::Line &decoded) {
    std::size_t bytes = 2 * (sizeof(record) + sizeof(decoded)) + record.text.capacity();
    for (const std::string &message : decoded.messages) {
        bytes += 2 * sizeof(message) + message.capacity();
    }
    return static_cast<std::int64_t>(bytes);
}

} // namespace

P111Reader::P111Reader(const std::string &fileName) : P1ReaderBase(fileName, DataFormat::P111) {
    if (IsOpen()) {
        ReadHeader();
    }
    refs_ = std::make_unique<P111RefCache>(decoded_.header, decoded_.dataTypes, revision_);
    std::vector<std::string> findings; // the cache asks for more than a header must have
    decoded_.dataTypes.TakeFindings(findings);
    extractor_ = std::make_unique<P111ReaderRecordExtractor>(*refs_);
    decoder_ = std::make_unique<P111LineDecoder>(*refs_, *extractor_);
}

void P111Reader::ReadHeader() {
    // More than any header has; a file that goes on like this has no positions.
    constexpr std::int64_t MostBytes = 64 * 1024 * 1024;
    std::int64_t unknownLinesMemory = 0; // a line of one letter takes a hundred times its size
    std::string_view line;
    while (stream_->ReadLineView(line) && !IsP111DataLine(line) && dataStart_ + unknownLinesMemory < MostBytes) {
        dataStart_ = stream_->Position();
        const int lineNumber = dataStartLine_++;
        if (IsBlankLine(line)) {
            continue;
        }
        headerRecords_.push_back({std::string(line), DataFormat::P111, {}, lineNumber});
        decoded_.Add(std::string(line), lineNumber);
        if (decoded_.lines.back().type == Px11::RecordType::Unknown) {
            unknownLinesMemory += MemoryOf(headerRecords_.back(), decoded_.lines.back());
        }
    }
    decoded_.Finish();
    revision_ = decoded_.Revision();
    auto record = headerRecords_.begin();
    for (Px11HeaderDecoder::Line &decoded : std::exchange(decoded_.lines, {})) {
        record++->messages = std::move(decoded.messages);
    }
    checkedEnd_ = dataStart_;
    MoveTo(dataStart_, dataStartLine_);
}

bool P111Reader::IsHeaderRecordType(Px11::RecordType type) {
    return type != Px11::RecordType::Unknown && !IsDataRecordType(type);
}

std::vector<std::string> P111Reader::CheckOtherLine(PxRecord &record, std::int64_t position) {
    if (const auto known = lateLineMessages_.find(position); known != lateLineMessages_.end()) {
        return known->second;
    }
    record.RunChecks(decoded_.definitions, decoded_.dataTypes, false);
    std::vector<std::string> messages = MessagesOfRecord(record);
    if (IsHeaderRecordType(record.Type())) {
        lateLineMessages_[position] = messages;
    }
    return messages;
}

void P111Reader::CheckLateHeaderLinesBefore(std::int64_t end) {
    if (checkedEnd_ >= end) {
        return;
    }
    const PlaceKeeper keeper(*this);
    MoveTo(checkedEnd_, 0);
    P1LinePlace place;
    for (std::string_view line; stream_->Position() < end && ReadLine(line, place);) {
        if (IsHeaderRecordType(RecordTypeOfLine(line, revision_))) {
            CheckOtherLine(*decoded_.factory.CreateRecord(std::string(line), place.lineNumber), place.position);
        }
    }
    checkedEnd_ = end;
}

void P111Reader::ReadLatePreplotLines() {
    if (std::exchange(latePreplotLinesRead_, true) || !parms_.AllowWaypointsAfterHeader) {
        return;
    }
    const PlaceKeeper keeper(*this);
    MoveTo(dataStart_, dataStartLine_);
    P1LinePlace place;
    for (std::string_view line; ReadLine(line, place);) {
        if (!IsHeaderRecordType(RecordTypeOfLine(line, revision_))) {
            continue;
        }
        const auto record = decoded_.factory.CreateRecord(std::string(line), place.lineNumber);
        std::vector<std::string> messages = CheckOtherLine(*record, place.position);
        if (IsPreplotLineRecordType(record->Type())) {
            record->CopyToHeader(decoded_.header);
            headerRecords_.push_back({std::string(line), DataFormat::P111, std::move(messages), place.lineNumber});
        }
    }
    checkedEnd_ = stream_->Position();
}

P1Geodetics P111Reader::MapGeodetics() {
    P1Geodetics geodetics;
    if (decoded_.header.All<Px11::HC_CoordinateReferenceSystemImplicitIdentification>().empty()) {
        return geodetics;
    }
    geodetics.database = EPSG::EPSG_DB::NewWorkingDB(parms_.DatabasesFolder);
    Px11ToEPSGMapper mapper(geodetics.database.get(), decoded_.header, nullptr);
    mapper.Map(true);
    geodetics.refCodes = mapper.GetRefCodeMap();
    const CRSSummary *grid = refs_->GridCRS();
    geodetics.projectedCRSCode = grid ? mapper.GetRefCode(grid->horizontalNumber) : mapper.GetFirstProjectedCRSCode();
    return geodetics;
}

} // namespace Domain
