/*
 * Chooses the writer that suits the output. The input format matters only for P1 output, whose
 * records keep that format; delimited text is written for any of them. The caller has to test for
 * null before using the result.
 */
#include "tools/extract/extract_processor.h"

#include "tools/extract/extract_delimited_processor.h"
#include "tools/extract/extract_p111_processor.h"
#include "tools/extract/extract_p190_processor.h"

namespace Domain {

std::unique_ptr<ExtractProcessor> MakeExtractProcessor(DataFormat format, const ExtractProcessParms &parms,
                                                       const P1NodeRegistry &registry, App::StreamWriter &output) {
    if (!parms.extract.output_p1) {
        return std::make_unique<ExtractDelimitedProcessor>(parms, registry, output);
    }
    switch (format) {
    case DataFormat::P190:
        return std::make_unique<ExtractP190Processor>(parms, registry, output);
    case DataFormat::P111:
        return std::make_unique<ExtractP111Processor>(parms, registry, output);
    default:
        return nullptr;
    }
}

} // namespace Domain
