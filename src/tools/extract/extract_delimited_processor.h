#pragma once

#include "foundation/text/column_line.h"
#include "tools/extract/extract_processor.h"

#include <string>
#include <vector>

namespace Domain {

/// Writes one line of delimited text for each position, whatever the format of the input.
class ExtractDelimitedProcessor final : public ExtractProcessor {
  public:
    ExtractDelimitedProcessor(const ExtractProcessParms &parms, const P1NodeRegistry &registry,
                              App::StreamWriter &output);
    int ProcessShot(const P1Shot &shot) override;

  private:
    void AddField(OutputRecord kind, const P1Record &record, const std::string &nodeName);
    void AddNumbers(std::initializer_list<double> numbers, int decimals);
    void AddEmptyFields(int count);
    double DepthToWrite(double depth) const;

    const ExtractParms &parms_;
    const P1NodeRegistry &registry_;
    App::StreamWriter &output_;
    const std::string delimiter_;
    std::vector<std::string> nodeNames_; ///< as the registry numbers them
    std::string shotPoint_;              ///< of the shot being written
    Utils::ColumnLine lines_;            ///< likewise
};

} // namespace Domain
