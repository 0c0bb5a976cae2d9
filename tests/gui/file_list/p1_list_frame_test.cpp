/*
 * Tests the list of survey files by putting it in a small tool window and working it with drops,
 * clicks, keys, menu commands and answered dialogs. The window is also the observer of the list
 * and writes the notices it gets into a log, which the tests compare with the rows shown and with
 * the messages caught by the test desktop. Adding files goes on while events are processed, so a
 * test has to wait for its end before it reads the rows. Answers to dialogs have to be set up
 * before the step that opens the dialog.
 */
#include "foundation/files/file_utils.h"
#include "gui/base/forms.h"
#include "gui/base/prompt_dialog.h"
#include "gui/controls/virtual_list.h"
#include "gui/file_list/format_selection_dialog.h"
#include "gui/file_list/p1_list_frame.h"
#include "gui/log/log_edit.h"
#include "gui/log/log_view.h"
#include "project/qc_type_table.h"
#include "tests/support/as_nobody.h"
#include "tests/support/slowdown.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"
#include "tests/support/zip_file.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/sps_text.h"
#include "tests/survey/survey_files.h"

#include <algorithm>
#include <filesystem>

#include <QAction>
#include <QButtonGroup>
#include <QCheckBox>
#include <QCloseEvent>
#include <QElapsedTimer>
#include <QHeaderView>
#include <QListView>
#include <QMimeData>
#include <QProgressBar>
#include <QPushButton>
#include <QVBoxLayout>
#include <gtest/gtest.h>
#include <sys/stat.h>

using Domain::DataFormat;
using Domain::P1FileDetails;
using Gui::P1ListColumn;
using Gui::P1ListFrameParms;
using Gui::TP1ListFrame;

namespace {

using Texts = std::vector<std::string>;

// Adding 1000 and dropping the first digit pads the sequence to three digits: 7 gives 1007, then
// 007, and the line name L1001P1007. This works for sequences from 0 to 999. With the default
// values the shot points run from 1001 to 1020.
std::string LineText(int sequence, int firstSP = 1001, int shots = 20) {
    const std::string digits = std::to_string(1000 + sequence).substr(1);
    return Survey::P190Text(Survey::MakeLine(
        {.streamers = 1, .groups = 2, .shots = shots, .names = {"L1001P1" + digits}, .firstSP = firstSP}));
}

// A tool window with nothing but its file list.
class ToolWindow : public QWidget, public Gui::P1ListFrameObserver {
  public:
    ToolWindow(const P1ListFrameParms &parms, const std::string &folder)
        : frame(new TP1ListFrame(this, parms, folder)), list(*frame->P1List) {
        auto *layout = new QVBoxLayout(this);
        layout->addWidget(frame);
        resize(767, 365);
        show();
        // A fatal assertion of gtest returns from its function, which a constructor doesn't allow,
        // so this one lets the test go on.
        EXPECT_TRUE(QTest::qWaitForWindowActive(this));
    }

    // The callbacks turn each notice into a short text, so that a test can compare kind, number
    // and order in one go. Changes of the selection are just counted, as their notices would
    // otherwise turn up between the others.
    void OnFileListChanged() override { heard.push_back("list"); }
    void OnSelectionChanged() override { ++selectionChanges; }
    void OnFilesRemoved(const std::vector<P1FileDetails> &files) override {
        heard.push_back("removed " + std::to_string(files.size()));
    }
    void OnSPRangeChanged(const P1FileDetails &file) override {
        heard.push_back("range " + std::to_string(file.GetFirstGoodSP()) + "-" + std::to_string(file.GetLastGoodSP()));
    }
    void OnYearChanged(const P1FileDetails &file) override {
        heard.push_back("year " + std::to_string(file.firstTime.GetYear()));
    }
    void OnSupersededChanged(const P1FileDetails &file) override {
        heard.push_back(file.IsSuperseded() ? "superseded" : "not superseded");
    }

    // The texts of a column, from top to bottom.
    Texts Column(const QString &caption) const {
        // The column is looked up by its caption, as its place can depend on the parameters of the
        // frame. The texts come from the model of the list, so they stand in the order in which
        // the rows are shown, and the same index in two columns means the same file.
        const QAbstractItemModel &model = *list.model();
        for (int column = 0; column < model.columnCount(); ++column) {
            if (model.headerData(column, Qt::Horizontal).toString() != caption) {
                continue;
            }
            Texts texts;
            for (int row = 0; row < model.rowCount(); ++row) {
                texts.push_back(s(model.index(row, column).data().toString()));
            }
            return texts;
        }
        // An unknown caption fails the test but doesn't end it. Callers that index the result rely
        // on the caption being there.
        ADD_FAILURE() << "no column " << s(caption);
        return {};
    }

