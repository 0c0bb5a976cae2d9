/*
 * Opens a tool window on a fresh project in a temporary folder and works it by mouse clicks, for a
 * form type that supplies the widgets named here. The constructor fills the shared data, Open
 * hands its address to the window, and SavedProject reads back what the window wrote to disk. Open
 * must come first, as the other helpers that touch the window use its pointer unchecked.
 */
#pragma once

#include "gui/base/application_data.h"
#include "gui/frames/tool_frame.h"
#include "gui/log/log_edit.h"
#include "gui/log/log_view_frame.h"
#include "project/tarvomi_project_manager.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"
#include "tests/survey/p190_text.h"

#include <string>
#include <vector>

#include <QPointer>
#include <QToolButton>
#include <gtest/gtest.h>

// A new project, and one tool window that a person uses.
template <class Form> class ToolWindowTest : public testing::Test {
  protected:
    ToolWindowTest() {
        data.ProjectFileName = folder.Path("survey.prj");
        App::TarvomiProjectMainParms parms;
        parms.Paths.ProjectFolder = parms.Paths.DatabaseFolder = folder.Path();
        App::InitialiseNewProject(parms, data.Project);
    }
    // The window has no parent, so the fixture owns it. It must go here, while the data it points
    // to still exists.
    ~ToolWindowTest() override { delete form; }

    // A second call replaces the window but keeps the data, which shows what a new window
    // restores.
    Form &Open() {
        delete form;
        form = new Form(nullptr, &data);
        form->show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(form));
        return *form;
    }
    // A project of its own, with folders below this name.
    void UseProject(const std::string &name) {
        App::TarvomiProjectMainParms parms;
        parms.Paths.SetLocal(folder.Path(name));
        for (const std::string &path : {parms.Paths.DatabaseFolder, parms.Paths.OutputFolder}) {
            std::filesystem::create_directories(path);
        }
        App::TarvomiProject project;
        App::InitialiseNewProject(parms, project);
        data.UseNewProject(project, folder.Path(name + ".prj"));
    }
    static void Click(QWidget *button) {
        // A failed assertion leaves only this function, so the test goes on without the click.
        ASSERT_TRUE(button->isEnabled()) << s(button->objectName());
        QTest::mouseClick(button, Qt::LeftButton);
    }
    void ChooseFiles(QWidget *button, const std::vector<std::string> &paths) {
        // The choice must be in place before the click that asks for it.
        desktop.ChooseFiles(paths);
        Click(button);
        EXPECT_TRUE(QTest::qWaitFor([this] { return !form->P1ListFrame->IsAdding(); }));
    }
    // Presses Run, and waits for the end of the run if there is one.
    void Run() {
        // If the window refuses to run, the wait ends at once.
        Click(form->RunButton);
        EXPECT_TRUE(WaitForEnd());
    }
    bool WaitForEnd() {
        return QTest::qWaitFor([this] { return !form->IsRunning(); }, 30000);
    }
    // A run that takes some seconds, whatever the disk: the same line under many names.
    void ListLongWork(const std::string &path, int count) {
        // The list must already hold a file, whose details serve for each link. Path "a" and count
        // 2 give "a.0" and "a.1"; a second call with the same path throws, as the links exist.
        const Domain::P1FileDetails file = form->P1ListFrame->GetFileDetails(0);
        std::vector<Domain::P1FileDetails> files;
        for (int i = 0; i < count; ++i) {
            const std::string link = path + "." + std::to_string(i);
            std::filesystem::create_hard_link(path, link);
            files.push_back(file);
            files.back().SetFullPathName(link);
        }
        std::vector<std::string> reasons;
        EXPECT_TRUE(form->P1ListFrame->AddFileDetails(files, reasons));
    }
    bool HasLogged(const std::string &text) const { return form->LogFrame->Log->toPlainText().contains(q(text)); }
    App::TarvomiProject SavedProject() const {
        App::TarvomiProject saved;
        EXPECT_TRUE(App::TarvomiProjectManager::Load(data.ProjectFileName, saved));
        return saved;
    }

    TestDesktop desktop;
    TempFolder folder;
    App::ApplicationData data;
    QPointer<Form> form;
};
