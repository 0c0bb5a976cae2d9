#pragma once

#include "foundation/app_types.h"

#include <string_view>

#include <QWidget>

class QCheckBox;
class QLabel;
class QLineEdit;

namespace Gui {

/// One line that edits where a number stands inside a line name.
class TSeqParmsFrame : public QWidget {
  public:
    explicit TSeqParmsFrame(std::string_view label, QWidget *parent = nullptr);

    /// Lines up several frames on one form. The label takes more room where its text needs it.
    void SetLabelPosition(int left, int width);
    void SetParms(const App::SeqParms &parms);
    /// Members that the frame doesn't show stay as they are. What is no number counts as 0.
    void GetParms(App::SeqParms &parms) const;

    QLabel *SeqLabel;
    QLineEdit *SeqStart;
    QCheckBox *SeqFromRight;
    QLineEdit *SeqLen;
};

} // namespace Gui
