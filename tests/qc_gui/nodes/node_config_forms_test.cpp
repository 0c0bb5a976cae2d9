/*
 * Drives the dialogs that edit lists of nodes and of node pairs with mouse clicks and keys, then
 * checks the lists, the managers in memory and the database. A test first hands a callback to the
 * desktop helper and then calls the form factory. The callback works on the form while that call
 * is under way, and the call returns true after OK and false after Cancel. The fixtures hold the
 * folder, the P1 file, the managers and the stores for the length of a test, so a second opening
 * starts from what the first one left.
 */
#include "foundation/files/paths.h"
#include "gui/controls/string_grid.h"
#include "gui/controls/virtual_list.h"
#include "gui/controls/warning_label.h"
#include "gui/log/log_edit.h"
#include "gui/log/log_view.h"
#include "p1/reader/p1_reader.h"
#include "qc/config/config_editing.h"
#include "qc_gui/nodes/config_editor_controls.h"
#include "qc_gui/nodes/config_mapping_list_frame.h"
#include "qc_gui/nodes/config_node_list_frame.h"
#include "qc_gui/nodes/node_config_form_factory.h"
#include "qc_gui/nodes/node_pairs_config_form.h"
#include "qc_gui/nodes/node_singles_config_form.h"
#include "tests/support/slowdown.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"
#include "tests/survey/p190_text.h"

#include <filesystem>
#include <regex>

#include <QAction>
#include <QCheckBox>
#include <QComboBox>
#include <QElapsedTimer>
#include <QLineEdit>
#include <QMenu>
#include <QPushButton>
#include <QToolButton>
#include <gtest/gtest.h>

using namespace Domain;
using App::MessageResult;
using Gui::StringGrid;
using Gui::TNodePairsConfigForm;
using Gui::TNodeSinglesConfigForm;
using Gui::VirtualList;

namespace {

using Texts = std::vector<std::string>;

// A failed assertion here returns from this function only: the test goes on, but without the
// click.
void Click(QWidget *button) {
    QCoreApplication::processEvents(); // buttons follow the selection
    ASSERT_TRUE(button->isEnabled()) << s(button->objectName());
    QTest::mouseClick(button, Qt::LeftButton);
}

// Closes a dialog by its button.
void Press(QDialog &form, const char *caption) {
    for (auto *button : form.findChildren<QPushButton *>()) {
        // The ampersand that marks a shortcut key is part of a button's text, so it goes before
        // the comparison: "&OK" matches "OK".
        if (button->text().remove('&') == caption) {
            return Click(button);
        }
    }
    // Without the button the form would stay open and the factory call would not come back, so the
    // form is rejected after the failure is noted.
    ADD_FAILURE() << "no button " << caption;
    form.reject();
}

Texts Names(const Gui::TConfigNodeListFrame *frame) {
    Texts names;
    for (int row = 0; row < frame->NodeList->GetItemCount(); ++row) {
        names.push_back(frame->NodeList->CellText(row, 0));
    }
    return names;
}

// Sets every box in the group, so rules that are not named are unticked. A name that matches no
// box is passed over silently and shows up only in what gets built.
void Tick(const Gui::AutoConfigGroup *group, const Texts &rules) {
    for (auto *rule : group->findChildren<QCheckBox *>()) {
        rule->setChecked(std::find(rules.begin(), rules.end(), s(rule->text())) != rules.end());
    }
}

// Selects rows by name the way a user does: a plain click on the first match drops the old
// selection, and Ctrl+clicks add the others. With two names that is one click of each kind. The
// final count catches a name that is missing from the list or stands there twice.
void SelectNodes(const Gui::TConfigNodeListFrame *frame, const Texts &names) {
    VirtualList &list = *frame->NodeList;
    Qt::KeyboardModifiers modifiers;
    for (int row = 0; row < list.GetItemCount(); ++row) {
        if (std::find(names.begin(), names.end(), list.CellText(row, 0)) == names.end()) {
            continue;
        }
        // A row outside the viewport has no place that a click could hit, so it is scrolled into
        // view before its rectangle is taken.
        list.scrollTo(list.model()->index(row, 0));
        QTest::mouseClick(list.viewport(), Qt::LeftButton, modifiers,
                          list.visualRect(list.model()->index(row, 0)).center());
        modifiers = Qt::ControlModifier;
    }
    EXPECT_EQ(frame->GetSelectedCount(), static_cast<int>(names.size()));
}

void SaveSmallestPicture(QWidget &form, const std::string &name) {
    const QSize before = form.size();
    form.resize(form.minimumSizeHint());
    // The layout has to follow the new size before the picture is taken.
    QCoreApplication::processEvents();
    TestDesktop::SavePicture(form, name);
    form.resize(before);
}

// Members are built in the order of their declaration, and that order matters: the folder must
// exist before the file is written into it and before the store gets its path. The destructor body
// resets the data folder while the temporary folder still exists, since members are destroyed only
// afterwards.
class NodeConfigFormsTest : public testing::Test {
  protected:
    NodeConfigFormsTest() {
        Utils::SetDataFolder(folder.Path());
        owner.resize(700, 500);
    }
    ~NodeConfigFormsTest() override { Utils::SetDataFolder({}); }

