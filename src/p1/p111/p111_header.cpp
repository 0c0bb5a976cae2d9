/*
 * Decodes the header when a reader is made, and later picks up header lines that stand among the
 * data lines. The decoded header feeds the reference cache, on which the record extractor and the
 * line decoder are built. Late lines change the same decoded header state, so checkedEnd_ and
 * lateLineMessages_ record how far they have been handled and what was found.
 */
#include "p1/p111/p111_reader.h"
#include "p1/reader/header_geodetics.h"
#include "px11/mapping/grid_fault.h"

#include <utility>

namespace Domain {

P111Reader::P111Reader(const std::string &fileName) : P1ReaderBase(fileName, DataFormat::P111) {
    if (IsOpen()) {
        ReadHeader();
    }
    // Made even if the file didn't open, then from a header without records. The order matters:
    // the extractor is given the cache, and the line decoder is given both.
    refs_ = std::make_unique<P111RefCache>(decoded_.header, decoded_.dataTypes, revision_);
    std::vector<std::string> findings; // the cache asks for more than a header must have
    decoded_.dataTypes.TakeFindings(findings);
    extractor_ = std::make_unique<P111ReaderRecordExtractor>(*refs_);
    decoder_ = std::make_unique<P111LineDecoder>(*refs_, *extractor_);
}

void P111Reader::ReadHeader() {
    const P1Header &header = lines_.Header();
    headerRecords_ = header.records;
    dataStart_ = checkedEnd_ = header.end;
    dataStartLine_ = header.endLine;
    for (const P1HeaderRecord &record : headerRecords_) {
        decoded_.Add(record.text, record.lineNumber);
    }
    decoded_.Finish();
    revision_ = decoded_.Revision();
    auto record = headerRecords_.begin();
    // Messages are matched to records by position alone. This relies on decoded_ having lines in
    // the order of the records added, and no more of them than records, or the iterator would run
    // past the end.
    for (Px11HeaderDecoder::Line &decoded : std::exchange(decoded_.lines, {})) {
        record++->messages = std::move(decoded.messages);
    }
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
    // Other lines are not stored: they define nothing for the header and are checked again at each
    // reading.
    if (IsHeaderRecordType(record.Type())) {
        lateLineMessages_[position] = messages;
    }
    return messages;
}

void P111Reader::CheckLateHeaderLinesBefore(std::int64_t end) {
    // With checkedEnd_ at 9000, a call for 7000 returns at once, and one for 12000 scans from 9000
    // on.
    if (checkedEnd_ >= end) {
        return;
    }
    const PlaceKeeper keeper(*this);
    MoveTo(checkedEnd_, 0);
    for (P1Line line; lines_.Position() < end && lines_.Next(line);) {
        if (IsHeaderRecordType(RecordTypeOfLine(line.text, revision_))) {
            CheckOtherLine(*decoded_.factory.CreateRecord(std::string(line.text), line.number), line.position);
        }
    }
    checkedEnd_ = end;
}

void P111Reader::ReadLatePreplotLines() {
    // The first call sets the flag even if the option is off, so the options must be in place
    // before it.
    if (std::exchange(latePreplotLinesRead_, true) || !parms_.AllowWaypointsAfterHeader) {
        return;
    }
    const PlaceKeeper keeper(*this);
    MoveTo(dataStart_, dataStartLine_);
    for (P1Line line; lines_.Next(line);) {
        if (!IsHeaderRecordType(RecordTypeOfLine(line.text, revision_))) {
            continue;
        }
        const auto record = decoded_.factory.CreateRecord(std::string(line.text), line.number);
        std::vector<std::string> messages = CheckOtherLine(*record, line.position);
        if (IsPreplotLineRecordType(record->Type())) {
            record->CopyToHeader(decoded_.header);
            // Joining the header records makes the line visible through GetHeaderRecords and to
            // the decoding in GetGeodeticsFault.
            headerRecords_.push_back({std::string(line.text), DataFormat::P111, std::move(messages), line.number});
        }
    }
    // The pass has gone through all lines, so CheckLateHeaderLinesBefore finds nothing left to do.
    checkedEnd_ = lines_.Position();
}

P1Geodetics P111Reader::MapGeodetics() { return MapP111Geodetics(decoded_.header, *refs_, parms_.DatabasesFolder); }

std::string P111Reader::GetGeodeticsFault() {
    // A separate decoder, because the fault search is given one that keeps its records. Without a
    // grid CRS the number passed on is 0.
    Px11HeaderDecoder decoded({.keepRecords = true});
    for (const P1HeaderRecord &record : headerRecords_) {
        decoded.Add(record.text, record.lineNumber);
    }
    decoded.Finish();
    const CRSSummary *grid = refs_->GridCRS();
    return FindGridFault(decoded, grid ? grid->horizontalNumber : 0);
}

} // namespace Domain
