#pragma once

#include "p1/ukooa/ukooa_file_builder.h"
#include "tools/extract/extract_processor.h"
#include "tools/extract/extract_rx_modifier.h"

namespace Domain {

/// Writes a P1/90 file: header and single objects are the lines of the input, receivers are put together anew.
class ExtractP190Processor final : public ExtractProcessor {
  public:
    ExtractP190Processor(const ExtractProcessParms &parms, const P1NodeRegistry &registry, App::StreamWriter &output);
    void BeginInput(IP1Reader &reader, const std::vector<P1Node> &fileNodes) override;
    int ProcessShot(const P1Shot &shot) override;
    void WriteEOF() override { builder_->WriteEOF(); }

  private:
    void WriteHeader(const std::vector<P1HeaderRecord> &header);

    const P1NodeRegistry &registry_;
    App::StreamWriter &output_;
    ExtractRxModifier rxModifier_;
    std::unique_ptr<UkooaFileBuilder> builder_;
    UkooaRxRecordsForShot receivers_; ///< of the shot being written
};

} // namespace Domain
