/*
 * Imports a preplot file into the project's database and lists the lines stored there. Reading and
 * clearing the database go through `queue_`, whose worker sends back a `Listing` for
 * `ShowListing`; an import runs in its own thread and reports through `OnThreadStateChanged`. An
 * import that meets known lines ends with a question and is started a second time with the answer.
 * `import_` and `clearsUnderWay_` tell what is still running: they keep the dialog open, and a
 * clear also holds back a new import.
 */
#include "qc_gui/preplot/preplot_form.h"

#include "foundation/text/first_names.h"
#include "foundation/text/number_text.h"
#include "gui/base/application_data.h"
#include "gui/base/control_values.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/run_dialog.h"
#include "gui/base/text.h"
#include "gui/controls/empty_hint.h"
#include "gui/controls/virtual_list.h"
#include "gui/frames/seq_parms_frame.h"
#include "gui/log/log_view_frame.h"
#include "qc/preplot/qc_preplot_manager.h"
#include "qc_gui/preplot/show_preplot.h"

#include <QBoxLayout>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

namespace Gui {

namespace {

using Line = Domain::QCPreplotLine;

// One entry for each column of the list. The index is the column number both for `AddColumn` and
// for `CellText`, so a column is added or moved here alone.
constexpr struct {
    const char *caption;
    int width;
    Qt::AlignmentFlag alignment;
    std::string (*text)(const Line &);
} Columns[] = {
    {"Line Name", 0, Qt::AlignLeft, [](const Line &line) { return line.line_name; }},
    {"Line Number", 100, Qt::AlignLeft, [](const Line &line) { return line.line_number; }},
    {"FSP", 80, Qt::AlignRight, [](const Line &line) { return Utils::FormatGeneral(line.fsp); }},
    {"LSP", 80, Qt::AlignRight, [](const Line &line) { return Utils::FormatGeneral(line.lsp); }},
    {"Num Shots", 90, Qt::AlignRight, [](const Line &line) { return std::to_string(line.num_shots); }},
    {"Azimuth", 100, Qt::AlignRight, [](const Line &line) { return Utils::FormatFixed(line.az_deg, 1); }},
    {"Length", 100, Qt::AlignRight, [](const Line &line) { return Utils::FormatFixed(line.length, 1); }},
};

/// Null when nothing is.
const char *WhatIsMissing(const Domain::QCPreplotImportParms &parms) {
    // Names only the first gap, so the user may be told of the next one at another attempt. Zero
    // counts as not entered for both numbers.
    if (parms.preplotFilePath.empty()) {
        return "Please select a preplot file to import.";
    }
    if (parms.shotIncrement == 0) {
        return "Please enter the shot increment.";
    }
    return parms.shotIntervalDistance == 0 ? "Please enter the shot interval." : nullptr;
}

} // namespace

bool ShowQCPreplot(QWidget *owner, App::ApplicationData *appData, const App::WindowProject &project,
                   std::vector<std::string> lineNames) {
    // Becomes null if the owner is destroyed while the dialog is open. The result is then false,
    // and the caller must not touch its window any more; without an owner it is true.
    const QPointer<QWidget> alive = owner;
    RunDialog(new TQCPreplotForm(owner, appData, project, std::move(lineNames)), [](const TQCPreplotForm &) {});
    return !owner || alive;
}

TQCPreplotForm::TQCPreplotForm(QWidget *owner, App::ApplicationData *appData, App::WindowProject project,
                               std::vector<std::string> lineNames)
    : QDialog(owner), PreplotFilePath(Named<QLineEdit>("PreplotFilePath")),
      SelectPreplotFilePathButton(Named<QPushButton>("SelectPreplotFilePathButton", "...")),
      ShotIncrement(Named<QLineEdit>("ShotIncrement")), ShotIntervalDistance(Named<QLineEdit>("ShotIntervalDistance")),
      LineNumberFrame(Named<TSeqParmsFrame>("LineNumberFrame", "Line number field in line name:")),
      ImportPreplotButton(Named<QPushButton>("ImportPreplotButton", "Import Sail Line Preplot File")),
      ClearPreplotDatabaseButton(Named<QPushButton>("ClearPreplotDatabaseButton", "Clear Preplot Database")),
      LineList(Named<VirtualList>("LineList")), LogFrame(Named<TLogViewFrame>("LogFrame")),
      CloseButton(Named<QPushButton>("CloseButton", "Close")), appData_(appData), project_(std::move(project)),
      lineNames_(std::move(lineNames)), logger_(App::CreateLogViewLogger(*LogFrame, true)),
      queue_(Work, [this](std::vector<Listing> &listings) {
          // Several listings can arrive together. Each one is shown, not just the last, because
          // each may have a clear to count off and messages to log.
          for (Listing &listing : listings) {
              ShowListing(listing);
          }
      }) {
    setWindowTitle("QC Preplot");
    LogFrame->SetFixedPitchFont();
    LineList->SetMultiSelect(true);
    HintWhileEmpty(LineList, "Choose the preplot file above and import it");
    for (int column = 0; column < std::ssize(Columns); ++column) {
        LineList->AddColumn(Columns[column].caption, Columns[column].width, column, Columns[column].alignment);
    }
    // Reads `lines_` without a range check, so the list's item count must not exceed its size; see
    // `ShowListing`.
    LineList->CellText = [this](int row, int column) { return Columns[column].text(lines_[row]); };
    LayOut();
    placement_.CentreIfNotSaved(owner);

    connect(SelectPreplotFilePathButton, &QPushButton::clicked, this,
            &TQCPreplotForm::SelectPreplotFilePathButtonClick);
    connect(ImportPreplotButton, &QPushButton::clicked, this, &TQCPreplotForm::StartImport);
    connect(ClearPreplotDatabaseButton, &QPushButton::clicked, this, [this] { RefreshLineList(true); });
    connect(CloseButton, &QPushButton::clicked, this, &QDialog::reject);

    logger_->Info("Tarvomi QC Preplot utility");
    logger_->Info("");
    ShowParameters();
    RefreshLineList();
}

// An import that still runs must not call back into a destroyed form, hence the client is taken
// away first. The process number is open only as long as `import_` is set.
TQCPreplotForm::~TQCPreplotForm() {
    if (import_) {
        import_->SetClient(nullptr);
        appData_->EndProcess(processNumber_);
    }
}

void TQCPreplotForm::LayOut() {
    PreplotFilePath->setToolTip("Path to the preplot file (should contain sail lines only)");
    SelectPreplotFilePathButton->setFixedWidth(32);
    AcceptIntegers(ShotIncrement);
    AcceptNumbers(ShotIntervalDistance);
    ShotIncrement->setFixedWidth(80);
    ShotIntervalDistance->setFixedWidth(80);
    LogFrame->setFixedHeight(120);
    // Enter in a field neither imports the lines a second time nor clears them.
    for (QPushButton *button :
         {SelectPreplotFilePathButton, ImportPreplotButton, ClearPreplotDatabaseButton, CloseButton}) {
        button->setAutoDefault(false);
    }

    auto *path = new QHBoxLayout;
    path->addWidget(PreplotFilePath, 1);
    path->addWidget(SelectPreplotFilePathButton);
    auto *shots = new QHBoxLayout;
    shots->addWidget(ShotIncrement);
    shots->addSpacing(24);
    shots->addWidget(Named<QLabel>("ShotIntervalDistanceLabel", "Shot Interval:"));
    shots->addWidget(ShotIntervalDistance);
    shots->addWidget(Named<QLabel>("GridUnitsLabel", q(project_->GridUnits)), 1);
    auto *fields = new QFormLayout;
    fields->addRow("Preplot file path:", path);
    fields->addRow("Shot Increment:", shots);
    fields->addRow(LineNumberFrame);
    auto *commands = new QHBoxLayout;
    commands->addWidget(ImportPreplotButton);
    commands->addStretch();
    commands->addWidget(ClearPreplotDatabaseButton);

    auto *column = new QVBoxLayout(this);
    column->addLayout(fields);
    column->addLayout(commands);
    column->addWidget(LineList, 1);
    column->addWidget(LogFrame);
    column->addWidget(CloseButton, 0, Qt::AlignRight);
    resize(784, 660);
}

void TQCPreplotForm::ShowParameters() {
    const Domain::QCPreplotImportParms &parms = project_->preplotImport;
    SetControlText(PreplotFilePath, parms.preplotFilePath);
    SetControlTextInt(ShotIncrement, parms.shotIncrement);
    SetControlTextFloat(ShotIntervalDistance, parms.shotIntervalDistance);
    // Without a rule of its own the form shows the project's main one. A stored rule that differs
    // from the default counts as its own even when unmarked.
    const bool hasOwn =
        parms.hasOwnLineNumbers || parms.lineNumberParms != App::SeqParms(); // older files lack the mark
    LineNumberFrame->SetParms(hasOwn ? parms.lineNumberParms : project_->main.LineNumberParms);
}

// Starts from the stored parameters, so a number field that can't be read keeps its stored value.
// A line number rule equal to the main one isn't regarded as the preplot's own.
Domain::QCPreplotImportParms TQCPreplotForm::GetParameters() const {
    Domain::QCPreplotImportParms parms = project_->preplotImport;
    parms.preplotFilePath = s(PreplotFilePath->text());
    parms.shotIncrement = ControlTextToIntDef(ShotIncrement, parms.shotIncrement);
    parms.shotIntervalDistance = ControlTextToFloatDef(ShotIntervalDistance, parms.shotIntervalDistance);
    LineNumberFrame->GetParms(parms.lineNumberParms);
    parms.hasOwnLineNumbers = parms.lineNumberParms != project_->main.LineNumberParms;
    return parms;
}

void TQCPreplotForm::SaveParameters() {
    std::string error;
    if (!project_.SaveOptions(
            [this](App::TarvomiProject &project) {
                // A rule that merely repeats the main one is stored as the default.
                // `ShowParameters` then falls back to the main rule, and later changes of that one
                // take effect here too.
                Domain::QCPreplotImportParms parms = GetParameters();
                if (!parms.hasOwnLineNumbers) {
                    parms.lineNumberParms = {};
                }
                project.preplotImport = std::move(parms);
            },
            &error)) {
        ShowWarningBox(error);
    }
}

// Accepting and rejecting both end up here, the Close button and Escape included. During an import
// or a clear the call does nothing and the dialog stays open; otherwise the parameters are saved
// on either way out.
void TQCPreplotForm::done(int result) {
    if (!import_ && clearsUnderWay_ == 0) {
        SaveParameters();
        QDialog::done(result);
    }
}

// Uses nothing of the form, only the request, which therefore carries the database folder.
// Clearing comes before reading, so the listing shows what is left.
void TQCPreplotForm::Work(const Request &request, Queue::Worker &worker) {
    Domain::QCPreplotManager preplot(request.databaseFolder);
    Listing listing;
    listing.newLines = request.newLines;
    if (request.clearFirst) {
        // Set only if a clear was asked for, which lets `ShowListing` tell a failed clear from
        // none at all.
        listing.cleared = preplot.DeleteAllLines();
        listing.error = preplot.LastError();
    }
    // An error of the clear is kept in preference to one of the reading that follows.
    if (!preplot.ReadLinesWithoutPoints(listing.lines) && listing.error.empty()) {
        listing.error = preplot.LastError();
    }
    worker.Send(std::move(listing));
}

void TQCPreplotForm::RefreshLineList(bool clearFirst, int newLines) {
    // Adds 1 for a clear and 0 otherwise. It is counted before the request is queued, so that
    // closing and importing are blocked from this moment on.
    clearsUnderWay_ += clearFirst;
    queue_.Add({{project_->GetDatabaseFolder(), clearFirst, newLines}});
}

void TQCPreplotForm::ShowListing(Listing &listing) {
    // The list is emptied before `lines_` is replaced, so that it can't ask for a row that the new
    // lines don't have.
    LineList->SetItemCount(0);
    lines_ = std::move(listing.lines);
    LineList->SetItemCount(static_cast<int>(lines_.size()));
    if (!lines_.empty()) {
        LineList->SelectIndexes({0}, true);
    }
    if (listing.cleared) {
        // Counted off after a failed clear as well, or the dialog could never be closed again.
        --clearsUnderWay_;
        logger_->Info(*listing.cleared ? "Database cleared." : "Unable to clear database.");
        if (!*listing.cleared) {
            // The box waits for the event loop, so that this listing and those behind it are dealt
            // with before the user has to answer.
            QTimer::singleShot(0, this, [] { ShowWarningBox("Unable to clear database."); });
        }
    }
    if (!listing.error.empty()) {
        logger_->Warn(listing.error);
    }
    // The imported lines are taken to be the last ones read: of 40 lines with 5 new ones, rows 35
    // to 39. The minimum matters when fewer lines were read than saved, as after a reading error,
    // because `last` must not exceed the span.
    const std::size_t newLines = std::min<std::size_t>(listing.newLines, lines_.size());
    WarnOfStrangeNumbers(std::span(lines_).last(newLines));
}

// Looks for a caller's line name whose extracted number equals that of a new line; a single match
// is enough to stay silent. The project's main rule does the extracting, not the one in this form.
// Numbers are compared as text, so "0101" doesn't match "101".
void TQCPreplotForm::WarnOfStrangeNumbers(std::span<const Line> newLines) {
    const App::SeqParms &rule = project_->main.LineNumberParms;
    const auto isPlanned = [&](const std::string &name) {
        return std::ranges::find(newLines, rule.Extract(name), &Line::line_number) != newLines.end();
    };
    if (newLines.empty() || lineNames_.empty() || std::ranges::any_of(lineNames_, isPlanned)) {
        return;
    }
    const std::string text = "No listed line finds its preplot line among the imported ones.\n\nThe line number of " +
                             lineNames_.front() + " is \"" + rule.Extract(lineNames_.front()) +
                             "\", that of the preplot line " + newLines.front().line_name + " is \"" +
                             newLines.front().line_number +
                             "\". If they belong together, please correct the line number field and import again.";
    logger_->Warn(text);
    // The text is captured by value, since the local one is gone when the box opens.
    QTimer::singleShot(0, this, [text] { ShowWarningBox(text); });
}

void TQCPreplotForm::SelectPreplotFilePathButtonClick() {
    std::string path = s(PreplotFilePath->text());
    if (ShowOpenFileDialog({"Select Preplot File", project_->GetProjectFolder(), {}, true}, path)) {
        SetControlText(PreplotFilePath, path);
    }
}

void TQCPreplotForm::StartImport() {
    // Must come before `GetParameters`, which would quietly replace an unreadable number by the
    // stored one.
    if (!HasAllNumbers(this)) {
        return;
    }
    const Domain::QCPreplotImportParms parms = GetParameters();
    if (const char *missing = WhatIsMissing(parms)) {
        ShowWarningBox(missing);
        return;
    }
    if (clearsUnderWay_ > 0) { // which might take the new lines along
        ShowWarningBox("The preplot database is still being cleared. Please try again in a moment.");
        return;
    }
    logger_->Info("Starting preplot import.");
    // Kept for a possible second run after the question about known lines, which so uses the same
    // values even if the fields have changed.
    importParms_ = parms;
    Import(Domain::KnownPreplotLines::Ask);
    SaveParameters();
}

// Runs once with `Ask`, and again from `ImportFinished` with the user's answer. The client is set
// before the start, so no change of state is missed. Each `BeginProcess` here is matched by an
// `EndProcess` in `ImportFinished` or in the destructor.
void TQCPreplotForm::Import(Domain::KnownPreplotLines known) {
    LineList->setFocus(); // or it would move on to the button that clears
    ImportPreplotButton->setEnabled(false);
    cancelled_ = false;
    import_ = std::make_unique<App::ThreadedProcessThread>(
        std::make_unique<Domain::QCPreplotImportProcess>(importParms_, project_->GetDatabaseFolder(), known));
    import_->SetClient(this);
    processNumber_ = appData_->BeginProcess([this] { import_->Cancel(); });
    import_->Start();
}

void TQCPreplotForm::OnThreadStateChanged(App::ThreadState state) {
    // The cancellation is remembered, because the work is wrapped up only at `Finished`, when the
    // state no longer tells of it.
    cancelled_ = cancelled_ || state == App::ThreadState::Cancelled;
    if (state == App::ThreadState::Finished) {
        ImportFinished();
    }
}

// Takes all results out of the process before `import_` is reset, as the reference dies with it.
void TQCPreplotForm::ImportFinished() {
    const auto &process = static_cast<const Domain::QCPreplotImportProcess &>(*import_->Process());
    const std::string errors = import_->GetErrorText();
    // After a cancellation the known lines are ignored, so the user isn't asked about an import
    // that he has stopped.
    const std::vector<std::string> knownLines = cancelled_ ? std::vector<std::string>() : process.GetKnownLines();
    const int newLines = process.GetSavedCount();
    // A cancellation that came too late to prevent saving isn't called a stop: with 12 lines
    // saved, the log says complete, or failed if there were errors.
    const bool wasStopped = cancelled_ && newLines == 0;
    // With known lines the import isn't over, so its outcome is logged by the next run.
    if (knownLines.empty()) {
        logger_->Info(wasStopped        ? "Preplot import stopped."
                      : !errors.empty() ? "Preplot import failed."
                                        : "Preplot import complete.");
    }
    logger_->WarnLines(process.GetWarnings());
    import_.reset();
    appData_->EndProcess(processNumber_);
    ImportPreplotButton->setEnabled(true);
    if (!knownLines.empty()) {
        const bool replaces =
            ShowWarningBox("The preplot has these lines already:\n\n" + Utils::FirstNames(knownLines) +
                               "\n\nReplace them by those of the file? With No they stay, and only its other lines are "
                               "imported.",
                           App::MessageButtons::YesNo) == App::MessageResult::Yes;
        // Leaves without refreshing the list; the second run does that when it finishes.
        return Import(replaces ? Domain::KnownPreplotLines::Replace : Domain::KnownPreplotLines::Keep);
    }
    // Done after a failure too, since some lines may have been saved by then. The count lets
    // `ShowListing` check just the new ones.
    RefreshLineList(false, newLines);
    if (!errors.empty()) {
        logger_->Warn("Process had errors:");
        logger_->Warn(errors, 4);
        ShowWarningBox(errors);
    }
}

} // namespace Gui