    // The wait runs the event loop, which the adding needs to get on, and gives up after a minute.
    // The last call handles events that are still queued when the adding ends.
    void WaitUntilAdded() {
        EXPECT_TRUE(QTest::qWaitFor([this] { return !frame->IsAdding(); }, 60000));
        QCoreApplication::processEvents();
    }
    void Add(const Texts &paths) {
        frame->AddFiles(paths);
        WaitUntilAdded();
    }
    // As the desktop does it: the first widget under the mouse that takes drops gets them.
    void Drop(const Texts &paths) {
        // Returns without waiting for the files to be read, so that a test can act in the
        // meantime; WaitUntilAdded has to follow where the rows matter. The events are sent
        // directly and handled before sendEvent returns, so the mime data can live on the stack.
        QMimeData mime;
        QList<QUrl> urls;
        for (const std::string &path : paths) {
            urls << QUrl::fromLocalFile(q(path));
        }
        mime.setUrls(urls);
        QWidget *target = childAt(rect().center());
        // The widget in the middle of the window may be a child that takes no drops, so the search
        // climbs through its parents. It ends with null if none takes them, which the assertion
        // below catches, too.
        while (target && !target->acceptDrops()) {
            target = target->parentWidget();
        }
        ASSERT_EQ(target, frame);
        // A drop is delivered only to a widget that has accepted the drag on entering, so that
        // comes first.
        QDragEnterEvent enter(QPoint(50, 50), Qt::CopyAction | Qt::MoveAction, &mime, Qt::LeftButton, {});
        QCoreApplication::sendEvent(target, &enter);
        ASSERT_TRUE(enter.isAccepted());
        QDropEvent drop(QPointF(50, 50), Qt::CopyAction | Qt::MoveAction, &mime, Qt::LeftButton, {});
        QCoreApplication::sendEvent(target, &drop);
        // Both actions were offered. Had the frame settled for a move, the program from which the
        // files were dragged could delete them afterwards.
        EXPECT_EQ(drop.dropAction(), Qt::CopyAction);
    }
    // Item views get their mouse events through the viewport, and visualRect uses its coordinates.
    // The row counts from the top in the current sort order and has to be in view.
    void Click(int row, Qt::KeyboardModifiers modifiers = {}) {
        QTest::mouseClick(list.viewport(), Qt::LeftButton, modifiers,
                          list.visualRect(list.model()->index(row, 0)).center());
    }
    void ClickHeader(int column) {
        const QHeaderView &header = *list.header();
        // Twenty pixels from the left edge of the section keep the click away from the border,
        // where it would start a resize instead of a sort.
        QTest::mouseClick(header.viewport(), Qt::LeftButton, {},
                          QPoint(header.sectionViewportPosition(column) + 20, header.height() / 2));
    }
    QAction *Command(const char *name) { return list.findChild<QAction *>(name); }
    // The entry of the context menu.
    void Choose(const char *name) {
        // A user can pick only an entry that is visible and enabled, so a command in any other
        // state fails the test here. An assertion ends just this function, not the calling test.
        ASSERT_TRUE(Command(name)->isVisible() && Command(name)->isEnabled()) << name;
        Command(name)->trigger();
    }

    // Members are initialised in the order of their declaration, and the list is taken from the
    // frame, so the frame has to stay first.
    TP1ListFrame *frame;
    Gui::VirtualList &list;
    Texts heard;
    int selectionChanges = 0;

  protected:
    // The window closes only if the forms it owns agree, so an editor with unsaved text can keep
    // it open.
    void closeEvent(QCloseEvent *event) override { event->setAccepted(Gui::CloseOwnedForms(this)); }
};

class P1ListFrameTest : public testing::Test {
  protected:
    // A second call replaces the window: the new one is built first, then the old one is
    // destroyed. References from an earlier call are invalid from then on.
    ToolWindow &Open(const P1ListFrameParms &parms = {}) {
        window = std::make_unique<ToolWindow>(parms, folder.Path());
        return *window;
    }
    std::string WriteLine(const std::string &name, int sequence) { return folder.Write(name, LineText(sequence)); }
    // To be called before the command that opens the prompt. The text is captured by value, as the
    // handler runs after this function has returned.
    void AnswerPrompt(const std::string &text) {
        desktop.Use<TDialog>("a prompt", [text](TDialog &dialog) {
            dialog.Edit1->setText(q(text));
            dialog.accept();
        });
    }

    // The window comes last, so it is destroyed first, while the folder and the desktop still
    // exist.
    TestDesktop desktop;
    TempFolder folder;
    std::unique_ptr<ToolWindow> window;
};

} // namespace

TEST_F(P1ListFrameTest, ShowsALongLineNameWhole) {
    ToolWindow &tool = Open();
    // Twelve characters, two more than the names made by LineText. The column has to be at least
    // as wide as the cell asks for.
    const std::string name = "WM2026MW1001";
    tool.Add({folder.Write("a.p190", Survey::P190Text(Survey::MakeLine({.shots = 2, .names = {name}})))});
    const QModelIndex cell = tool.list.model()->index(0, 1);
    ASSERT_EQ(s(cell.data().toString()), name);
    EXPECT_GE(tool.list.columnWidth(1), tool.list.sizeHintForIndex(cell).width());
}

TEST_F(P1ListFrameTest, ShowsTheTimesOfP111Whole) {
    ToolWindow &tool = Open({.ShowTimes = true});
    tool.Add({folder.Write("a.p111", Survey::P111Text(Survey::MakeLine({.shots = 2})))});
    const QModelIndex cell = tool.list.model()->index(0, 4);
    // This form of the date has 19 characters, against 17 for the day of the year that P1/90 files
    // show, as in "2024 122 01:02:03".
    ASSERT_EQ(s(cell.data().toString()), "2024-05-01 01:02:03");
    EXPECT_GE(tool.list.columnWidth(4), tool.list.sizeHintForIndex(cell).width());
}

