#pragma once

#include "project/qc_type.h"

#include <optional>
#include <string>
#include <vector>

#include <QWidget>

class QPushButton;
class QToolButton;

namespace Domain {
class ConfigNodeDBManager;
struct ConfigNodeSet;
} // namespace Domain

namespace Gui {

class TagCombo;
class WorkQueue;

/// The window that a `TNodeConfigManagementFrame` asks to act.
class NodeConfigManagementFrameObserver {
  public:
    virtual ~NodeConfigManagementFrameObserver() = default;
    virtual void OnEditConfig(Domain::QCType qcType, const std::string &name) = 0;
    virtual void OnNewConfig(Domain::QCType qcType, const std::string &name) = 0;
    /// The user has confirmed it.
    virtual void OnDeleteConfig(Domain::QCType qcType, const std::string &name) = 0;
};

/// Picks one of a tool's node configurations by name, and asks the window to edit, make or delete one. It stores
/// nothing itself.
class TNodeConfigManagementFrame : public QWidget {
  public:
    /// The observer isn't owned and may be null.
    TNodeConfigManagementFrame(Domain::QCType qcType, NodeConfigManagementFrameObserver *observer,
                               QWidget *parent = nullptr);

    /// Sorts them. Select one afterwards.
    void SetConfigNames(std::vector<std::string> names);
    /// The first one when there is none of that name.
    void SelectConfigName(const std::string &name);
    /// Empty when there is none.
    std::string GetSelectedConfigName() const;

    TagCombo *NodeConfigNames;
    QPushButton *EditConfigButton;
    QToolButton *NewConfigButton;
    QToolButton *DeleteConfigButton;

  private:
    void NewConfigButtonClick();
    void DeleteConfigButtonClick();

    const Domain::QCType qcType_;
    NodeConfigManagementFrameObserver *const observer_;
};

enum class NodeConfigKind { Nodes, Pairs };

/// What most windows do with the stored configurations, on a worker: the window waits for it. The frame offers them
/// all, and the user hears of failures.
///
/// Selects the one of that name, else the oldest. The first time a tool gets an empty configuration of its own.
void ShowNodeConfigs(TNodeConfigManagementFrame &frame, const Domain::ConfigNodeDBManager &store,
                     const std::string &name, NodeConfigKind kind = NodeConfigKind::Nodes);
/// The same without waiting: until they have been read there is only the one of that name.
void ListNodeConfigs(TNodeConfigManagementFrame &frame, WorkQueue &reads, Domain::QCType type,
                     const std::string &databasePath, const std::string &name,
                     NodeConfigKind kind = NodeConfigKind::Nodes);
/// Makes an empty one and selects it; a name in use is refused.
void MakeNodeConfig(TNodeConfigManagementFrame &frame, const Domain::ConfigNodeDBManager &store,
                    const std::string &name, NodeConfigKind kind = NodeConfigKind::Nodes);
void DeleteNodeConfig(TNodeConfigManagementFrame &frame, const Domain::ConfigNodeDBManager &store,
                      const std::string &name, NodeConfigKind kind = NodeConfigKind::Nodes);

/// Reads the one of that name, which is empty when it isn't stored yet. Nothing when it can't be read, and the user has
/// been told, or when he cancels.
std::optional<Domain::ConfigNodeSet> WaitForNodeConfig(QWidget *window, const Domain::ConfigNodeDBManager &store,
                                                       const std::string &name);

} // namespace Gui
