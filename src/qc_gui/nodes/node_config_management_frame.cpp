#include "qc_gui/nodes/node_config_management_frame.h"

#include "gui/base/icons.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/prompt_dialog.h"
#include "gui/base/text.h"
#include "gui/controls/tag_combo.h"
#include "gui/frames/work_queue.h"
#include "qc/config/config_node_store.h"

#include <algorithm>
#include <utility>

#include <QHBoxLayout>
#include <QPushButton>
#include <QToolButton>

namespace Gui {

namespace {

QToolButton *MakeButton(const char *name, const char *icon, const char *hint) {
    auto *button = Named<QToolButton>(name);
    button->setIcon(Icon(icon));
    button->setToolTip(hint);
    button->setAccessibleName(hint);
    button->setFocusPolicy(Qt::StrongFocus);
    return button;
}

struct StoredNodeConfigs {
    std::vector<std::string> names;
    std::string error;
};

StoredNodeConfigs ReadNodeConfigs(Domain::ConfigNodeDBManager &store, NodeConfigKind kind) {
    const bool isPairs = kind == NodeConfigKind::Pairs;
    StoredNodeConfigs configs;
    if (!(isPairs ? store.EnsureDefaultConfigNodeMappingSet(false) : store.EnsureDefaultConfigNodeSet(false))) {
        configs.error = "Unable to read the node configurations:\n\n" + store.LastError();
    }
    configs.names = isPairs ? store.ReadConfigNodeMappingSetNames() : store.ReadConfigNodeSetNames();
    return configs;
}

void ShowNodeConfigs(TNodeConfigManagementFrame &frame, const StoredNodeConfigs &configs, const std::string &name) {
    const std::vector<std::string> &names = configs.names;
    frame.SetConfigNames(names);
    const bool exists = std::find(names.begin(), names.end(), name) != names.end();
    frame.SelectConfigName(exists || names.empty() ? name : names.front());
    if (!configs.error.empty()) {
        ShowWarningBox(configs.error);
    }
}

} // namespace

TNodeConfigManagementFrame::TNodeConfigManagementFrame(Domain::QCType qcType,
                                                       NodeConfigManagementFrameObserver *observer, QWidget *parent)
    : QWidget(parent), NodeConfigNames(Named<TagCombo>("NodeConfigNames")),
      EditConfigButton(Named<QPushButton>("EditConfigButton", "Edit Config")),
      NewConfigButton(MakeButton("NewConfigButton", "add", "New configuration")),
      DeleteConfigButton(MakeButton("DeleteConfigButton", "remove", "Delete configuration")), qcType_(qcType),
      observer_(observer) {
    setObjectName("NodeConfigManagementFrame_" + q(Domain::ProcessTypeName(qcType)));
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

void TNodeConfigManagementFrame::SelectConfigName(const std::string &name) { NodeConfigNames->SelectByText(name, 0); }

std::string TNodeConfigManagementFrame::GetSelectedConfigName() const { return NodeConfigNames->GetSelectedText(); }

void TNodeConfigManagementFrame::NewConfigButtonClick() {
    const DialogResult result =
        ShowTextInputDialog(window(), "New Node Configuration", "Configuration name", "new config");
    if (result.Ok && !result.Text1.empty() && observer_) {
        observer_->OnNewConfig(qcType_, result.Text1);
    }
}

void TNodeConfigManagementFrame::DeleteConfigButtonClick() {
    const std::string name = GetSelectedConfigName();
    if (ShowWarningBox("Delete configuration \"" + name + "\", are you sure ?", App::MessageButtons::YesNo) ==
            App::MessageResult::Yes &&
        observer_) {
        observer_->OnDeleteConfig(qcType_, name);
    }
}

void ShowNodeConfigs(TNodeConfigManagementFrame &frame, Domain::ConfigNodeDBManager &store, const std::string &name,
                     NodeConfigKind kind) {
    ShowNodeConfigs(frame, ReadNodeConfigs(store, kind), name);
}

void ListNodeConfigs(TNodeConfigManagementFrame &frame, WorkQueue &reads, Domain::QCType type,
                     const std::string &databasePath, const std::string &name, NodeConfigKind kind) {
    ShowNodeConfigs(frame, {{name}, {}}, name);
    reads.Add(
        [=] {
            Domain::ConfigNodeDBManager store(type, databasePath);
            return ReadNodeConfigs(store, kind);
        },
        [&frame](const StoredNodeConfigs &configs) { ShowNodeConfigs(frame, configs, frame.GetSelectedConfigName()); });
}

void MakeNodeConfig(TNodeConfigManagementFrame &frame, Domain::ConfigNodeDBManager &store, const std::string &name,
                    NodeConfigKind kind) {
    if (!(kind == NodeConfigKind::Pairs ? store.CreateConfigNodeMappingSet(name) : store.CreateConfigNodeSet(name))) {
        ShowWarningBox(store.LastError());
        return;
    }
    ShowNodeConfigs(frame, store, name, kind);
}

void DeleteNodeConfig(TNodeConfigManagementFrame &frame, Domain::ConfigNodeDBManager &store, const std::string &name,
                      NodeConfigKind kind) {
    if (!(kind == NodeConfigKind::Pairs ? store.DeleteConfigNodeMappingSet(name) : store.DeleteConfigNodeSet(name))) {
        ShowWarningBox("Unable to delete the configuration:\n\n" + store.LastError());
        return;
    }
    ShowNodeConfigs(frame, store, {}, kind);
}

} // namespace Gui