TEST_F(P1ListFrameTest, ListsWhatTheUserChooses) {
    P1ListFrameParms parms;
    parms.ShowTimes = true;
    parms.ShowFormat = true;
    parms.AcceptSPS = true;
    ToolWindow &tool = Open(parms);
    WriteLine("b.p190", 2);
    WriteLine("a.p190", 1);
    folder.Write("c.s01", Survey::SpsText(Survey::MakeLine(), Survey::SpsVersion::Sps21));
    Survey::WriteZip(folder.Path("night.zip"), {{"x/d.p190", LineText(4)}, {"e.p190", LineText(5)}});
    // The handler is registered first, because BrowseForFiles doesn't return until its dialog is
    // closed.
    desktop.Use<QFileDialog>("the file dialog", [this](QFileDialog &dialog) {
        EXPECT_EQ(dialog.windowTitle(), "Select P1 Files");
        EXPECT_EQ(dialog.nameFilters().size(), 4);
        EXPECT_EQ(s(dialog.directory().path()), folder.Path());
        dialog.selectNameFilter("All files (*)");
        const auto *files = dialog.findChild<QListView *>("listView");
        // The model of the dialog reads the folder in the background, so the four entries written
        // above may turn up late.
        EXPECT_TRUE(QTest::qWaitFor([files] { return files->model()->rowCount(files->rootIndex()) == 4; }));
        // Several names in this field have to be quoted one by one. They are out of order on
        // purpose, as the list has to sort them.
        dialog.findChild<QLineEdit *>("fileNameEdit")->setText(R"("b.p190" "a.p190" "c.s01" "night.zip")");
        // QFileDialog declares accept as protected, but it is public in QDialog. The call is
        // virtual, so the version of the file dialog runs all the same.
        static_cast<QDialog &>(dialog).accept();
    });
    tool.frame->BrowseForFiles();
    tool.WaitUntilAdded();
    // Five rows came in, but the observer hears of them once.
    EXPECT_EQ(tool.heard, Texts{"list"});
    // Members of an archive are shown as "archive > member". Here x/d.p190 stands before e.p190,
    // although comparing the whole texts would turn the two round.
    ASSERT_EQ(tool.Column("File"), (Texts{"a.p190", "b.p190", "c.s01", "night.zip > x/d.p190", "night.zip > e.p190"}));
    EXPECT_EQ(tool.Column("Format"), (Texts{"P1/90", "P1/90", "SPS version 2.1", "P1/90", "P1/90"}));
    EXPECT_EQ(tool.Column("Line Name")[3], "L1001P1004");
    EXPECT_EQ(tool.Column("Seq"), (Texts{"1", "2", "1", "4", "5"}));
    EXPECT_EQ(tool.Column("FSP")[0], "1001");
    EXPECT_EQ(tool.Column("LSP")[0], "1020");
    // 1 May 2024 is day 122 of a leap year: 31 + 29 + 31 + 30 + 1.
    EXPECT_EQ(tool.Column("FST")[0], "2024 122 01:02:03");
    EXPECT_EQ(tool.Column("Size")[0], Utils::FormatFileSize(static_cast<std::int64_t>(LineText(1).size())));

    // The same file again takes its row, with what it holds now.
    folder.Write("a.p190", LineText(1, 3001));
    // The text shown for a member of an archive also serves as its path. Both files are listed
    // already, so the count stays at 5.
    tool.Add({folder.Path("a.p190"), folder.Path("night.zip > e.p190")});
    EXPECT_EQ(tool.frame->FileCount(), 5);
    EXPECT_EQ(tool.Column("FSP")[0], "3001");
    desktop.CancelFileDialog();
    tool.frame->BrowseForFiles();
    EXPECT_FALSE(tool.frame->IsAdding());
    TestDesktop::SavePicture(tool, "p1_list_frame");
}

TEST_F(P1ListFrameTest, TakesDroppedFilesAndFolders) {
    ToolWindow &tool = Open();
    TestDesktop::SavePicture(tool, "p1_list_frame_empty");
    WriteLine("night/l1/one.p190", 1);
    // The ending in capitals has to be recognised as well. The text file below is passed over
    // without a message, as it was found in a folder and not dropped by itself.
    WriteLine("night/TWO.P190", 2);
    folder.Write("night/notes.txt", "all quiet");
    const std::string other = WriteLine("other.txt", 3);
    tool.Drop({folder.Path("night")});
    tool.Drop({other}); // while the first is being read
    tool.WaitUntilAdded();
    // Capitals sort before small letters, so TWO.P190 comes first. The file other.txt is listed in
    // spite of its ending, as it was dropped by name.
    EXPECT_EQ(tool.Column("File"), (Texts{"TWO.P190", "one.p190", "other.txt"}));
    // The second drop joined the adding that was under way, so there is a single notice for both.
    EXPECT_EQ(tool.heard, Texts{"list"});
    EXPECT_TRUE(desktop.messages.empty());
    std::filesystem::create_directory(folder.Path("empty"));
    tool.Drop({folder.Path("empty")});
    tool.WaitUntilAdded();
    ASSERT_EQ(desktop.messages.size(), 1u);
    EXPECT_NE(desktop.messages[0].text.find("empty: no files of the expected kind"), std::string::npos);
    // The byte F8 is ø in Latin-1 but not valid in UTF-8. The message has to show the letter all
    // the same, and five.p190 from the same folder still gets its row, the fourth.
    WriteLine("old/troms\xF8.p190", 4);
    WriteLine("old/five.p190", 5);
    tool.Drop({folder.Path("old")});
    tool.WaitUntilAdded();
    ASSERT_EQ(desktop.messages.size(), 2u);
    EXPECT_NE(desktop.messages[1].text.find("tromsø.p190: has a name that isn't UTF-8"), std::string::npos);
    EXPECT_EQ(tool.frame->FileCount(), 4);
}

TEST_F(P1ListFrameTest, NamesFoldersThatItCannotList) {
    ToolWindow &tool = Open();
    WriteLine("survey/a/one.p190", 1);
    WriteLine("survey/b/two.p190", 2);
    WriteLine("survey/c/three.p190", 3);
    // Another user than the owner needs these rights on the outer folder to get to the survey
    // folder at all. Otherwise the error would name the wrong folder.
    std::filesystem::permissions(folder.Path(), std::filesystem::perms{0755});
    std::filesystem::permissions(folder.Path("survey/b"), std::filesystem::perms{0});
    {
        // Root can list a folder whatever its permission bits say, so the check needs a user
        // without that right. The scope has to include the wait, as the folders are read after the
        // drop.
        const AsNobody nobody;
        tool.Drop({folder.Path("survey")});
        tool.WaitUntilAdded();
    }
    // Puts the rights back, so that the folder can be listed and emptied again.
    std::filesystem::permissions(folder.Path("survey/b"), std::filesystem::perms{0755});
    // The folder that can't be read doesn't stop the others: the files before and after it are
    // there.
    EXPECT_EQ(tool.Column("File"), (Texts{"one.p190", "three.p190"}));
    ASSERT_EQ(desktop.messages.size(), 1u);
    EXPECT_NE(desktop.messages[0].text.find("survey/b: can't be read: Permission denied"), std::string::npos)
        << desktop.messages[0].text;
}

