#pragma once

#include "tools/merge/merge_parms.h"

#include <string>

#include <QWidget>

class QCheckBox;
class QLabel;
class QLineEdit;
class QToolButton;

namespace Gui {

/// The options of the merge window. `Record` and `SelectRecord` are left to the window.
class MergeOptionsFrame : public QWidget {
  public:
    MergeOptionsFrame();

    void ShowOptions(const Domain::MergeOptions &options);
    /// Sets all but the input folder.
    void ReadControls(Domain::MergeOptions &options) const;
    /// The line whose new name is previewed.
    void SetSampleLine(const std::string &lineName, Domain::DataFormat format);

    QCheckBox *MergeSelectedLines;
    QLineEdit *Record;
    QToolButton *SelectRecord;
    QLineEdit *SPIntervalTolerance;
    QCheckBox *ParseLineName;
    QLineEdit *ParseLineNameCol;
    QLineEdit *ParseLineNameLen;
    QCheckBox *ModifyLineName;
    QLineEdit *LineNameStartCol;
    QLineEdit *LineNameLen;
    QCheckBox *ApplyLineNamePrefix;
    QLineEdit *LineNamePrefix;
    QCheckBox *ApplyLineNameSuffix;
    QLineEdit *LineNameSuffix;
    QLabel *LineName;
    QCheckBox *OutputHeader;
    QCheckBox *OutputRecordIDs;
    QLineEdit *OutputSPIncrement;
    QLineEdit *OutputFolder;
    QToolButton *SeletOutputFolder;

  private:
    QWidget *MakeMatchingBox();
    QWidget *MakeOutputBox();
    void UpdateControls();

    QWidget *parseColumns_;
    std::string sampleName_;
    Domain::DataFormat sampleFormat_ = Domain::DataFormat::None;
};

} // namespace Gui
