/*
 * Turns the run switches of the parameters into a list of processors, all built on the same
 * processData, so that what one registers there can be picked up by another. The order of the
 * tests below becomes the order of the list, so a further check has to go in above the last block.
 * With every switch off the list is empty.
 */
#include "qc/processors/qc_processor_factory.h"

#include "qc/processors/integrity/qc_integrity_processor.h"
#include "qc/processors/qc_feather_processor.h"
#include "qc/processors/qc_line_attributes_processor.h"
#include "qc/processors/qc_nodes_processor.h"
#include "qc/processors/qc_offsets_processor.h"
#include "qc/processors/qc_rx_interval_processor.h"
#include "qc/processors/qc_streamer_depth_processor.h"
#include "qc/run/qc_process_configs.h"

namespace Domain {

std::vector<std::unique_ptr<QCProcessor>> CreateQCProcessors(QCProcessData &processData,
                                                             const QCProcessConfigs &configs) {
    const QCParms &parms = processData.parms;
    std::vector<std::unique_ptr<QCProcessor>> processors;
    if (parms.integrity.run) {
        processors.push_back(std::make_unique<QCIntegrityProcessor>(processData));
    }
    // Only this check and the one for nodes take something from configs; the others need no more
    // than processData.
    if (parms.offsets.run) {
        processors.push_back(std::make_unique<QCOffsetsProcessor>(processData, configs.pairs));
    }
    if (parms.nodes.run) {
        processors.push_back(std::make_unique<QCNodesProcessor>(processData, configs.nodes));
    }
    if (parms.streamerDepths.run) {
        processors.push_back(std::make_unique<QCStreamerDepthProcessor>(processData));
    }
    if (parms.rxInterval.run) {
        processors.push_back(std::make_unique<QCRxIntervalProcessor>(processData));
    }
    if (parms.feather.run) {
        processors.push_back(std::make_unique<QCFeatherProcessor>(processData));
    }
    if (parms.attributes.run) { // last: it stores what the others have registered
        processors.push_back(std::make_unique<QCLineAttributesProcessor>(processData));
    }
    return processors;
}

} // namespace Domain
