#pragma once

#include "p1/edit/lost_record_types.h"
#include "tools/extract/extract_processor.h"
#include "tools/extract/extract_rx_modifier.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

/// Writes a P1/11 file from the lines of the input: all positions but those of receivers, whatever is configured, then
/// the receiver lines with their configured receivers. The first receiver of such a line stays, since its latitude and
/// longitude stand for the line; it counts and is numbered like the others.
class ExtractP111Processor final : public ExtractProcessor {
  public:
    ExtractP111Processor(const ExtractProcessParms &parms, const P1NodeRegistry &registry, App::StreamWriter &output)
        : parms_(parms), registry_(registry), output_(output) {}
    /// The reader must give one record for each line.
    void BeginInput(IP1Reader &reader, const std::vector<P1Node> &fileNodes) override;
    int ProcessShot(const P1Shot &shot) override;
    int CopyLatePreplot(const std::string &path, std::optional<std::int64_t> begin) override;

  private:
    void NumberReceivers(const P1Shot &shot, const std::vector<P1Node> &fileNodes);
    void WriteHeader(IP1Reader &reader);
    bool HasConfiguredReceiver(int streamer, std::string_view line) const;
    int WriteReceivers(int streamer, std::string_view line);
    void WriteLine(std::string_view line);

    const ExtractProcessParms &parms_;
    const P1NodeRegistry &registry_;
    App::StreamWriter &output_;
    std::vector<P1HeaderRecord> header_; ///< of the output, from its first input
    LostRecordTypes lostTypes_;
    std::optional<ExtractRxModifier> rxModifier_;                ///< for the present input
    std::map<int, std::vector<std::string_view>> receiverLines_; ///< of the shot being written, by streamer
    std::string line_;
};

} // namespace Domain
