/*
 * Imports the example preplot through its form and checks the messages, the list of lines and what
 * is kept in the project. An import runs on after the click, so the helpers wait until the form is
 * no longer busy before they look at results. The example is found by a relative path, so the
 * tests must run from the folder that contains "examples".
 */
#include "gui/base/application_data.h"
#include "gui/controls/virtual_list.h"
#include "gui/frames/seq_parms_frame.h"
#include "gui/log/log_edit.h"
#include "gui/log/log_view_frame.h"
#include "qc_gui/preplot/preplot_form.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"

#include <QPushButton>

using Texts = std::vector<std::string>;

TEST(QCPreplotForm, ImportsListsAndClearsTheExamplePreplot) {
    TestDesktop desktop;
    const TempFolder folder;
    App::ApplicationData appData;
    ASSERT_TRUE(
        appData.LoadProject(folder.Write("survey.prj", "[GENERAL]\ndatabase_dir=" + folder.Path("database") + "\n")));
    Gui::TQCPreplotForm form(nullptr, &appData, App::WindowProject(&appData));
    form.show();
    // Returns the first message that the click led to, or an empty text. Old messages are cleared
    // first, so a result can't come from an earlier step.
    const auto click = [&](QPushButton *button) {
        desktop.messages.clear();
        button->click();
        EXPECT_TRUE(QTest::qWaitFor([&] { return !form.IsBusy(); }, 60'000));
        return desktop.messages.empty() ? "" : desktop.messages[0].text;
    };
    EXPECT_EQ(click(form.ImportPreplotButton), "Please select a preplot file to import.");
    form.PreplotFilePath->setText(q(folder.Path("missing.p190")));
    EXPECT_EQ(click(form.ImportPreplotButton), "Please enter the shot increment.");
    form.ShotIncrement->setText("1");
    EXPECT_EQ(click(form.ImportPreplotButton), "Please enter the shot interval.");
    form.ShotIntervalDistance->setText(" 25 ");
    // The fields are checked one after the other, and the blanks around 25 do no harm. Whether the
    // file exists comes out only when the import itself is tried, so this failure is logged too.
    EXPECT_TRUE(click(form.ImportPreplotButton).starts_with("Unable to find file:"));
    const auto hasLogged = [&](const char *text) { return form.LogFrame->Log->toPlainText().contains(text); };
    EXPECT_TRUE(QTest::qWaitFor([&] { return hasLogged("Preplot import failed."); }, 10'000));
    EXPECT_FALSE(hasLogged("Preplot import complete."));

    desktop.ChooseFile(std::filesystem::absolute("examples/survey/preplot/preplot.p190"));
    click(form.SelectPreplotFilePathButton);
    form.LineNumberFrame->SetParms({1, 4, false});
    // Clicked directly and not through the helper, which would wait for the end: the next checks
    // need an import that is still running.
    form.ImportPreplotButton->click();
    EXPECT_TRUE(appData.HasActiveProcesses());
    EXPECT_FALSE(form.close());
    // Clicking a disabled button does nothing, but the helper still waits here for the first
    // import to finish.
    EXPECT_EQ(click(form.ImportPreplotButton), ""); // grey: no second import
    EXPECT_FALSE(appData.HasActiveProcesses());
    ASSERT_EQ(form.LineList->GetItemCount(), 4);
    Texts last;
    for (int column = 1; column < 7; ++column) {
        last.push_back(form.LineList->CellText(3, column));
    }
    // Shots 997 to 1044 in steps of 1 are 48 shots, and the 47 intervals of 25 between them make
    // 1175.
    EXPECT_EQ(last, (Texts{"1004", "997", "1044", "48", "180.0", "1175.0"}));
    TestDesktop::SavePicture(form, "qc_preplot");

    EXPECT_EQ(click(form.ClearPreplotDatabaseButton), "");
    EXPECT_EQ(form.LineList->GetItemCount(), 0);
    // Closing the form writes its fields to the project.
    form.ShotIntervalDistance->setText("12.5");
    EXPECT_TRUE(form.close());
    EXPECT_EQ(appData.Project.preplotImport.shotIntervalDistance, 12.5);
}

TEST(QCPreplotForm, ProposesTheProjectsLineNumbersAndWarnsWhenNoLineFindsItsOwn) {
    TestDesktop desktop;
    const TempFolder folder;
    App::ApplicationData appData;
    ASSERT_TRUE(
        appData.LoadProject(folder.Write("survey.prj", "[GENERAL]\ndatabase_dir=" + folder.Path("database") + "\n")));
    // Both rules cut the line number out of a name by start and length: 1002P002 gives "1002" with
    // the first and "02" with the second.
    const App::SeqParms whole(1, 4, false), half(3, 2, false);
    appData.Project.main.LineNumberParms = whole;
    // Opens a new form each time, checks the rule it proposes, imports with the chosen one and
    // closes the form, which remembers the choice for the next call.
    const auto use = [&](const App::SeqParms &proposed, const App::SeqParms &chosen) {
        desktop.messages.clear();
        Gui::TQCPreplotForm form(nullptr, &appData, App::WindowProject(&appData), {"1009P009", "1002P002"});
        App::SeqParms shown;
        form.LineNumberFrame->GetParms(shown);
        EXPECT_EQ(shown, proposed);
        form.LineNumberFrame->SetParms(chosen);
        form.PreplotFilePath->setText("examples/survey/preplot/preplot.p190");
        form.ShotIncrement->setText("1");
        form.ShotIntervalDistance->setText("25");
        // Emptying the database first avoids the question about lines that are there already.
        form.ClearPreplotDatabaseButton->click();
        EXPECT_TRUE(QTest::qWaitFor([&] { return !form.IsBusy(); }, 60'000));
        form.ImportPreplotButton->click();
        EXPECT_TRUE(QTest::qWaitFor([&] { return !form.IsBusy(); }, 60'000));
        QTest::qWait(1); // for the message
        EXPECT_TRUE(form.close());
        return desktop.messages.empty() ? "" : desktop.messages[0].text;
    };
    // One match is enough: 1002 is in the preplot, 1009 is not, and there is no warning.
    EXPECT_EQ(use(whole, whole), "");
    appData.Project.main.LineNumberParms = App::SeqParms(1, 4, false);
    EXPECT_TRUE(use(whole, App::SeqParms()).starts_with("No listed line finds its preplot line among"));
    EXPECT_EQ(use(App::SeqParms(), whole), "") << "the user's own choice stays, though it is the default";
    // The last choice was equal to the project's rule, so it doesn't count as the user's own and
    // the form takes up the new rule.
    appData.Project.main.LineNumberParms = half;
    EXPECT_EQ(use(half, half), "") << "the project's rule is followed again";

    // A second import: lines that were there before neither hide a wrong rule nor are taken for new ones.
    appData.Project.main.LineNumberParms = whole;
    Gui::TQCPreplotForm form(nullptr, &appData, App::WindowProject(&appData), {"1002P002"});
    const auto import = [&](const App::SeqParms &rule, App::MessageResult answer) {
        desktop.messages.clear();
        desktop.Answer(answer);
        form.LineNumberFrame->SetParms(rule);
        form.ImportPreplotButton->click();
        EXPECT_TRUE(QTest::qWaitFor([&] { return !form.IsBusy(); }, 60'000));
        QTest::qWait(1);
        EXPECT_EQ(form.LineList->GetItemCount(), 4);
        // Compares just the start of the question, up to a point within its next word.
        EXPECT_EQ(desktop.messages.at(0).text.substr(0, 65),
                  "The preplot has these lines already:\n\n1001, 1002, 1003, 1004\n\nRep");
        return desktop.messages.size();
    };
    EXPECT_EQ(import(whole, App::MessageResult::Yes), 1U);
    // After No the old lines stay, so the list still shows 1001 and no warning follows the
    // question.
    EXPECT_EQ(import(half, App::MessageResult::No), 1U);
    EXPECT_EQ(form.LineList->CellText(0, 1), "1001");
    // Now the lines are replaced and read as "01" to "04". The project's rule still makes 1002 of
    // the listed line, which matches none of them, so a second message follows the question.
    EXPECT_EQ(import(half, App::MessageResult::Yes), 2U);
    EXPECT_EQ(form.LineList->CellText(0, 1), "01");
}
