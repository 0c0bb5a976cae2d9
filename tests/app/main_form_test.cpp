#include "app/main_form.h"

#include <QTest>
#include <gtest/gtest.h>

TEST(MainForm, OpensWithTheProgramsName) {
    TMainForm form;
    form.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&form));
    EXPECT_TRUE(form.windowTitle().startsWith("Tarvomi"));
}
