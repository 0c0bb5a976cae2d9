/*
 * Shows the line type mappings as a grid of codes and names and reads them back. The caller fills
 * the form with SetMappings and collects the result with GetMappings, which replaces the whole
 * list; the form itself keeps no copy besides the grid. Row 0 holds the headings, so both methods
 * count from row 1.
 */
#include "app/line_type_mapping_form.h"

#include "gui/base/ok_cancel.h"
#include "gui/controls/string_grid.h"
#include "project/reader_parms.h"

#include <algorithm>

#include <QVBoxLayout>

namespace Gui {

namespace {

constexpr int FewestRows = 10;
constexpr int SpareRows = 3; ///< for new line types below a long list

} // namespace

TLineTypeMappingForm::TLineTypeMappingForm(QWidget *owner) : QDialog(owner), LineTypeMappingGrid(new StringGrid(2)) {
    setObjectName("TLineTypeMappingForm");
    setWindowTitle("Line Type Mapping");
    LineTypeMappingGrid->setObjectName("LineTypeMappingGrid");
    LineTypeMappingGrid->AddColumn("Line Type", 120);
    LineTypeMappingGrid->AddColumn("Line Type Name", 120);
    LineTypeMappingGrid->SetStretchColumn(1);
    LineTypeMappingGrid->SetRowCount(1 + FewestRows);

    auto *column = new QVBoxLayout(this);
    column->addWidget(LineTypeMappingGrid);
    column->addWidget(MakeOkCancel(this));
    resize(400, 390);
}

void TLineTypeMappingForm::SetMappings(const Domain::P1LineTypeMappings &mappings) {
    const int count = static_cast<int>(mappings.mappings.size());
    // One row for the headings, then at least ten, and three spare ones once the list is long
    // enough: 7 mappings still give 10 rows, 8 give 11.
    LineTypeMappingGrid->SetRowCount(1 + std::max(FewestRows, count + SpareRows));
    // Clears what an earlier call has left, or a shorter list would keep old rows below it and
    // GetMappings would return them.
    LineTypeMappingGrid->ClearRows(1, LineTypeMappingGrid->GetRowCount() - 1);
    int row = 1;
    for (const Domain::P1LineTypeMapping &mapping : mappings.mappings) {
        LineTypeMappingGrid->SetRowTexts(row++, mapping.Type, mapping.Name);
    }
}

void TLineTypeMappingForm::GetMappings(Domain::P1LineTypeMappings &mappings) const {
    mappings.Clear();
    for (int row = 1; row < LineTypeMappingGrid->GetRowCount(); ++row) {
        const std::string type = LineTypeMappingGrid->GetCell(0, row);
        const std::string name = LineTypeMappingGrid->GetCell(1, row);
        // Skipped rows don't end the reading, so the user may leave gaps between the mappings.
        if (!type.empty() && !name.empty()) {
            mappings.Add(type, name);
        }
    }
}

} // namespace Gui
