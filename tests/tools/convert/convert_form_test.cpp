#include "epsg/database/epsg_db.h"
#include "epsg/import/reference_import.h"
#include "epsg/manager/importer.h"
#include "epsg/transformations/custom_concatenated_operation.h"
#include "epsg_gui/model/shared_databases.h"
#include "epsg_gui/pickers/entity_selection_frame.h"
#include "epsg_gui/pickers/multi_crs_selection_frame.h"
#include "epsg_gui/pickers/transformation_link_panel.h"
#include "foundation/text/string_utils.h"
#include "gui/controls/tag_combo.h"
#include "p1/reader/p1_reader.h"
#include "tests/epsg/proj_witness.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/tools/tool_window.h"
#include "tools/convert/convert_coords_form.h"

#include <QCheckBox>
#include <QRadioButton>

using namespace Domain::EPSG;
using ConvertForm = ToolWindowTest<Gui::TConvertCoordsForm>;

namespace {

// A user's own copy of an entity of the dataset, and its code.
template <class T> int AddTwin(const Gui::DatabaseSet &databases, int code, const std::string &name, auto change) {
    Importer(*databases.reference, *databases.user).Import(code, T::Type);
    auto twin = std::make_unique<T>(*databases.user->DAO<T>().GetByCode(code));
    twin->code = 0;
    twin->name = name;
    change(*twin);
    return databases.user->DAO<T>().Add(std::move(twin))->code;
}

} // namespace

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

    const std::string mine = folder.Write("line.final.p111", "mine");
    form->IncludeCRSInFilename->setChecked(false);
    form->OutputFileNameModifier->setText("final");
    desktop.Answer(App::MessageResult::No);
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Overwrite " + mine + "?");
    EXPECT_EQ(folder.Read("line.final.p111"), "mine");
}

TEST_F(ConvertForm, KeepsTheBaseOfAFileApartFromTheUsersWithTheSameCode) {
    data.Settings.DatabasesFolder = folder.Path();
    ReferenceImport(folder.Path()).RunToEnd();
    const auto shared = Gui::SharedDatabases::Open(folder.Path());
    const Gui::DatabaseSet databases = shared->With(nullptr);
    AddTwin<CoordRefSys>(databases, 4258, "Takes the first code", [](auto &) {});
    const int base = AddTwin<CoordRefSys>(databases, 4230, "Client", [](auto &) {});
    Domain::CoordConvertParms &stored = data.Project.coordConvert;
    stored.CrsToCode = AddTwin<CoordRefSys>(databases, 23031, "Block", [=](auto &crs) { crs.baseCRSCode = base; });
    stored.OpCode = AddTwin<CoordOp>(databases, 1133, "Shift", [=](auto &shift) { shift.sourceCRSCode = base; });
    stored.CrsToDBSource = stored.OpDBSource = static_cast<int>(Domain::EPSGDatabaseKind::User);
    stored.IncludeCrsInFilename = false;

    // Without codes in its header, on the ellipsoid of WGS 84 under another name.
    const Survey::Line line = Survey::MakeLine({.shots = 2});
    std::string text = Survey::P111Text(line, {.otherNotations = true});
    text = Utils::ReplaceText(Utils::ReplaceText(text, "6326,World Geodetic System 1984", ",Ship"), "WGS 84", "Ship");
    const auto open = [&](const std::string &path) {
        return Domain::OpenP1Reader({.DatabasesFolder = folder.Path()}, path);
    };
    const auto crsOf = [](Domain::IP1Reader &reader) {
        return reader.GetEPSGDB()->DAO<CoordRefSys>().GetByCode(reader.GetProjectedCRSCode());
    };
    const auto input = open(folder.Write("line.p111", text));
    ASSERT_EQ(crsOf(*input)->baseCRSCode, base);
    Open();
    ChooseFiles(form->BrowseP1Button, {folder.Path("line.p111")});
    ASSERT_TRUE(QTest::qWaitFor([this] { return form->CRSPicker->GetParms().CrsFromCode != 0; }, 60000));
    Run();

    const auto output = open(folder.Path("line.convert.p111"));
    ASSERT_TRUE(output) << s(form->LogFrame->Log->toPlainText());
    EXPECT_EQ(crsOf(*output)->name, "Block");
    EXPECT_EQ(crsOf(*output)->baseCRS->name, "Client");
    EXPECT_EQ(crsOf(*output)->GetProjectionSummary().ellipsoid.semiMajorAxis, 6378388);
    // The header's own shift leads back to where the vessel was.
    std::vector<CoordOp *> shifts;
    output->GetEPSGDB()->DAO<CoordOp>().Select(shifts);
    std::erase_if(shifts, [](CoordOp *operation) { return !operation->sourceCRS; });
    const CustomConcatenatedOperation back(shifts, crsOf(*output),
                                           databases.reference->DAO<CoordRefSys>().GetByCode(32631), folder.Path());
    ASSERT_FALSE(back.HasError()) << back.GetErrorText();
    Domain::P1Record vessel = output->GetFirstShot()->GetRecords().front();
    EXPECT_GT(vessel.northing - line.shots[0].Vessel().northing, 200);
    back.TransformAll({&vessel.easting, 1}, {&vessel.northing, 1});
    EXPECT_NEAR(vessel.easting, line.shots[0].Vessel().easting, 0.1);
    EXPECT_NEAR(vessel.northing, line.shots[0].Vessel().northing, 0.1);
}

