/*
 * Drives the external data form through its own widgets and checks what a user would see: the
 * parameters handed back, the field highlighted in the preview, the refusal of an unusable format
 * and the window that describes formats. Open has to run first in a test, as it builds and shows
 * the form and sets the frame pointer that the checks read.
 */
#include "gui/external_data/data_preview.h"
#include "gui/external_data/external_data_form.h"
#include "gui/external_data/external_data_frame.h"
#include "gui/log/log_edit.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"

#include <QCheckBox>
#include <QGroupBox>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollBar>
#include <gtest/gtest.h>

namespace {

class ExternalDataForm : public testing::Test {
  protected:
    void Open(const Domain::ExdatParms &parms) {
        form = std::make_unique<TExternalDataForm>(nullptr, folder.Path(), parms, "Data");
        frame = form->Frame;
        form->show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(form.get()));
    }
    std::string Highlighted() const { return s(frame->DataPreview->textCursor().selectedText()); }

    // The form is declared after the desktop and the folder, so it is destroyed before them.
    TestDesktop desktop;
    TempFolder folder;
    std::unique_ptr<TExternalDataForm> form;
    TExternalDataFrame *frame = nullptr;
};

} // namespace

TEST_F(ExternalDataForm, GivesBackWhatItWasGiven) {
    const Domain::ExdatParms parms{.Type = Domain::ExdatType::Lines,
                                   .DataFilePath = folder.Path("lines.txt"),
                                   .Format = " npxy ",
                                   .Delimited = true,
                                   .Delimiter = "\t",
                                   .StartRecord = 3,
                                   .ColonAsDelimiter = true,
                                   .PolylineEndpointsOnly = false,
                                   .SHPDBLineNameField = "a",
                                   .SHPDBFSPField = "b",
                                   .SHPDBLSPField = "c",
                                   .SHPDBSPField = "d",
                                   .LineNamesAllowed = true};
    Open(parms);
    // The tab given above appears as the two characters ^t, so the next check holds only if the
    // form turns them back into a tab.
    EXPECT_EQ(s(frame->Delimiter->text()), "^t");
    EXPECT_TRUE(form->GetExdatParms() == parms);
}

TEST_F(ExternalDataForm, HighlightsTheFieldAtTheCaretInTheStartRecord) {
    std::string text;
    // Record n starts with 1000 + n, so the highlighted text tells its record: 1100 belongs to
    // record 100.
    for (int line = 1; line <= 1200; ++line) {
        text += std::to_string(1000 + line) + ",306,16:24:09,294.5\n";
    }
    Open({.DataFilePath = folder.Write("tide.txt", text), .Format = "yyyy ddd hh", .StartRecord = 100});
    EXPECT_EQ(frame->DataPreview->blockCount(), 1000);
    // Scroll values count from 0, so 99 puts record 100 at the top.
    EXPECT_EQ(frame->DataPreview->verticalScrollBar()->value(), 99);
    frame->Format->setSelection(0, 4);
    EXPECT_EQ(Highlighted(), "1100");
    // Position 5 is the first d of the picture, and character 5 of "1100,306," is the 3.
    frame->Format->setCursorPosition(5);
    EXPECT_EQ(Highlighted(), "3");
    TestDesktop::SavePicture(*form, "external_data");

    frame->FormatTypeDelimited->click();
    frame->Format->setText("ydhmsx");
    // The caret stands before h, the third field: 16:24:09 between commas, but just 16 once colons
    // separate fields too.
    frame->Format->setCursorPosition(2);
    EXPECT_EQ(Highlighted(), "16:24:09");
    frame->ColonAsDelimiter->click();
    EXPECT_EQ(Highlighted(), "16");
    // The file has 1200 records but the preview holds 1000, so nothing can be highlighted for
    // record 1001.
    frame->StartRecord->setText("1001");
    EXPECT_EQ(Highlighted(), "");
}

TEST_F(ExternalDataForm, TakesOnlyAPictureThatSuitsAndNoneForDrawings) {
    Open({.Type = Domain::ExdatType::Points, .DataFilePath = folder.Path("block.txt")});
    form->accept();
    EXPECT_TRUE(form->isVisible());
    ASSERT_EQ(desktop.messages.size(), 1U);
    EXPECT_EQ(desktop.messages[0].text, "No recognised format fields found.\n\nSee format description for details.");

    frame->DataFile->setText("block.SHP");
    EXPECT_FALSE(frame->Format->isVisible());
    EXPECT_TRUE(frame->DBFieldNameForSP->isVisible());
    EXPECT_FALSE(frame->DBFieldNameForFSP->isVisible());
    frame->DataFile->setText("block.dxf");
    EXPECT_FALSE(frame->ShapefileOptionsGroupBox->isVisible());
    // The picture is still as empty as at the first attempt, but a drawing needs none.
    form->accept();
    EXPECT_FALSE(form->isVisible());
}

TEST_F(ExternalDataForm, KeepsTheDescriptionAndItsButtonInStep) {
    Open({});
    // The second round shows that the window opens again: a button left checked after the close
    // would be unchecked by the next click.
    for (int time = 0; time < 2; ++time) {
        frame->FormatDescriptionButton->click();
        EXPECT_TRUE(frame->DescriptionWindow->isVisible());
        EXPECT_TRUE(frame->DescriptionWindow->MainLog->toPlainText().startsWith("USING TIME:\ny = year\n"));
        frame->DescriptionWindow->close();
        EXPECT_FALSE(frame->FormatDescriptionButton->isChecked());
    }
}
