#pragma once

#include <QDialog>

namespace Domain {
struct P1LineTypeMappings;
}

namespace Gui {

class StringGrid;

/// Edits the names of the line types, one row for each code.
class TLineTypeMappingForm : public QDialog {
  public:
    explicit TLineTypeMappingForm(QWidget *owner);

    void SetMappings(const Domain::P1LineTypeMappings &mappings);
    /// Without the rows that lack a code or a name.
    void GetMappings(Domain::P1LineTypeMappings &mappings) const;

    StringGrid *LineTypeMappingGrid;
};

} // namespace Gui
