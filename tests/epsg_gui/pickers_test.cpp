/*
 * Drives two pickers, one for a single CRS and one for an input CRS, an output CRS and the
 * transformation between them, as a user would, and checks what they store, report and compute.
 * Each test fills the user's database and the working file with altered copies of EPSG entries,
 * whose own codes start at 40000 in either, so that one code can mean different things. The multi
 * picker's tests mostly open a frame, choose its rows, then ask for the selection and run a point
 * through it. Other tests change, close or lock the databases behind an open picker and check that
 * its choice survives or is dropped.
 */
#include "epsg/epsg_module_data.h"
#include "epsg/projections/projection.h"
#include "epsg/transformations/custom_concatenated_operation.h"
#include "epsg_gui/inspector/crs_inspector_form.h"
#include "epsg_gui/inspector/crs_inspector_frame.h"
#include "epsg_gui/manager/copy_page.h"
#include "epsg_gui/manager/crs_manager_form.h"
#include "epsg_gui/manager/new_crs_wizard.h"
#include "epsg_gui/pickers/crs_selection_frame.h"
#include "epsg_gui/pickers/multi_crs_selection_frame.h"
#include "epsg_gui/pickers/transformation_link_panel.h"
#include "epsg_gui/records/db_form.h"
#include "foundation/sqlite/sqlite.h"
#include "gui/base/forms.h"
#include "gui/controls/tag_combo.h"
#include "tests/epsg/transformations/sample_grids.h"
#include "tests/epsg_gui/sample_databases.h"
#include "tests/support/slowdown.h"

#include <chrono>

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>

using namespace Domain::EPSG;
using namespace Gui;

namespace {

class CRSPicker : public CRSWindowsTest {
  protected:
    // This is what a project would keep. It can differ from the code of the selected CRS object,
    // since a CRS from the User DB is worked with as a copy in the file, under a code of the
    // file's.
    std::pair<int, Kind> Stored() const { return {picker.GetSelectedCRSCode(), picker.GetSelectedCRSSource()}; }
    std::string Chosen() const { return picker.GetSelectedCRS() ? picker.GetSelectedCRS()->name : "none"; }