    std::string WriteLine(const Survey::LineParms &parms, const std::string &name = "line.p190") {
        return folder.Write(name, Survey::P190Text(Survey::MakeLine(parms)));
    }
    // The callback must be registered before the factory opens the form. The set name has an
    // apostrophe in it, so saving and reading also go through a name with a quote character.
    bool EditNodes(std::function<void(TNodeSinglesConfigForm &)> use,
                   NodeSelectionMode mode = NodeSelectionMode::AnyNumber) {
        desktop.Use<TNodeSinglesConfigForm>("the editor", std::move(use));
        return Gui::NodeConfigFormFactory(&owner, "P1 Extract Configuration")
            .EditSingleNodeConfig(manager, store, "it's mine", mode, file, {});
    }
    // Reads the set back from the database and not from the manager, so it shows what was really
    // saved.
    Texts StoredNodes() {
        ConfigNodeSet set;
        EXPECT_TRUE(store.ReadConfigNodeSet("it's mine", set)) << store.LastError();
        Texts names;
        for (const ConfigNode &node : set.nodes) {
            names.push_back(node.attributes.shortName);
        }
        return names;
    }

    TestDesktop desktop;
    TempFolder folder;
    QWidget owner;
    std::string file = WriteLine({.streamers = 2, .groups = 4, .shots = 3});
    ConfigNodeManager manager{QCType::Extract};
    ConfigNodeDBManager store{QCType::Extract, folder.Path("qc_parms.db")};
};

// Adds a manager and a store for pairs. The pair store uses the same database path as the store
// for single nodes.
class NodePairsFormTest : public NodeConfigFormsTest {
  protected:
    // An empty second file stands for an editor that works on one P1 file; the Compare tests pass
    // a second one.
    bool EditPairs(QCType type, std::function<void(TNodePairsConfigForm &)> use, const std::string &file2 = {}) {
        desktop.Use<TNodePairsConfigForm>("the editor", std::move(use));
        return Gui::NodeConfigFormFactory(&owner, "QC Offsets Configuration")
            .EditNodePairsConfig(type, pairs, pairStore, "mine", file, file2, {});
    }
    // Joins two columns of each pair as "a-b". GetCell counts two heading rows, so pair n is at
    // grid row n + 2 here, while the rows of the grid's model start at the first pair.
    static Texts Rows(const TNodePairsConfigForm &form, int col1, int col2) {
        Texts rows;
        const StringGrid &grid = *form.Pairs->ConfigList;
        for (int row = 2; row < grid.GetRowCount(); ++row) {
            rows.push_back(grid.GetCell(col1, row) + "-" + grid.GetCell(col2, row));
        }
        return rows;
    }

    ConfigNodeManager pairs{QCType::Offsets};
    ConfigNodeDBManager pairStore{QCType::Offsets, folder.Path("qc_parms.db")};
};

} // namespace

