#pragma once

#include "qc_gui/window/qc_modules.h"

#include <array>
#include <functional>
#include <memory>

#include <QWidget>

class QAbstractButton;
class QCheckBox;
class QComboBox;
class QFormLayout;
class QHBoxLayout;
class QLabel;
class QLineEdit;
class QPushButton;
class QTabWidget;
class TLogViewFrame;

namespace Domain {
struct QCPageResults;
}

namespace Gui {

class NodeConfigManagementFrameObserver;
class QCResultsGridMediator;
class TNodeConfigManagementFrame;
class TQCWaypointSelectionFrame;

/// The page of one module: its parameters above the results of a line. Each control is tied to its member of the
/// parameters, which must outlive the page; its name is the module's and the one given here.
class QCModulePage : public QWidget {
  public:
    QCModulePage(const QCModule &module, Domain::QCParms &parms, NodeConfigManagementFrameObserver *observer);
    ~QCModulePage() override;

    /// From the parameters into the controls, and back.
    void Load();
    void Store();
    void ShowResults(Domain::QCPageResults results);
    void ClearResults();

    /// @name For `QCModule::addControls`
    /// @{
    struct Choice {
        const char *name;
        const char *caption;
    };
    void Bind(std::function<void()> load, std::function<void()> store);
    /// Applied whenever a control has changed.
    void AddRule(std::function<void()> rule) { rules_.push_back(std::move(rule)); }
    void NextColumn();
    void AddRow(const QString &label, const std::vector<QWidget *> &controls);
    QLineEdit *AddEdit(const char *name, const char *label, int &value);
    QLineEdit *AddEdit(const char *name, const char *label, double &value, const char *unit = nullptr);
    QLineEdit *AddEdit(const char *name, const char *label, std::string &value);
    QLineEdit *AddFile(const char *name, const char *label, std::string &value, const char *title, std::string filter);
    QCheckBox *AddCheck(const char *name, const char *caption, bool &value);
    /// The items stand in the order of the values, from 0.
    template <class Value> void AddCombo(const char *name, const char *label, const QStringList &items, Value &value) {
        AddCombo(
            name, label, items, [&value] { return static_cast<int>(value); },
            [&value](int index) { value = static_cast<Value>(index); });
    }
    /// Not tied to anything.
    std::array<QAbstractButton *, 2> AddChoice(const char *label, Choice first, Choice second);
    void AddConfigs(const char *label, std::string &name);
    void AddWaypoints(Domain::WaypointParms &parms);
    QLabel *LabelOf(QWidget *control) const;
    void EnableRow(QWidget *control, bool enabled);
    /// @}

    const QCModule &Module;
    std::vector<QPushButton *> PlotButtons; ///< as in the module
    // Null where the module has none.
    QCheckBox *RunStatTests = nullptr;
    QPushButton *TasteSetupBtn = nullptr;
    TNodeConfigManagementFrame *Configs = nullptr;
    TQCWaypointSelectionFrame *Waypoints = nullptr;

  private:
    template <class Control, class... Arguments> Control *Make(const QString &name, Arguments... arguments);
    QCheckBox *MakeCheck(const QString &name, const char *caption, bool &value);
    QLineEdit *MakeNumberEdit(const char *name);
    std::array<QWidget *, 2> MakeFile(const QString &name, std::string &value, const char *title, std::string filter);
    void AddCombo(const char *name, const char *label, const QStringList &items, std::function<int()> get,
                  std::function<void(int)> set);
    QHBoxLayout *MakeOutputRow(const Domain::QCCheckOptions &options);
    QWidget *MakeResults();
    QWidget *MakeIntegrityResults();
    void ApplyRules();

    NodeConfigManagementFrameObserver *const observer_;
    std::vector<std::function<void()>> loads_, stores_, rules_;
    QHBoxLayout *columns_;
    QFormLayout *column_ = nullptr;
    std::unique_ptr<QCResultsGridMediator> summary_;
    TLogViewFrame *report_ = nullptr;
    TLogViewFrame *acceptanceReport_ = nullptr;
};

} // namespace Gui