TEST_F(P1ListFrameTest, NamesEveryRejectedFile) {
    P1ListFrameParms parms;
    parms.SameFormatOnly = true;
    parms.AcceptP111 = false;
    ToolWindow &tool = Open(parms);
    const std::string sps = folder.Write("a.s01", Survey::SpsText(Survey::MakeLine(), Survey::SpsVersion::Sps10));
    const std::string p111 = folder.Write("b.p111", "IOGP,IOGP P1,1,1.1,1,2024:05:01\n");
    const std::string p2 = folder.Write("c.p294", "H0000 P2/94\n");
    const std::string broken = folder.Write("d.zip", "PK no archive");
    // One archive holds a format that isn't accepted here, a good file and one too short to be
    // recognised. Each member is judged by itself, so the good one gets its row.
    Survey::WriteZip(folder.Path("e.zip"), {{"1.s", folder.Read("a.s01")}, {"2.p190", LineText(2)}, {"3.s", "H0000"}});
    tool.Add({sps, p111, p2, broken, folder.Path("e.zip"), folder.Path("none.p190")});
    EXPECT_EQ(tool.Column("File"), Texts{"e.zip > 2.p190"});
    ASSERT_EQ(desktop.messages.size(), 1u);
    // A single message names every refused file with its own reason, in the order in which they
    // were added.
    EXPECT_EQ(desktop.messages[0].text,
              "The following files will not be processed:\n\n" + sps +
                  ": file format SPS version 1.0 not supported in this module\n" + p111 +
                  ": file format P1/11 not supported in this module\n" + p2 + ": file type not supported\n" + broken +
                  ": can't be read as a zip archive\n" + folder.Path("e.zip") +
                  " > 1.s: file format SPS version 1.0 not supported in this module\n" + folder.Path("e.zip") +
                  " > 3.s: file type not supported\n" + folder.Path("none.p190") + ": does not exist\n");

    // Now SPS is accepted, so only the rule of one format for all can refuse the file. The P1/90
    // member goes first and sets the format; the other way round it would be the one refused.
    parms.AcceptSPS = true;
    ToolWindow &second = Open(parms);
    second.Add({folder.Path("e.zip > 2.p190"), sps});
    EXPECT_EQ(second.frame->FileCount(), 1);
    // The message of the first window is still in the list, so this one is the last.
    EXPECT_EQ(desktop.messages.back().text,
              "The following files will not be processed:\n\n" + sps +
                  ": all files must have the same format as the first one, currently P1/90\n");
}

TEST_F(P1ListFrameTest, SaysWhyAFileHasARowOfZeros) {
    ToolWindow &tool = Open();
    const std::string commas = folder.Write("a.p190", [] {
        std::string text = LineText(1);
        // With commas for decimal points the records are there, but no position in them can be
        // read. The file keeps its row, and the message says why it has no useful values.
        std::ranges::replace(text, '.', ',');
        return text;
    }());
    // Cuts the text before the first line that starts with V and keeps the line break before it. A
    // file without any such record also gets a row, but isn't named in the message.
    const std::string headerOnly = folder.Write("b.p190", LineText(2).substr(0, LineText(2).find("\nV") + 1));
    tool.Add({commas, headerOnly, WriteLine("c.p190", 3)});
    EXPECT_EQ(tool.frame->FileCount(), 3);
    ASSERT_EQ(desktop.messages.size(), 1u);
    EXPECT_EQ(desktop.messages[0].text, "No position can be read in the following files:\n\n" + commas + "\n");
}

// Whatever a file holds, adding it ends soon, with a row or a reason.
TEST_F(P1ListFrameTest, SurvivesBrokenFiles) {
    ToolWindow &tool = Open();
    Texts paths;
    for (const Survey::NamedText &file : Survey::ForeignFiles()) {
        paths.push_back(folder.Write(file.name, file.text));
    }
    // The cut falls wherever byte 4321 happens to be. What stands before it still counts, so the
    // first shot point is expected below.
    paths.push_back(folder.Write("cut.p190", LineText(1).substr(0, 4321)));
    // The 2000 shots make the archive large enough for the next step, which overwrites bytes 3000
    // to 5999.
    Survey::WriteZip(folder.Path("whole.zip"), {{"a.p190", LineText(1, 1001, 2000)}});
    std::string bytes = folder.Read("whole.zip");
    std::fill(bytes.begin() + 3000, bytes.begin() + 6000, 'x');
    paths.push_back(folder.Write("damaged.zip", bytes));
    WriteZipFile(folder.Path("sum.zip"), {{"b.p190", LineText(1), false}});
    bytes = folder.Read("sum.zip");
    // A single changed bit leaves a text that still looks plausible, so it takes the checksum to
    // notice the damage.
    bytes[3000] ^= 1;
    paths.push_back(folder.Write("sum.zip", bytes));
    // Opening a named pipe for reading blocks until somebody writes to it, so the adding would
    // hang here if it didn't look at the kind of file first.
    paths.push_back(folder.Path("pipe.p190"));
    ASSERT_EQ(mkfifo(paths.back().c_str(), 0600), 0); // can't be opened, even by root
    paths.push_back(WriteLine("good.p190", 7));
    tool.Add(paths);
    ASSERT_EQ(desktop.messages.size(), 1u);
    EXPECT_NE(desktop.messages[0].text.find("pipe.p190: can't be opened: is no ordinary file\n"), std::string::npos);
    EXPECT_NE(desktop.messages[0].text.find("sum.zip > b.p190: can't be read: the archive is damaged (wrong checksum)"),
              std::string::npos)
        << desktop.messages[0].text;
    // How many of the foreign files get a row isn't laid down here, so the two files of interest
    // are looked up by name. The good one was added last and read to its end, whatever came before
    // it.
    const Texts files = tool.Column("File");
    const auto good = std::find(files.begin(), files.end(), "good.p190");
    ASSERT_NE(good, files.end());
    EXPECT_EQ(tool.Column("LSP")[static_cast<std::size_t>(good - files.begin())], "1020");
    const auto cut = std::find(files.begin(), files.end(), "cut.p190");
    ASSERT_NE(cut, files.end());
    EXPECT_EQ(tool.Column("FSP")[static_cast<std::size_t>(cut - files.begin())], "1001");
}