TEST_F(NodeConfigFormsTest, NodesAreChosenOrderedAndStored) {
    EXPECT_TRUE(EditNodes([this](TNodeSinglesConfigForm &form) {
        EXPECT_EQ(form.windowTitle(), "P1 Extract Configuration");
        EXPECT_EQ(form.focusWidget(), form.AvailableNodes->NodeList);
        QTest::keyClick(form.focusWidget(), Qt::Key_Tab);
        EXPECT_EQ(form.focusWidget(), form.MoveAllRightButton);
        Tick(form.AutoConfigNodes, {"Vessels", "Tailbuoys"});
        Click(form.AutoConfigNodes->BuildButton);
        const Texts built = Names(form.Configuration);
        // One vessel and a tailbuoy for each of the two streamers.
        ASSERT_EQ(built.size(), 3U);

        // Between the vessel and the buoys, in the order of the list.
        const Texts available = Names(form.AvailableNodes);
        EXPECT_FALSE(form.MoveRightButton->isEnabled());
        // The node selected on the right marks the place: new nodes go in front of it. It keeps
        // its selection and so moves from index 1 to index 3 when two nodes are added.
        SelectNodes(form.Configuration, {built[1]});
        SelectNodes(form.AvailableNodes, {available[0], available[2]});
        Click(form.MoveRightButton);
        EXPECT_EQ(Names(form.Configuration), (Texts{built[0], available[0], available[2], built[1], built[2]}));
        EXPECT_EQ(form.Configuration->GetSelectedIndexes(), std::vector{3});
        Click(form.MoveUpButton);
        // The space bar presses the button again only if that still has the focus. The click takes
        // the node from index 3 to 2 and the key takes it to 1.
        QTest::keyClick(form.focusWidget(), Qt::Key_Space);
        EXPECT_EQ(Names(form.Configuration), (Texts{built[0], built[1], available[0], available[2], built[2]}));
        EXPECT_EQ(form.Configuration->GetSelectedIndexes(), std::vector{1});

        // The first action of the list carries a submenu of depth sources, which apply to the
        // selected node, now in row 1. The menu's wording differs from the short name in the cell.
        // If no entry matches, nothing is triggered and the check on the cell fails.
        QAction *depthFrom = form.Configuration->NodeList->actions().front();
        for (QAction *source : depthFrom->menu()->actions()) {
            if (source->text() == "Ext Field Point Depth") {
                source->trigger();
            }
        }
        EXPECT_EQ(form.Configuration->NodeList->CellText(1, 2), "Ext Point Depth");

        // With four groups an interval of 3 gives three receivers on each streamer, so two
        // streamers add 6 to the 5 nodes in the list.
        form.Receivers->RxInterval->setText("3");
        Click(form.Receivers->ApplyRxSelectionButton);
        EXPECT_EQ(Names(form.Configuration).size(), 5U + 6U) << "first, third and last of each streamer";
        desktop.SavePicture(form, "node_singles");
        SaveSmallestPicture(form, "node_singles_smallest");

        // Hiding the receivers takes them out of the list but not out of the configuration: the
        // list falls from 11 to 5, and the six are still among the stored nodes below.
        form.Receivers->ShowRxInLists->click();
        EXPECT_EQ(Names(form.Configuration).size(), 5U);
        EXPECT_FALSE(manager.GetShowReceivers());
        SelectNodes(form.Configuration, {available[0]});
        Click(form.MoveLeftButton);
        // Taking the node away leaves the button nothing to work on. The events must run before
        // the focus is checked, as buttons follow the selection only then.
        QCoreApplication::processEvents();
        EXPECT_EQ(form.focusWidget(), form.Configuration->NodeList) << "not the next button";
        Press(form, "OK");
    }));
    const Texts stored = StoredNodes();
    // Four nodes are left of the five after the last move, and the six hidden receivers are saved
    // with them.
    ASSERT_EQ(stored.size(), 4U + 6U);
    ConfigNodeSet set;
    ASSERT_TRUE(store.ReadConfigNodeSet("it's mine", set));
    EXPECT_EQ(set.nodes[1].depth_source, DepthSource::PointDepth);

    // The manager still has receivers switched off, so the list shows just the first four stored
    // nodes. Emptying it and pressing Cancel must leave the database as it was.
    EXPECT_FALSE(EditNodes([&](TNodeSinglesConfigForm &form) {
        EXPECT_EQ(Names(form.Configuration), Texts(stored.begin(), stored.begin() + 4)) << "without receivers";
        Click(form.MoveAllLeftButton);
        Press(form, "Cancel");
    }));
    EXPECT_EQ(StoredNodes(), stored);
}

