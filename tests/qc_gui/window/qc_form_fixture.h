/*
 * Builds a throwaway project in a temporary folder with a QC window on it, and gives tests the
 * steps to work that window and read back its state. SetUp prepares only the project, so a test
 * can change settings before Open creates the window from them. Work goes on in the event loop, so
 * results are read after Settle. Close and TearDown rely on the window pointer turning null when
 * the window is deleted.
 */
#pragma once

#include "foundation/files/file_utils.h"
#include "gui/base/application_data.h"
#include "qc_gui/window/qc_form.h"
#include "tests/support/temp_folder.h"
#include "tests/support/temp_home.h"
#include "tests/support/test_desktop.h"

#include <QAction>

// OpenWithLines adds them in this order, so row i of the list is Lines[i].
inline const std::vector<std::string> Lines = {"1001P001.p190", "1002P002.p190", "1003P003.p190", "1004P004.p190"};

// A new project with every QC module off, and its QC window for the lines of the example survey.
class QCFormTest : public testing::Test {
  protected:
    void SetUp() override {
        std::filesystem::create_directories(folder.Path("survey"));
        ASSERT_TRUE(appData.LoadProject(folder.Write("survey.prj", "[GENERAL]\n")));
        App::ProjectPaths &paths = appData.Project.main.Paths;
        paths.ProjectFolder = folder.Path("survey");
        for (auto [path, name] :
             {std::pair(&paths.DatabaseFolder, "database"), std::pair(&paths.ReportFolder, "reports"),
              std::pair(&paths.OutputFolder, "output")}) {
            std::filesystem::create_directories(*path = folder.Path(name));
        }
        Domain::QCParms &qc = appData.Project.qc;
        qc.ClearRunFlags();
        qc.attributes.run = qc.autoProcessNew = qc.integrity.checkGeodesy = false;
    }
    // Waits for running work before it deletes a window that still uses the project. After Close
    // there is none, and deleting null does nothing.
    void TearDown() override {
        if (form) {
            Settle();
        }
        delete form;
    }

    void Open() {
        form = new Gui::TQCForm(nullptr, &appData);
        form->SetSettleTime({});
        form->show();
    }
    // Adding files is separate from the other work of the window, so both have to be over.
    void Settle() {
        ASSERT_TRUE(QTest::qWaitFor([this] { return !form->IsBusy() && !form->P1ListFrame->IsAdding(); }, 60'000));
    }
    // So many looks at the project folder, each with the run that it leads to.
    void Tick(int times) {
        for (int tick = 0; tick < times; ++tick) {
            Settle();
            form->RunAutoProcessing();
        }
        Settle();
    }
    // close() may be refused at first and the window go later, so its result is not used and the
    // pointer is watched instead.
    void Close() {
        form->close();
        ASSERT_TRUE(QTest::qWaitFor([this] { return !form; }, 60'000));
    }
    // copy_file throws if the target exists, so a line can arrive only once in a test.
    std::string Arrive(const std::string &line) {
        std::filesystem::copy_file("examples/survey/" + line, folder.Path("survey/" + line));
        return folder.Path("survey/" + line);
    }
    void OpenWithLines() {
        Open();
        Settle();
        for (const std::string &line : Lines) {
            form->P1ListFrame->AddFiles({Arrive(line)});
        }
        Settle();
    }
    // Takes up the offer of an editor for an empty configuration.
    void BuildNextConfig() {
        desktop.Answer(App::MessageResult::Yes);
        desktop.Use<QDialog>("an editor", [](QDialog &dialog) {
            for (QAbstractButton *button : dialog.findChildren<QAbstractButton *>()) {
                if (button->text().remove('&') == "Build") {
                    button->click();
                }
            }
            dialog.accept();
        });
    }
    // Throws with the name, so that a misspelt control fails the test instead of crashing it.
    template <class Control> Control &Find(const char *name) {
        auto *control = form->findChild<Control *>(name);
        return control ? *control : throw std::runtime_error(std::string("no control ") + name);
    }
    void Choose(const char *name) { Find<QAction>(name).trigger(); }
    // In list order. The tests expect 0 for a line without results and 3 for one that could not be
    // checked.
    std::vector<int> Statuses(Domain::QCType type) {
        std::vector<int> statuses;
        for (const Domain::P1FileDetails &file : form->P1ListFrame->GetFiles()) {
            statuses.push_back(file.GetQCStatus(type));
        }
        return statuses;
    }
    Domain::P1FileDetails Row(const std::string &name) {
        for (const Domain::P1FileDetails &file : form->P1ListFrame->GetFiles()) {
            if (file.GetFileName() == name) {
                return file;
            }
        }
        throw std::runtime_error("no row of " + name);
    }
    // Counts occurrences, not lines; without a log there are 0.
    int CountInLog(const std::string &text) {
        std::string log;
        Utils::ReadWholeFile(folder.Path("reports/QC_log.txt"), log);
        return static_cast<int>(q(log).count(q(text)));
    }

    // Members are destroyed in reverse order, so the folders outlive the project data that points
    // into them.
    TempHome home;
    TempFolder folder;
    TestDesktop desktop;
    App::ApplicationData appData;
    QPointer<Gui::TQCForm> form;
};
