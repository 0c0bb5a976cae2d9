#pragma once

#include <string>
#include <string_view>
#include <vector>

class QFileDialog;

/// Every choice of a file or folder. The dialogs are modal; a cancelled one returns false and
/// leaves the caller's values alone.
namespace Gui {

struct FileDialogParms {
    std::string Title;
    /// Where the dialog opens when the caller's current value leads nowhere.
    std::string DefaultFolder;
    /// Pairs of description and patterns: "P1 files|*p1*|Text files|*.txt;*.csv|"
    std::string Filter;
    /// Open and save dialogs begin with the name of the caller's current file.
    bool ProposeFileName = false;
};

/// `fileName` is the current file, whose folder the dialog opens, and becomes the chosen one.
bool ShowOpenFileDialog(const FileDialogParms &parms, std::string &fileName);
/// Opens in the default folder. `fileNames` then holds the new choice alone.
bool ShowOpenFilesDialog(const FileDialogParms &parms, std::vector<std::string> &fileNames);
/// Asks nothing about a file that exists: the caller does, once it has the final name.
bool ShowSaveFileDialog(const FileDialogParms &parms, std::string &fileName);
/// The save dialog for one kind of file. Adds the extension ("pdf") unless the name has it in any letter case, and then
/// asks before a file of that name is replaced.
bool AskForFileToWrite(const FileDialogParms &parms, std::string_view extension, std::string &fileName);
/// Opens in the default folder.
bool ShowSelectFolderDialog(const FileDialogParms &parms, std::string &folder);

/// The name with the extension, as `AskForFileToWrite` makes it.
std::string WithExtension(const std::string &fileName, std::string_view extension);

/// True for a new file; else what the user answers, asked as by `AskForFileToWrite`.
bool MayReplaceFile(const std::string &fileName);

/// For callers with a dialog object of their own. "archive.zip > member" opens the archive's folder.
void SetDialogInitialFolder(QFileDialog &dialog, std::string_view path, std::string_view defaultFolder);
void SetupFolderDialog(QFileDialog &dialog, std::string_view title, std::string_view folder);
/// Also proposes the path's file name.
void SetDialogFolderAndFileName(QFileDialog &dialog, std::string_view path, std::string_view defaultFolder);
void SetDialogFilter(QFileDialog &dialog, std::string_view filter);

} // namespace Gui
