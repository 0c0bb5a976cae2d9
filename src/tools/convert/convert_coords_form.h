/*
 * Declares the conversion window, which adds the output options and a CRS picker to the common
 * tool window.
 */
#pragma once

#include "epsg_gui/pickers/first_file_crs.h"
#include "gui/frames/tool_frame.h"

class QCheckBox;
class QLineEdit;
class QRadioButton;
class QTabWidget;

namespace Gui {

class TMultiCRSSelectionFrame;

/// The window of the coordinate conversion tool.
class TConvertCoordsForm : public ToolFrame {
  public:
    TConvertCoordsForm(QWidget *owner, App::ApplicationData *appData);
    ~TConvertCoordsForm() override;

    QTabWidget *OptionsPageControl;
    QLineEdit *OutputFileNameModifier;
    QCheckBox *IncludeCRSInFilename;
    QRadioButton *SubtractTenMillion;
    QRadioButton *UseIntegerNorthings;
    QCheckBox *AddProcessingComments;
    // Null until the constructor's body has opened the log. The destructor deletes it explicitly,
    // ahead of the other children.
    TMultiCRSSelectionFrame *CRSPicker = nullptr;

  protected:
    void StartProcessing() override;
    void StoreOptions(App::TarvomiProject &project) const override;
    void BrowseP1ButtonClick() override;
    void OnFileListChanged() override;

  private:
    void OpenLogAndReport();
    void Arrange();
    void LoadOptions();

    // Reads the first listed file's CRS and hands it to the picker.
    FirstFileCRS firstFile_;
};

} // namespace Gui
