/*
 * Writes the configured positions of the inputs to a P1/90 file. Other records keep their lines,
 * while receivers are collected by streamer, renumbered and laid out afresh by the builder.
 * BeginInput must come before ProcessShot, as it makes the builder and the tables for the numbers.
 */
#include "tools/extract/extract_p190_processor.h"

#include "foundation/text/number_text.h"
#include "p1/edit/stamped_header.h"

namespace Domain {

ExtractP190Processor::ExtractP190Processor(const ExtractProcessParms &parms, const P1NodeRegistry &registry,
                                           App::StreamWriter &output)
    : registry_(registry), output_(output), rxModifier_(parms.extract.RxModify, parms.nodes) {}

void ExtractP190Processor::BeginInput(IP1Reader &reader, const std::vector<P1Node> &fileNodes) {
    // Made before the header, which is written through it, and anew for each input, since the
    // northing mode depends on the reader.
    builder_ = MakeUkooaFileBuilder(UkooaFormat::P190, output_,
                                    {.NorthingMode = reader.GetGeneralInfo(false).restoresNorthings ? 0 : 1});
    // Comes before WriteHeader, which asks the modifier for the receiver count.
    if (rxModifier_.IsActive()) {
        const P1ShotPtr shot = reader.GetFirstShotWithReceivers();
        rxModifier_.BuildReceiverTables(shot ? *shot : P1Shot(), fileNodes);
    }
    if (output_.Position() == 0) {
        WriteHeader(reader.GetHeaderRecords());
    }
}

void ExtractP190Processor::WriteHeader(const std::vector<P1HeaderRecord> &header) {
    // The count is right-aligned in five columns: 480 is written with two blanks before it.
    const std::string groups = Utils::StrFormat("H1100RECEIVER GROUPS PER SHOT  %5d", rxModifier_.GetReceiverCount());
    for (const std::string &line : StampedHeader(DataFormat::P190, header, {"Extract", output_.FileName()})) {
        if (line.starts_with("H1100")) {
            builder_->WriteLine(groups);
        } else {
            builder_->WriteRawLine(line);
        }
    }
}

int ExtractP190Processor::ProcessShot(const P1Shot &shot) {
    int count = 0;
    // Keeps the streamers' entries and their memory for the next shot.
    for (auto &[streamer, records] : receivers_) {
        records.clear();
    }
    for (const P1Record &record : shot.GetRecords()) {
        if (registry_.GetNodeIndex(record) < 0) {
            continue;
        }
        ++count;
        if (record.IsReceiver()) {
            const int streamer = record.GetStreamerNumber();
            const int number = rxModifier_.ModifyReceivers(streamer, record.GetReceiverNumber());
            // The null value marks a blank depth, which would otherwise pass for a measured one.
            const double depth = record.hasBlankDepth ? App::NullValue : record.depth;
            receivers_[streamer].push_back({number, record.easting, record.northing, depth});
        } else if (record.GetRecordIdText().size() > 80) {
            builder_->WriteRawLine(record.GetRecordIdText()); // microseconds stand behind column 80
        } else {
            builder_->WriteLine(record.GetRecordIdText());
        }
    }
    // Receivers follow all other lines of the shot, wherever they stood among its records, ready
    // for the builder to lay out streamer by streamer.
    builder_->WriteShotReceivers(receivers_);
    return count;
}

} // namespace Domain