    // Declared before the picker, which holds its address, and so destroyed after it.
    CRSManagerMediator mediator{nullptr};
    TCRSSelectionFrame picker{folder.Path(), &mediator};
};

TEST_F(CRSPicker, FindsWhatWasStored) {
    const int own = AddTwin<CRS>(*user, 23031, "Client's grid");
    // Code 0 stands for no choice, and the kind falls back to Working whatever was passed.
    picker.Setup(working.get(), 0, Kind::Reference);
    EXPECT_EQ(Stored(), std::pair(0, Kind::Working));
    // AddTwin leaves the original beside the twin, so the file now has 32631 and 40000, and the
    // picker lands on 32631.
    AddTwin<CRS>(*working, 32631, "File's grid");
    EXPECT_EQ(Chosen(), "WGS 84 / UTM zone 31N") << "the first entry of a list that was empty";

    picker.Setup(working.get(), 27700, Kind::Reference);
    EXPECT_EQ(Stored(), std::pair(27700, Kind::Reference));
    picker.Setup(working.get(), own, Kind::User);
    EXPECT_EQ(Chosen(), "Client's grid");
    // The file's own twin already has 40000, so the copy of the client's grid had to take another
    // code there, while Stored still gives the User DB's.
    EXPECT_NE(picker.GetSelectedCRS()->code, own);
    EXPECT_EQ(Stored(), std::pair(own, Kind::User));
    EXPECT_EQ(picker.GetModuleData()->GetProjectedCRS(), picker.GetSelectedCRS());
    EXPECT_EQ(Messages(), "");

    EXPECT_EQ(picker.GetSelectedCRSName(), "Client's grid");

    // At a colleague's, or after a deletion, the code may be another CRS.
    picker.Setup(working.get(), own, Kind::User, "Client's grid");
    EXPECT_EQ(Stored(), std::pair(own, Kind::User));
    // The code exists, but its name isn't the stored one, so the picker must refuse it and say why
    // instead of quietly using another CRS.
    picker.Setup(working.get(), own, Kind::User, "Block 7");
    EXPECT_EQ(Stored(), std::pair(0, Kind::Working));
    EXPECT_EQ(Messages(), "CRS 40000 in the User DB is \"Client's grid\" now, and \"Block 7\" was chosen. Reverting to "
                          "default.");
    // The file's 40000 is "File's grid". A mismatch within the file reverts in the same way, but
    // without a message.
    picker.Setup(working.get(), 40000, Kind::Working, "Another file's grid");
    EXPECT_EQ(Stored(), std::pair(0, Kind::Working));
    EXPECT_EQ(Messages(), "");

    picker.Setup(working.get(), 4269, Kind::Reference);
    EXPECT_EQ(Messages(), "Unable to find selected CRS 4269 in Reference DB. Reverting to default.");
    {
        ::DB::SQLite other(user->GetFilePath());
        // A second connection holds the lock, so the stored CRS can't be read although it exists.
        // The message has to give the lock as the reason.
        other.Execute("begin exclusive");
        picker.Setup(working.get(), own, Kind::User, "Client's grid");
        EXPECT_EQ(Messages(), "Unable to find selected CRS 40000 in User DB. Reverting to default.\n\n"
                              "Another program has locked the User DB.");
    }
    // The failed Setup with 4269 must not leave a copy of it in the file.
    EXPECT_FALSE(working->DAO<CRS>().Exists(4269));
}

TEST_F(CRSPicker, KeepsItsChoice) {
    const int code = AddTwin<CRS>(*working, 32631, "File's grid");
    AddTwin<CRS>(*working, 32631, "Another");
    picker.Setup(working.get(), code, Kind::Working);
    // From here on the list changes around the choice: an entry is added, the wheel turns over the
    // list, another entry goes and the caches are dropped. None of this may move the selection.
    Copy<CRS>(*working, {23031});
    TurnWheel(picker.CRSList);
    working->DAO<CRS>().Delete(32631);
    working->ClearCaches();
    EXPECT_EQ(Chosen(), "File's grid");

    Operation projection = *working->DAO<Operation>().GetByCode(16031);
    std::ranges::find(projection.parmValues, 8806, &CoordOpParmVal::code)->value = 600000;
    // Saved through the DAO, past the picker, so its module data has to notice the change in the
    // database instead of serving the projection it read before.
    working->DAO<Operation>().Save(projection);
    EXPECT_EQ(picker.GetModuleData()->GetProjection()->GetParameterValue(8806), 600000) << "edited elsewhere";

    working->DAO<CRS>().Delete(code);
    // Other entries are still in the list. Losing the chosen one must not move the choice to a
    // neighbour, nor may a later addition fill the gap.
    EXPECT_EQ(Chosen(), "none");
    Copy<CRS>(*working, {32632});
    EXPECT_EQ(Chosen(), "none");
    EXPECT_EQ(picker.GetSelectedCRSCode(), 0);
}

TEST_F(CRSPicker, FilesWithOneCodeLeaveEachOtherAlone) {
    ASSERT_EQ(AddTwin<CRS>(*working, 32631, "First"), 40000);
    picker.Setup(working.get(), 40000, Kind::Working);
    // Saving ties the file's 40000 to the new entry in the User DB, which is why selecting 40000
    // again below is stored as the user's and 32631 as the file's.
    ASSERT_TRUE(picker.SaveCRSToUserDB());
    picker.SelectCRS(32631);
    EXPECT_EQ(Stored(), std::pair(32631, Kind::Working));
    picker.SelectCRS(40000);
    EXPECT_EQ(Stored(), std::pair(40000, Kind::User));

    picker.CRSManagerButton->click();
    // Closing the file also has to close the manager that was opened over it and to empty the
    // module data, while the stored pair stays for the project.
    working.reset();
    EXPECT_FALSE(mediator.GetForm());
    EXPECT_FALSE(picker.GetModuleData());
    EXPECT_EQ(Stored(), std::pair(40000, Kind::User)) << "as it last stood";

    working = NewFile({});
    ASSERT_EQ(AddTwin<CRS>(*working, 23031, "Second"), 40000);
    picker.Setup(working.get(), 0, Kind::Working);
    EXPECT_EQ(Chosen(), "none");
    // This 40000 is "Second". The tie between the first file's 40000 and the User DB must not
    // carry over, so the kind is Working.
    picker.SelectCRS(40000);
    EXPECT_EQ(Stored(), std::pair(40000, Kind::Working));
    // The User DB has "First" under 40000, so "Second" gets 40001 there and "First" stays
    // untouched.
    picker.SaveCRSToUserDB();
    EXPECT_EQ(Stored(), std::pair(40001, Kind::User));
    EXPECT_EQ(user->DAO<CRS>().GetByCode(40000)->name, "First");

    // The other way: "First" becomes 40001 of this file, and 40001 of the next is that file's own.
    picker.Setup(working.get(), 40000, Kind::User);
    const auto third = NewFile({});
    AddTwin<CRS>(*third, 23031, "Third");
    AddTwin<CRS>(*third, 23031, "Fourth");
    // The third file has 40000 and 40001 taken, so "First" goes in as 40002. Reusing 40001 from
    // the file before would pick "Fourth".
    picker.Setup(third.get(), 40000, Kind::User);
    EXPECT_EQ(Chosen(), "First");
    EXPECT_EQ(third->DAO<CRS>().GetByCode(40001)->name, "Fourth");

    user->DAO<CRS>().Delete(40000);
    // With the user's entry gone, the choice falls back to the copy in the file.
    EXPECT_EQ(Stored(), std::pair(40002, Kind::Working));
}

class MultiPicker : public CRSWindowsTest {
  protected:
    // A code of 0 tells ChooseAll to leave that row as it is.
    struct Pick {
        Kind kind = Kind::Reference;
        int code = 0;
    };

