/*
 * Copies the lines of P1/11 files to one output, cutting receiver lines down to the receivers to
 * keep and renumbering them if asked. BeginInput must run before ProcessShot for each input, since
 * it sets up the renumbering and the check for lost record types. Both work on the text of the
 * lines, so what isn't changed stays as it was in the input.
 */
#include "tools/extract/extract_p111_processor.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "p1/edit/p111_line.h"
#include "p1/edit/stamped_header.h"
#include "p1/lines/p1_lines.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace Domain {

void ExtractP111Processor::BeginInput(IP1Reader &reader, const std::vector<P1Node> &fileNodes) {
    // Without such a shot an empty one is used, because the modifier must exist in any case:
    // WriteHeader and WriteReceivers dereference it.
    const P1ShotPtr shot = reader.GetFirstShotWithReceivers();
    NumberReceivers(shot ? *shot : P1Shot(), fileNodes);
    // Nothing written yet means that this is the first input, whose header serves the whole
    // output. The receivers are numbered before this, as the header states their count.
    if (output_.Position() == 0) {
        header_ = reader.GetHeaderRecords();
        WriteHeader(reader);
    }
    // Set anew for each input, to compare its header with the one that was written.
    lostTypes_ = {reader.GetHeaderRecords(), header_};
}

/// First receivers that aren't configured take their places among the others, as they stand in the file.
void ExtractP111Processor::NumberReceivers(const P1Shot &shot, const std::vector<P1Node> &fileNodes) {
    // Starts from the configured nodes and adds the first receivers that are kept without being
    // configured. With receivers 5, 6 and 7 on a line and only 7 configured, 5 goes in before 7
    // and 6 is left out.
    std::vector<P1Node> nodes = parms_.nodes;
    P1Shot written;
    for (const P1Record &record : shot.GetRecords()) {
        const int streamer = record.GetStreamerNumber();
        // Lines without a configured receiver aren't written, so their first receiver must not get
        // a number either.
        if (!record.IsReceiver() || !HasConfiguredReceiver(streamer, record.GetRecordIdText())) {
            continue;
        }
        std::optional<P1Node> first;
        ForEachReceiver(record.GetRecordIdText(), [&](const P111Receiver &receiver) {
            const bool isConfigured = registry_.HasReceiver(streamer, receiver.number);
            if (!receiver.isFirst && !isConfigured) {
                return;
            }
            P1Record &copy = written.GetRecords().emplace_back();
            copy.nodeType = NodeType::Receiver;
            copy.numbers = {.streamerNumber = streamer, .receiverNumber = receiver.number};
            if (!isConfigured) {
                first.emplace(NodeType::Receiver, DataFormat::P111, P1NodeAttributes{copy.numbers, {}, {}});
            } else if (first) {
                const auto next = std::ranges::find_if(nodes, [&](const P1Node &node) {
                    return node.IsReceiver() && node.GetStreamerNumber() == streamer &&
                           node.GetReceiverNumber() == receiver.number;
                });
                // The exchange empties first, so later configured receivers of the line don't
                // insert it again.
                nodes.insert(next, *std::exchange(first, std::nullopt));
            }
        });
    }
    rxModifier_.emplace(parms_.extract.RxModify, nodes);
    rxModifier_->BuildReceiverTables(written, fileNodes);
}

void ExtractP111Processor::WriteHeader(IP1Reader &reader) {
    const HeaderStamp stamp = {.module = "Extract",
                               .outputPath = output_.FileName(),
                               .inputPaths = {reader.GetDataFileName()},
                               .time = parms_.stampTime};
    for (std::string &text : StampedHeader(DataFormat::P111, reader.GetHeaderRecords(), stamp)) {
        if (text.starts_with("H1,0,2,0,")) {
            std::vector<std::string> fields = Utils::SplitString(text, ',');
            // The size check guards field 6, the only one that changes: a count of 480 there
            // becomes 240 if 240 receivers remain.
            if (fields.size() > 6 && fields[5] == "1") { // receiver groups per shot
                fields[6] = std::to_string(rxModifier_->GetReceiverCount());
                text = Utils::JoinStrings(fields, ",");
            }
        }
        output_.WriteLine(text);
    }
}