TEST_F(P1ListFrameTest, AsksForUnknownFormats) {
    P1ListFrameParms parms;
    parms.AssumeP190 = false;
    parms.AcceptSPS = true;
    parms.ShowFormat = true;
    ToolWindow &tool = Open(parms);
    Texts paths;
    for (const char *name : {"1.txt", "2.txt", "3.txt", "4.txt"}) {
        paths.push_back(folder.Write(name, "nothing that anybody knows\n"));
    }
    const std::string p2 = folder.Write("5.p211", "OGP,OGP P2,2,1.1\n");
    paths.push_back(p2); // recognised: there is nothing to ask
    int questions = 0;
    // Prepares the answer to one question. The values are copied, because the handler runs after
    // this function has returned, while the counter is shared by reference.
    const auto answer = [&](DataFormat format, bool forAll, bool ok) {
        desktop.Use<TFormatSelectionDialog>("the question", [=, &questions](TFormatSelectionDialog &dialog) {
            if (++questions == 1) {
                TestDesktop::SavePicture(dialog, "format_selection_dialog");
            }
            // A new question starts with P1/90 and without the check mark, whatever was chosen in
            // the one before.
            EXPECT_EQ(dialog.GetSelectedFormat(), DataFormat::P190);
            EXPECT_FALSE(dialog.GetUseForAll());
            dialog.FileFormatSelection->button(static_cast<int>(format))->click();
            dialog.UseForAll->setChecked(forAll);
            QTest::keyClick(&dialog, ok ? Qt::Key_Return : Qt::Key_Escape);
        });
    };
    // The answers are used up in this order: 1.txt becomes SPS 2.1, 2.txt is cancelled and left
    // out, and 3.txt becomes SPS 1.0 for all. So 4.txt isn't asked about, which makes three
    // questions for four files.
    answer(DataFormat::SPS21, false, true);
    answer(DataFormat::P190, true, false); // a cancelled dialog decides nothing
    answer(DataFormat::SPS10, true, true);
    tool.Add(paths);
    EXPECT_EQ(questions, 3);
    EXPECT_EQ(tool.Column("File"), (Texts{"1.txt", "3.txt", "4.txt"}));
    EXPECT_EQ(tool.Column("Format"), (Texts{"SPS version 2.1", "SPS version 1.0", "SPS version 1.0"}));
    ASSERT_EQ(desktop.messages.size(), 1u);
    // The recognised file was given last but is named first, so its refusal is recorded before the
    // questions are answered.
    EXPECT_EQ(desktop.messages[0].text, "The following files will not be processed:\n\n" + p2 +
                                            ": file type not supported\n" + paths[1] + ": file type not supported\n");
    // No answer is prepared for this file: the choice made for all still holds in a later adding.
    tool.Add({folder.Write("6.txt", "later\n")});
    EXPECT_EQ(tool.frame->FileCount(), 4);
}

TEST_F(P1ListFrameTest, SortsByColumnAndKeepsTheSelection) {
    ToolWindow &tool = Open();
    tool.Add({WriteLine("a.p190", 2), WriteLine("b.p190", 3), WriteLine("c.p190", 1)});
    // Selects a.p190, which has sequence 2. The selection has to stay with this file, not with the
    // first row.
    tool.Click(0);
    EXPECT_EQ(tool.selectionChanges, 1);
    const int sequence = 2;
    // The first click on this header sorts downwards, the second one upwards.
    tool.ClickHeader(sequence);
    EXPECT_EQ(tool.Column("Seq"), (Texts{"3", "2", "1"}));
    tool.ClickHeader(sequence);
    EXPECT_EQ(tool.Column("Seq"), (Texts{"1", "2", "3"}));
    EXPECT_EQ(tool.frame->GetFirstSelectedFile().GetFileName(), "a.p190");
    // Sequence 0 goes to the top, as the chosen order also applies to files added later. This
    // moves a.p190 from row 1 to row 2, and the selection moves with it.
    tool.Add({WriteLine("d.p190", 0)});
    EXPECT_EQ(tool.Column("Seq"), (Texts{"0", "1", "2", "3"}));
    EXPECT_EQ(tool.frame->GetSelectedIndex(), 2);
    EXPECT_EQ(tool.frame->GetSelectedCount(), 1);
    // Column 6 is the size when no optional columns are shown. It starts with the largest file.
    tool.ClickHeader(6);
    EXPECT_EQ(tool.frame->GetSortOrder().column, P1ListColumn::Size);
    EXPECT_TRUE(tool.frame->GetSortOrder().descending);
}

// At the turn of the year the line of 1 January comes last, also where some headers lack the year.
TEST_F(P1ListFrameTest, SortsTimesWithTheirYears) {
    // Makes details without a file on disk, which is enough for AddFileDetails. A year of 0 stands
    // for a header without one.
    const auto at = [](const char *name, int year, int day) {
        P1FileDetails file;
        file.dataFormat = Domain::DataFormat::P190;
        file.filePath = name;
        file.firstTime.SetDayOfYear(day, 12, 0, 0);
        file.firstTime.SetYear(year);
        return file;
    };
    P1ListFrameParms parms;
    parms.ShowTimes = true;
    ToolWindow &tool = Open(parms);
    Texts reasons;
    tool.frame->AddFileDetails({at("b", 2024, 1), at("a", 2023, 365)}, reasons);
    tool.frame->SetSortColumn(P1ListColumn::FST, false);
    EXPECT_EQ(tool.Column("File"), (Texts{"a", "b"}));
    // Comparing the bare years would put both of these first, as 0 is less than 2023. Instead day
    // 364 has to land before day 365 of 2023, and day 2 after day 1 of 2024.
    tool.frame->AddFileDetails({at("2 January", 0, 2), at("30 December", 0, 364)}, reasons);
    EXPECT_EQ(tool.Column("File"), (Texts{"30 December", "a", "b", "2 January"}));
}

