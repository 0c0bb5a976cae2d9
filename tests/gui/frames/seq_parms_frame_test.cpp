/*
 * Tests the editor for the position of a number in a line name. SetParms fills the fields and
 * GetParms writes them back into an existing object, so values the frame doesn't show are kept.
 * The second test stacks several frames and checks that their fields line up.
 */
#include "gui/frames/seq_parms_frame.h"
#include "tests/support/test_desktop.h"

#include <QCheckBox>
#include <QLabel>
#include <QVBoxLayout>
#include <gtest/gtest.h>

using Gui::TSeqParmsFrame;

TEST(SeqParmsFrame, EditsWhatItShowsAndKeepsTheRest) {
    TSeqParmsFrame frame("Line number field in line name:");
    // Built from the label, without its blanks and colon.
    EXPECT_EQ(frame.objectName(), "TSeqParmsFrameLinenumberfieldinlinename");
    App::SeqParms parms(12, 4, true);
    parms.fromTime = true;
    parms.startDate = "01/02/2024";
    frame.SetParms(parms);
    EXPECT_EQ(frame.SeqStart->text(), "12");
    frame.SeqStart->clear();
    QTest::keyClicks(frame.SeqStart, "345");
    frame.SeqFromRight->click();
    frame.SeqLen->clear();
    frame.GetParms(parms);
    // The start field takes two digits, so "345" gives 34; an empty length counts as 0.
    App::SeqParms expected(34, 0, false);
    expected.fromTime = true;
    expected.startDate = "01/02/2024";
    EXPECT_EQ(parms, expected);
}

TEST(SeqParmsFrame, SeveralLineUp) {
    QWidget form;
    auto *layout = new QVBoxLayout(&form);
    std::vector<TSeqParmsFrame *> frames;
    for (const char *label : {"Sequence number field in line name:", "Line number field in line name:", "Short:"}) {
        frames.push_back(new TSeqParmsFrame(label));
        frames.back()->SetParms(App::SeqParms());
        // The same position for all frames puts the fields in one column, whatever the length of
        // the label.
        frames.back()->SetLabelPosition(8, 240);
        layout->addWidget(frames.back());
    }
    form.resize(1, 1);
    form.show();
    for (const TSeqParmsFrame *frame : frames) {
        EXPECT_EQ(frame->SeqStart->x(), frames.front()->SeqStart->x());
        EXPECT_GE(frame->SeqLabel->width(), frame->SeqLabel->sizeHint().width());
    }
    TestDesktop::SavePicture(form, "seq_parms_frames");
}
