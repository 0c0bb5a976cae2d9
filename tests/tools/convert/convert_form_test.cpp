#include "epsg/import/reference_import.h"
#include "epsg_gui/pickers/multi_crs_selection_frame.h"
#include "tests/survey/p111_text.h"
#include "tests/tools/tool_window.h"
#include "tools/convert/convert_coords_form.h"

using ConvertForm = ToolWindowTest<Gui::TConvertCoordsForm>;

TEST_F(ConvertForm, ConvertsFromTheCRSOfTheFirstFileAndRemembersTheChoice) {
    data.Settings.DatabasesFolder = folder.Path();
    Domain::EPSG::ReferenceImport(folder.Path()).RunToEnd();
    Domain::CoordConvertParms &stored = data.Project.coordConvert;
    stored.CrsToCode = 23031;
    stored.OpCode = 1133;
    stored.CrsToDBSource = stored.OpDBSource = 0;
    Open();
    ChooseFiles(form->BrowseP1Button, {folder.Write("line.p111", Survey::P111Text(Survey::MakeLine({})))});
    ASSERT_TRUE(QTest::qWaitFor([this] { return form->CRSPicker->GetParms().CrsFromCode == 32631; }, 60000));
    Run();
    EXPECT_NE(folder.Read("line.convert_ED50 _ UTM zone 31N.p111").find(",1,23031,ED50"), std::string::npos);
    EXPECT_EQ(stored.CrsFromCode, 32631);
    EXPECT_EQ(stored.OpCode, 1133);
}