TEST_F(NodeConfigFormsTest, ADoubleClickMovesANodeOver) {
    // Sends a plain click before the double click, the order in which a real mouse delivers them.
    const auto doubleClick = [](Gui::TConfigNodeListFrame *frame, int row) {
        VirtualList &list = *frame->NodeList;
        const QPoint place = list.visualRect(list.model()->index(row, 0)).center();
        QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, place);
        QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, place);
    };
    EXPECT_TRUE(EditNodes([&](TNodeSinglesConfigForm &form) {
        const Texts available = Names(form.AvailableNodes);
        doubleClick(form.AvailableNodes, 1);
        // The first node has left the list on the left, so the same row now holds the next one,
        // available[2].
        doubleClick(form.AvailableNodes, 1);
        EXPECT_EQ(Names(form.Configuration), (Texts{available[1], available[2]}));
        doubleClick(form.Configuration, 0);
        EXPECT_EQ(Names(form.Configuration), Texts{available[2]});
        Press(form, "OK");
    }));
    EXPECT_EQ(StoredNodes().size(), 1U);
}

// In this mode the configuration holds one node at most. Moving a second node over puts the first
// one back, and the controls for several nodes, for order and for receivers are hidden.
TEST_F(NodeConfigFormsTest, OneNodeTakesThePlaceOfAnother) {
    EXPECT_TRUE(EditNodes(
        [](TNodeSinglesConfigForm &form) {
            EXPECT_FALSE(form.MoveAllRightButton->isVisible());
            EXPECT_FALSE(form.MoveUpButton->isVisible());
            EXPECT_FALSE(form.Receivers->RxInterval->isVisible());
            const Texts available = Names(form.AvailableNodes);
            SelectNodes(form.AvailableNodes, {available[1]});
            Click(form.MoveRightButton);
            SelectNodes(form.AvailableNodes, {available[2]});
            Click(form.MoveRightButton);
            EXPECT_EQ(Names(form.Configuration), Texts{available[2]});
            SelectNodes(form.Configuration, {available[2]});
            Click(form.MoveLeftButton);
            // A node that is taken out returns to its old place in the list, not to the end.
            EXPECT_EQ(Names(form.AvailableNodes), available);
            SelectNodes(form.AvailableNodes, {available[1]});
            Click(form.MoveRightButton);
            Press(form, "OK");
        },
        NodeSelectionMode::OneNode));
    EXPECT_EQ(StoredNodes().size(), 1U);
}

TEST_F(NodeConfigFormsTest, TellsWhichNodesTheFileLacks) {
    EXPECT_TRUE(EditNodes([](TNodeSinglesConfigForm &form) {
        EXPECT_EQ(form.findChild<TLogView *>(), nullptr);
        EXPECT_FALSE(form.Warnings->isVisible());
        Click(form.MoveAllRightButton);
        Press(form, "OK");
    }));
    // The stored set was made from two streamers. This file has one, so the nodes of streamer 2
    // can't be found in it.
    file = WriteLine({.streamers = 1, .groups = 4, .shots = 3}, "short.p190");
    EXPECT_FALSE(EditNodes([this](TNodeSinglesConfigForm &form) {
        auto *warning = form.findChild<TLogView *>();
        ASSERT_NE(warning, nullptr);
        // The warning opens beside the editor and gets the focus a little later, hence the wait.
        EXPECT_TRUE(QTest::qWaitFor([warning] { return QApplication::activeWindow() == warning; }));
        EXPECT_EQ(warning->windowType(), Qt::Dialog) << "others may get behind their owner";
        EXPECT_EQ(warning->windowTitle(), "NODE CONFIG Warning");
        const QString text = warning->MainLog->toPlainText();
        EXPECT_TRUE(text.contains("\nThe following nodes from the config were not found in the P1 file:\n"));
        EXPECT_TRUE(text.contains("S02 R00004"));
        // Only missing nodes are listed: the same receiver number on streamer 1 is in the file and
        // must not appear.
        EXPECT_FALSE(text.contains("S01 R00004"));
        desktop.SavePicture(*warning, "missing_nodes");
        Press(form, "Cancel");
    }));
}

