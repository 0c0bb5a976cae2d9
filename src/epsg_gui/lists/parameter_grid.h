#pragma once

#include "epsg/manager/epsg_options.h"
#include "epsg_gui/model/database_watcher.h"
#include "epsg_gui/model/parameter_rows.h"
#include "gui/controls/string_grid.h"

#include <string>
#include <vector>

namespace Gui {

/// The parameters of an operation's method, a row each, with value and unit. What is typed counts at once, also while
/// the cell is still being edited. Its menu opens the records of parameter and unit.
class ParameterGrid : public StringGrid {
    Q_OBJECT

  public:
    enum class Use {
        Wizard, ///< a unit says what the typed value means
        Editor  ///< another unit converts the value, and a double click on a parameter opens its record
    };
    static constexpr int TypeColumn = 0;
    static constexpr int ValueColumn = 1;
    static constexpr int UnitColumn = 2;

    explicit ParameterGrid(Use use, QWidget *parent = nullptr);

    /// A row whose unit is the former database's own is emptied.
    void SetDB(EPSG_DB *database);
    void SetReadOnly(bool readOnly) { readOnly_ = readOnly; }
    /// No menu and no double click then.
    void HideDetails() { showsDetails_ = false; }

    void Clear();
    /// Empty values in their default units; what was typed stays while the method does.
    void ShowMethod(int methodCode);
    /// The values that are stored for the operation, with its own method.
    void ShowOperation(int operationCode);
    /// Those that are stored for the operation and this method. An editor tells the user, except in the reference
    /// database, when there are more or fewer of them than parameters.
    void ShowOperation(int operationCode, int methodCode);

    const std::vector<ParameterRow> &GetRows() const { return rows_; }
    /// As the user does it; the index counts the parameters from 0.
    void SetValue(int index, const std::string &text);
    void SetUnit(int index, int uomCode);
    /// Since the rows were shown.
    bool IsChanged() const { return rows_ != shownRows_; }

    /// As typed.
    EPSG::ParmOptionsMap GetParameterValues() const;
    /// The stored values that were shown, with the changed rows written over them; an emptied row has no value. False
    /// when a text can't be read: `unreadable` is its parameter's name then.
    bool ReadValues(std::vector<EPSG::CoordOpParmVal> &values, std::string &unreadable) const;

  signals:
    void Edited();

  protected:
    bool edit(const QModelIndex &index, EditTrigger trigger, QEvent *event) override;
    QModelIndex moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) override;
    void keyPressEvent(QKeyEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;

  private:
    class CellEditors;

    void Show(int operationCode, int methodCode);
    void ShowRow(int index);
    std::vector<EPSG::CoordOpParmVal> LoadValues() const;
    bool HasRow(int index) const { return index >= 0 && index < static_cast<int>(rows_.size()); }

    Use use_;
    DatabaseWatcher database_;
    bool readOnly_ = false;
    bool showsDetails_ = true;
    int operationCode_ = 0;
    int methodCode_ = 0;
    std::vector<ParameterRow> rows_;
    std::vector<ParameterRow> shownRows_;
};

} // namespace Gui