TEST_F(P1ListFrameTest, RemovesFiles) {
    P1ListFrameParms parms;
    parms.ConfirmRemove = true;
    ToolWindow &tool = Open(parms);
    // With an empty list there is nothing that these commands could work on.
    for (const char *name : {"PopupMenuSelectAll", "PopupMenuRemove", "PopupMenuRemoveAll", "PopupMenuEdit"}) {
        EXPECT_FALSE(tool.Command(name)->isEnabled()) << name;
    }
    tool.Add({WriteLine("a.p190", 1), WriteLine("b.p190", 2), WriteLine("c.p190", 3), WriteLine("d.p190", 4)});
    tool.Click(1);
    // The shift key extends the selection from row 1 to row 2, so b.p190 and c.p190 are selected.
    tool.Click(2, Qt::ShiftModifier);
    tool.heard.clear();
    desktop.Answer(App::MessageResult::No);
    QTest::keyClick(&tool.list, Qt::Key_Delete);
    EXPECT_EQ(desktop.messages.back().text, "Remove selected files, are you sure ?");
    EXPECT_EQ(tool.frame->FileCount(), 4);
    // The question took the focus from the window, which needs it back before the next key is
    // pressed.
    tool.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&tool));
    desktop.Answer(App::MessageResult::Yes);
    QTest::keyClick(&tool.list, Qt::Key_Delete);
    EXPECT_EQ(tool.Column("File"), (Texts{"a.p190", "d.p190"}));
    EXPECT_EQ(tool.frame->GetSelectedCount(), 0);
    // The refused attempt left no notice. The accepted one reports the changed list first, then
    // the removed files.
    EXPECT_EQ(tool.heard, (Texts{"list", "removed 2"}));
    desktop.Answer(App::MessageResult::Yes);
    tool.Choose("PopupMenuRemoveAll");
    // The two files that were left, a.p190 and d.p190.
    EXPECT_EQ(tool.heard.back(), "removed 2");
    EXPECT_FALSE(tool.frame->HasFiles());
    EXPECT_FALSE(tool.Command("PopupMenuRemoveAll")->isEnabled());
}

TEST_F(P1ListFrameTest, AnIdleKeystrokeRemovesNoResults) {
    P1ListFrameParms parms;
    parms.ConfirmRemove = parms.ShowQCStatus = true;
    // Runs once with a file that has no results and once with one that has. The second Open
    // replaces the first window, so the rounds don't mix.
    for (const bool hasResults : {false, true}) {
        ToolWindow &tool = Open(parms);
        P1FileDetails file;
        file.SetFilePath(WriteLine("a.p190", 1));
        file.dataFormat = Domain::DataFormat::P190;
        // Any status but 0 counts as a result that removing the file would destroy.
        file.SetQCStatus(Domain::QCType::Feather, hasResults ? 2 : 0);
        Texts reasons;
        ASSERT_TRUE(tool.frame->AddFileDetails({file}, reasons));
        tool.Click(0);
        // Return presses the default button, so the test finds out which answer a careless
        // keystroke gives.
        const auto pressEnter = [](QMessageBox &box) { QTest::keyClick(&box, Qt::Key_Return); };
        for (const char *command : {"PopMenuSetSuperceded", "PopupMenuRemove"}) {
            desktop.Use<QMessageBox>("a question", pressEnter);
            tool.Choose(command);
        }
        const std::string loss = hasResults ? "\n\nResults and reports will be deleted, too." : "";
        EXPECT_EQ(desktop.messages.back().text, "Remove selected file, are you sure ?" + loss);
        // Without results Return removes the file, with results it has to keep it.
        EXPECT_EQ(tool.frame->HasFiles(), hasResults);
        EXPECT_FALSE(tool.frame->GetFileDetails(0).IsSuperseded());
    }
}

TEST_F(P1ListFrameTest, SetsShotPointsAndYears) {
    P1ListFrameParms parms;
    parms.AllowSPRange = parms.AllowSetYear = true;
    ToolWindow &tool = Open(parms);
    tool.Add({WriteLine("a.p190", 1), WriteLine("b.p190", 2)});
    tool.Click(1);
    tool.heard.clear();
    struct Case {
        const char *command;
        const char *typed;
        const char *heard; // by the tool, or shown as an error
    };
    // The cases build on each other: the first one moves the start to 1005, so the next two are
    // heard with that start. The file itself runs from 1001 to 1020, which is why 1000 is refused.
    // Spaces around a number don't matter, and years are taken from 1900 up to four digits. An
    // empty text means that neither a notice nor a message came.
    for (const Case &test : {Case{"PopupMenuSetFSP", " 1005 ", "range 1005-1020"},
                             {"PopupMenuSetLSP", "1020", "range 1005-1020"},
                             {"PopupMenuSetLSP", "1010", "range 1005-1010"},
                             {"PopupMenuSetFSP", "1000", "Please select a number between FSP and LSP"},
                             {"PopupMenuSetFSP", "first", ""},
                             {"PopupMenuSetFSP", "0", ""},
                             {"PopupMenuSetYear", "1899", "Please enter a valid year"},
                             {"PopupMenuSetYear", "10000", "Please enter a valid year"},
                             {"PopupMenuSetYear", "1900", "year 1900"}}) {
        tool.heard.clear();
        desktop.messages.clear();
        AnswerPrompt(test.typed);
        tool.Choose(test.command);
        // Joins the first notice and the first message, so a case that gives both by mistake
        // doesn't match either.
        std::string heard = tool.heard.empty() ? "" : tool.heard.front();
        if (!desktop.messages.empty()) {
            heard += desktop.messages.front().text;
        }
        EXPECT_EQ(heard, test.heard) << test.command << " " << test.typed;
    }
    // The star marks a shot point that was set by hand. The first file wasn't selected and keeps
    // its values.
    EXPECT_EQ(tool.Column("FSP"), (Texts{"1001", "1005 *"}));
    EXPECT_EQ(tool.Column("LSP"), (Texts{"1020", "1010 *"}));
    EXPECT_EQ(tool.frame->GetFiles()[1].GetFirstGoodSP(), 1005);
    // With both files selected a first shot point can't be set, but the reset works for all of
    // them.
    QTest::keyClick(&tool.list, Qt::Key_A, Qt::ControlModifier);
    EXPECT_FALSE(tool.Command("PopupMenuSetFSP")->isEnabled());
    tool.Choose("PopupMenuResetSPRange");
    EXPECT_EQ(tool.Column("FSP"), (Texts{"1001", "1001"}));
}

