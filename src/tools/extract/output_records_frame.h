#pragma once

#include "project/extract_parms.h"

#include <QGroupBox>

class QCheckBox;
class QLineEdit;
class QToolButton;

namespace Gui {

class TagList;

/// Chooses the fields of delimited text, in their order, and how they are written.
class OutputRecordsFrame : public QGroupBox {
  public:
    OutputRecordsFrame();
    void Load(const Domain::ExtractParms &parms);
    void Save(Domain::ExtractParms &parms) const;

    QLineEdit *OutputRecordsDelimiter;
    QCheckBox *OutputRecordsNegateDepth;
    TagList *OutputRecordsAvailableList; ///< tagged with their `Domain::OutputRecord`
    TagList *OutputRecordsOutputList;
    QToolButton *MoveRightButton;
    QToolButton *MoveLeftButton;
    QToolButton *MoveUpButton;
    QToolButton *MoveDownButton;

  private:
    /// To the end of the other list.
    void MoveSelected(TagList *from);
    void MoveUpOrDown(int step);
    void Drop(TagList *from, TagList *to, int row);
    void UpdateControls();
};

} // namespace Gui
