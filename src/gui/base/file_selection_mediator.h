#pragma once

#include "gui/base/file_dialogs.h"

#include <string>
#include <vector>

#include <QObject>

class QComboBox;
class QLineEdit;

namespace Gui {

/// Binds an edit and a combo box to one input file, which may be a member of a zip archive: then the combo box lists
/// the members, beside the edit and just as wide when both stand in one row layout. Lives in the window that owns the
/// controls. The window's browse button calls `Browse`, tests the file, and calls `RevertSelection` when it won't do.
class FileSelectionMediator : public QObject {
  public:
    FileSelectionMediator(QLineEdit *fileEdit, QComboBox *memberCombo, FileDialogParms parms,
                          bool allowMultiple = false);

    /// An empty member, or one that the archive doesn't hold, means the first.
    void SetFile(const std::string &path, const std::string &member = {});
    /// False when cancelled. The new choice is current then.
    bool Browse(std::string &path, std::string &member);
    void GetSelection(std::string &path, std::string &member) const;
    std::string GetFileName() const { return current_.path; }
    std::string GetZipMemberName() const { return current_.member; }
    /// "archive.zip > member", or the file alone.
    std::string GetFullPath() const;
    /// More than one after the user has picked several files; of archives every member.
    const std::vector<std::string> &GetSelectedPaths() const { return selectedPaths_; }
    /// One step back, to the choice before the last change.
    void RevertSelection();

  private:
    struct Choice {
        std::string path;
        std::string member;
    };

    void Choose(const std::string &path, const std::string &member);
    void LoadMembers();
    void ShowFile();
    void OnFileEditChanged();
    void OnZipMemberChanged();

    QLineEdit *fileEdit_;
    QComboBox *memberCombo_;
    FileDialogParms parms_;
    bool allowMultiple_;
    Choice current_;
    Choice previous_;
    std::vector<std::string> selectedPaths_;
};

} // namespace Gui