TEST_F(P1ListFrameTest, MarksFilesForQC) {
    P1ListFrameParms parms;
    parms.ShowFormat = parms.ShowTimes = parms.ShowAzimuth = parms.ShowQCStatus = parms.AllowHeaderReference = true;
    parms.AllowMissingFiles = true;
    ToolWindow &tool = Open(parms);
    EXPECT_EQ(tool.list.model()->columnCount(), 17);
    tool.resize(1300, 300);
    tool.Add({WriteLine("a.p190", 1), WriteLine("b.p190", 2), WriteLine("c.p190", 3), WriteLine("d.p190", 4)});
    const auto hint = [&](int row) { return s(tool.list.model()->index(row, 0).data(Qt::ToolTipRole).toString()); };

    std::vector<P1FileDetails> files = tool.frame->GetFiles();
    // The columns get the statuses 0, 1, 2, 3 and then 0 again, so that the picture shows them
    // side by side. Types without a column of their own stay at 0 and don't use up a step. The
    // vector is a copy, so the changes reach the list through UpdateFileDetails.
    for (P1FileDetails &file : files) {
        int status = 0;
        for (const Domain::QCTypeInfo &info : Domain::QCTypes) {
            file.SetQCStatus(info.type, info.statusColumn ? status++ % 4 : 0);
        }
        tool.frame->UpdateFileDetails(file);
    }
    tool.Click(0);
    tool.Choose("PopMenuSetRef");
    EXPECT_EQ(tool.frame->GetHeaderReference().GetFileName(), "a.p190");
    tool.Click(1);
    tool.Choose("PopMenuSetSuperceded");
    EXPECT_EQ(tool.heard.back(), "superseded");
    // Marking a file as superseded also clears the statuses set above.
    EXPECT_FALSE(tool.frame->GetFiles()[1].HasAnyQCStatus());
    EXPECT_NE(hint(1).find("(File has been superceded and will not be processed)"), std::string::npos);

    std::filesystem::remove(folder.Path("c.p190"));
    const std::string gone = folder.Path("c.p190") + "\n(File appears to have been moved or deleted)";
    // Nothing tells the frame that the file is gone, so the test allows it some time to notice.
    EXPECT_TRUE(QTest::qWaitFor([&] { return hint(2) == gone; }, 10000));
    TestDesktop::SavePicture(tool, "p1_list_frame_qc");
    tool.Click(2);
    tool.Choose("PopMenuSetRef");
    EXPECT_NE(desktop.messages.back().text.find("The file \"c.p190\" cannot be found"), std::string::npos);
    // The file that can't be found was refused, so the earlier reference is still in place.
    EXPECT_EQ(tool.frame->GetHeaderReference().GetFileName(), "a.p190");

    // Now a.p190 and c.p190 are gone and b.p190 is superseded, which leaves d.p190 as the first
    // one that can be processed.
    std::filesystem::remove(folder.Path("a.p190"));
    P1FileDetails first;
    ASSERT_TRUE(tool.frame->FindFirstProcessableFile(first));
    EXPECT_EQ(first.GetFileName(), "d.p190");
    // This file was never written. It gets a row because missing files are allowed here, while a
    // frame without that setting refuses it as not existing.
    tool.Add({folder.Path("z_gone.p190")});
    EXPECT_EQ(tool.Column("File").back(), "z_gone.p190");
    tool.Click(1);
    tool.Choose("PopMenuClearSuperceded");
    EXPECT_EQ(tool.heard.back(), "not superseded");
}

TEST_F(P1ListFrameTest, EditsFilesAndShowsMembersOfArchives) {
    ToolWindow &tool = Open();
    Survey::WriteZip(folder.Path("z.zip"), {{"sub/m.p190", LineText(2)}});
    tool.Add({WriteLine("a.p190", 1), folder.Path("z.zip")});
    // Finds an open view by its title, or gives null. The views are children of the tool window,
    // and the title is the bare file name, without archive or folder.
    const auto findView = [&tool](const QString &caption) {
        const QList<TLogView *> views = tool.findChildren<TLogView *>();
        const auto found = std::find_if(views.begin(), views.end(),
                                        [&](const TLogView *view) { return view->windowTitle() == caption; });
        return found == views.end() ? nullptr : *found;
    };
    tool.Click(1);
    tool.Choose("PopupMenuEdit");
    // The view of an archive member may take a while to appear, so the test waits for it. It is
    // read-only, as opposed to the editor for the ordinary file below.
    ASSERT_TRUE(QTest::qWaitFor([&] { return findView("m.p190") != nullptr; }));
    const TLogView *member = findView("m.p190");
    EXPECT_TRUE(member->MainLog->isReadOnly());
    EXPECT_TRUE(member->MainLog->toPlainText().contains("L1001P1002"));
    TestDesktop::SavePicture(*findView("m.p190"), "p1_list_frame_member");

    tool.Click(0);
    tool.Choose("PopupMenuEdit");
    TLogView *editor = findView("a.p190");
    ASSERT_NE(editor, nullptr);
    QTest::keyClicks(editor->MainLog, "X");
    // Closing the tool closes its editors first, and the changed one asks what to do. Cancel has
    // to stop the whole close, while Yes saves the text and lets it go on.
    desktop.Answer(App::MessageResult::Cancel);
    EXPECT_FALSE(tool.close()) << "the changed text would be lost";
    desktop.Answer(App::MessageResult::Yes);
    EXPECT_TRUE(tool.close());
    // The X was typed at the very start, before the H with which the file begins.
    EXPECT_EQ(folder.Read("a.p190").substr(0, 2), "XH");
}