    void Open(const MultiCRSSelectionGuiConfig &config = {}) {
        // The new frame is built before the assignment destroys the old one, so both exist for a
        // moment when a test opens a second time.
        picker = std::make_unique<TMultiCRSSelectionFrame>(config, folder.Path(), nullptr);
        picker->SetDatabase(working.get());
        // Qt reports the children of a hidden window as not visible, so the checks of isVisible
        // need the frame shown.
        picker->show();
    }
    void ChooseAll(Pick input, Pick output, Pick transformation) {
        // Lists transformations beyond the matching ones, so that a test can choose one that
        // doesn't fit. The two ends are chosen first, because changing an end can drop the
        // transformation.
        picker->ShowAllTransformations->click();
        for (const auto &[row, pick] : {std::pair(picker->InputCRS, input), std::pair(picker->OutputCRS, output),
                                        std::pair(picker->Transformation, transformation)}) {
            if (pick.code != 0) {
                Choose(row, pick.kind, pick.code);
            }
        }
    }
    // The message, empty for none.
    std::string Select() {
        std::string message;
        selection = {};
        const bool isMade = picker->GetEPSGSelection(selection, message, lineEnds);
        // The result, the message and the completeness of the selection must agree, so each test
        // that calls Select checks that too.
        EXPECT_EQ(isMade, message.empty());
        EXPECT_EQ(isMade, selection.IsComplete());
        return message;
    }
    // The points are taken by value because TransformAll overwrites the coordinates in place. A
    // failed ASSERT here ends this helper and not the test that called it.
    void ExpectPoint(std::array<double, 2> from, std::array<double, 2> to) {
        ASSERT_EQ(Select(), "");
        selection.ConcatenatedOp->TransformAll({&from[0], 1}, {&from[1], 1});
        EXPECT_NEAR(from[0], to[0], 0.002);
        EXPECT_NEAR(from[1], to[1], 0.002);
    }
    // UTM zone 31 on a user's own copy of a geographic CRS, which gets the code before, with a datum of its own.
    int AddGrid(DB &database, int base) {
        // A base other than 4326 gets a twin of datum 6230, even 4277. In a database without
        // entries of its own, the base becomes 40000 and the grid 40001.
        const int datum = AddTwin<Datum>(database, base == 4326 ? 6326 : 6230, "Local");
        const int baseCode =
            AddTwin<CRS>(database, base, "Local " + std::to_string(base), [=](CRS &crs) { crs.datumCode = datum; });
        return AddTwin<CRS>(database, 23031, "Grid", [=](CRS &crs) { crs.baseCRSCode = baseCode; });
    }
    // The shift has the values of 1311 whatever its ends are. A sign of -1 turns it round, for one
    // stored from WGS 84 to ED50, and 0 makes a shift that does nothing.
    int AddShift(DB &database, int source, int target, double sign = 1) {
        return AddTwin<Operation>(database, 1311, "Shift", [=](Operation &shift) {
            shift.sourceCRSCode = source;
            shift.targetCRSCode = target;
            for (CoordOpParmVal &value : shift.parmValues) {
                value.value *= sign;
            }
        });
    }
    // The choice without the names, which go with the codes.
    MultiCRSSelectionFrameParms Codes() {
        MultiCRSSelectionFrameParms parms = picker->GetParms();
        parms.ShowAllTransformations = false;
        for (std::string *name :
             {&parms.CrsFromName, &parms.CrsToName, &parms.OpName, &parms.OpWGS84InputName, &parms.OpWGS84OutputName}) {
            name->clear();
        }
        return parms;
    }
    static int CodeOf(const Operation *operation) { return operation ? operation->code : 0; }

    // As PROJ has it for transformation 1311.
    static constexpr std::array<double, 2> OnED50 = {500000, 6700000};
    // The shift moves the point by 91.337 in easting and 214.885 in northing. Against a tolerance
    // of 0.002, a shift that is left out or run the wrong way can't pass.
    static constexpr std::array<double, 2> OnWGS84 = {499908.663, 6699785.115};

