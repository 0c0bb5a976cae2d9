#pragma once

#include <QWidget>

class QCheckBox;
class QComboBox;
class QLineEdit;
class QPushButton;

namespace Domain {
struct SplitFilesParms;
}

namespace Gui {

/// The options on the first sheet of the split window: the polygon, the outputs, and the position that is tested.
class SplitOptionsFrame : public QWidget {
  public:
    SplitOptionsFrame();

    void ShowParms(const Domain::SplitFilesParms &parms);
    /// The polygon file is only shown.
    void GetParms(Domain::SplitFilesParms &parms) const;

    QLineEdit *PolyFile;
    QPushButton *BrowsePolyFileBtn;
    QLineEdit *InsideFolder;
    QLineEdit *InsideName;
    QLineEdit *OutsideFolder;
    QLineEdit *OutsideName;
    QComboBox *P1Rec;
    QComboBox *P2Pos;
};

/// The sheet "Report" of the split window.
class SplitReportFrame : public QWidget {
  public:
    SplitReportFrame();

    void ShowParms(const Domain::SplitFilesParms &parms);
    void GetParms(Domain::SplitFilesParms &parms) const;

    QCheckBox *ReportOnly;
    QCheckBox *ReportIn;
    QCheckBox *ReportOut;
    QLineEdit *LinenameStart;
    QLineEdit *LinenameLen;
    QLineEdit *SequenceStart;
    QLineEdit *SequenceLen;
    QLineEdit *ReportFile;
    QPushButton *BrowseReportFileBtn;
    QPushButton *OpenOutputFolder; ///< the window's to answer, as Browse
};

} // namespace Gui
