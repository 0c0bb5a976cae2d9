/*
 * Drives the extraction window the way a user would, with clicks, keys and prepared answers to its
 * messages, and checks the files, log lines, messages and saved options that come out. The tests
 * share a fixture that opens the form, fills the node configuration and moves fields between the
 * two lists. Input is generated from synthetic survey lines, so the expected table can be computed
 * from the same data that was written to disk. Answers and editor handlers have to be registered
 * before the action that brings up the message or dialog.
 */
#include "foundation/text/number_text.h"
#include "gui/controls/hint_label.h"
#include "gui/controls/tag_combo.h"
#include "gui/controls/tag_list.h"
#include "gui/controls/virtual_list.h"
#include "qc_gui/nodes/config_node_list_frame.h"
#include "qc_gui/nodes/node_singles_config_form.h"
#include "tests/support/longest_stop.h"
#include "tests/support/slowdown.h"
#include "tests/tools/tool_window.h"
#include "tools/extract/extract_form.h"
#include "tools/extract/output_records_frame.h"
#include "tools/extract/receiver_options_frame.h"
#include "tools/extract/shot_range_frame.h"

#include <QCheckBox>
#include <QDropEvent>
#include <QLabel>
#include <QMimeData>
#include <QPushButton>
#include <QRadioButton>

using App::MessageResult;
using Domain::OutputRecord;
using Gui::OutputRecordsFrame;
using Gui::TagList;

namespace {

using Records = std::vector<OutputRecord>;

// Shared by the tests that need only a short input; VesselTable derives the expected output from
// the same shots, so input and expectation can't drift apart.
const Survey::Line Line = Survey::MakeLine({.shots = 12});

// The helpers work through the real widgets, except Chosen, which reads the result back the way
// the form stores it.
class ExtractForm : public ToolWindowTest<Gui::TExtractForm> {
  protected:
    // Chooses the first node that the file offers, which is the vessel.
    void ConfigureVessel() {
        // Only registers what to do with the editor; it runs once a later step opens that dialog.
        // Call this before clicking the edit button or starting a run that leads to the editor.
        desktop.Use<Gui::TNodeSinglesConfigForm>("the editor", [](Gui::TNodeSinglesConfigForm &editor) {
            EXPECT_EQ(s(editor.windowTitle()), "P1 Extract Configuration");
            editor.AvailableNodes->SelectIndexes({0});
            // Waits with the event loop running, because a click on a button that is still
            // disabled would do nothing and leave the configuration empty.
            EXPECT_TRUE(QTest::qWaitFor([&] { return editor.MoveRightButton->isEnabled(); }));
            Click(editor.MoveRightButton);
            editor.accept();
        });
    }
    // Finds the row by its tag rather than its text, and reports a test failure if the record
    // isn't listed. It returns right after the double click, since that moves the entry to the
    // other list and the row numbers no longer hold.
    static void DoubleClick(TagList *list, OutputRecord record) {
        for (int row = 0; row < list->count(); ++row) {
            if (list->GetTag(row) != static_cast<int>(record)) {
                continue;
            }
            // The rectangle is in viewport coordinates, so the mouse events go to the viewport and
            // not to the list itself.
            const QPoint place = list->visualItemRect(list->item(row)).center();
            QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, place); // Qt wants to know where it began
            QTest::mouseDClick(list->viewport(), Qt::LeftButton, {}, place);
            return;
        }
        ADD_FAILURE() << "not in the list: " << Domain::OutputRecordName(record);
    }
    static void ChooseFields(OutputRecordsFrame &frame, const Records &records) {
        for (const OutputRecord record : records) {
            DoubleClick(frame.OutputRecordsAvailableList, record);
        }
    }
    // Saves into fresh parameters, so the result holds the fields in the order that an extraction
    // or a saved project would get.
    static Records Chosen(const OutputRecordsFrame &frame) {
        Domain::ExtractParms parms;
        frame.Save(parms);
        return parms.OutputRecords;
    }
};

// Builds the expected file: one line per shot with its number and the vessel position to one
// decimal, ended by CR LF. Shots numbered below "from" are left out, so 1005 keeps shot 1005 and
// those above it.
std::string VesselTable(const Survey::Line &line, int from = 0) {
    std::string table;
    for (const Survey::Shot &shot : line.shots) {
        if (shot.sp >= from) {
            table += Utils::StrFormat("%d,%.1f,%.1f\r\n", shot.sp, shot.Vessel().easting, shot.Vessel().northing);
        }
    }
    return table;
}

} // namespace