// One factory call opens the editor twice here, so two callbacks are registered: this one for the
// first opening and the one given to EditNodes for the second, which comes after the failed save.
TEST_F(NodeConfigFormsTest, KeepsTheWorkWhenItCannotBeSaved) {
    desktop.Use<TNodeSinglesConfigForm>("the editor", [this](TNodeSinglesConfigForm &form) {
        Click(form.MoveAllRightButton);
        // The database is spoilt only after the form has opened, so reading succeeds and saving
        // fails.
        folder.Write("qc_parms.db", std::string(5000, 'x'));
        Press(form, "OK");
    });
    EXPECT_TRUE(EditNodes([this](TNodeSinglesConfigForm &form) {
        EXPECT_EQ(desktop.messages.size(), 1U);
        EXPECT_TRUE(desktop.messages.back().text.starts_with("Unable to save the configuration:\n\n"));
        // With the broken file gone the second OK can write a new database.
        std::filesystem::remove(folder.Path("qc_parms.db"));
        Press(form, "OK");
    }));
    // Two streamers of four groups make 8 receivers, so more than 8 nodes means that the other
    // nodes chosen before the failure were kept as well.
    EXPECT_GT(StoredNodes().size(), 8U);
}

// No callback is registered, because no form may open: each call has to end with a message and
// return false.
TEST_F(NodeConfigFormsTest, OpensNothingThatItCannotRead) {
    const auto edit = [this] {
        return Gui::NodeConfigFormFactory(&owner, "Nodes")
            .EditSingleNodeConfig(manager, store, "mine", NodeSelectionMode::AnyNumber, file, {});
    };
    folder.Write("qc_parms.db", std::string(5000, 'x'));
    EXPECT_FALSE(edit());
    EXPECT_TRUE(desktop.messages.back().text.starts_with("Unable to read the configuration:\n\n"));
    // The database is still unreadable at this point, yet the last message has to be about the
    // missing P1 file.
    file = folder.Path("none.p190");
    EXPECT_FALSE(edit());
    EXPECT_EQ(desktop.messages.back().text, "Unable to read P1 file:\n\n" + file);
}

TEST_F(NodePairsFormTest, BothEditorsSayWhyAFileWithCutLinesLacksNodes) {
    // Strips the spaces at the end of each line and keeps the line break itself, so records that
    // were padded with blanks become shorter.
    const std::string cut = std::regex_replace(folder.Read("line.p190"), std::regex(" +(\r?\n)"), "$1");
    file = folder.Write("cut.p190", cut);
    // The parameter is generic because both editors, which are different types, have to show the
    // same warning.
    const auto check = [](auto &form) {
        EXPECT_TRUE(form.Warnings->isVisible());
        for (const char *text : {"cut.p190", "could not be read", "Allow short lines", "Edit Project"}) {
            EXPECT_TRUE(form.Warnings->text().contains(text)) << s(form.Warnings->text());
        }
        TestDesktop::SavePicture(form, s(form.objectName()) + "_cut_lines");
        Press(form, "Cancel");
    };
    EditNodes(check);
    EditPairs(QCType::Offsets, check);
}