    std::unique_ptr<TMultiCRSSelectionFrame> picker;
    Domain::MultiCRSSelectionEPSGParms selection;
    // The points that Select hands over as the ends of the lines. The shift to WGS 84 that is
    // stated for a CRS can depend on where they lie.
    std::vector<GridPoint> lineEnds = {{500000, 6700000}};
};

TEST_F(MultiPicker, ShiftsInTheRightDirection) {
    const Pick ed50 = {Kind::Reference, 23031};
    const Pick wgs84 = {Kind::Reference, 32631};
    const Pick filesED50 = {Kind::Working, AddGrid(*working, 4230)};
    const Pick usersWGS84 = {Kind::User, AddGrid(*user, 4326)};
    // Each base has the code before its grid's, so equal grid codes mean that the two bases share
    // a code as well, though they lie in different databases and on different datums.
    ASSERT_EQ(filesED50.code, usersWGS84.code);
    const struct {
        const char *what;
        Pick onED50, onWGS84, shift;
        bool runsFromWGS84 = false; // asked only where neither end is one of the bases
    } cases[] = {
        {"of the dataset", ed50, wgs84, {Kind::Reference, 1311}},
        {"a user's copy", ed50, wgs84, {Kind::User, AddShift(*user, 4230, 4326)}},
        {"stored the other way", ed50, wgs84, {Kind::User, AddShift(*user, 4326, 4230, -1)}},
        {"its target is a base", filesED50, wgs84, {Kind::Reference, 1311}},
        {"its source is a base", ed50, usersWGS84, {Kind::Reference, 1311}},
        {"bases of one code, linked by hand", filesED50, usersWGS84, {Kind::Reference, 1311}},
        {"likewise, the other way", filesED50, usersWGS84, {Kind::User, AddShift(*user, 4326, 4230, -1)}, true},
        {"bases of one code, from one of them",
         filesED50,
         usersWGS84,
         {Kind::Working, AddShift(*working, 40000, 4326)}},
        {"bases of one code, to one of them", filesED50, usersWGS84, {Kind::User, AddShift(*user, 4230, 40000)}},
    };
    for (const auto &[what, onED50, onWGS84, shift, runsFromWGS84] : cases) {
        SCOPED_TRACE(what);
        Open();
        ChooseAll(onED50, onWGS84, shift);
        // The flag becomes the item index, where 0 links that end of the shift to the input and 1
        // to the output. A shift from WGS 84 has its source at the output here, hence 1.
        picker->LinkPanel->SourceCRSLink->SetItemIndex(runsFromWGS84);
        ExpectPoint(OnED50, OnWGS84);
        // Bases that shared a code in their own databases must come out apart, or the operations
        // couldn't tell which one they start from.
        EXPECT_NE(selection.InputGeogCRS->code, selection.OutputGeogCRS->code);
        EXPECT_EQ(selection.OutputCRS->baseCRS, selection.OutputGeogCRS);
        // The shift may be stored either way round, so the output's base may be its source or its
        // target.
        if (const Operation *toWGS84 = selection.OutputWGS84Op) {
            EXPECT_TRUE(toWGS84->sourceCRSCode == selection.OutputGeogCRS->code ||
                        toWGS84->targetCRSCode == selection.OutputGeogCRS->code);
        }

        ChooseAll(onWGS84, onED50, shift);
        // With the ends swapped, the other link is set. For a shift from WGS 84 the target is now
        // the output, so the index is 1 again.
        picker->LinkPanel->TargetCRSLink->SetItemIndex(runsFromWGS84);
        ExpectPoint(OnWGS84, OnED50);
    }
}

TEST_F(MultiPicker, KnowsTheDirectionBetweenOtherFormsOfTheBases) {
    const Pick gda94 = {Kind::Reference, 28350};
    const Pick wgs84 = {Kind::Reference, 32750};
    const Pick shift = {Kind::Reference, 9686}; // between geocentric CRSs, from GDA94 to a realization of WGS 84
    Open();
    // The input is the shift's target side, so this runs it backwards, and the second choice below
    // runs it as stored.
    ChooseAll(wgs84, gda94, shift);
    // The direction follows from the CRSs themselves, so the user isn't asked to link them.
    EXPECT_TRUE(picker->LinkPanel->isHidden());
    ExpectPoint({500001.024, 7700001.495}, {500000, 7700000}); // PROJ's
    ChooseAll(gda94, wgs84, shift);
    ExpectPoint({500000, 7700000}, {500001.024, 7700001.495});

    Choose(picker->InputCRS, 23031);
    EXPECT_EQ(Select(), "Please select the transformation.") << "the one of GDA94 isn't for ED50";
}

TEST_F(MultiPicker, AnAdaptedChainRunsItsStepsAsBefore) {
    Copy<Operation>(*user, {1149});
    // Stored from 4258 to 4230 with the values negated, so running it backwards gives the shift of
    // 1311 from 4230 to 4258.
    const int backwards = AddShift(*user, 4258, 4230, -1);
    // The twin keeps the ends of 1311, 4230 and 4326, and swaps its method and values for two
    // steps. The first has to run backwards, and 1149 then goes on to WGS 84, so the chain as a
    // whole matches 1311.
    const int chain = AddTwin<Operation>(*user, 1311, "Chain", [&](Operation &operation) {
        operation.type = CoordOpType::ConcatenatedOperation;
        operation.methodCode = 0;
        operation.parmValues.clear();
        operation.steps = {user->DAO<Operation>().GetByCode(backwards), user->DAO<Operation>().GetByCode(1149)};
    });
    // The base keeps datum 6230 but has a code of its own, so the chain must be adapted to start
    // at it. The direction of each step has to survive that, and the new name shows that it was
    // adapted.
    const int base = AddTwin<CRS>(*working, 4230, "Local", [&](CRS &crs) { crs.datumCode = 6230; });
    const int grid = AddTwin<CRS>(*working, 23031, "Grid", [=](CRS &crs) { crs.baseCRSCode = base; });
    Open();
    ChooseAll({Kind::Working, grid}, {Kind::Reference, 32631}, {Kind::User, chain});
    ExpectPoint(OnED50, OnWGS84);
    EXPECT_EQ(selection.Operations.at(0)->name, "From Local to WGS 84");
}

TEST_F(MultiPicker, TakesAFilesOwnFigureOfTheEllipsoid) {
    // The semi-major axis differs by 20 from that of 7022. A transformation meant for 4230 must
    // still be accepted for a base on this ellipsoid.
    const int ellipsoid = AddTwin<Ellipsoid>(*working, 7022, "Local", [](auto &own) { own.semiMajorAxis += 20; });
    const int datum = AddTwin<Datum>(*working, 6230, "Local", [=](Datum &own) { own.ellipsoidCode = ellipsoid; });
    const int base = AddTwin<CRS>(*working, 4230, "Local", [=](CRS &own) { own.datumCode = datum; });
    const int grid = AddTwin<CRS>(*working, 23031, "Grid", [=](CRS &own) { own.baseCRSCode = base; });
    Open();
    ChooseAll({Kind::Working, grid}, {Kind::Reference, 32631}, {Kind::Reference, 1311});
    EXPECT_EQ(Select(), "");
}

TEST_F(MultiPicker, SaysWhatIsMissing) {
    Copy<Operation>(*user, {1147}); // ED50 to ED87
    // It claims the ends of 1311, so its target is 4326, but its one step stops at 4231.
    const int early = AddTwin<Operation>(*user, 1311, "Ends early", [&](Operation &operation) {
        operation.type = CoordOpType::ConcatenatedOperation;
        operation.methodCode = 0;
        operation.parmValues.clear();
        operation.steps = {user->DAO<Operation>().GetByCode(1147)};
    });
    const int empty =
        AddTwin<Operation>(*user, 1311, "Without values", [](Operation &operation) { operation.parmValues.clear(); });
    // Stored from 4326 to 4230, so going from ED50 to WGS 84 needs it backwards, which the edited
    // method below forbids.
    const int oneWay = AddShift(*user, 4326, 4230);
    CoordOpMethod method = *user->DAO<CoordOpMethod>().GetByCode(9606);
    method.reversible = false;
    // Saved in the User DB, so the Reference DB's 1311 keeps its reversible method for the other
    // cases.
    user->DAO<CoordOpMethod>().Save(method);
    const auto epsg = [](int code) { return Pick{Kind::Reference, code}; };
    const Pick filesED50 = {Kind::Working, AddGrid(*working, 4230)};
    const struct {
        Pick input, output, transformation;
        // A fragment to look for in the message. Two rows make the same choice to check two parts
        // of one message.
        const char *message;
    } cases[] = {
        {{}, epsg(32631), {}, "Please select the existing CRS."},
        {epsg(23031), {}, {}, "Please select the new CRS."},
        {epsg(23031), epsg(32631), {}, "Please select the transformation."},
        {epsg(3857), epsg(32631), {}, "Unable to create projection from input CRS."},
        {epsg(32631), epsg(3857), {}, "Unable to create projection from output CRS."},
        {epsg(23031), epsg(32631), epsg(15933), "and CRS 32631 WGS 84 / UTM zone 31N\n\n"},
        {epsg(23031), epsg(32631), epsg(15933), "NTv2/SPED2ETV2.gsb"},
        {epsg(26715), epsg(26915), epsg(8549), "Method not supported"},
        {epsg(23031), epsg(32631), {Kind::User, empty}, "Parameters required: 7\nParameters found: 0"},
        {epsg(23031), epsg(32631), {Kind::User, oneWay}, "can't be run backwards"},
        {epsg(23031), epsg(32631), {Kind::User, early}, "Its steps end at 4231 ED87, not at 4326 WGS 84."},
        {epsg(23031), epsg(27700), epsg(1311), "Please choose another transformation."},
        {filesED50, epsg(23031), epsg(1311),
         "Please choose the input CRS from the EPSG database, or another transformation."},
    };
    for (const auto &[input, output, transformation, message] : cases) {
        Open();
        ChooseAll(input, output, transformation);
        EXPECT_TRUE(Holds(Select(), message));
    }
    Open();
    ChooseAll(filesED50, {Kind::User, AddGrid(*user, 4326)}, epsg(1311));
    // Links the source of 1311, which is ED50, to the output, which is the WGS 84 side. The
    // message has to suggest the other way.
    picker->LinkPanel->SourceCRSLink->SetItemIndex(1);
    EXPECT_TRUE(Holds(Select(), "or link its source and target CRS the other way."));

    // The cases above need this grid missing, so it is written after them. Now the file is found
    // but can't be used, and the message has to name it.
    folder.Write("NTv2/SPED2ETV2.gsb", "cut off");
    Open();
    ChooseAll(epsg(23031), epsg(32631), epsg(15933));
    EXPECT_TRUE(Holds(Select(), "NTv2/SPED2ETV2.gsb: "));
}

TEST_F(MultiPicker, AsksForNoTransformationBetweenRealizationsOfWGS84) {
    // The grid below refers to 9057 as its base, so that CRS has to be in the User DB first.
    Copy<CRS>(*user, {9057});
    const int grid =
        AddTwin<CRS>(*user, 32621, "WGS 84 (G1762) / UTM zone 21N", [](CRS &crs) { crs.baseCRSCode = 9057; });
    Open();
    ChooseAll({Kind::User, grid}, {Kind::Reference, 32620}, {});
    EXPECT_EQ(Select(), "");
    // Both bases count as WGS 84, so the row for a transformation is hidden and its lack is no
    // error.
    EXPECT_FALSE(picker->TransformationGroupBox->isVisible());
}

TEST_F(MultiPicker, WhatIsHiddenDoesNotCount) {
    Open();
    ChooseAll({Kind::Reference, 23031}, {Kind::Reference, 32631}, {Kind::Reference, 1311});
    ASSERT_EQ(Select(), "");
    EXPECT_EQ(CodeOf(selection.InputWGS84Op), 1311);
    EXPECT_EQ(CodeOf(selection.OutputWGS84Op), 0);

    // Both ends now share one base, so the earlier 1311 is hidden and must not be applied. The
    // 1613 is what the picker finds for the point in lineEnds.
    Choose(picker->OutputCRS, 23032);
    ASSERT_EQ(Select(), "");
    EXPECT_FALSE(picker->TransformationGroupBox->isVisible());
    EXPECT_TRUE(selection.Operations.empty());
    EXPECT_EQ(CodeOf(selection.InputWGS84Op), 1613);
    EXPECT_EQ(selection.OutputWGS84Op, selection.InputWGS84Op);

    Choose(picker->OutputCRS, 23031);
    // Between CRSs of one base this asks for a way to WGS 84 and one back, each chosen in its own
    // leg.
    picker->ApplyWGS84Transformation->click();
    EXPECT_EQ(Select(), "Please select the Input WGS84 transformation");
    Choose(picker->InputLeg, Kind::Reference, 1311);
    EXPECT_EQ(Select(), "Please select the Output WGS84 transformation");
    Choose(picker->OutputLeg, Kind::Reference, 1311);
    // The same shift there and back cancels out, so the point returns to where it was, through two
    // operations.
    ExpectPoint(OnED50, OnED50);
    EXPECT_TRUE(selection.ThroughWGS84);
    EXPECT_EQ(selection.Operations.size(), 2U);
    TestDesktop::SavePicture(*picker, "multi_crs_legs");

    // The bases differ again, so the legs are hidden and no longer count although they are still
    // chosen, and the 1311 from the start applies without being chosen again.
    Choose(picker->OutputCRS, 32631);
    ExpectPoint(OnED50, OnWGS84);
    EXPECT_FALSE(selection.ThroughWGS84);
}

TEST_F(MultiPicker, HeadersStateTheAppliedShiftOrTheOneThatSuitsTheLines) {
    // Written for the row that applies a grid, which needs its file.
    folder.Write("NTv2/SPED2ETV2.gsb", Samples::NTv2Bytes({{"ALL", "NONE", 60, 2, 61, 4, 0.5, {-30, 3}}}));
    // In the first row 1588 is applied from 25831 to 23031, and the stated shift is made from it
    // with a dx of -116.641. It isn't an entry of the dataset, so stated is 0.
    const struct {
        int input, output, applied;
        std::vector<GridPoint> lines;
        int stated = 0; // 0 for the applied one under another name, or none
        double dx = 0;  // to WGS 84
        std::size_t steps = 0;
    } cases[] = {
        {25831, 23031, 1588, {{500000, 7300000}}, 0, -116.641},
        {31982, 29192, 15485, {{500000, 9000000}}, 0, -67.35},
        {26915, 26715, 15853, {{500000, 3000000}}, 0, -7},
        {26915, 26715, 15853, {}, 0, -7},
        {32631, 23031, 1588, {{500000, 6700000}}, 0, -116.641},
        {32631, 23031, 1311, {{500000, 6700000}}, 1311, -89.5},
        {25831, 23031, 8654, {{500000, 6300000}}, 0, 0, 2},        // over WGS 84, with a polynomial before it
        {25831, 23031, 15932, {{500000, 6700000}}, 1613, -90.365}, // by a grid, which no seven parameters describe
        {25831, 25832, 0, {{500000, 500000}}, 1149, 0},
        // None applied: off Norway, on both sides of the limit of its areas, off Britain, where nothing suits.
        {23031, 23032, 0, {{500000, 6700000}}, 1613, -90.365},
        {23031, 23032, 0, {{500000, 6700000}, {500000, 6900000}}, 1311, -89.5},
        {23031, 23032, 0, {{325000, 6430000}}, 1311, -89.5},
        {23031, 23032, 0, {{500000, 500000}}},
        {23031, 23032, 0, {}},
        // P1/90 has the northing 200,000 for one of 10,200,000, and the first shift of PSAD56 has no values.
        {29192, 29193, 0, {{500000, 200000}}, 1877, -66.87},
        {24818, 24819, 0, {{500000, 900000}}, 1205, -282},
    };
    for (const auto &[input, output, applied, lines, stated, dx, steps] : cases) {
        SCOPED_TRACE(std::to_string(input) + " to " + std::to_string(output) + " by " + std::to_string(applied));
        if (applied == 8654 && !reference->DAO<Operation>().Exists(applied)) { // PROJ leaves it out
            continue;
        }
        Open();
        ChooseAll({Kind::Reference, input}, {Kind::Reference, output}, {Kind::Reference, applied});
        lineEnds = lines;
        ASSERT_EQ(Select(), "");
        const Operation *const shift = selection.OutputWGS84Op;
        // A shift is expected if any of the three is set. The row with 1149 has a dx of 0 and is
        // told from having none by its code alone.
        ASSERT_EQ(shift != nullptr, stated != 0 || dx != 0 || steps != 0);
        if (shift) {
            // A shift with the default data source was made by the picker, and its code means
            // nothing, so it counts as 0. Otherwise the code has to be the expected entry's.
            EXPECT_EQ(shift->metaData.dataSource != EntityMetaData().dataSource ? shift->code : 0, stated);
            EXPECT_TRUE(shift->targetCRS->IsWGS84());
            // Whichever way the applied transformation is stored, the stated one has to run from
            // the output's base to WGS 84.
            EXPECT_EQ(shift->sourceCRS, selection.OutputGeogCRS);
            EXPECT_EQ(shift->GetPositionVector(false).dx, dx);
            EXPECT_EQ(shift->steps.size(), steps);
        }
    }
}

TEST_F(MultiPicker, AFileThatStatesZerosDoesNotMakeItsDatumWGS84) {
    Copy<CRS>(*working, {23031});
    // A sign of 0 turns each value into 0, so the file states that ED50 and WGS 84 coincide.
    const int zeros = AddShift(*working, 4230, 4326, 0);
    Open();
    lineEnds = {{400000, 6500000}};
    ChooseAll({Kind::Working, 23031}, {Kind::Reference, 27700}, {Kind::Reference, 1315});
    ASSERT_EQ(Select(), "");
    EXPECT_EQ(CodeOf(selection.InputWGS84Op), zeros);
    // The input keeps the file's zeros, but the output's shift must not be worked out by way of
    // them, so it is 1314.
    EXPECT_EQ(CodeOf(selection.OutputWGS84Op), 1314);

    ChooseAll({Kind::Working, 23031}, {Kind::Reference, 25831}, {Kind::Reference, 1588});
    ASSERT_EQ(Select(), "");
    ASSERT_TRUE(selection.InputWGS84Op);
    // Here the applied 1588 gives a shift for ED50 itself, and its dx is stated instead of the
    // file's zeros.
    EXPECT_EQ(selection.InputWGS84Op->GetPositionVector(false).dx, -116.641);
    EXPECT_EQ(CodeOf(selection.OutputWGS84Op), 1149);
}

TEST_F(MultiPicker, LegsOfAUsersBaseComeFromItsDatabase) {
    const int grid = AddGrid(*working, 4230);
    // This makes the User DB's 40000 a twin of 4277, while the file's is a twin of 4230. Both
    // databases then get a shift whose source is 40000.
    AddGrid(*user, 4277);
    AddShift(*working, 40000, 4326);
    AddShift(*user, 40000, 4326);
    Open();
    ChooseAll({Kind::Working, grid}, {Kind::Working, grid}, {});
    picker->ApplyWGS84Transformation->click();
    EXPECT_EQ(picker->InputLeg->Entity->GetCount(), 1);
    Choose(picker->InputLeg->EntityDB, Kind::User);
    // The user's shift starts at the user's 40000, which is another base than the file's, so it
    // must not be offered for this leg.
    EXPECT_EQ(picker->InputLeg->Entity->GetCount(), 0);
}

TEST_F(MultiPicker, KeepsItsChoice) {
    const auto newFile = [&](const char *gridName) {
        // The old file closes before the next one opens, as it would in the program, and the frame
        // has to hold its choice in between.
        working.reset();
        working = NewFile({});
        AddTwin<CRS>(*working, 23031, gridName);
        picker->SetDatabase(working.get());
    };
    // Gives the User DB a 40000 too, so a picker that went by the code alone could take the wrong
    // CRS.
    AddTwin<CRS>(*user, 27700, "Another 40000");
    Open();
    picker->SetParms({.CrsToCode = 32632, .CrsToDBSource = 0});
    newFile("Grid");
    picker->SetInputCRS(40000);
    Choose(picker->OutputCRS, 32631);
    Choose(picker->Transformation->EntityDB, Kind::Reference);
    EXPECT_EQ(picker->Transformation->GetSelectedCode(), 0) << "coming from an empty list";
    Choose(picker->Transformation, 1311);
    const MultiCRSSelectionFrameParms stored = picker->GetParms();
    const MultiCRSSelectionFrameParms chosen = Codes();
    // The parms pair each code with its database, where 2 is the working file and 0 the Reference
    // DB.
    ASSERT_EQ(chosen, (MultiCRSSelectionFrameParms{40000, 2, 32631, 0, 1311, 0}));

    // The order matters, since each event starts from what the one before left. The file closes,
    // for example, and the parms are then loaded without a file before one is there again.
    const std::pair<const char *, std::function<void()>> events[] = {
        {"Show All", [&] { picker->ShowAllTransformations->click(); }},
        {"Show Matching", [&] { picker->ShowMatchingTransformations->click(); }},
        {"a copy", [&] { Copy<CRS>(*working, {2154}); }},
        {"a deletion", [&] { working->DAO<CRS>().Delete(23031); }},
        {"a cancelled search", [&] { CancelSearch(picker->Transformation); }},
        {"a result that the list lacks",
         [&] {
             // The list shows matching transformations at this point, and this one isn't among
             // them, so the message points to Show All and the choice stays.
             Search(picker->Transformation, "OSGB36 to WGS 84 (6)");
             EXPECT_TRUE(Holds(Messages(), "\"Show All\""));
         }},
        {"the wheel", [&] { TurnWheel(picker->Transformation->Entity); }},
        {"caches cleared", [&] { user->ClearCaches(); }},
        {"a new file", [&] { newFile("Grid"); }},
        {"its CRS", [&] { picker->SetInputCRS(40000); }},
        {"the file closes", [&] { working.reset(); }},
        {"no file", [&] { picker->ClearDatabase(); }},
        {"stored and loaded without a file",
         [&] {
             Open();
             picker->SetParms(stored);
             EXPECT_EQ(picker->Transformation->GetSelectedCode(), 1311);
             // The code of the input is kept without a file, but there is no CRS behind it, so no
             // selection can be made until a file is there.
             EXPECT_EQ(Select(), "Please select the existing CRS.");
         }},
        {"a file again", [&] { newFile("Grid"); }},
    };
    for (const auto &[what, happen] : events) {
        happen();
        EXPECT_EQ(Codes(), chosen) << what;
    }
    ExpectPoint(OnED50, OnWGS84);

    newFile("Another grid");
    // The new file has a 40000 as well, but under another name, so the stored input is dropped.
    // Choosing it by hand brings back the same codes.
    EXPECT_EQ(picker->GetParms().CrsFromCode, 0);
    picker->SetInputCRS(40000);
    EXPECT_EQ(Codes(), chosen);
    Choose(picker->InputCRS->EntityDB, Kind::User);
    // The User DB's 40000 is another CRS than the file's, so changing the database drops the
    // choice.
    EXPECT_EQ(picker->GetParms().CrsFromCode, 0);
    Choose(picker->InputCRS, 27700);
    EXPECT_EQ(picker->GetParms().OpCode, 0) << "it doesn't lie between these two";
    Choose(picker->InputCRS->EntityDB, Kind::Reference);
    // 27700 is the same CRS in both databases, so this time the choice survives the change.
    EXPECT_EQ(picker->GetParms().CrsFromCode, 27700);
}

TEST_F(MultiPicker, WaitsOnceForALockedUserDb) {
    const int grid = AddTwin<CRS>(*user, 23031, "Block 7");
    Open();
    ChooseAll({Kind::Reference, 32631}, {Kind::User, grid}, {Kind::Reference, 1311});
    const MultiCRSSelectionFrameParms stored = picker->GetParms();
    ::DB::SQLite other(user->GetFilePath());
    for (const bool isOpen : {true, false}) {
        // The first round meets the lock with the databases in use. The second lets go of the
        // picker and of shared beforehand, so that the lock is met on a fresh start as well.
        if (!isOpen) {
            picker.reset();
            shared.reset();
        }
        other.Execute("begin exclusive");
        Open();
        picker->SetParms(stored);
        const QRadioButton *const button = picker->OutputCRS->EntityDB->GetButton(Kind::User);
        EXPECT_FALSE(button->isEnabled());
        EXPECT_EQ(s(button->toolTip()), "Another program has locked the User DB.");
        const auto start = std::chrono::steady_clock::now();
        // If each call waited for the lock again, twenty waits would add up. The limit leaves room
        // for about one, stretched by Slowdown on slow builds.
        for (int i = 0; i < 20; ++i) {
            picker->SetDatabase(working.get());
        }
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2 * Slowdown));
        // A locked database says nothing about whether the CRS exists, so the code must be kept
        // and not reverted.
        EXPECT_EQ(picker->GetParms().CrsToCode, grid);

