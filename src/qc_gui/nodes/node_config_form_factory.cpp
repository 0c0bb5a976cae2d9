#include "qc_gui/nodes/node_config_form_factory.h"

#include "gui/base/message_boxes.h"
#include "gui/base/wait_cursor.h"
#include "p1/reader/p1_reader.h"
#include "qc/config/config_editing.h"
#include "qc_gui/nodes/node_pairs_config_form.h"
#include "qc_gui/nodes/node_singles_config_form.h"

#include <memory>
#include <utility>
#include <vector>

namespace Gui {

namespace {

std::unique_ptr<Domain::IP1Reader> OpenFile(const std::string &fileName, const Domain::P1ReaderParms &parms) {
    auto reader = Domain::OpenP1Reader(parms, fileName);
    if (!reader) {
        ShowWarningBox("Unable to read P1 file:\n\n" + fileName);
    }
    return reader;
}

/// Comes back to the editor when saving fails: the user may free the disk, or copy what he has done.
template <class Save> bool Edit(QDialog &form, const Domain::ConfigNodeDBManager &store, Save save) {
    const DialogCursor arrow;
    while (form.exec() == QDialog::Accepted) {
        if (save()) {
            return true;
        }
        ShowWarningBox("Unable to save the configuration:\n\n" + store.LastError());
    }
    return false;
}

} // namespace

NodeConfigFormFactory::NodeConfigFormFactory(QWidget *owner, std::string caption)
    : owner_(owner), caption_(std::move(caption)) {}

bool NodeConfigFormFactory::EditSingleNodeConfig(Domain::ConfigNodeManager &manager, Domain::ConfigNodeDBManager &store,
                                                 const std::string &name, Domain::NodeSelectionMode mode,
                                                 const std::string &fileName,
                                                 const Domain::P1ReaderParms &readerParms) {
    const TWaitCursor wait;
    const auto reader = OpenFile(fileName, readerParms);
    if (!reader) {
        return false;
    }
    std::vector<Domain::P1Node> missing;
    if (!StartEditingNodes(manager, store, name, mode, reader->GetNodes(), missing)) {
        ShowWarningBox("Unable to read the configuration:\n\n" + store.LastError());
        return false;
    }
    TNodeSinglesConfigForm form(owner_, caption_, manager, mode, std::move(missing));
    return Edit(form, store, [&] {
        Domain::ConfigNodeSet configured = manager.GetNodeSet(Domain::NodeList::Configured);
        return store.SaveConfigNodeSet(configured);
    });
}

bool NodeConfigFormFactory::EditNodePairsConfig(Domain::QCType qcType, Domain::ConfigNodeManager &manager,
                                                Domain::ConfigNodeDBManager &store, const std::string &name,
                                                const std::string &file1Name, const std::string &file2Name,
                                                const Domain::P1ReaderParms &readerParms) {
    const TWaitCursor wait;
    const auto reader1 = OpenFile(file1Name, readerParms);
    const auto reader2 = reader1 && !file2Name.empty() ? OpenFile(file2Name, readerParms) : nullptr;
    if (!reader1 || (!reader2 && !file2Name.empty())) {
        return false;
    }

    TNodePairsConfigForm::Parms parms{.caption = caption_, .qcType = qcType, .nodes = reader1->GetNodes()};
    parms.streamers = reader1->GetGeneralInfo(false).streamers.GetStreamers();
    StartEditingPairs(manager, name, parms.nodes, reader2 ? reader2->GetNodes() : parms.nodes, parms.missingFrom,
                      parms.missingTo);
    const std::vector<Domain::ConfigNodeMappingSet> before = manager.GetMappingSets();
    TNodePairsConfigForm form(owner_, manager, std::move(parms));
    const bool isSaved = Edit(form, store, [&] {
        Domain::ConfigNodeMappingSet pairs = *manager.GetCurrentMappingSet();
        return store.SaveConfigNodeMappingSet(pairs);
    });
    if (!isSaved) {
        manager.SetMappingSets(before);
        manager.SelectMappingSet(name);
    }
    return isSaved;
}

} // namespace Gui
