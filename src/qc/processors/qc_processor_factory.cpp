#include "qc/processors/qc_processor_factory.h"

#include "qc/processors/qc_line_attributes_processor.h"
#include "qc/processors/qc_nodes_processor.h"
#include "qc/processors/qc_offsets_processor.h"
#include "qc/run/qc_process_configs.h"

namespace Domain {

std::vector<std::unique_ptr<QCProcessor>> CreateQCProcessors(QCProcessData &processData,
                                                             const QCProcessConfigs &configs) {
    const QCParms &parms = processData.parms;
    std::vector<std::unique_ptr<QCProcessor>> processors;
    if (parms.offsets.run) {
        processors.push_back(
            std::make_unique<QCOffsetsProcessor>(processData, configs.offsetsNodes, configs.offsetsPairs));
    }
    if (parms.nodes.run) {
        processors.push_back(std::make_unique<QCNodesProcessor>(processData, configs.nodesNodes));
    }
    if (parms.attributes.run) { // last: it stores what the others have registered
        processors.push_back(std::make_unique<QCLineAttributesProcessor>(processData));
    }
    return processors;
}

} // namespace Domain
