#pragma once

#include "project/reader_parms.h"
#include "qc/config/config_node_manager.h"
#include "qc/config/config_node_store.h"

#include <string>

class QWidget;

namespace Gui {

/// Opens the editor of a node configuration, and stores what the user confirms. Files are full path names; their nodes
/// are offered. Both editors return when the user has finished, true when the configuration is stored.
class NodeConfigFormFactory {
  public:
    /// The caption is the editor's.
    NodeConfigFormFactory(QWidget *owner, std::string caption);

    bool EditSingleNodeConfig(Domain::ConfigNodeManager &manager, const Domain::ConfigNodeDBManager &store,
                              const std::string &name, Domain::NodeSelectionMode mode, const std::string &fileName,
                              const Domain::P1ReaderParms &readerParms);
    /// Fills the manager with the stored sets of pairs. False when they can't be read.
    bool LoadPairs(Domain::ConfigNodeManager &manager, const Domain::ConfigNodeDBManager &store);
    /// The set of that name becomes the manager's current one, and is as before when the user cancels. Without a second
    /// file both nodes of a pair come from the first.
    bool EditNodePairsConfig(Domain::QCType qcType, Domain::ConfigNodeManager &manager,
                             const Domain::ConfigNodeDBManager &store, const std::string &name,
                             const std::string &file1Name, const std::string &file2Name,
                             const Domain::P1ReaderParms &readerParms);

  private:
    QWidget *owner_;
    std::string caption_;
};

} // namespace Gui