// As QC puts back the files of its database.
TEST_F(P1ListFrameTest, TakesDetailsWithoutOpeningFiles) {
    ToolWindow &tool = Open();
    std::vector<P1FileDetails> files(20000);
    for (std::size_t i = 0; i < files.size(); ++i) {
        // The remainder is taken before the sum. As 7919 and 20000 have no common factor, the
        // numbers are all different but out of order: 0, 7919, 15838, 3757 and so on. That gives
        // the sorting some work to do.
        files[i].SetFilePath("/gone/" + std::to_string(100000 + i * 7919 % files.size()) + ".p190");
        files[i].dataFormat = i == 5 ? DataFormat::SPS10 : DataFormat::P190;
    }
    Texts reasons;
    QElapsedTimer time;
    time.start();
    // The result is false as soon as one file is refused, but the other 19999 are added all the
    // same.
    EXPECT_FALSE(tool.frame->AddFileDetails(files, reasons));
    EXPECT_LT(time.elapsed(), 2000);
    EXPECT_EQ(reasons, Texts{"file format SPS version 1.0 not supported in this module"});
    EXPECT_EQ(tool.frame->FileCount(), 19999);
    EXPECT_EQ(tool.frame->GetFileDetails(0).GetFileName(), "100000.p190");
    // Rows run from 0 to 19998. An index outside gives empty details instead of failing.
    EXPECT_FALSE(tool.frame->GetFileDetails(19999).HasFilePath());
    EXPECT_FALSE(tool.frame->GetFileDetails(-1).HasFilePath());
}

TEST_F(P1ListFrameTest, StaysResponsiveWithThousandsOfFiles) {
    ToolWindow &tool = Open();
    const std::string text = LineText(1);
    for (int i = 0; i < 1500; ++i) {
        folder.Write("many/" + std::to_string(10000 + i) + ".p190", text);
    }
    std::vector<Survey::NamedText> members;
    for (int i = 0; i < 1500; ++i) {
        members.push_back({std::to_string(i) + ".p190", text});
    }
    Survey::WriteZip(folder.Path("many.zip"), members);

    QElapsedTimer time;
    qint64 longest = 0; // time without an answer to the user
    QTimer pulse;
    // The timer can fire only when the event loop gets its turn. So the time between two pulses
    // shows how long the window was blocked, and the longest gap is kept.
    QObject::connect(&pulse, &QTimer::timeout, [&] { longest = std::max(longest, time.restart()); });
    time.start();
    pulse.start(1);
    QElapsedTimer total;
    total.start();
    // The folder and the archive hold 1500 files each and are read in one go, so both ways of
    // reading count towards the longest gap.
    tool.Drop({folder.Path("many"), folder.Path("many.zip")});
    tool.WaitUntilAdded();
    RecordProperty("longest_ms", static_cast<int>(longest));
    RecordProperty("total_ms", static_cast<int>(total.elapsed()));
    EXPECT_EQ(tool.frame->FileCount(), 3000);
    EXPECT_LT(longest, 500 * Slowdown);
}

TEST_F(P1ListFrameTest, StopsAdding) {
    ToolWindow &tool = Open();
    // One real file comes first, so that there is something in the list when the adding is
    // stopped. The 299 others have 64 MiB each and keep the reading busy long enough for the
    // click.
    Texts slow = {WriteLine("0.p190", 1)};
    for (int i = 1; i < 300; ++i) {
        slow.push_back(folder.Write(std::to_string(i) + ".p190", ""));
        std::filesystem::resize_file(slow.back(), 64 << 20); // holes take no room, but have to be read
    }
    auto *stop = tool.findChild<QPushButton *>("StopAddingButton");
    tool.Drop(slow);
    ASSERT_TRUE(QTest::qWaitFor([&] { return stop->isVisible(); }));
    TestDesktop::SavePicture(tool, "p1_list_frame_adding");
    QTest::mouseClick(stop, Qt::LeftButton);
    // There is no wait here: the click has to end the adding at once. What was read until then
    // stays in the list and is reported once.
    EXPECT_FALSE(tool.frame->IsAdding());
    EXPECT_EQ(tool.heard, Texts{"list"});
    const int count = tool.frame->FileCount();
    EXPECT_GT(count, 0);
    EXPECT_LT(count, 300);
    // Files still being read at the moment of the click must not turn up afterwards.
    QTest::qWait(100);
    EXPECT_EQ(tool.frame->FileCount(), count);

    tool.Drop(slow);
    // Destroys the frame while files are being read. The test passes if this ends without a crash
    // or a hang; the reference to the window is invalid from here on.
    window.reset(); // in the middle of it
}

TEST_F(P1ListFrameTest, IsReadableInASmallWindow) {
    ToolWindow &tool = Open();
    tool.Add({WriteLine("L1001P1001_with_a_long_name.p190", 1), WriteLine("b.p190", 2)});
    // The long file name must not force the window wide: at its smallest size it has to stay below
    // 400 pixels.
    tool.resize(tool.minimumSizeHint());
    tool.Click(0);
    // Lets the layout follow the new size before the picture is taken.
    QCoreApplication::processEvents();
    TestDesktop::SavePicture(tool, "p1_list_frame_small");
    EXPECT_LT(tool.width(), 400);
}