        other.Execute("commit");
        // Nothing calls the picker after the commit. It has to find out by itself, while qWaitFor
        // runs the event loop, that the database can be read again.
        EXPECT_TRUE(QTest::qWaitFor([&] { return button->isEnabled(); }));
        EXPECT_EQ(picker->OutputCRS->GetSelectedCode(), grid);
        EXPECT_EQ(Messages(), "");
    }
}

TEST_F(MultiPicker, DropsACodeThatMeansSomethingElse) {
    const int grid = AddTwin<CRS>(*user, 23031, "Block 7");
    Open();
    ChooseAll({Kind::Reference, 32631}, {Kind::User, grid}, {Kind::Reference, 1311});
    const MultiCRSSelectionFrameParms stored = picker->GetParms();
    const auto load = [&](const MultiCRSSelectionFrameParms &parms) {
        Open();
        picker->SetParms(parms);
        // Lets events that are still queued run, so that the parms and messages are read after the
        // picker has settled.
        QCoreApplication::processEvents();
        return picker->GetParms().CrsToCode;
    };
    EXPECT_EQ(load(stored), grid);
    EXPECT_EQ(Messages(), "");
    user->DAO<CRS>().Delete(grid);
    EXPECT_EQ(load(stored), 0);
    EXPECT_TRUE(Holds(Messages(), "Output CRS: \"Block 7\" was chosen"));
    // The twin takes over the code that was freed, so the stored code now finds "Block 9", and the
    // stored name alone shows that it isn't what was chosen.
    ASSERT_EQ(AddTwin<CRS>(*user, 27700, "Block 9"), grid);
    EXPECT_EQ(load(stored), 0);
    const std::string message = Messages();
    EXPECT_TRUE(Holds(message, "\"Block 7\""));
    EXPECT_TRUE(Holds(message, "\"Block 9\""));

    MultiCRSSelectionFrameParms withoutNames = stored; // as older projects
    withoutNames.CrsToName.clear();
    // Without a name there is nothing to compare, so the code is taken as it stands, although it
    // now means "Block 9".
    EXPECT_EQ(load(withoutNames), grid);
    EXPECT_EQ(Messages(), "");
}

