#include "gui/base/file_dialogs.h"

#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "gui/base/message_boxes.h"
#include "gui/base/text.h"
#include "gui/base/wait_cursor.h"

#include <algorithm>

#include <QApplication>
#include <QFileDialog>
#include <QHeaderView>
#include <QLineEdit>
#include <QRegularExpression>
#include <QTreeView>

namespace Gui {

namespace {

bool Exists(std::string_view path) { return Utils::FileExists(path) || Utils::FolderExists(path); }

/// Empty for what can't be a path, such as "*.p190". A file may have an odd name as long as it exists.
std::string CleanPath(std::string_view path) {
    const std::string_view text = Utils::Trim(path);
    const bool odd = std::any_of(text.begin(), text.end(), [](unsigned char c) {
        return c < ' ' || std::string_view("<>|\"?*").find(static_cast<char>(c)) != std::string_view::npos;
    });
    return odd && !Exists(text) ? std::string() : std::string(text);
}

/// The archive of "archive.zip > member".
std::string_view WithoutZipMember(std::string_view path) {
    return Exists(path) ? path : path.substr(0, path.find(" >"));
}

std::string ExistingDefault(std::string_view folder) {
    const std::string clean = CleanPath(folder);
    return !clean.empty() && Utils::FolderExists(clean) ? Utils::ExpandFullPath(clean) : std::string();
}

std::string ResolveInitialFolder(std::string_view path, std::string_view defaultFolder) {
    const std::string clean = CleanPath(path);
    if (!clean.empty()) {
        if (Utils::FolderExists(clean)) {
            return clean;
        }
        const std::string folder = Utils::ExtractFileDir(clean);
        if (!folder.empty() && Utils::FolderExists(folder)) {
            return folder;
        }
    }
    return ExistingDefault(defaultFolder);
}

/// Without a folder the dialog opens in the user's own: Qt would show where the program lies.
void SetFolderAndFileName(QFileDialog &dialog, const std::string &folder, const std::string &fileName) {
    dialog.setDirectory(folder.empty() ? QDir::homePath() : q(Utils::ExistingPath(folder).string()));
    if (!fileName.empty()) {
        dialog.selectFile(q(fileName));
    } else if (auto *edit = dialog.findChild<QLineEdit *>("fileNameEdit")) {
        edit->clear(); // selectFile ignores an empty name
    }
}

QStringList QtFilters(std::string_view filter) {
    const std::vector<std::string> parts = Utils::SplitString(filter, '|');
    QStringList filters;
    for (std::size_t i = 0; i + 1 < parts.size(); i += 2) {
        QStringList masks = q(parts[i + 1]).split(';', Qt::SkipEmptyParts);
        masks.replaceInStrings(QRegularExpression("^\\*\\.\\*$"),
                               "*"); // "*.*" means every file, also those without a dot
        const QString name = q(parts[i]), ending = " (" + masks.join(' ') + ")";
        filters << (name.endsWith(ending) ? name : name + ending);
    }
    return filters;
}

/// Qt cuts off sizes and times.
void ShowWholeColumns(QFileDialog &dialog) {
    if (auto *files = dialog.findChild<QTreeView *>("treeView")) {
        files->header()->setResizeContentsPrecision(0); // what is seen: folders may have thousands of files
        files->header()->setSectionResizeMode(0, QHeaderView::Stretch);
        for (int column = 1; column < files->header()->count(); ++column) {
            files->header()->setSectionResizeMode(column, QHeaderView::ResizeToContents);
        }
        dialog.resize(dialog.size().expandedTo({900, 500}));
    }
}

bool Run(QFileDialog &dialog, const FileDialogParms &parms) {
    if (!parms.Title.empty()) { // else Qt's own: "Open" or "Save As"
        dialog.setWindowTitle(q(parms.Title));
    }
    ShowWholeColumns(dialog);
    const DialogCursor cursor;
    return dialog.exec() == QDialog::Accepted && !dialog.selectedFiles().isEmpty();
}

bool ChooseFile(QFileDialog &dialog, const FileDialogParms &parms, std::string &fileName) {
    SetDialogInitialFolder(dialog, fileName, parms.DefaultFolder);
    SetDialogFilter(dialog, parms.Filter);
    if (parms.ProposeFileName) {
        dialog.selectFile(q(Utils::ExtractFileName(WithoutZipMember(fileName))));
    }
    if (!Run(dialog, parms)) {
        return false;
    }
    fileName = s(dialog.selectedFiles().first());
    return true;
}

} // namespace

bool ShowOpenFileDialog(const FileDialogParms &parms, std::string &fileName) {
    QFileDialog dialog(QApplication::activeWindow());
    dialog.setFileMode(QFileDialog::ExistingFile);
    return ChooseFile(dialog, parms, fileName);
}

bool ShowOpenFilesDialog(const FileDialogParms &parms, std::vector<std::string> &fileNames) {
    QFileDialog dialog(QApplication::activeWindow());
    dialog.setFileMode(QFileDialog::ExistingFiles);
    SetDialogInitialFolder(dialog, {}, parms.DefaultFolder);
    SetDialogFilter(dialog, parms.Filter);
    if (!Run(dialog, parms)) {
        return false;
    }
    fileNames.clear();
    for (const QString &name : dialog.selectedFiles()) {
        fileNames.push_back(s(name));
    }
    return true;
}

bool ShowSaveFileDialog(const FileDialogParms &parms, std::string &fileName) {
    QFileDialog dialog(QApplication::activeWindow());
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setOption(QFileDialog::DontConfirmOverwrite);
    return ChooseFile(dialog, parms, fileName);
}

std::string WithExtension(const std::string &fileName, std::string_view extension) {
    return Utils::SameText(Utils::ExtractFileExtNoDot(fileName), extension) ? fileName
                                                                            : fileName + "." + std::string(extension);
}

bool MayReplaceFile(const std::string &fileName) {
    return !Utils::FileExists(fileName) ||
           ShowWarningBox("The file already exists, do you wish to replace it ?\n\n" + fileName,
                          App::MessageButtons::YesNo) == App::MessageResult::Yes;
}

bool AskForFileToWrite(const FileDialogParms &parms, std::string_view extension, std::string &fileName) {
    std::string chosen = fileName;
    if (!ShowSaveFileDialog(parms, chosen)) {
        return false;
    }
    chosen = WithExtension(chosen, extension);
    if (!MayReplaceFile(chosen)) {
        return false;
    }
    fileName = chosen;
    return true;
}

bool ShowSelectFolderDialog(const FileDialogParms &parms, std::string &folder) {
    QFileDialog dialog(QApplication::activeWindow());
    SetupFolderDialog(dialog, parms.Title, parms.DefaultFolder);
    if (!Run(dialog, parms)) {
        return false;
    }
    folder = s(dialog.selectedFiles().first());
    return true;
}

void SetDialogInitialFolder(QFileDialog &dialog, std::string_view path, std::string_view defaultFolder) {
    SetFolderAndFileName(dialog, ResolveInitialFolder(WithoutZipMember(path), defaultFolder), {});
}

void SetupFolderDialog(QFileDialog &dialog, std::string_view title, std::string_view folder) {
    dialog.setFileMode(QFileDialog::Directory);
    dialog.setOption(QFileDialog::ShowDirsOnly);
    dialog.setWindowTitle(q(title));
    SetFolderAndFileName(dialog, ExistingDefault(folder), {});
}

void SetDialogFolderAndFileName(QFileDialog &dialog, std::string_view path, std::string_view defaultFolder) {
    const std::string clean = CleanPath(path);
    const std::string name = Utils::FolderExists(clean) ? std::string() : Utils::ExtractFileName(clean);
    SetFolderAndFileName(dialog, ResolveInitialFolder(clean, defaultFolder), name);
}

void SetDialogFilter(QFileDialog &dialog, std::string_view filter) { dialog.setNameFilters(QtFilters(filter)); }

} // namespace Gui
