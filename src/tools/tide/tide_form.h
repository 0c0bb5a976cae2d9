#pragma once

#include "epsg_gui/manager/crs_manager_mediator.h"
#include "epsg_gui/pickers/first_file_crs.h"
#include "gui/frames/tool_frame.h"

class QCheckBox;
class QGroupBox;
class QLineEdit;
class QPushButton;
class QTabWidget;

namespace Gui {

class HintLabel;
class TagCombo;
class TCRSSelectionFrame;

/// The window of the tide tool, which corrects depths. Of its two sheets for the formats, that of the first listed file
/// is shown.
class TTideForm : public ToolFrame {
  public:
    TTideForm(QWidget *owner, App::ApplicationData *appData);
    ~TTideForm() override;

    QTabWidget *OptionsPageControl;
    QLineEdit *OutputFileNameModifier;
    QCheckBox *ApplyTidalReduction;
    QGroupBox *TidalReductionGroupBox;
    TagCombo *Operation;
    QPushButton *TideDataButton;
    HintLabel *TideFileHint;
    QCheckBox *ApplyDatumCorrection;
    QGroupBox *DatumCorrectionGroupBox;
    QLineEdit *DatumCorrection;
    QCheckBox *ApplyScaleCorrection;
    QGroupBox *ScaleCorrectionGroupBox;
    QLineEdit *ScaleCorrection;
    QLineEdit *Draft;
    TagCombo *VerticalDatum;
    QLineEdit *OperationRecs;
    QCheckBox *EditHeightUnits;
    QGroupBox *HeightUnitsGroupBox;
    QLineEdit *HeightUnits;
    QLineEdit *HeightUnitsScale;
    QCheckBox *ReplaceCRS;
    QWidget *ToCRSPanel;
    TCRSSelectionFrame *FromCRSFrame = nullptr;
    TCRSSelectionFrame *ToCRSFrame = nullptr;

  protected:
    void StartProcessing() override;
    void StoreOptions(App::TarvomiProject &project) const override;
    void BrowseP1ButtonClick() override;
    void OnFileListChanged() override;

  private:
    QWidget *MakeGeneralSheet();
    QWidget *MakeOperationsSheet();
    QWidget *MakeP190Sheet();
    QWidget *MakeP111Sheet();
    void LoadParms();
    /// Without tide data.
    Domain::TideParms GetParms() const;
    void UpdateControls();
    void SetUpPickers(Domain::EPSG::EPSG_DB *database);

    void ReadTideData();
    /// False when nothing was read. A worker does that.
    bool ImportTideData(Domain::TideParms &parms);

    /// The project's, with the window's tide file and the vertical CRSs that were chosen for an earlier first file.
    Domain::TideParms parms_;
    std::string firstFilePath_;
    bool pickersAreSetUp_ = false; ///< for that file
    FirstFileCRS firstFile_;
    CRSManagerMediator crsManager_{this};
};

} // namespace Gui
