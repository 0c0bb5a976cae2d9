#include "qc/processors/node_locator.h"

#include <map>
#include <utility>

namespace Domain {

NodeLocator::NodeLocator(std::vector<P1Node> nodes) : nodes_(std::move(nodes)), registry_(nodes_) {
    std::map<std::string, std::size_t> lastPlaces;
    for (std::size_t i = 0; i < nodes_.size(); ++i) {
        lastPlaces[nodes_[i].GetKeyText()] = i;
    }
    for (const P1Node &node : nodes_) {
        lastEqual_.push_back(lastPlaces[node.GetKeyText()]);
    }
}

const std::vector<const P1Record *> &NodeLocator::Locate(const QCShot &shot) {
    records_.assign(nodes_.size(), nullptr);
    for (const P1Record *record : shot.Others()) {
        if (const int index = record->HasGrid() ? registry_.GetNodeIndex(*record) : -1; index >= 0) {
            records_[static_cast<std::size_t>(index)] = record;
        }
    }
    for (std::size_t i = 0; i < nodes_.size(); ++i) {
        if (nodes_[i].IsReceiver()) {
            records_[i] = shot.FindReceiver(nodes_[i].GetStreamerNumber(), nodes_[i].GetReceiverNumber());
        } else if (!records_[i]) {
            records_[i] = records_[lastEqual_[i]];
        }
    }
    return records_;
}

} // namespace Domain