TEST_F(MultiPicker, EditsSavesAndCancels) {
    Open({.ShowCRSShortNames = true, .OutputCRSOptional = true, .EditMode = true, .CopyToWorkingOnSave = true});
    // Three pairs of code and database, for the input, the output and the transformation.
    const MultiCRSSelectionFrameParms stored = {23031, 0, 32631, 0, 1311, 0};
    picker->SetParms(stored);
    int saves = 0;
    QObject::connect(picker.get(), &TMultiCRSSelectionFrame::MultiCRSSelectionChanged,
                     [&](bool saved) { saves += saved; });
    EXPECT_FALSE(picker->InputCRS->Entity->isVisible());
    EXPECT_EQ(s(picker->InputCRS->EntitySavedPanel->text()), "23031  ED50 / UTM zone 31N");
    TestDesktop::SavePicture(*picker, "multi_crs_read_only");

    picker->EditButton->click();
    QTest::keyClicks(picker->InputCRSId, "A");
    picker->OutputCRS->UseEntity->click();
    EXPECT_FALSE(picker->OutputCRSId->isVisible() || picker->TransformationGroupBox->isVisible());
    EXPECT_FALSE(picker->GetParms().UseOutputCRS);
    // Cancelling has to undo the short name as well as the output that was switched off.
    picker->CancelButton->click();
    EXPECT_EQ(Codes(), stored);

    picker->EditButton->click();
    QTest::keyClicks(picker->OutputCRSId, "B");
    // While editing, the same button saves.
    picker->EditButton->click();
    // The codes stay, but each database becomes 2, because saving copies the three entries into
    // the working file.
    MultiCRSSelectionFrameParms saved = {23031, 2, 32631, 2, 1311, 2};
    saved.OutputCRSShortName = "B";
    EXPECT_EQ(Codes(), saved);
    EXPECT_EQ(saves, 1);
    ExpectPoint(OnED50, OnWGS84);
}

