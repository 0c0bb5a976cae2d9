/*
 * Declares the window that collects the logs, the header file, the line name rule and the object
 * mapping for the conversion. LoadParms and GetParms carry the same parameter type in opposite
 * directions, and StoreOptions passes the result of GetParms on to the project.
 */
#pragma once

#include "foundation/files/file_utils.h"
#include "gui/frames/tool_frame.h"

#include <vector>

class QCheckBox;
class QComboBox;
class QLineEdit;
class QTabWidget;

namespace Gui {

class StringGrid;
class VirtualList;

/// The window that turns WinFrog logs into P1/90 files.
class TConvertWinFrogForm : public ToolFrame {
  public:
    TConvertWinFrogForm(QWidget *owner, App::ApplicationData *appData);

    // None of these pointers has an initial value here, so reading one before it is assigned is
    // undefined.
    QToolButton *BrowseFilesButton;
    VirtualList *FileList;
    QTabWidget *PageControl;
    QLineEdit *HeaderFilePath;
    QToolButton *HeaderFileButton;
    QComboBox *LineNameMode;
    QLineEdit *LineName;
    QWidget *LineNameExtractPanel;
    QLineEdit *LineNameStart;
    QCheckBox *LineNameFromRight;
    QLineEdit *LineNameLen;
    StringGrid *RecordSetupGrid;

  protected:
    void StartProcessing() override;
    void ShowProgress(const App::ProcessProgress &progress) override;
    void OnProcessFinished(App::ThreadableProcess &) override;
    bool QueryClose() override;
    // Replaces the whole winFrog part of the project and leaves its other options alone.
    void StoreOptions(App::TarvomiProject &project) const override { project.winFrog = GetParms(); }

  private:
    void SetUpFileList();
    QLayout *MakeLineNameRow();
    QWidget *MakeSetupPage();

    void LoadParms(const Domain::WinFrogParms &parms);
    Domain::WinFrogParms GetParms() const;
    /// What is being typed into a cell of the mapping becomes its text.
    void FinishEditing();

    void BrowseFilesButtonClick();
    void HeaderFileButtonClick();
    void RemoveSelectedFiles();
    void UpdateFileList();
    void UpdateLineNameMode();

    std::vector<Utils::FileAttr> files_;
};

} // namespace Gui
