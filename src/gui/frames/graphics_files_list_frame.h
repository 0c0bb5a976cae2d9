#pragma once

#include "foundation/app_types.h"

#include <cstddef>
#include <string>
#include <vector>

#include <QWidget>

class QAction;

namespace Gui {
class ColourButton;
class StringGrid;
} // namespace Gui

struct GraphicsFilesListFrameOptions {
    std::string initialFolder; ///< of the open dialog
    bool showType = true;
    std::string checkTitle; ///< of the column with the check boxes, which say whether a file is plotted
};

/// Called inside the action that made the change.
class GraphicsFilesListFrameObserver {
  public:
    virtual ~GraphicsFilesListFrameObserver() = default;
    /// Files were added, removed, moved or cleared.
    virtual void OnGraphicsFilesChanged() = 0;
    /// A file's colour or check box changed.
    virtual void OnGraphicsFileAttributesChanged() = 0;
};

/// The drawings that a window shows under its map: the user adds and removes them, changes colours and check boxes in
/// place, and drags rows into another order.
class TGraphicsFilesListFrame : public QWidget {
    Q_OBJECT

  public:
    /// The observer isn't owned and may be null.
    TGraphicsFilesListFrame(GraphicsFilesListFrameObserver *observer, GraphicsFilesListFrameOptions options,
                            QWidget *parent = nullptr);

    /// Doesn't notify.
    void SetFiles(const std::vector<App::GraphicsFileAttributes> &files);
    const std::vector<App::GraphicsFileAttributes> &GetFiles() const { return files_; }
    /// False when the user cancels.
    bool AddFilesFromDialog();
    void ClearFiles();
    /// An index past the end changes nothing.
    void SetFileChecked(std::size_t index, bool checked);

    Gui::StringGrid *GraphicsFileList;
    QAction *PopupMenuRemoveSelectedFile;
    QAction *PopupMenuRemoveAllFiles;

  private:
    void Refresh();
    void AddColourButton();
    void UpdatePopupMenu();
    void RemoveSelectedFiles();
    void MoveSelectedFiles(int row);
    void NotifyFilesChanged();
    void NotifyAttributesChanged();

    std::vector<App::GraphicsFileAttributes> files_; ///< row r of the grid shows file r - 1
    std::vector<Gui::ColourButton *> colourButtons_; ///< of the rows in their order; owned by the grid
    GraphicsFilesListFrameOptions options_;
    GraphicsFilesListFrameObserver *observer_;
    int checkColumn_;
};