int ExtractP111Processor::ProcessShot(const P1Shot &shot) {
    int count = 0;
    // Clears the lists but keeps the map's entries, so their memory serves the next shot. The
    // views in them point to text of the shot's records and must not be used after this call.
    for (auto &[streamer, lines] : receiverLines_) {
        lines.clear();
    }
    for (const P1Record &record : shot.GetRecords()) {
        if (record.IsReceiver()) {
            receiverLines_[record.GetStreamerNumber()].push_back(record.GetRecordIdText());
        } else {
            WriteLine(record.GetRecordIdText());
            // Every line that isn't a receiver's is written, but only those of configured nodes
            // count.
            count += registry_.GetNodeIndex(record) >= 0;
        }
    }
    for (const auto &[streamer, lines] : receiverLines_) {
        for (const std::string_view line : lines) {
            count += WriteReceivers(streamer, line);
        }
    }
    // Asked after all lines of the shot have gone through WriteLine, so one error can cover the
    // whole shot.
    if (const std::string error = lostTypes_.ErrorText(); !error.empty()) {
        throw std::runtime_error(error);
    }
    return count;
}

int ExtractP111Processor::CopyLatePreplot(const std::string &path, std::optional<std::int64_t> begin) {
    P1Lines lines(path, DataFormat::P111);
    P1Line line;
    // Without a given start, reads backwards to the last line with positions and begins behind it.
    // If lines start at 0, 100 and 200 and the one at 100 is the last with positions, begin
    // becomes 200. If the very last line has positions, begin stays at the end and nothing is
    // copied.
    if (!begin) {
        begin = lines.Size();
        for (lines.MoveToEnd(); lines.Previous(line) && !HasPositions(line.kind);) {
            begin = line.position;
        }
    }
    int count = 0;
    for (lines.MoveTo(*begin); lines.Next(line);) {
        if (line.kind == P1LineKind::Preplot) {
            output_.WriteLine(line.text);
            ++count;
        }
    }
    // Next returns false at the end as well as on an error, so only this check tells a complete
    // copy from a broken one.
    if (lines.Failed()) {
        throw std::runtime_error(lines.ErrorText());
    }
    return count;
}

bool ExtractP111Processor::HasConfiguredReceiver(int streamer, std::string_view line) const {
    bool found = false;
    ForEachReceiver(
        line, [&](const P111Receiver &receiver) { found = found || registry_.HasReceiver(streamer, receiver.number); });
    return found;
}

int ExtractP111Processor::WriteReceivers(int streamer, std::string_view line) {
    // A line that isn't written must not use up a new number.
    if (rxModifier_->IsActive() && !HasConfiguredReceiver(streamer, line)) {
        return 0;
    }
    int count = 0;
    std::string_view rest = line;
    line_ = TakeFields(rest, FieldsBeforeReceivers);
    ForEachReceiver(line, [&](const P111Receiver &receiver) {
        const bool isConfigured = registry_.HasReceiver(streamer, receiver.number);
        if (!receiver.isFirst && !isConfigured) {
            return;
        }
        // A first receiver kept without being configured joins the line but not the count, so a
        // line with nothing else isn't written.
        count += isConfigured;
        line_ += ',';
        if (rxModifier_->IsActive()) {
            line_ += std::to_string(rxModifier_->ModifyReceivers(streamer, receiver.number));
        } else {
            // The number's own text keeps its form, such as leading zeros, which a conversion
            // would drop.
            line_ += receiver.numberText;
        }
        line_ += receiver.values;
    });
    if (count > 0) {
        WriteLine(line_);
    }
    return count;
}

// Lines of a shot must go out through here, or lostTypes_ would miss their record types.
void ExtractP111Processor::WriteLine(std::string_view line) {
    lostTypes_.Follow(line);
    output_.WriteLine(line);
}

} // namespace Domain