// Australia drifts by 7 cm a year, and no operation of the dataset has the bases of the two grids as its ends.
TEST_F(ConvertForm, AShiftFollowsTheDatesOfTheFilesAfterARestartToo) {
    data.Settings.DatabasesFolder = folder.Path();
    ReferenceImport(folder.Path()).RunToEnd();
    const std::string shift = ProjWitness::OfOperation(9686).definition;
    const ProjWitness toGDA94("+proj=pipeline +step +inv +proj=utm +zone=50 +south +ellps=WGS84 +step +proj=cart "
                              "+ellps=WGS84 +step +inv " +
                              shift +
                              " +step +inv +proj=cart +ellps=GRS80 +step +proj=utm +zone=50 +south +ellps=GRS80");
    ASSERT_TRUE(toGDA94.IsValid()) << shift;
    const auto open = [&](int year) {
        Survey::LineParms parms = {.shots = 2, .start = App::DateTime::Encode(year, 7, 2)};
        parms.grid = {.zone = 50, .south = true, .northing = 7500000};
        const Survey::Line line = Survey::MakeLine(parms);
        Open();
        ChooseFiles(form->BrowseP1Button, {folder.Write(std::to_string(year) + ".p111", Survey::P111Text(line))});
        EXPECT_TRUE(QTest::qWaitFor([this] { return form->CRSPicker->InputCRS->GetSelectedCode() == 32750; }, 60000));
        return line.shots.front().Vessel();
    };
    const auto expectShiftOf = [&](int year, const Survey::Position &from) {
        Run();
        EXPECT_TRUE(HasLogged("coordinates of " + std::to_string(year) + ".50, the date of the first shot"));
        const auto output = Domain::OpenP1Reader({.DatabasesFolder = folder.Path()},
                                                 folder.Path(std::to_string(year) + ".convert.p111"));
        ASSERT_TRUE(output) << s(form->LogFrame->Log->toPlainText());
        const Domain::P1Record vessel = output->GetFirstShot()->GetRecords().front();
        const PJ_XY expected = toGDA94.Transform(proj_coord(from.easting, from.northing, 0, year + 0.5)).xy;
        EXPECT_NEAR(vessel.easting, expected.x, 0.06);
        EXPECT_NEAR(vessel.northing, expected.y, 0.06);
    };

    const Survey::Position in2024 = open(2024);
    const auto choose = [](Gui::TEPSG_EntitySelectionFrame *row, int code) {
        row->EntityDB->GetButton(Domain::EPSGDatabaseKind::Reference)->click();
        row->Entity->setCurrentIndex(row->Entity->IndexOfCode(code));
    };
    form->IncludeCRSInFilename->click();
    choose(form->CRSPicker->OutputCRS, 28350);
    form->CRSPicker->ShowAllTransformations->click();
    choose(form->CRSPicker->Transformation, 9686);
    form->CRSPicker->LinkPanel->SourceCRSLink->SetItemIndex(1);
    expectShiftOf(2024, in2024);

    data.Project = SavedProject();
    expectShiftOf(2010, open(2010));
}

// "NTF (Paris)" counts its longitudes from Paris in the dataset, and from Greenwich in P1/90, as all others do.
TEST_F(ConvertForm, TellsWhenTheChosenShiftLeadsElsewhereThanTheHeadersOwn) {
    data.Settings.DatabasesFolder = folder.Path();
    ReferenceImport(folder.Path()).RunToEnd();
    std::string text = Survey::P190Text(Survey::MakeLine({.shots = 2, .grid = {.northing = 5200000}}));
    text = Utils::ReplaceText(text, "WGS 84      WGS 84       6378137.000 298.2572236",
                              "NTF (Paris) Clarke 1880  6378249.200 293.4660213");
    text = Utils::ReplaceText(text, "   0.0   0.0   0.0", "-168.0 -60.0 320.0");
    folder.Write("line.p190", text);
    for (const auto &[shift, leadsElsewhere] : {std::pair(1193, false), {8094, true}}) {
        data.Project.coordConvert = {.OutputFilenameModifier = std::to_string(shift),
                                     .CrsToCode = 32631,
                                     .CrsToDBSource = 0,
                                     .OpCode = shift,
                                     .OpDBSource = 0};
        Open();
        ChooseFiles(form->BrowseP1Button, {folder.Path("line.p190")});
        ASSERT_TRUE(QTest::qWaitFor([this] { return form->CRSPicker->GetParms().CrsFromCode != 0; }, 60000));
        Run();
        EXPECT_TRUE(HasLogged("File complete")) << shift;
        EXPECT_EQ(HasLogged("WARNING: EPSG: The header's transformation to WGS84 gives other positions"),
                  leadsElsewhere);
        EXPECT_EQ(HasLogged("WARNING: EPSG"), leadsElsewhere);
    }
}
