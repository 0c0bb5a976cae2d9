/*
 * Connects a row of controls for choosing a configuration with the store that holds the
 * configurations. The frame only reports clicks to its observer; the free functions do the storing
 * and then bring the frame up to date. Making, deleting and showing all pass through `Change`,
 * which runs the change and the reading of the names as one job on a copy of the store, and
 * touches the frame only after the wait. `ListNodeConfigs` uses a queue instead and doesn't wait.
 */
#include "qc_gui/nodes/node_config_management_frame.h"

#include "gui/base/icons.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/prompt_dialog.h"
#include "gui/base/text.h"
#include "gui/controls/tag_combo.h"
#include "gui/frames/wait_for_worker.h"
#include "gui/frames/work_queue.h"
#include "qc/config/config_node_store.h"

#include <algorithm>
#include <functional>
#include <utility>

#include <QHBoxLayout>
#include <QPushButton>
#include <QToolButton>

namespace Gui {

namespace {

// The button has only an icon, so the hint also serves as its name for screen readers. Strong
// focus lets a click focus it too, where a tool button by default takes focus only from the Tab
// key.
QToolButton *MakeButton(const char *name, const char *icon, const char *hint) {
    auto *button = Named<QToolButton>(name);
    button->setIcon(Icon(icon));
    button->setToolTip(hint);
    button->setAccessibleName(hint);
    button->setFocusPolicy(Qt::StrongFocus);
    return button;
}

// Both can be filled: an error doesn't rule out names.
struct StoredNodeConfigs {
    std::vector<std::string> names;
    std::string error;
};

// The default set is ensured before the names are read, so that a default made just now is among
// them. The error text is taken before the next store call, and the names are read even after a
// failure, so the user can still be offered what there is.
StoredNodeConfigs ReadNodeConfigs(Domain::ConfigNodeDBManager &store, NodeConfigKind kind) {
    const bool isPairs = kind == NodeConfigKind::Pairs;
    StoredNodeConfigs configs;
    if (!(isPairs ? store.EnsureDefaultConfigNodeMappingSet(false) : store.EnsureDefaultConfigNodeSet(false))) {
        configs.error = "Unable to read the node configurations:\n\n" + store.LastError();
    }
    configs.names = isPairs ? store.ReadConfigNodeMappingSetNames() : store.ReadConfigNodeSetNames();
    return configs;
}

// Falls back to the first name in the order the store gave, not in the sorted order of the list,
// since `SetConfigNames` sorts its own copy. With stored names "b", "a" and a wanted "c", the list
// shows a, b and "b" is selected. The warning comes last, when the frame is already up to date.
void Show(TNodeConfigManagementFrame &frame, const StoredNodeConfigs &configs, const std::string &name) {
    const std::vector<std::string> &names = configs.names;
    frame.SetConfigNames(names);
    const bool exists = std::find(names.begin(), names.end(), name) != names.end();
    frame.SelectConfigName(exists || names.empty() ? name : names.front());
    if (!configs.error.empty()) {
        ShowWarningBox(configs.error);
    }
}

/// Shows what is stored after the change, which answers why it failed.
void Change(TNodeConfigManagementFrame &frame, const Domain::ConfigNodeDBManager &store, const std::string &selected,
            NodeConfigKind kind, const std::function<std::string(Domain::ConfigNodeDBManager &)> &change) {
    struct Outcome {
        std::string failure;
        StoredNodeConfigs configs;
    };
    // The names are read only when the change returned no failure text. After a failure the user
    // gets the message and the frame keeps what it shows; without an outcome nothing happens at
    // all.
    const auto outcome =
        WaitForValue(frame.window(), "Updating the node configurations", [change, kind, worker = store]() mutable {
            std::string failure = change(worker);
            return failure.empty() ? Outcome{{}, ReadNodeConfigs(worker, kind)} : Outcome{std::move(failure), {}};
        });
    if (outcome && !outcome->failure.empty()) {
        ShowWarningBox(outcome->failure);
    } else if (outcome) {
        Show(frame, outcome->configs, selected);
    }
}

} // namespace

// The controls are made without a parent here; adding them to the frame's layout makes the frame
// their owner.
TNodeConfigManagementFrame::TNodeConfigManagementFrame(Domain::QCType qcType,
                                                       NodeConfigManagementFrameObserver *observer, QWidget *parent)
    : QWidget(parent), NodeConfigNames(Named<TagCombo>("NodeConfigNames")),
      EditConfigButton(Named<QPushButton>("EditConfigButton", "Edit Config")),
      NewConfigButton(MakeButton("NewConfigButton", "add", "New configuration")),
      DeleteConfigButton(MakeButton("DeleteConfigButton", "remove", "Delete configuration")), qcType_(qcType),
      observer_(observer) {
    setObjectName("NodeConfigManagementFrame_" + q(Domain::ProcessTypeName(qcType)));
    // Focus given to the frame as a whole lands in the list of names.
    setFocusProxy(NodeConfigNames);
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(NodeConfigNames, 1);
    layout->addWidget(EditConfigButton);
    layout->addWidget(NewConfigButton);
    layout->addWidget(DeleteConfigButton);

    connect(EditConfigButton, &QPushButton::clicked, this, [this] {
        if (observer_) {
            observer_->OnEditConfig(qcType_, GetSelectedConfigName());
        }
    });
    connect(NewConfigButton, &QToolButton::clicked, this, [this] { NewConfigButtonClick(); });
    connect(DeleteConfigButton, &QToolButton::clicked, this, [this] { DeleteConfigButtonClick(); });
}

void TNodeConfigManagementFrame::SetConfigNames(std::vector<std::string> names) {
    std::sort(names.begin(), names.end());
    NodeConfigNames->SetItems(names);
}

// The 0 is the position to take when no item has that text.
void TNodeConfigManagementFrame::SelectConfigName(const std::string &name) { NodeConfigNames->SelectByText(name, 0); }

std::string TNodeConfigManagementFrame::GetSelectedConfigName() const { return NodeConfigNames->GetSelectedText(); }

void TNodeConfigManagementFrame::NewConfigButtonClick() {
    const DialogResult result =
        ShowTextInputDialog(window(), "New Node Configuration", "Configuration name", "new config");
    // An empty name is dropped without a message, even after OK. Whether the name is already in
    // use isn't checked here.
    if (result.Ok && !result.Text1.empty() && observer_) {
        observer_->OnNewConfig(qcType_, result.Text1);
    }
}

void TNodeConfigManagementFrame::DeleteConfigButtonClick() {
    // Read once, before the question, so the name that is deleted is the one the user was asked
    // about.
    const std::string name = GetSelectedConfigName();
    if (ShowWarningBox("Delete configuration \"" + name + "\", are you sure ?", App::MessageButtons::YesNo) ==
            App::MessageResult::Yes &&
        observer_) {
        observer_->OnDeleteConfig(qcType_, name);
    }
}

void ShowNodeConfigs(TNodeConfigManagementFrame &frame, const Domain::ConfigNodeDBManager &store,
                     const std::string &name, NodeConfigKind kind) {
    // Offers the wanted name before the wait starts, so the frame has an entry even if no result
    // comes.
    Show(frame, {{name}, {}}, name); // stays when the user cancels
    // A change that does nothing and reports no failure: `Change` then goes straight on to reading
    // and showing the names.
    Change(frame, store, name, kind, [](Domain::ConfigNodeDBManager &) { return std::string(); });
}

void ListNodeConfigs(TNodeConfigManagementFrame &frame, WorkQueue &reads, Domain::QCType type,
                     const std::string &databasePath, const std::string &name, NodeConfigKind kind) {
    Show(frame, {{name}, {}}, name);
    // The job copies its arguments, because it may run after this function has returned, and opens
    // a store of its own. The second lambda keeps a reference to the frame, which must still exist
    // when the result is delivered. It selects what the frame shows at that moment, not `name`, so
    // a choice made in the meantime isn't undone.
    reads.Add(
        [=] {
            Domain::ConfigNodeDBManager store(type, databasePath);
            return ReadNodeConfigs(store, kind);
        },
        [&frame](const StoredNodeConfigs &configs) { Show(frame, configs, frame.GetSelectedConfigName()); });
}

void MakeNodeConfig(TNodeConfigManagementFrame &frame, const Domain::ConfigNodeDBManager &store,
                    const std::string &name, NodeConfigKind kind) {
    // The new name is also the one to select, so the frame moves to it once the names have been
    // read again.
    Change(frame, store, name, kind, [name, kind](Domain::ConfigNodeDBManager &worker) {
        const bool isMade =
            kind == NodeConfigKind::Pairs ? worker.CreateConfigNodeMappingSet(name) : worker.CreateConfigNodeSet(name);
        return isMade ? std::string() : worker.LastError();
    });
}

void DeleteNodeConfig(TNodeConfigManagementFrame &frame, const Domain::ConfigNodeDBManager &store,
                      const std::string &name, NodeConfigKind kind) {
    // The deleted name can't be selected again, so none is given and `Show` takes the first stored
    // one.
    Change(frame, store, {}, kind, [name, kind](Domain::ConfigNodeDBManager &worker) {
        const bool isDeleted =
            kind == NodeConfigKind::Pairs ? worker.DeleteConfigNodeMappingSet(name) : worker.DeleteConfigNodeSet(name);
        return isDeleted ? std::string() : "Unable to delete the configuration:\n\n" + worker.LastError();
    });
}

std::optional<Domain::ConfigNodeSet> WaitForNodeConfig(QWidget *window, const Domain::ConfigNodeDBManager &store,
                                                       const std::string &name) {
    struct Stored {
        Domain::ConfigNodeSet nodes;
        std::string error;
    };
    auto stored = WaitForValue(window, "Reading the configuration", [worker = store, name]() mutable {
        Stored read;
        // Set before the read, so that a configuration that isn't stored yet still comes back
        // under its name and can be saved with it.
        read.nodes.name = name;
        if (!worker.ReadConfigNodeSet(name, read.nodes)) {
            read.error = worker.LastError();
        }
        return read;
    });
    if (!stored) {
        return std::nullopt;
    }
    if (!stored->error.empty()) {
        ShowWarningBox("Unable to read the configuration:\n\n" + stored->error);
        return std::nullopt;
    }
    return std::move(stored->nodes);
}

} // namespace Gui