TEST_F(ExtractForm, LeadsANewUserToATable) {
    Gui::TExtractForm &tool = Open();
    EXPECT_EQ(tool.NodeConfigs->GetSelectedConfigName(), "extract config");
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Please select one or more P1 files to process.");
    Click(tool.NodeConfigs->EditConfigButton);
    EXPECT_EQ(desktop.messages.back().text, "Select at least one P1 file before editing the configuration");

    ChooseFiles(tool.BrowseP1Button, {folder.Write("line.p190", Survey::P190Text(Line))});
    EXPECT_TRUE(tool.OutputFileHint->text().contains("line.p190_extracted"));
    // Keeps the naming rule the form started with, to put it back after trying a fixed name; the
    // later checks expect line.p190_extracted.
    const QString rule = tool.OutputFile->text();
    tool.OutputFile->setText("table.csv");
    EXPECT_EQ(s(tool.OutputFileHint->text()), "One file for all input files: " + folder.Path("table.csv"));
    tool.OutputFile->setText(rule);
    Click(tool.OutputFormatDelimited);
    desktop.Answer(MessageResult::Yes); // to fill the configuration
    ConfigureVessel();
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Please choose one or more output records.");

    ChooseFields(*tool.DelimitedOutputOptions, {OutputRecord::ShotpointNumber, OutputRecord::EastingNorthing});
    TestDesktop::SavePicture(tool, "extract_form");
    Run();
    EXPECT_EQ(folder.Read("line.p190_extracted"), VesselTable(Line));
    EXPECT_TRUE(HasLogged("All processing complete."));
    EXPECT_TRUE(HasLogged("Output file: " + folder.Path("line.p190_extracted")));

    tool.ShotRangeOptions->ShotRangeFromSP->setText("1005");
    // Declining must leave the full table from the first run in place. Only the second attempt,
    // answered with Yes, writes the shorter one that starts at shot 1005.
    desktop.Answer(MessageResult::No);
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Overwrite " + folder.Path("line.p190_extracted") + "?");
    EXPECT_EQ(folder.Read("line.p190_extracted"), VesselTable(Line));
    desktop.Answer(MessageResult::Yes);
    Run();
    EXPECT_EQ(folder.Read("line.p190_extracted"), VesselTable(Line, 1005));
    // A lone dollar sign is turned down just as if no output file were given.
    tool.OutputFile->setText("$");
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Please specify an output file");
}

TEST_F(ExtractForm, StopsRunsAgainAndStaysOpenMeanwhile) {
    Gui::TExtractForm &tool = Open();
    const std::string path =
        folder.Write("line.p190", Survey::P190Text(Survey::MakeLine({.groups = 60, .shots = 300})));
    ChooseFiles(tool.BrowseP1Button, {path});
    ConfigureVessel();
    Click(tool.NodeConfigs->EditConfigButton);
    ListLongWork(path, 400);
    // Clicks the button directly instead of calling Run(), after which tests read finished output;
    // here the test has to act while the work is going on.
    Click(tool.RunButton);
    ASSERT_TRUE(tool.IsRunning());
    EXPECT_FALSE(tool.close());
    EXPECT_TRUE(tool.isVisible());
    // The same button stops a run, after a question, so the answer must be ready before the click.
    desktop.Answer(MessageResult::Yes);
    Click(tool.RunButton);
    ASSERT_TRUE(WaitForEnd());
    EXPECT_TRUE(HasLogged("Stopped."));
    EXPECT_FALSE(HasLogged("All processing complete."));

    // Drops the long list, so that the second run has a single file and can finish normally.
    tool.P1ListFrame->Clear();
    ChooseFiles(tool.BrowseP1Button, {path});
    tool.OutputFile->setText(q(folder.Path("again.p190")));
    Run();
    EXPECT_TRUE(HasLogged("All processing complete."));
    const std::string output = folder.Read("again.p190");
    EXPECT_EQ(output.substr(0, 5), "H0100");
    // The line break in the search text ties the letter to the start of a record; a V or S
    // elsewhere in a line doesn't count.
    EXPECT_NE(output.find("\r\nV"), std::string::npos);
    EXPECT_EQ(output.find("\r\nS"), std::string::npos) << "the source isn't in the configuration";
    Click(tool.ExitButton);
    // The pointer becomes null once the window is destroyed, which can take some turns of the
    // event loop. The reference "tool" is dangling from then on.
    EXPECT_TRUE(QTest::qWaitFor([this] { return form.isNull(); }));
}

