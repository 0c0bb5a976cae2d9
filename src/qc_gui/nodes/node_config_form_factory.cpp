/*
 * Runs an editing session from start to end: reads the P1 files, fetches the stored configuration,
 * fills the manager, opens the editor and stores the result. Each step that yields nothing ends
 * the session with false before the editor opens. Reading and saving go through waiting calls that
 * get copies of the store, and the manager is changed only outside them. Single nodes and pairs
 * share the same loop of editing and saving, which picks the store call by the type of the set.
 */
#include "qc_gui/nodes/node_config_form_factory.h"

#include "foundation/files/paths.h"
#include "gui/base/message_boxes.h"
#include "gui/base/wait_cursor.h"
#include "gui/controls/warning_label.h"
#include "gui/file_list/wait_for_outline.h"
#include "qc/config/config_editing.h"
#include "qc_gui/nodes/node_config_management_frame.h"
#include "qc_gui/nodes/node_pairs_config_form.h"
#include "qc_gui/nodes/node_singles_config_form.h"

#include <optional>
#include <utility>
#include <vector>

namespace Gui {

namespace {

// Yields nothing in two cases: the wait gave no outline, which passes silently, or the outline is
// marked as not read, which is reported here. Callers therefore need one test and no message of
// their own.
std::optional<Domain::P1FileOutline> ReadFile(QWidget *owner, const std::string &fileName,
                                              const Domain::P1ReaderParms &parms) {
    auto file = WaitForOutline(owner, parms, fileName);
    if (file && !file->isRead) {
        ShowWarningBox("Unable to read P1 file:\n\n" + fileName);
        return std::nullopt;
    }
    return file;
}

/// Empty for a file without unreadable lines.
std::string SkippedLinesWarning(const std::string &fileName, const Domain::P1FileOutline &file) {
    return file.skippedLinesText.empty() ? std::string()
                                         : "Nodes may be missing here. In the first shots of " +
                                               Utils::ExtractFileName(fileName) + ": " + file.skippedLinesText;
}

// The overloads let `Edit` save either type of set without knowing which it has.
bool Save(Domain::ConfigNodeDBManager &store, Domain::ConfigNodeSet &nodes) { return store.SaveConfigNodeSet(nodes); }
bool Save(Domain::ConfigNodeDBManager &store, Domain::ConfigNodeMappingSet &pairs) {
    return store.SaveConfigNodeMappingSet(pairs);
}

/// `getSet` gives what the user has made. Comes back to the editor when saving fails: he may free the disk, or copy
/// what he has done.
template <class GetSet>
bool Edit(QWidget *owner, QDialog &form, const Domain::ConfigNodeDBManager &store, GetSet getSet) {
    // Both callers hold a wait cursor during this call, so the dialog needs its own for as long as
    // the loop runs.
    const DialogCursor arrow;
    while (form.exec() == QDialog::Accepted) {
        // `getSet` is called anew after each OK, so a second attempt stores what the user changed
        // since the first. The lambda owns its copies of store and set, and is mutable because
        // `Save` takes both by non-const reference.
        const auto error = WaitForValue(owner, "Saving the configuration", [writer = store, set = getSet()]() mutable {
            return Save(writer, set) ? std::string() : writer.LastError();
        });
        // Three outcomes meet here: no value means the wait ended without a result and gives
        // false, an empty text means stored and gives true, and any other text is the failure,
        // after which the loop opens the form again.
        if (!error || error->empty()) {
            return error.has_value();
        }
        ShowWarningBox("Unable to save the configuration:\n\n" + *error);
    }
    return false;
}

} // namespace

NodeConfigFormFactory::NodeConfigFormFactory(QWidget *owner, std::string caption)
    : owner_(owner), caption_(std::move(caption)) {}

bool NodeConfigFormFactory::EditSingleNodeConfig(Domain::ConfigNodeManager &manager,
                                                 const Domain::ConfigNodeDBManager &store, const std::string &name,
                                                 Domain::NodeSelectionMode mode, const std::string &fileName,
                                                 const Domain::P1ReaderParms &readerParms) {
    const TWaitCursor wait;
    const auto file = ReadFile(owner_, fileName, readerParms);
    if (!file) {
        return false;
    }
    auto configured = WaitForNodeConfig(owner_, store, name);
    if (!configured) { // editing on would replace it
        return false;
    }
    std::vector<Domain::P1Node> missing;
    // Has to come before the form is made, because it fills `missing`, which the form then takes
    // over.
    StartEditingNodes(manager, std::move(*configured), mode, file->nodes, missing);
    TNodeSinglesConfigForm form(owner_, caption_, manager, mode, std::move(missing));
    form.Warnings->Add(SkippedLinesWarning(fileName, *file));
    return Edit(owner_, form, store, [&] { return manager.GetNodeSet(Domain::NodeList::Configured); });
}

bool NodeConfigFormFactory::LoadPairs(Domain::ConfigNodeManager &manager, const Domain::ConfigNodeDBManager &store) {
    struct Stored {
        std::vector<Domain::ConfigNodeMappingSet> sets;
        std::optional<std::string> error;
    };
    // The error is optional, not just a text, so that a failed read counts as failed even if the
    // store has no words for it. The manager is touched only after a successful read and otherwise
    // keeps its sets.
    auto stored = WaitForValue(owner_, "Reading the configuration", [reader = store]() mutable {
        Stored read;
        if (!reader.LoadMappingSets(read.sets)) {
            read.error = reader.LastError();
        }
        return read;
    });
    if (!stored) {
        return false;
    }
    if (stored->error) {
        ShowWarningBox("Unable to read the configuration:\n\n" + *stored->error);
        return false;
    }
    manager.SetMappingSets(std::move(stored->sets));
    return true;
}

bool NodeConfigFormFactory::EditNodePairsConfig(Domain::QCType qcType, Domain::ConfigNodeManager &manager,
                                                const Domain::ConfigNodeDBManager &store, const std::string &name,
                                                const std::string &file1Name, const std::string &file2Name,
                                                const Domain::P1ReaderParms &readerParms) {
    const TWaitCursor wait;
    const auto file1 = ReadFile(owner_, file1Name, readerParms);
    // Falls back to `file1` in two cases: there is no second name, so both lists use the first
    // file, or the first read failed, so that the single test below covers both files.
    const auto file2 = file1 && !file2Name.empty() ? ReadFile(owner_, file2Name, readerParms) : file1;
    if (!file2) {
        return false;
    }

    TNodePairsConfigForm::Parms parms{.caption = caption_, .qcType = qcType, .nodes = file1->nodes};
    parms.streamers = file1->streamers;
    StartEditingPairs(manager, name, file1->nodes, file2->nodes, parms.missingFrom, parms.missingTo);
    // A copy, because the form works on the manager's own sets. It is taken after
    // `StartEditingPairs`, so whatever that call did to the sets is part of what comes back when
    // nothing is saved.
    const std::vector<Domain::ConfigNodeMappingSet> before = manager.GetMappingSets();
    TNodePairsConfigForm form(owner_, manager, std::move(parms));
    form.Warnings->Add(SkippedLinesWarning(file1Name, *file1));
    if (!file2Name.empty()) {
        form.Warnings->Add(SkippedLinesWarning(file2Name, *file2));
    }
    const bool isSaved = Edit(owner_, form, store, [&] { return *manager.GetCurrentMappingSet(); });
    if (!isSaved) {
        manager.SetMappingSets(before);
        manager.SelectMappingSet(name);
    }
    return isSaved;
}

} // namespace Gui
