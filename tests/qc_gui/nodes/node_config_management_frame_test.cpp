/*
 * Runs the frame for picking, making and deleting named configurations inside a small window that
 * plays the part of a tool. A click on a button of the frame reaches the window through its
 * observer methods, which pass the work on to the shared functions together with the frame and the
 * store. The test then reads the names on offer, the selected name and the messages shown.
 */
#include "foundation/files/paths.h"
#include "gui/base/prompt_dialog.h"
#include "gui/controls/tag_combo.h"
#include "qc/config/config_node_store.h"
#include "qc_gui/nodes/node_config_management_frame.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"

#include <QPushButton>
#include <QToolButton>
#include <QVBoxLayout>
#include <gtest/gtest.h>

using App::MessageResult;
using Domain::QCType;

namespace {

// Does with the stored configurations what a tool does.
class ToolWindow : public QWidget, public Gui::NodeConfigManagementFrameObserver {
  public:
    // The frame is given this window as its parent, which is how its buttons find the observer and
    // why nothing here deletes it.
    explicit ToolWindow(const std::string &database)
        : store(QCType::Extract, database), frame(new Gui::TNodeConfigManagementFrame(QCType::Extract, this)) {
        (new QVBoxLayout(this))->addWidget(frame);
        resize(503, 50);
        show();
    }
    void OnEditConfig(QCType, const std::string &name) override { edited = name; }
    void OnNewConfig(QCType qcType, const std::string &name) override {
        EXPECT_EQ(qcType, QCType::Extract);
        MakeNodeConfig(*frame, store, name);
    }
    void OnDeleteConfig(QCType, const std::string &name) override { DeleteNodeConfig(*frame, store, name); }

    // Reads the names from the combo box and not from the store, so it shows what the user can
    // pick.
    std::vector<std::string> Offered() const {
        std::vector<std::string> names;
        for (int i = 0; i < frame->NodeConfigNames->count(); ++i) {
            names.push_back(s(frame->NodeConfigNames->itemText(i)));
        }
        return names;
    }

    Domain::ConfigNodeDBManager store;
    Gui::TNodeConfigManagementFrame *frame;
    // Starts with a word of its own, so that a call with an empty name can be told from no call.
    std::string edited = "none";
};

void Click(QWidget *button) { QTest::mouseClick(button, Qt::LeftButton); }

} // namespace

TEST(NodeConfigManagementFrame, PicksMakesAndDeletesConfigurations) {
    using Names = std::vector<std::string>;
    TestDesktop desktop;
    TempFolder folder;
    ToolWindow tool(folder.Path("qc_parms.db"));
    Gui::TNodeConfigManagementFrame &frame = *tool.frame;
    Click(frame.EditConfigButton);
    EXPECT_EQ(tool.edited, "");
    // The remembered name is not in the store, so the selection falls back to the default
    // configuration.
    ShowNodeConfigs(frame, tool.store, "of last time");
    EXPECT_EQ(frame.GetSelectedConfigName(), "extract config");

    // Has to be called before the click, since the prompt opens during it.
    const auto type = [&desktop](const char *name) {
        desktop.Use<TDialog>("a prompt", [name](TDialog &prompt) {
            EXPECT_EQ(prompt.Edit1->text(), "new config");
            prompt.Edit1->setText(name);
            prompt.accept();
        });
    };
    // Blanks around a name are cut off, and a name of blanks makes nothing, so three prompts add
    // two configurations and "B" stays selected.
    for (const char *name : {"  b \"1\" ", "B", "   "}) {
        type(name);
        Click(frame.NewConfigButton);
    }
    EXPECT_EQ(tool.Offered(), (Names{"B", "b \"1\"", "extract config"}));
    EXPECT_EQ(frame.GetSelectedConfigName(), "B");
    TestDesktop::SavePicture(tool, "node_config_management_frame");

    type("b \"1\"");
    Click(frame.NewConfigButton);
    EXPECT_EQ(desktop.messages.back().text, "There is a configuration \"b \"1\"\" already.");
    frame.SelectConfigName("b \"1\"");
    Click(frame.EditConfigButton);
    EXPECT_EQ(tool.edited, "b \"1\"");

    desktop.Answer(MessageResult::No);
    Click(frame.DeleteConfigButton);
    EXPECT_EQ(desktop.messages.back().text, "Delete configuration \"b \"1\"\", are you sure ?");
    EXPECT_EQ(tool.Offered().size(), 3U);
    // Three names and three deletions, yet the default one is still on offer at the end.
    for (int i = 0; i < 3; ++i) {
        desktop.Answer(MessageResult::Yes);
        Click(frame.DeleteConfigButton);
    }
    EXPECT_EQ(tool.Offered(), Names{"extract config"}) << "one is always there";
    EXPECT_EQ(frame.GetSelectedConfigName(), "extract config");
}
