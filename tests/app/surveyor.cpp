/*
 * Drives the program's main window as a user would: it presses buttons, types into fields, picks
 * menu entries and waits for the work to end. A typical step opens a tool from the main window,
 * fills in its controls, starts it and returns the window still open, to be inspected and then
 * closed with Exit. Replies to dialogs are handed to the shared desktop_ before the press or
 * choice that brings the dialogs up, so their order in a step matters. An unusable control is
 * recorded as a test failure and the step goes on, whereas a wait that runs out throws.
 */
#include "tests/app/surveyor.h"

#include "app/main_form.h"
#include "app/project_dialog.h"
#include "epsg_gui/lists/database_selector.h"
#include "epsg_gui/lists/entity_lists.h"
#include "epsg_gui/pickers/crs_selection_frame.h"
#include "epsg_gui/pickers/entity_selection_frame.h"
#include "epsg_gui/pickers/multi_crs_selection_frame.h"
#include "gui/base/prompt_dialog.h"
#include "gui/controls/string_grid.h"
#include "gui/controls/tag_combo.h"
#include "gui/controls/tag_list.h"
#include "gui/controls/virtual_list.h"
#include "gui/external_data/external_data_form.h"
#include "gui/external_data/external_data_frame.h"
#include "gui/frames/process_dialog.h"
#include "gui/frames/seq_parms_frame.h"
#include "gui/multiplot/multiplot.h"
#include "qc_gui/compare/qc_compare_form.h"
#include "qc_gui/map/map_form.h"
#include "qc_gui/nodes/config_node_list_frame.h"
#include "qc_gui/nodes/node_singles_config_form.h"
#include "qc_gui/preplot/preplot_form.h"
#include "qc_gui/replay/replay_form.h"
#include "qc_gui/replay/replay_image_form.h"
#include "qc_gui/replay/streamer_shape_form.h"
#include "qc_gui/replay/streamer_shape_image_form.h"
#include "qc_gui/results/line_list_dialog.h"
#include "qc_gui/taste/taste_form.h"
#include "qc_gui/taste/trend_plot_configuration_frame.h"
#include "qc_gui/window/qc_form.h"
#include "tests/support/slowdown.h"
#include "tools/concat/concat_form.h"
#include "tools/convert/convert_coords_form.h"
#include "tools/extract/extract_form.h"
#include "tools/extract/output_records_frame.h"
#include "tools/header_update/update_header_form.h"
#include "tools/intersect/intersect_form.h"
#include "tools/merge/merge_form.h"
#include "tools/merge/merge_options_frame.h"
#include "tools/postplot/postplot_form.h"
#include "tools/split/split_files_form.h"
#include "tools/split/split_options_frame.h"
#include "tools/tide/tide_form.h"
#include "tools/winfrog/convert_winfrog_form.h"

#include <QAction>
#include <QCheckBox>
#include <QPointer>
#include <QPushButton>
#include <QRadioButton>
#include <QSlider>
#include <QTabWidget>
#include <QToolButton>

using namespace Gui;