TEST_F(NodePairsFormTest, OffsetsAreBuiltNamedAndStored) {
    EXPECT_TRUE(EditPairs(QCType::Offsets, [this](TNodePairsConfigForm &form) {
        Tick(form.AutoConfig, {"Source separation", "Streamer near separations"});
        Click(form.AutoConfig->BuildButton);
        const Texts built = Rows(form, 0, 2);
        ASSERT_EQ(built.size(), 2U);

        const Texts from = Names(form.FromNodes);
        SelectNodes(form.FromNodes, {from[0], from[1]});
        SelectNodes(form.ToNodes, {from[2], from[3], from[4]});
        Click(form.MoveRightButton);
        // Each node on the left is paired with each on the right: 2 x 3 = 6 new pairs after the 2
        // that were built. All partners of the first node come before those of the second, so
        // from[0] fills pairs 2 to 4.
        EXPECT_EQ(Rows(form, 0, 2).size(), 8U);
        EXPECT_EQ(Rows(form, 0, 2)[2], from[0] + "-" + from[2]);
        EXPECT_EQ(Rows(form, 0, 2)[4], from[0] + "-" + from[4]);
        // The selections are unchanged, so the same six pairs are offered again and all of them
        // are refused.
        Click(form.MoveRightButton);
        EXPECT_EQ(desktop.messages.back().text,
                  "6 items were not added because they are already in the configuration.");

        StringGrid &grid = *form.Pairs->ConfigList;
        // These are rows of the model, without the headings: row 2 is the pair that GetMapping(2)
        // returns.
        const auto cell = [&grid](int col, int row) { return grid.model()->index(row, col); };
        const auto click = [&](int col, int row, bool twice) {
            const QPoint centre = grid.visualRect(cell(col, row)).center();
            QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, centre);
            if (twice) {
                QTest::mouseDClick(grid.viewport(), Qt::LeftButton, {}, centre);
            }
        };
        click(5, 2, true);
        // The double click must have opened a text editor in the cell; the cast gives null if
        // something else has the focus.
        auto *name = dynamic_cast<QLineEdit *>(form.focusWidget());
        ASSERT_NE(name, nullptr);
        name->setText("Bow to gun");
        QTest::keyClick(name, Qt::Key_Return);
        QCoreApplication::processEvents();
        EXPECT_TRUE(form.isVisible()) << "the key ends the cell, not the form";
        EXPECT_EQ(pairs.GetMapping(2)->DisplayName(), "Bow to gun");
        click(4, 3, false);
        QComboBox *category = nullptr;
        // One click is enough to open the list of categories, but it appears only after some
        // events have run. The chosen value reaches the pair with a delay too, which is why there
        // is a second wait.
        ASSERT_TRUE(QTest::qWaitFor([&] { return (category = grid.viewport()->findChild<QComboBox *>()); }));
        EXPECT_EQ(category->count(), 13);
        category->setCurrentText("Sources To Streamers");
        category->hidePopup();
        ASSERT_TRUE(QTest::qWaitFor([&] { return pairs.GetMapping(3)->mapping_category != MappingCategory::None; }));
        EXPECT_EQ(pairs.GetMapping(3)->mapping_category, MappingCategory::SourcesToStreamers);
        desktop.SavePicture(form, "node_pairs_offsets");

        // SelectRange counts pairs from 0. Moving pairs 2 and 3 up makes them 1 and 2, so the
        // renamed pair is now in grid row 3, after the two headings.
        form.Pairs->SelectRange(2, 3);
        Click(form.MoveUpButton);
        EXPECT_EQ(grid.GetCell(5, 3), "Bow to gun");
        EXPECT_EQ(form.Pairs->GetSelectedIndexes(), (std::vector{1, 2}));
        // Removes five of the eight pairs and leaves three.
        form.Pairs->SelectRange(3, 7);
        Click(form.MoveLeftButton);
        SaveSmallestPicture(form, "node_pairs_offsets_smallest");
        form.activateWindow(); // after the message, since there is no window manager to do it
        ASSERT_TRUE(QTest::qWaitForWindowActive(&form));
        click(5, 2, true);
        // OK is pressed while the cell is still being edited, and the text must be saved all the
        // same.
        dynamic_cast<QLineEdit &>(*form.focusWidget()).setText("In work");
        Press(form, "OK");
    }));
    ConfigNodeMappingSet stored;
    ASSERT_TRUE(pairStore.ReadConfigNodeMappingSet("mine", stored)) << pairStore.LastError();
    ASSERT_EQ(stored.mappings.size(), 3U);
    EXPECT_EQ(stored.mappings[1].DisplayName(), "Bow to gun");
    EXPECT_EQ(stored.mappings[2].DisplayName(), "In work");

    // Cancel has to restore the manager too, not just spare the database.
    EXPECT_FALSE(EditPairs(QCType::Offsets, [](TNodePairsConfigForm &form) {
        Click(form.MoveAllLeftButton);
        Press(form, "Cancel");
    }));
    EXPECT_EQ(pairs.GetCurrentMappingSetName(), "mine");
    EXPECT_EQ(pairs.GetMappingCount(), 3) << "a tool may save the manager's sets later";
}

