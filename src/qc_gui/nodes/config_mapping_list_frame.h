#pragma once

#include "qc/config/config_node_manager.h"

#include <vector>

#include <QWidget>

namespace Gui {

class StringGrid;

/// Shows the pairs of a manager's current set. For offsets the user can give each a category and a name; for a
/// comparison the depth sources are shown. Call `Refresh` after each change. Indexes are those of the pairs.
class TConfigMappingListFrame : public QWidget {
    Q_OBJECT

  public:
    /// The QC type is `Offsets` or `Compare`.
    TConfigMappingListFrame(Domain::QCType qcType, Domain::ConfigNodeManager &manager, QWidget *parent = nullptr);

    /// Also clears the selection.
    void Refresh();
    int GetSelectedCount() const { return static_cast<int>(GetSelectedIndexes().size()); }
    std::vector<int> GetSelectedIndexes() const;
    /// False, and nothing changes, when none is selected.
    bool GetSelectedRange(int &first, int &last) const;
    void SelectRange(int first, int last);
    void MoveSelectedUp();
    void MoveSelectedDown();

    StringGrid *ConfigList;

  signals:
    void SelectionChanged();

  private:
    bool IsCompare() const { return qcType_ == Domain::QCType::Compare; }
    void SetUpGrid();
    void ShowPair(int index);
    void ChangePair(int col, int row);
    void SelectMoved(std::vector<int> indexes);

    const Domain::QCType qcType_;
    Domain::ConfigNodeManager &manager_;
};

} // namespace Gui