TEST_F(MultiPicker, AnotherFirstFileLeavesUnsavedEditsOnTheScreen) {
    const int own = AddTwin<CRS>(*user, 23031, "Client's grid");
    QWidget window;
    window.show();
    // The window is the parent, so the manager that the picker opens can be found beneath it.
    picker = std::make_unique<TMultiCRSSelectionFrame>(MultiCRSSelectionGuiConfig(), folder.Path(), nullptr, &window);
    picker->CRSManagerButton->click();
    // The QPointers turn null when their forms are destroyed, which the checks below rely on.
    const QPointer manager = window.findChild<TCRSManagerForm *>();
    ASSERT_TRUE(manager);
    manager->findChild<QToolButton *>("InspectUserDBButton")->click();
    const QPointer inspector = static_cast<TCRSInspectorForm *>(manager->findChild<QWidget *>("CRSInspectorForm"));
    ASSERT_TRUE(inspector);
    inspector->SelectCRS(own);
    auto *name = inspector->Inspector->GetShownEditor()->findChild<QLineEdit *>("Name");
    name->setText("Block 9");

    // The frame had no file until now. Getting its first one must keep the open manager and the
    // unsaved name, and let the manager work with the file.
    picker->SetDatabase(working.get());
    EXPECT_TRUE(manager && manager->IsOpen());
    EXPECT_TRUE(manager->findChild<QToolButton *>("InspectWorkingDBButton")->isEnabled());
    EXPECT_TRUE(manager->CreateCRSTab->CreateIn->SelectKind(Kind::Working));
    EXPECT_TRUE(manager->CopyTab->From->SelectKind(Kind::User));

    // A second file is different. The manager goes, but the inspector has an unsaved edit and must
    // stay on the screen with it.
    const auto next = NewFile({});
    picker->SetDatabase(next.get());
    working.reset();
    // Forms closed by deleteLater are destroyed when this event is delivered, so it is sent here
    // instead of waiting for an event loop.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_FALSE(manager);
    ASSERT_TRUE(inspector && inspector->isVisible());
    EXPECT_EQ(name->text(), "Block 9");
    // The answer has to be in place before the closing asks its question.
    desktop.Answer(App::MessageResult::Yes);
    EXPECT_TRUE(CloseOwnedForms(&window));
    EXPECT_TRUE(Holds(Messages(), "Save now?"));
    EXPECT_EQ(user->DAO<CRS>().GetByCode(own)->name, "Block 9");
    // The window is a local and the parent of the frame. Without this, the window would delete the
    // frame at the end of the test, and the fixture's unique_ptr would delete it again.
    picker.reset();
}

} // namespace