TEST_F(ExtractForm, AnswersWhileAServerIsSlow) {
    Open();
    const std::string path = folder.Write("line.p190", Survey::P190Text(Line));
    ChooseFiles(form->BrowseP1Button, {path});
    ConfigureVessel();
    Click(form->NodeConfigs->EditConfigButton);
    ListLongWork(path, 400);
    std::vector<std::string> more;
    for (int i = 0; i < 50; ++i) {
        more.push_back(folder.Write("more" + std::to_string(i) + ".p190", Survey::P190Text(Line)));
    }

    // Comes after all input has been written, so the slowness affects the form's work and not the
    // preparation. It lasts until the end of the test.
    const SlowFolder server(folder.Path());
    LongestStop stop;
    form->P1ListFrame->AddFiles(more);
    ASSERT_TRUE(QTest::qWaitFor([this] { return !form->P1ListFrame->IsAdding(); }, 60'000));
    // One file chosen at first, 400 from ListLongWork and 50 added here make 451.
    EXPECT_EQ(form->P1ListFrame->FileCount(), 451);
    EXPECT_LT(stop.TakeMilliseconds(), 200 * Slowdown) << "adding files";
    Click(form->RunButton);
    ASSERT_TRUE(form->IsRunning());
    // Waits for one finished file, so that the measured stretch includes real processing and not
    // just the start.
    ASSERT_TRUE(QTest::qWaitFor([this] { return HasLogged("File complete"); }, 60'000));
    EXPECT_LT(stop.TakeMilliseconds(), 200 * Slowdown) << "running";
    desktop.Answer(MessageResult::Yes);
    Click(form->RunButton);
    ASSERT_TRUE(WaitForEnd());
    form->close();
    EXPECT_LT(stop.TakeMilliseconds(), 200 * Slowdown) << "closing";
    // The counter keeps running, so the cost of opening is the difference between two readings.
    const int accesses = SlowFolder::AccessesOfThread();
    Open();
    EXPECT_LE(SlowFolder::AccessesOfThread() - accesses, 5) << "opening";
}

TEST_F(ExtractForm, KeepsTheOptionsInTheProject) {
    Domain::ExtractParms parms;
    parms.output_file = "$.csv";
    parms.config_name = "extract config";
    parms.output_p1 = false;
    parms.sp_interval = 4;
    parms.use_modulus_interval = false;
    parms.RxModify = {.rx_modify_renumber = true,
                      .rx_modify_renumber_reverse = true,
                      .rx_modify_renumber_start_number = 101,
                      .rx_modify_renumber_increment = -2,
                      .rx_modify_renumber_restart = true};
    parms.OutputRecords = {OutputRecord::Depth, OutputRecord::LineName};
    parms.negate_depth = true;
    parms.delimiter = "\t";
    data.Project.extract = parms;
    // Opening loads the options into the widgets and closing writes them back, so an option that
    // either direction loses shows up as a difference.
    Open().close();
    EXPECT_EQ(SavedProject().extract, parms);

    // A configuration that is gone gives way to the oldest one, an empty delimiter to the usual one.
    data.Project.extract.config_name = "gone";
    Gui::TExtractForm &tool = Open();
    tool.DelimitedOutputOptions->OutputRecordsDelimiter->clear();
    tool.close();
    // Just the configuration name was changed in the project, and the expected name is still
    // "extract config", so the delimiter is the one expectation to adjust.
    parms.delimiter = ",";
    EXPECT_EQ(SavedProject().extract, parms);
    // Typed as three characters, saved as two: the caret notation becomes a real tab and the
    // semicolon stays.
    Open().DelimitedOutputOptions->OutputRecordsDelimiter->setText("^t;");
    form->close();
    EXPECT_EQ(SavedProject().extract.delimiter, "\t;");
}

TEST_F(ExtractForm, OffersWhatMakesSense) {
    Gui::TExtractForm &tool = Open();
    EXPECT_TRUE(tool.P1OutputOptions->isVisible());
    EXPECT_FALSE(tool.DelimitedOutputOptions->isVisible());
    Click(tool.OutputFormatDelimited);
    EXPECT_FALSE(tool.P1OutputOptions->isVisible());
    EXPECT_TRUE(tool.DelimitedOutputOptions->isVisible());
    tool.resize(tool.minimumSizeHint());
    TestDesktop::SavePicture(tool, "extract_form_smallest");

    Gui::ShotRangeFrame &range = *tool.ShotRangeOptions;
    EXPECT_FALSE(range.ShotRangeExclude->isEnabled());
    // Excluding makes sense only with a range to exclude, so the box follows the field both when
    // it is filled and when it is emptied.
    QTest::keyClicks(range.ShotRangeToSP, "101");
    EXPECT_TRUE(range.ShotRangeExclude->isEnabled());
    range.ShotRangeToSP->clear();
    EXPECT_FALSE(range.ShotRangeExclude->isEnabled());
    // Every whole number is a multiple of 1 and -1, so a modulus would change nothing there and
    // the box is disabled. It stays available for 2 and for an empty field. The first pair names
    // its type so that the others can be plain braces.
    for (const auto &[interval, hasModulus] : {std::pair("1", false), {"-1", false}, {"2", true}, {"", true}}) {
        range.ShotRangeSPInterval->setText(interval);
        EXPECT_EQ(range.ShotRangeUseModulusInterval->isEnabled(), hasModulus) << interval;
    }

    Click(tool.OutputFormatP1);
    Gui::ReceiverOptionsFrame &receivers = *tool.P1OutputOptions;
    // Reversing and renumbering exclude each other: checking one unchecks the other, and the start
    // number is enabled only along with renumbering.
    receivers.RxNumReverse->click();
    EXPECT_FALSE(receivers.RxNumRenumberStartNum->isEnabled());
    receivers.RxNumRenumber->click();
    EXPECT_FALSE(receivers.RxNumReverse->isChecked());
    EXPECT_TRUE(receivers.RxNumRenumberStartNum->isEnabled());
    receivers.RxNumReverse->click();
    EXPECT_FALSE(receivers.RxNumRenumber->isChecked());
    EXPECT_FALSE(receivers.RxNumRenumberStartNum->isEnabled());
}

TEST_F(ExtractForm, OrdersTheFields) {
    using enum OutputRecord;
    Gui::TExtractForm &tool = Open();
    Click(tool.OutputFormatDelimited);
    OutputRecordsFrame &frame = *tool.DelimitedOutputOptions;
    TagList *output = frame.OutputRecordsOutputList;
    TagList *available = frame.OutputRecordsAvailableList;
    EXPECT_FALSE(frame.OutputRecordsNegateDepth->isEnabled());
    // The order of the double clicks becomes the order of the output, and choosing Depth is what
    // enables negating it.
    ChooseFields(frame, {Depth, LineName, DayTime});
    EXPECT_EQ(Chosen(frame), (Records{Depth, LineName, DayTime}));
    EXPECT_TRUE(frame.OutputRecordsNegateDepth->isEnabled());

    // Index 2 is DayTime, the last of the three; one step up puts it between Depth and LineName.
    output->SetItemIndex(2);
    frame.MoveUpButton->setFocus();
    // Uses the keyboard, because the button has to keep the focus for repeated presses even though
    // the list changes under it.
    QTest::keyClick(frame.MoveUpButton, Qt::Key_Space);
    EXPECT_EQ(Chosen(frame), (Records{Depth, DayTime, LineName}));
    EXPECT_TRUE(frame.MoveUpButton->hasFocus()) << "for the next step";
    output->SelectAll();
    Click(frame.MoveDownButton);
    EXPECT_EQ(Chosen(frame), (Records{Depth, DayTime, LineName})) << "they stand at the end";
    output->ClearSelection();
    DoubleClick(output, Depth);
    EXPECT_EQ(Chosen(frame), (Records{DayTime, LineName}));
    EXPECT_FALSE(frame.OutputRecordsNegateDepth->isEnabled());
    // A field that is taken back goes to the end of the available list.
    EXPECT_EQ(available->GetTag(available->count() - 1), static_cast<int>(Depth));
}