namespace {

// Climbs from the control to its window and brings each tab page on the way to the front, so
// nested tab widgets are turned as well. Qt keeps the pages in a stack inside the tab widget,
// which is why the tab widget is the grandparent of a page and not its parent.
void TurnTo(QWidget *control) {
    for (QWidget *above = control; !above->isWindow(); above = above->parentWidget()) {
        if (auto *pages = qobject_cast<QTabWidget *>(above->parentWidget()->parentWidget())) {
            // The index is -1 for a widget that isn't a page. A hidden tab is left alone, so that
            // a control on it is reported by Reach and not brought into view by the test.
            if (const int page = pages->indexOf(above); page >= 0 && pages->isTabVisible(page)) {
                pages->setCurrentIndex(page);
            }
        }
    }
}

// The failure is recorded but doesn't return from the caller, which still acts on the control.
void Reach(QWidget *control) {
    TurnTo(control);
    EXPECT_TRUE(control->isVisible() && control->isEnabled()) << s(control->objectName()) << " can't be used";
}

// A click toggles, so a box that is already checked has to be left alone or it would be switched
// off.
void Tick(QAbstractButton *box) {
    if (!box->isChecked()) {
        Surveyor::Press(box);
    }
}

void PressCaption(QWidget &window, const QString &caption) {
    for (QPushButton *button : window.findChildren<QPushButton *>()) {
        // Qt marks the shortcut letter of a caption with an ampersand, so "&Build" has to match
        // "Build". The first button that matches is pressed and the search ends there.
        if (button->text().remove('&') == caption) {
            return Surveyor::Press(button);
        }
    }
    ADD_FAILURE() << s(window.windowTitle()) << " has no button " << s(caption);
}

void Choose(QComboBox *list, const QString &text) {
    Reach(list);
    // The beginning of an entry is enough, and the first match wins. Without a match the index is
    // -1, which records a failure and then leaves the list with nothing selected.
    const int index = list->findText(text, Qt::MatchStartsWith);
    EXPECT_GE(index, 0) << s(list->objectName()) << " lacks " << s(text);
    list->setCurrentIndex(index);
}

void Choose(QWidget &window, const char *menuEntry) {
    // Triggers the entry directly, without opening its menu, so only its enabled state is checked
    // and not whether the menu can be reached.
    QAction &entry = Surveyor::Find<QAction>(window, menuEntry);
    EXPECT_TRUE(entry.isEnabled()) << menuEntry;
    entry.trigger();
}

void ChooseFromDataset(TEPSG_EntitySelectionFrame *row, int code) {
    // The database comes first, so that the code is looked up in the list as it stands after that
    // choice.
    Surveyor::Press(row->EntityDB->GetButton(Domain::EPSGDatabaseKind::Reference));
    Reach(row->Entity);
    EXPECT_GE(row->Entity->IndexOfCode(code), 0) << s(row->objectName()) << " lacks " << code;
    row->Entity->setCurrentIndex(row->Entity->IndexOfCode(code));
}

// Lists begin in the order of the files' paths.
void SortBySequence(TP1ListFrame &list) { list.SetSortColumn(P1ListColumn::Seq, false); }

void WaitForRun(ToolFrame &tool) {
    Surveyor::WaitFor(s(tool.windowTitle()), [&] { return !tool.IsRunning(); });
}

void Run(ToolFrame &tool) {
    Surveyor::Press(tool.RunButton);
    // The press must only start the run and return while it goes on. A run that was refused would
    // otherwise pass for one that has ended, since WaitForRun only looks for a tool that isn't
    // running.
    EXPECT_TRUE(tool.IsRunning()) << s(tool.windowTitle());
    WaitForRun(tool);
}

void Settle(TQCForm &qc) {
    // Both conditions are needed: the form may be idle while its list is still taking in files.
    Surveyor::WaitFor("QC", [&] { return !qc.IsBusy() && !qc.P1ListFrame->IsAdding(); });
}

void Settle(TQCCompareForm &compare) {
    Surveyor::WaitFor("Compare", [&] {
        return !compare.IsBusy() && !compare.P1ListFrame1->IsAdding() && !compare.P1ListFrame2->IsAdding();
    });
}

} // namespace

Surveyor::Surveyor(const std::string &projectName) {
    // Both dialogs are provided for before the main window exists, since its construction or first
    // showing may already bring them up.
    desktop_.Use<ProcessDialog>("the import of the EPSG dataset", [](ProcessDialog &) {});
    desktop_.Use<TProjectDialog>("the new project", [&](TProjectDialog &dialog) {
        Type(dialog.ProjectName, projectName);
        dialog.accept();
    });
    main_ = std::make_unique<TMainForm>();
    main_->show();
    WaitFor("the new project", [&] { return main_->windowTitle().endsWith(q(projectName)); });
}

// While an exception unwinds the stack, the window isn't asked to close, as that could add
// failures that hide the first one. Leftover messages are reported in either case. Since main_ is
// declared after desktop_, it is destroyed first, and the desktop outlives the windows.
Surveyor::~Surveyor() {
    if (!std::uncaught_exceptions()) {
        EXPECT_TRUE(main_->close());
    }
    ExpectNoMessages();
}

QWidget &Surveyor::MainWindow() const { return *main_; }

void Surveyor::Press(QAbstractButton *button) {
    Reach(button);
    button->click();
}

