/*
 * Lets the user view the header of one P1 file or compare the header of one file with those of
 * several others. Both commands ask for the files, give the reading to WaitForValue and show the
 * result in a text window; they return null when the user stops or there is nothing to show. A
 * comparison first drops the files of another format, then joins one block of text for each
 * remaining file, saves the report and shows it.
 */
#include "tools/compare_headers/compare_headers_dialog.h"

#include "foundation/app_constants.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/text/string_utils.h"
#include "gui/base/application_data.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/base/window_project.h"
#include "gui/frames/wait_for_worker.h"
#include "gui/log/log_view.h"
#include "p1/files/format_filter.h"
#include "p1/files/p1_file.h"
#include "tools/compare_headers/compare_headers.h"

#include <QCheckBox>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

namespace Gui {

namespace {

// Labels and patterns take turns between the bars. The backslash between the question marks keeps
// the compiler from reading them, with the bracket that follows, as a trigraph; the string holds
// plain question marks.
constexpr char P1Filter[] = "P1 files (*p1; *p1?; *p1?\?)|*p1; *p1?; *p1?\?|All files|*|";

QWidget *MakeTextWindow(QWidget *owner, const std::string &caption, const std::string &path,
                        const std::vector<std::string> &lines) {
    auto *view = new TLogView(owner, path);
    view->setWindowTitle(q(caption));
    view->resize(700, 500);
    view->AddLines(lines);
    view->ScrollToTop();
    return view;
}

/// Leaves out the files of another format than the first one's. False when the user would rather stop.
bool KeepComparableFiles(QWidget *owner, const std::string &file1, std::vector<std::string> &files) {
    // The work has its own copy of the list, which the filter changes, hence mutable. The caller's
    // list is replaced only once a result is there, so it stays as it was when the user stops the
    // wait.
    const auto sorted = WaitForValue(owner, "Opening the files", [file1, kept = files]() mutable {
        std::vector<std::string> rejected;
        Domain::FilterFilesByFormat(kept, {Domain::GetP1FileFormat(file1, Domain::DataFormat::None)}, rejected);
        return std::pair(kept, rejected);
    });
    if (!sorted) {
        return false;
    }
    files = sorted->first;
    // Nothing rejected means no question. After Ok the list may still be empty, when no file had
    // the right format; CompareHeaders tests for that itself.
    return sorted->second.empty() ||
           ShowWarningBox("File format not supported for files:\n" + Utils::JoinStrings(sorted->second, "\n") + '\n',
                          App::MessageButtons::OkCancel) == App::MessageResult::Ok;
}

/// Returns its path; none when it isn't written.
std::string SaveReport(const std::string &folder, const std::string &report) {
    // Without a folder there is no message: the caller still shows the report, just without a
    // path.
    if (folder.empty() || !Utils::ForceFolderExists(folder)) {
        return {};
    }
    const std::string path =
        Utils::NumberedFileName(Utils::CombinePath(folder, "CompareHeaders"), "txt", Utils::NumberedName::NextFree);
    // The line ends are changed in a copy for the file. The report itself keeps its bare LF, at
    // which CompareHeaders splits it for the window.
    if (std::string error; !App::SafeFile::WriteAll(path, Utils::ReplaceText(report, "\n", "\r\n"), &error)) {
        ShowWarningBox("Unable to open report file: " + error);
        return {};
    }
    return path;
}

} // namespace

TCompareHeadersDialog::TCompareHeadersDialog(QWidget *owner, const std::string &initialFolder)
    : QDialog(owner), File1(Named<QLineEdit>("File1")), Browse1(Named<QPushButton>("Browse1", "Browse")),
      File2(Named<QLineEdit>("File2")), Browse2(Named<QPushButton>("Browse2", "Browse")),
      IgnoreCommentRecords(Named<QCheckBox>("IgnoreCommentRecords", "Ignore comment records")) {
    setObjectName("CompareHeadersDialog");
    setWindowTitle("Compare Headers");
    for (QLineEdit *file : {File1, File2}) {
        // The fields just display the choice. CompareHeaders reads File1Name and File2Names, so
        // typed text would have no effect.
        file->setReadOnly(true);
        file->setPlaceholderText("Press Browse to choose");
    }
    IgnoreCommentRecords->setChecked(true);
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    buttons->button(QDialogButtonBox::Ok)->setObjectName("OkBtn");
    buttons->button(QDialogButtonBox::Cancel)->setObjectName("CancelBtn");
    auto *grid = new QGridLayout(this);
    grid->addWidget(new QLabel("File 1:"), 0, 0, Qt::AlignRight);
    grid->addWidget(File1, 0, 1);
    grid->addWidget(Browse1, 0, 2);
    grid->addWidget(new QLabel("File(s) 2:"), 1, 0, Qt::AlignRight);
    grid->addWidget(File2, 1, 1);
    grid->addWidget(Browse2, 1, 2);
    grid->addWidget(IgnoreCommentRecords, 2, 1);
    // The empty row takes the spare height, which keeps the buttons at the bottom when the dialog
    // grows.
    grid->setRowStretch(3, 1);
    grid->addWidget(buttons, 4, 0, 1, 3);
    resize(544, sizeHint().height());

    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    // The folder is captured by value, because the constructor's reference may be gone by the time
    // of a click.
    connect(Browse1, &QPushButton::clicked, this, [this, initialFolder] {
        if (ShowOpenFileDialog({"P1 File 1", initialFolder, P1Filter}, File1Name)) {
            File1->setText(q(File1Name));
        }
    });
    connect(Browse2, &QPushButton::clicked, this, [this, initialFolder] {
        if (ShowOpenFilesDialog({"P1 File(s) 2", initialFolder, P1Filter}, File2Names)) {
            // Several paths don't fit into the field; they are in File2Names.
            File2->setText(File2Names.size() == 1 ? q(File2Names.front()) : "Multiple files");
        }
    });
}

QWidget *ViewHeader(QWidget *owner, App::ApplicationData *data) {
    using namespace App::Filter;
    std::string path;
    if (!ShowOpenFileDialog({"Open file", data->Project.GetProjectFolder(), std::string(P1) + Zip + All}, path)) {
        return nullptr;
    }
    // Collected before the wait and copied into the work, which thus needs neither the window nor
    // the project.
    const Domain::P1ReaderParms parms = App::WindowProject(data).GetP1ReaderParms();
    const auto header = WaitForValue(owner, "Reading the header of\n" + path,
                                     [parms, path] { return Domain::ReadHeaderRecords(parms, path); });
    if (!header) {
        return nullptr;
    }
    // The lines decide and not the error. ReadHeaderRecords gives a reason when a file that opened
    // has no header.
    if (header->lines.empty()) {
        ShowWarningBox("There is no header to show.\n\n" + header->error);
        return nullptr;
    }
    return MakeTextWindow(owner, path + " : Header", Utils::ExtractFileDir(path), header->lines);
}

QWidget *CompareHeaders(QWidget *owner, App::ApplicationData *data) {
    const std::string folder = data->Project.GetReportFolder();
    std::string file1;
    std::vector<std::string> files;
    bool ignoreComments = true;
    // The dialog lives only inside this block, so its choices are copied out before it goes. After
    // Cancel the list stays empty, and the next test ends the command.
    if (TCompareHeadersDialog dialog(owner, data->Project.GetProjectFolder()); dialog.exec() == QDialog::Accepted) {
        file1 = dialog.File1Name;
        files = dialog.File2Names;
        ignoreComments = dialog.IgnoreCommentRecords->isChecked();
    }
    if (files.empty() || !KeepComparableFiles(owner, file1, files)) {
        return nullptr;
    }
    // Empty now means that the filter has rejected every file, not that none was chosen, so the
    // user gets a window that says so.
    if (files.empty()) {
        return MakeTextWindow(owner, "Compare Headers", folder, {"None of the files has the format of file 1."});
    }
    // One block for each second file, in the order of the list: three files give three comparisons
    // with file 1 in one report.
    const auto report = WaitForValue(owner, "Comparing the headers", [file1, files, ignoreComments] {
        std::string text;
        for (const std::string &file2 : files) {
            text += Domain::CompareP1Headers(file1, file2, ignoreComments);
        }
        return text;
    });
    if (!report) {
        return nullptr;
    }
    // A report that couldn't be saved is still shown, with a general title in place of its path.
    const std::string path = SaveReport(folder, *report);
    return MakeTextWindow(owner, path.empty() ? "Compare Headers" : path, folder, Utils::SplitString(*report, '\n'));
}

} // namespace Gui