TEST_F(NodePairsFormTest, TwoFilesAreComparedNodeByNode) {
    const std::string second = WriteLine({.streamers = 1, .groups = 4, .shots = 3}, "second.p190");
    EXPECT_TRUE(EditPairs(
        QCType::Compare,
        [this](TNodePairsConfigForm &form) {
            Click(form.AutoConfig->BuildButton);
            EXPECT_EQ(pairs.GetMappingCount(), 0) << "nothing is ticked at first";
            Tick(form.AutoConfig, {"Vessels", "Sources"});
            Click(form.AutoConfig->BuildButton);
            const int built = pairs.GetMappingCount();
            // With no interval just the first and last receiver of a streamer are taken. Streamer
            // 1 is the one in both files, so two pairs are added.
            form.Receivers->RxInterval->clear();
            Click(form.Receivers->ApplyRxSelectionButton);
            EXPECT_EQ(pairs.GetMappingCount(), built + 2) << "both ends of the streamer that both files have";

            const Texts from = Names(form.FromNodes);
            const Texts to = Names(form.ToNodes);
            // When comparing, nodes are paired in order and not crossed: from[1] goes with to[2]
            // and from[2] with to[3], while from[3] has no partner and is left out. That gives 2
            // pairs and not 6.
            SelectNodes(form.FromNodes, {from[1], from[2], from[3]});
            SelectNodes(form.ToNodes, {to[2], to[3]});
            Click(form.MoveRightButton);
            EXPECT_EQ(Rows(form, 0, 3).back(), from[2] + "-" + to[3]);
            EXPECT_EQ(pairs.GetMappingCount(), built + 4);
            desktop.SavePicture(form, "node_pairs_compare");
            Press(form, "OK");
        },
        second));
}

// Twelve streamers of 500 groups give 6000 receivers, which each button must handle within the
// time limit.
TEST_F(NodePairsFormTest, TheReceiversOfALargeSpreadAreNoBurden) {
    file = WriteLine({.streamers = 12, .groups = 500, .shots = 2});
    QElapsedTimer timer;
    // Most take a few milliseconds, the slowest some 100.
    const auto quickly = [&timer](QWidget *button) {
        timer.start();
        Click(button);
        // Work that the click puts off, such as updating the buttons, counts towards the time as
        // well.
        QCoreApplication::processEvents();
        EXPECT_LT(timer.elapsed(), 2000 * Slowdown) << s(button->objectName());
    };
    EXPECT_TRUE(EditNodes([&](TNodeSinglesConfigForm &form) {
        quickly(form.MoveAllRightButton);
        form.Configuration->NodeList->SelectAll();
        quickly(form.MoveUpButton);
        quickly(form.MoveLeftButton);
        quickly(form.Receivers->ApplyRxSelectionButton);
        Press(form, "OK");
    }));
    // All nodes were moved out before the receivers were applied, so just the 12 x 500 receivers
    // are stored.
    EXPECT_EQ(StoredNodes().size(), 6000U);

    EXPECT_FALSE(EditPairs(
        QCType::Compare,
        [&](TNodePairsConfigForm &form) {
            quickly(form.Receivers->ApplyRxSelectionButton);
            EXPECT_EQ(pairs.GetMappingCount(), 6000);
            StringGrid &grid = *form.Pairs->ConfigList;
            grid.SelectAll();
            // Ctrl+click takes one row out of the full selection. That leaves 5999 rows in two
            // blocks, a harder case for moving than one block, and the selection must survive the
            // move.
            QTest::mouseClick(grid.viewport(), Qt::LeftButton, Qt::ControlModifier,
                              grid.visualRect(grid.model()->index(3, 0)).center());
            EXPECT_EQ(form.Pairs->GetSelectedCount(), 5999);
            quickly(form.MoveDownButton);
            EXPECT_EQ(form.Pairs->GetSelectedCount(), 5999);
            quickly(form.MoveLeftButton);
            Press(form, "Cancel");
        },
        file));
    // Pairing all nodes with all nodes would give the product of both counts, so the form asks for
    // fewer nodes and adds no pairs.
    EXPECT_FALSE(EditPairs(QCType::Offsets, [&](TNodePairsConfigForm &form) {
        form.FromNodes->NodeList->SelectAll();
        form.ToNodes->NodeList->SelectAll();
        quickly(form.MoveRightButton);
        EXPECT_TRUE(desktop.messages.back().text.ends_with("Please select fewer nodes."));
        Press(form, "Cancel");
    }));
    EXPECT_EQ(pairs.GetMappingCount(), 0);
}
