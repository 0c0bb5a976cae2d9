#pragma once

#include "gui/file_list/missing_files.h"
#include "gui/file_list/p1_file_list.h"
#include "gui/file_list/zip_member_viewer.h"

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include <QIcon>
#include <QWidget>

class QAction;

namespace Gui {

class P1FileAdder;
struct P1FileAddedAgain;
class VirtualList;

/// What a tool window hears of its file list. Called on the UI thread, inside the action that made the change.
class P1ListFrameObserver {
  public:
    virtual ~P1ListFrameObserver() = default;
    /// Rows were added, removed, sorted or marked. While many files are being added, this comes once, at the end.
    virtual void OnFileListChanged() {}
    virtual void OnSelectionChanged() {}
    virtual void OnFilesRemoved(const std::vector<Domain::P1FileDetails> &) {}
    virtual void OnSPRangeChanged(const Domain::P1FileDetails &) {}
    virtual void OnYearChanged(const Domain::P1FileDetails &) {}
    virtual void OnSupersededChanged(const Domain::P1FileDetails &) {}
    /// One that QC has checked, and that was added again.
    virtual void OnFileCompared(const P1FileAddedAgain &) {}
};

/// The input files of a tool window. The user adds files, archives and folders by dialog or by dropping them; they are
/// read in the background. Rows are values: a run takes a copy of them.
///     Gui::P1ListFrameParms parms;
///     parms.AllowSPRange = true;
///     P1ListFrame = new Gui::TP1ListFrame(this, parms, inputFolder);
///     connect(P1FilesButton, &QPushButton::clicked, P1ListFrame, [this] { P1ListFrame->BrowseForFiles(); });
/// Texts edited from the list are windows of the tool window, which has to close them with `CloseOwnedForms`.
class TP1ListFrame : public QWidget {
    Q_OBJECT

  public:
    /// The observer isn't owned and may be null. The folder is where the file dialog opens at first.
    TP1ListFrame(P1ListFrameObserver *observer, const P1ListFrameParms &parms, std::string inputFolder,
                 QWidget *parent = nullptr);

    /// Returns when the files are chosen, not when they are listed. An empty filter offers what this list takes.
    void BrowseForFiles(const std::string &filter = {});
    /// Files, archives, members ("archive.zip > member") and folders, behind those that are still being added. At the
    /// end a message names the rejected ones.
    void AddFiles(const std::vector<std::string> &paths);
    /// While it's true no run should begin: rows still change their places.
    bool IsAdding() const;
    /// Details from a database, say: no file is opened. False when some are rejected; `reasons` tells why.
    bool AddFileDetails(const std::vector<Domain::P1FileDetails> &files, std::vector<std::string> &reasons);
    /// Replaces the row of the same file, or adds one at the end. Notifies nobody.
    void UpdateFileDetails(const Domain::P1FileDetails &file);
    /// For the program: asks nothing and reports no removed files. Those that aren't listed are skipped.
    void DropFiles(std::vector<Domain::P1FileDetails> files);
    void RemoveSelectedFiles();
    /// This and `Clear` also stop adding.
    void RemoveAllFiles();
    /// For the program: asks nothing and reports no removed files.
    void Clear();

    bool HasFiles() const { return FileCount() > 0; }
    int FileCount() const { return files_.Count(); }
    std::vector<Domain::P1FileDetails> GetFiles() const;
    /// Default details for a row that isn't there.
    Domain::P1FileDetails GetFileDetails(int row) const;
    std::vector<Domain::P1FileDetails> GetSelectedFiles() const;
    int GetSelectedCount() const;
    Domain::P1FileDetails GetFirstSelectedFile() const { return GetFileDetails(GetSelectedIndex()); }
    /// Of the first selected row, -1 without one.
    int GetSelectedIndex() const;
    /// One that exists and is neither superseded nor damaged.
    bool FindFirstProcessableFile(Domain::P1FileDetails &file) const;

    void SelectFile(int row);
    void SelectFileByPath(const std::string &fullPathName);
    void ClearSelection();

    /// The file whose header the others are held against.
    Domain::P1FileDetails GetHeaderReference() const;
    void SetHeaderReference(const std::string &fullPathName);

    P1FileDetailsSorter GetSortOrder() const { return sorter_; }
    void SetSortColumn(P1ListColumn column, bool descending);

    /// These files can't be removed, superseded or given another SP range: a run is at work on them.
    void SetLockedFiles(std::vector<std::string> fullPathNames);
    void SetInputFolder(std::string folder) { inputFolder_ = std::move(folder); }
    /// Between these two the observer hears nothing.
    void SuspendNotifications() { suspended_ = true; }
    void ResumeNotifications() { suspended_ = false; }

    VirtualList *P1List;

  protected:
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dropEvent(QDropEvent *event) override;

  private:
    /// What a menu entry works on.
    enum class Needs { OneExcluded, Files, Selection, OneSelected };
    using FileNotification = void (P1ListFrameObserver::*)(const Domain::P1FileDetails &);

    void AddColumns();
    void WidenLineNameColumn();
    void AddCommands();
    void AddCommand(const char *name, const char *caption, Needs needs, bool visible, void (TP1ListFrame::*run)());
    void AddSeparator(bool visible = true);
    void UpdateCommands();
    bool HasLockedFile(const std::vector<Domain::P1FileDetails> &files) const;

    QIcon CellIcon(int row, P1ListColumn column);
    std::string RowHint(int row);

    std::string PutAddedFile(const Domain::P1FileDetails &file);
    void TakeComparison(P1FileAddedAgain file);
    void SortRows();
    /// After every change that the tool should hear of.
    void RefreshList();
    void RemoveFiles(const std::vector<Domain::P1FileDetails> &files);
    /// In the list as it is now: a dialog may have been open since the user chose the file.
    void ChangeFile(const Domain::P1FileDetails &file, FileNotification notification,
                    const std::function<void(Domain::P1FileDetails &)> &change);

    void SelectAllFiles();
    void SetFSP();
    void SetLSP();
    /// 0 when the user gives no shot point of the file.
    int AskForPoint(const char *caption, const char *prompt, const Domain::P1FileDetails &file, int proposal);
    void ResetSPRange();
    void SetYear();
    void SetAsHeaderReference();
    void SetAsSuperseded();
    void ClearSuperseded();
    void SetProcessingStatus(const Domain::P1FileDetails &file, Domain::P1ProcessingStatus status);
    void Edit();

    template <typename Operation, typename... Arguments>
    void Notify(Operation operation, const Arguments &...arguments) {
        if (observer_ && !suspended_) {
            (observer_->*operation)(arguments...);
        }
    }

    P1ListFrameObserver *observer_;
    const P1ListFrameParms parms_;
    std::string inputFolder_;
    bool suspended_ = false;
    P1FileList files_;
    P1FileDetailsSorter sorter_;
    std::vector<bool> descending_; ///< how each column was last sorted
    std::string headerReference_;  ///< full path name
    std::vector<std::pair<QAction *, Needs>> commands_;
    std::vector<std::string> lockedFiles_;
    P1FileAdder *adder_;
    MissingFiles missingFiles_;
    ZipMemberViewer zipMemberViewer_;
};

} // namespace Gui