void Surveyor::Type(QLineEdit *edit, const std::string &text) {
    Reach(edit);
    // With everything selected, the insertion replaces the old text. It also passes through the
    // validator of the field, if there is one, as typed text does.
    edit->selectAll();
    edit->insert(q(text));
}

void Surveyor::WaitFor(const std::string &what, const std::function<bool()> &isDone) {
    // Without this, a condition such as "not busy" could hold before the work has even begun, and
    // the wait would end too early.
    QCoreApplication::processEvents(); // what the last action has put off
    // The condition is polled for up to 120,000 ms, or two minutes, while events go on being
    // handled.
    if (!QTest::qWaitFor(isDone, 120'000)) {
        throw std::runtime_error("waited in vain for " + what);
    }
}

template <class Form> Form &Surveyor::Open(const char *tool) {
    // One name serves both kinds of entry: if the main window has an action of that name it is
    // triggered, otherwise the name is taken for a button.
    if (main_->findChild<QAction *>(tool)) {
        Choose(*main_, tool);
    } else {
        Press(*main_, tool);
    }
    // The window is found by its type alone, and the first match is returned. Close a window with
    // Exit before opening another of the same type, or the old one may be returned.
    Form &form = Find<Form>(*main_);
    EXPECT_TRUE(QTest::qWaitForWindowActive(&form, 5000 * Slowdown)) << tool;
    return form;
}

template <class Form> Form &Surveyor::OpenWith(const char *tool, const Paths &files) {
    Form &form = Open<Form>(tool);
    // The files are provided before the press, which asks for them. The count is compared only
    // when the list has stopped adding, and it fails if a file was left out.
    desktop_.ChooseFiles(files);
    Press(form.BrowseP1Button);
    WaitFor("the list of files", [&] { return !form.P1ListFrame->IsAdding(); });
    EXPECT_EQ(form.P1ListFrame->FileCount(), std::ssize(files)) << tool;
    return form;
}

void Surveyor::Answer(QMessageBox::StandardButton button, const std::string &words) {
    // The words are captured by value, because the box appears after this method has returned and
    // the caller's string may be gone by then.
    desktop_.Use<QMessageBox>("\"" + words + "\"", [=, this](QMessageBox &box) {
        EXPECT_TRUE(box.text().contains(q(words))) << s(box.text());
        // The box has been recorded as a message too. As it was expected, it is taken off again,
        // or the next ExpectNoMessages would report it.
        desktop_.messages.pop_back();
        // A box without the wanted button is dismissed, so that it can't block the rest of the
        // test.
        box.button(button) ? box.button(button)->click() : box.reject();
    });
}

void Surveyor::ExpectNoMessages() {
    // The exchange empties the record, so a message is reported once and not again by a later
    // call.
    for (const TestDesktop::Message &message : std::exchange(desktop_.messages, {})) {
        ADD_FAILURE() << "unexpected message: " << message.text;
    }
}

void Surveyor::Exit(QWidget &window) {
    // The pointer turns null when the window is destroyed. The wait is therefore for its deletion
    // and not just for its disappearance, and a window that refuses to close makes WaitFor throw.
    // The title is copied beforehand because it is still needed after that.
    const QPointer<QWidget> alive = &window;
    const std::string title = s(window.windowTitle());
    SCOPED_TRACE(title);
    ExpectNoMessages();
    window.close();
    WaitFor("the end of " + title, [&] { return !alive; });
    ExpectNoMessages();
}

void Surveyor::ExitWithoutSaving(QWidget &window) {
    // The answer must be in place before Exit closes the window, which brings up the question.
    // Answer removes that message, so the last check in Exit finds nothing left over.
    Answer(QMessageBox::No, "Save");
    Exit(window);
}

void Surveyor::Describe(const Table &table) {
    // The table is copied into the handler, which runs only when a later press opens the dialog.
    desktop_.Use<TExternalDataForm>("the format of " + table.path, [table](TExternalDataForm &dialog) {
        Type(dialog.Frame->DataFile, table.path);
        Tick(dialog.Frame->FormatTypeFixedWidth);
        Type(dialog.Frame->Format, table.picture);
        Type(dialog.Frame->StartRecord, std::to_string(table.firstLine));
        dialog.accept();
    });
}

void Surveyor::ChooseVessel() {
    desktop_.Use<TNodeSinglesConfigForm>("the choice of nodes", [](TNodeSinglesConfigForm &editor) {
        // Takes the first of the available nodes. The button may become enabled only some time
        // after the selection, hence the wait before pressing it.
        editor.AvailableNodes->SelectIndexes({0});
        EXPECT_TRUE(QTest::qWaitFor([&] { return editor.MoveRightButton->isEnabled(); }, 60'000));
        Press(editor.MoveRightButton);
        editor.accept();
    });
}

TQCForm &Surveyor::OpenQC(const Paths &lines) {
    auto &qc = Open<TQCForm>("QCButton");
    // The form may still be loading lines from an earlier session or step, and HasFiles could miss
    // them if it were asked too soon.
    Settle(qc);
    if (qc.P1ListFrame->HasFiles()) {
        // The first letter is left out because the comparison is case-sensitive: "emove" fits both
        // "Remove" and "remove". The other shortened words in this class work the same way.
        Answer(QMessageBox::Yes, "emove");
        Choose(*qc.P1ListFrame, "PopupMenuRemoveAll");
        Settle(qc);
    }
    desktop_.ChooseFiles(lines);
    Press(qc, "SelectP1Button");
    Settle(qc);
    SortBySequence(*qc.P1ListFrame);
    return qc;
}

std::vector<std::string> Surveyor::ImportPreplot(TQCForm &qc, const Paths &files) {
    std::vector<std::string> rows;
    // The handler fills rows by reference, so it has to run before this method returns. The press
    // on PreplotButton below brings up the dialog.
    desktop_.Use<TQCPreplotForm>("the preplot", [&](TQCPreplotForm &dialog) {
        const auto settle = [&] { EXPECT_TRUE(QTest::qWaitFor([&] { return !dialog.IsBusy(); }, 60'000)); };
        settle();
        // Lines of an earlier import are cleared first, so that the rows returned are those of the
        // given files alone.
        if (dialog.LineList->GetItemCount() > 0) {
            Press(dialog.ClearPreplotDatabaseButton);
            settle();
        }
        Type(dialog.ShotIncrement, "1");
        Type(dialog.ShotIntervalDistance, "25");
        dialog.LineNumberFrame->SetParms({1, 4, false});
        for (const std::string &file : files) {
            Type(dialog.PreplotFilePath, file);
            Press(dialog.ImportPreplotButton);
            // Each import has to end before the next path is typed into the same field.
            settle();
        }
        for (int row = 0; row < dialog.LineList->GetItemCount(); ++row) {
            // Column 0 is skipped. Column 1 starts the text and columns 2 to 6 follow, each after
            // a space, which makes six values to a row.
            std::string &text = rows.emplace_back(dialog.LineList->CellText(row, 1));
            for (int column = 2; column < 7; ++column) {
                text += " " + dialog.LineList->CellText(row, column);
            }
        }
        Press(dialog.CloseButton);
    });
    Press(qc, "PreplotButton");
    Settle(qc);
    return rows;
}

void Surveyor::RunQC(TQCForm &qc) {
    // The checks are found by the beginning of their object names, so a new button that follows
    // the pattern is included without a change here.
    for (QToolButton *check : qc.findChildren<QToolButton *>(QRegularExpression("^RunQC"))) {
        Tick(check);
    }
    Type(&Find<QLineEdit>(qc, "IntegrityNStreamers"), "2");
    Type(&Find<QLineEdit>(qc, "IntegrityNReceivers"), "12");
    Choose(&Find<QComboBox>(qc, "IntegrityFormatChecking"), "Full");
    Tick(&Find<QCheckBox>(qc, "IntegrityCheckEPSG"));
    Type(&Find<QLineEdit>(qc, "StreamerDepthsCNGDepth"), "8");
    // Only the first run of a Surveyor prepares for the editors. The exchange then returns false
    // and gives 2 rounds, each with a question and a dialog; later it returns true and gives 0.
    for (int editors = std::exchange(hasQCNodes_, true) ? 0 : 2; editors > 0; --editors) { // offsets and nodes
        Answer(QMessageBox::Yes, "onfig");
        desktop_.Use<QDialog>("the choice of nodes", [](QDialog &editor) {
            PressCaption(editor, "Build");
            editor.accept();
        });
    }
    Choose(qc, "RunButtonMenuRunAllLines");
    Settle(qc);
}

void Surveyor::ShowResults(TQCForm &qc, int line, const char *control) {
    qc.P1ListFrame->SelectFile(line);
    // Only turns to the page and doesn't demand that the control is enabled. The line is selected
    // first, and Settle then waits for whatever the two steps have set off.
    TurnTo(&Find<QWidget>(qc, control));
    Settle(qc);
}

TMultiplot &Surveyor::Plot(TQCForm &qc, const char *button) {
    desktop_.Use<QDialog>("the choice of series", [](QDialog &dialog) { dialog.accept(); });
    Press(qc, button);
    // Find would throw at once if the plot took a moment to appear, so its existence is awaited
    // first. A plot still open from before would satisfy this wait, so it should be closed
    // beforehand.
    WaitFor("the plot", [&] { return qc.findChild<TMultiplot *>() != nullptr; });
    return Find<TMultiplot>(qc);
}

TQCMapForm &Surveyor::ShowMap(TQCForm &qc, const std::string &attribute) {
    Press(qc, "MapButton");
    auto &map = Find<TQCMapForm>(qc);
    WaitFor("the map", [&] { return !map.IsReading(); });
    Tick(map.PlotLineAttributes);
    const auto items = map.AttributesList->findItems(q(attribute), Qt::MatchContains);
    EXPECT_FALSE(items.isEmpty()) << attribute;
    // With no match, value(0) gives a null pointer instead of reading past the end, and the
    // failure is already recorded above.
    map.AttributesList->setCurrentItem(items.value(0));
    WaitFor("the attribute", [&] { return !map.IsReading(); });
    return map;
}

TTasteForm &Surveyor::PlotFeatherTrend() {
    auto &taste = Open<TTasteForm>("QCTasteBtn");
    for (int page = 0; page < taste.TAPageControl->count(); ++page) {
        // The cast is to a reference, so a page of another type throws std::bad_cast and isn't
        // passed over in silence.
        auto &trends = dynamic_cast<TTrendPlotConfigurationFrame &>(*taste.TAPageControl->widget(page));
        if (trends.GetQCType() == Domain::QCType::Feather) {
            Choose(trends, "PopupMenuAvailableSelectAll");
            Press(trends, "IncludeBtn");
        }
    }
    // The question about saving, the name and the choice of lines are all provided for before
    // FeatherTrendButton is pressed.
    Answer(QMessageBox::Yes, "ave");
    desktop_.Use<TDialog>("a name for the trends", [](TDialog &dialog) {
        Type(dialog.Edit1, "Feather");
        dialog.accept();
    });
    desktop_.Use<TQCDBLineListDialog>("the choice of lines", [](TQCDBLineListDialog &dialog) { dialog.accept(); });
    Press(taste, "FeatherTrendButton");
    WaitFor("the trend", [&] { return !taste.IsBusy(); });
    return taste;
}

TQCCompareForm &Surveyor::Compare(const Paths &first, const Paths &second) {
    auto &compare = Open<TQCCompareForm>("QCCompareBtn");
    for (const auto &[button, files] : {std::pair("P1Files1Button", first), {"P1Files2Button", second}}) {
        desktop_.ChooseFiles(files);
        Press(compare, button);
        // The first set has to be listed completely before the second is chosen.
        Settle(compare);
    }
    // As with the QC nodes, the pairs are set up only in the first comparison of a Surveyor; later
    // ones expect no question.
    if (!std::exchange(hasComparedNodes_, true)) {
        Answer(QMessageBox::Yes, "onfig");
        desktop_.Use<QDialog>("the choice of pairs", [](QDialog &editor) {
            for (const char *caption : {"All", "Build", "Apply"}) {
                PressCaption(editor, caption);
            }
            editor.accept();
        });
    }
    Press(compare, "RunButton");
    Settle(compare);
    return compare;
}

void Surveyor::ShowResults(TQCCompareForm &compare, const std::string &firstFile) {
    compare.P1ListFrame1->SelectFileByPath(firstFile);
    Settle(compare);
}

TTideForm &Surveyor::SubtractTide(const Paths &lines, const Table &tides) {
    auto &tool = OpenWith<TTideForm>("UtilitiesTideBtn", lines);
    Tick(tool.ApplyTidalReduction);
    Choose(tool.Operation, "Subtract data from recorded depth");
    Describe(tides);
    Press(tool.TideDataButton);
    // The first file decides for all, so lines must not be empty. The test is case-sensitive:
    // "a.p190" has its records and datum filled in here, while any other ending waits for the CRS
    // frame to appear.
    if (lines.front().ends_with("p190")) {
        Type(tool.OperationRecs, "VESZTCR");
        Choose(tool.VerticalDatum, "Mean sea level");
    } else {
        WaitFor("the vertical CRS", [&] { return !tool.FromCRSFrame->isHidden(); });
    }
    Run(tool);
    return tool;
}

TConvertCoordsForm &Surveyor::Convert(const Paths &lines, int crs, int transformation) {
    auto &tool = OpenWith<TConvertCoordsForm>("UtilitiesCoordinateConversionsBtn", lines);
    // The code is 0 until the input CRS is known. The output CRS is chosen after that, and the
    // transformation between the two comes last.
    WaitFor("the input CRS", [&] { return tool.CRSPicker->InputCRS->GetSelectedCode() != 0; });
    ChooseFromDataset(tool.CRSPicker->OutputCRS, crs);
    ChooseFromDataset(tool.CRSPicker->Transformation, transformation);
    Run(tool);
    return tool;
}

TUpdateHeaderForm &Surveyor::UpdateHeaders(const Paths &lines, const std::string &headerFile) {
    auto &tool = OpenWith<TUpdateHeaderForm>("UtilitiesUpdateHeadersBtn", lines);
    desktop_.ChooseFile(headerFile);
    Press(tool.HeaderFileBtn);
    Run(tool);
    return tool;
}

TSplitFilesForm &Surveyor::Split(const Paths &lines, const Table &polygon) {
    auto &tool = OpenWith<TSplitFilesForm>("UtilitiesSplitFileBtn", lines);
    WaitFor("the CRS", [&] { return !tool.CRSSelectionFrame->isHidden(); });
    Describe(polygon);
    Press(tool.Options->BrowsePolyFileBtn);
    Choose(tool.Options->P1Rec, "Vessel");
    Run(tool);
    return tool;
}

TMergeForm &Surveyor::Merge(const Paths &parts, const std::string &outputFolder) {
    auto &tool = OpenWith<TMergeForm>("UtilitiesMergeBtn", parts);
    tool.P1ListFrame->P1List->SelectAll();
    ChooseVessel();
    Press(tool.ParmPanel->SelectRecord);
    Type(tool.ParmPanel->OutputFolder, outputFolder);
    Press(tool.PlotButton);
    // The plot counts as a run of its own and has to end before the merge is started with
    // RunButton.
    WaitForRun(tool);
    Run(tool);
    return tool;
}

TConcatForm &Surveyor::Concatenate(const Paths &lines, const std::string &output) {
    auto &tool = OpenWith<TConcatForm>("UtilitiesConcatBtn", lines);
    // Puts the lines in sequence order before the run, whatever order the caller named them in.
    SortBySequence(*tool.P1ListFrame);
    Type(tool.OutputFile, output);
    Run(tool);
    return tool;
}

std::string Surveyor::SplitByLineName(const std::string &file) {
    // Also empties the record, so that the wait below can't be ended by an older message and the
    // first one found is the closing message.
    ExpectNoMessages();
    desktop_.ChooseFile(file);
    desktop_.Answer(App::MessageResult::No); // to opening the folder
    Choose(*main_, "MainMenuUtilitiesSplitByLineName");
    WaitFor("the parts", [this] { return !desktop_.messages.empty(); });
    // Taking the messages out keeps the expected one from being reported as a surprise later.
    return std::exchange(desktop_.messages, {}).front().text;
}

QWidget &Surveyor::ConvertWinFrog(const std::string &log, const std::string &headerFile) {
    auto &tool = Open<TConvertWinFrogForm>("MainMenuUtilitiesConvertWinfrogFiles");
    desktop_.ChooseFile(log);
    Press(tool.BrowseFilesButton);
    desktop_.ChooseFile(headerFile);
    Press(tool.HeaderFileButton);
    // The line is named after the log without folder and extension: "/data/line7.log" gives
    // "line7".
    Type(tool.LineName, std::filesystem::path(log).stem());
    tool.RecordSetupGrid->SetRowTexts(1, "Vessel", "V");
    tool.RecordSetupGrid->SetRowTexts(2, "Gun", "S");
    Run(tool);
    // Leaves the window on the page with the grid, so that the caller sees the record setup.
    TurnTo(tool.RecordSetupGrid);
    return tool;
}

TExtractForm &Surveyor::Extract(const Paths &lines) {
    using enum Domain::OutputRecord;
    auto &tool = OpenWith<TExtractForm>("UtilitiesExtractBtn", lines);
    Press(tool.OutputFormatDelimited);
    TagList &fields = *tool.DelimitedOutputOptions->OutputRecordsAvailableList;
    for (const Domain::OutputRecord field : {ShotpointNumber, EastingNorthing, Depth}) {
        // The fields are moved one at a time, in the order of the loop. Clearing the selection
        // keeps an earlier field from being moved along with the next.
        fields.ClearSelection();
        fields.setCurrentItem(fields.findItems(q(Domain::OutputRecordName(field)), Qt::MatchExactly).value(0));
        Press(tool.DelimitedOutputOptions->MoveRightButton);
    }
    Answer(QMessageBox::Yes, "onfig");
    ChooseVessel();
    Run(tool);
    return tool;
}

TIntersect &Surveyor::Intersect(const Paths &lines) {
    auto &tool = OpenWith<TIntersect>("UtilitiesIntersectBtn", lines);
    Choose(tool.P1Rec, "Vessel");
    Run(tool);
    return tool;
}

TPostPlotForm &Surveyor::Postplot(const Paths &lines, const std::string &outputFolder, const std::string &name) {
    auto &tool = OpenWith<TPostPlotForm>("UtilitiesPostPlotBtn", lines);
    // The CRS code is 0 until it has been found, so the outputs aren't set up before then.
    WaitFor("the CRS", [&] { return tool.GetParms().CrsCode != 0; });
    for (QToolButton *output : {tool.OutputDXFButton, tool.OutputShapeButton, tool.OutputKMLButton}) {
        Tick(output);
    }
    Type(tool.OutputFolder, outputFolder);
    Type(tool.OutputFileRootName, name);
    Answer(QMessageBox::Yes, "onfig");
    ChooseVessel();
    Run(tool);
    return tool;
}

TReplay &Surveyor::Replay(const Paths &lines, int shots) {
    auto &replay = Open<TReplay>("QCReplayBtn");
    for (std::size_t index = 0; index < lines.size(); ++index) {
        desktop_.ChooseFile(lines[index]);
        // The first file goes to the first button and any later one to the second, so more than
        // two files make no sense here.
        Press(replay, index == 0 ? "P1File1Btn" : "P1File2Btn");
    }
    for (int shot = 0; shot < shots; ++shot) {
        // Each step has to be finished before the next press. With shots at 0 the files are chosen
        // but nothing is stepped.
        Press(replay.StepBtn);
        WaitFor("the next shot", [&] { return !replay.IsBusy(); });
    }
    return replay;
}

void Surveyor::PlayToEnd(TReplay &replay) {
    QSlider &speed = Find<QSlider>(replay, "ReplaySpeed");
    // The End key moves a slider to its maximum, here through the keyboard as a user would do it.
    QTest::keyClick(&speed, Qt::Key_End);
    Press(replay.PauseBtn);
    // The replay may have stopped running while its last shot is still being worked on, so both
    // states are awaited.
    WaitFor("the last shot", [&] { return !replay.IsRunning() && !replay.IsBusy(); });
}

TStreamerShape &Surveyor::PlotStreamers(const std::string &line) {
    auto &tool = Open<TStreamerShape>("QCStreamerShapeBtn");
    desktop_.ChooseFile(line);
    Press(tool.P1FileBtn);
    Press(tool.RunBtn);
    // The plot button is pressed only after the reading has ended, and the drawing in the image
    // form is then awaited separately.
    WaitFor("the reading", [&] { return !tool.IsReading(); });
    Press(tool.PlotBtn);
    WaitFor("the drawing", [&] { return !tool.ImageForm().IsDrawing(); });
    return tool;
}
