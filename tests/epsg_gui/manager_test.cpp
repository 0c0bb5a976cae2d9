/*
 * Drives the CRS manager window, its lists and the parameter grid through their real controls,
 * then checks the databases, the messages shown and converted coordinates. The tests based on
 * Manager share a fixture that opens the window and keeps pointers to its two creation wizards. A
 * typical run fills a wizard in dependency order (target database, kind or method, then the
 * parameter rows that the method brings), presses "Next" through to the save and transforms a
 * point with what was stored. Answers to dialogs have to be queued in the desktop helper before
 * the click that opens them, because that click does not return until they are closed. The last
 * tests, under the name Lists, need no manager window and work on the search and grid classes
 * directly.
 */
#include "epsg/transformations/custom_concatenated_operation.h"
#include "epsg_gui/lists/parameter_grid.h"
#include "epsg_gui/manager/copy_page.h"
#include "epsg_gui/manager/crs_manager_form.h"
#include "epsg_gui/manager/delete_page.h"
#include "epsg_gui/manager/geo_import_page.h"
#include "epsg_gui/manager/new_crs_wizard.h"
#include "epsg_gui/manager/new_transformation_wizard.h"
#include "epsg_gui/pickers/multi_crs_selection_frame.h"
#include "foundation/sqlite/sqlite.h"
#include "gui/base/list_dialog.h"
#include "gui/controls/tag_combo.h"
#include "tests/epsg/sample_geo_files.h"
#include "tests/epsg_gui/sample_databases.h"
#include "tests/support/full_disk.h"

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>
#include <QTabWidget>

using namespace Domain::EPSG;
using namespace Gui;
using App::MessageResult;

namespace {

using Texts = std::vector<std::string>;

// Adds an open manager window to the database fixture. The mediator is a member of this derived
// class, so it is destroyed before the base class members that its window works on.
class Manager : public CRSWindowsTest {
  protected:
    void SetUp() override {
        CRSWindowsTest::SetUp();
        // A fatal failure in the base SetUp returns only from that function, so this body would
        // still run. Without the check it would open the window with no user database.
        if (user) {
            Open();
        }
    }
    // Can be called again in the middle of a test, after the window has gone with its database.
    // The three cached pointers belong to one window, so they have to be fetched anew together;
    // the old ones must not be used afterwards.
    void Open() {
        mediator.CloseCRSManager();
        mediator.ShowCRSManager(shared->With(working.get()));
        form = mediator.GetForm();
        newCRS = form->CreateCRSTab;
        newShift = form->CreateTransformationTab;
    }

    // Needs the method to be chosen already, since that creates the rows. ASSERT_EQ leaves only
    // this function, so on a wrong count the caller goes on with nothing typed.
    static void Type(ParameterGrid *grid, const Texts &values) {
        ASSERT_EQ(grid->GetRows().size(), values.size());
        for (int row = 0; row < static_cast<int>(values.size()); ++row) {
            grid->SetValue(row, values[row]);
        }
    }
    // Returns the raw text of each row, not the parsed number, so that a change of notation such
    // as "3 E" to "3" would show up in a comparison.
    static Texts Typed(const ParameterGrid *grid) {
        Texts values;
        for (const ParameterRow &row : grid->GetRows()) {
            values.push_back(row.text);
        }
        return values;
    }
    // Presses "Next" up to the last step, and there once more.
    std::string Finish(WizardPage *wizard) {
        // A do loop, because the wizard already stands at step 0 when the first click is due. The
        // click on the last step tries to save and leads back to step 0, after a refusal as well,
        // which is what ends the loop. A wizard held back at a later step would loop forever.
        do {
            wizard->NextButton->click();
        } while (wizard->GetStep() != 0);
        return Messages();
    }
    // The kind comes last here, and callers fill in the fields that depend on it only afterwards.
    void BeginCRS(const char *name, CRSKind kind) {
        form->ShowPage(CRSManagerPage::CreateCRS);
        Choose(newCRS->CreateIn->Selector, Kind::User);
        newCRS->Name->setText(name);
        newCRS->CRSType->SelectByTag(static_cast<int>(kind), 0);
    }
    // Builds a user-made counterpart of ED50 / UTM zone 31N. The base comes from the reference
    // dataset, so saving also has to bring 4230 into the user database.
    void TypeZone31() {
        BeginCRS("Client's grid", CRSKind::Projected);
        Choose(newCRS->BaseGeographicCRS, Kind::Reference, 4230);
        Choose(newCRS->CoordinateSystem, 4400);
        newCRS->CRSProjectionName->setText("TM 3 E");
        Choose(newCRS->CRSProjectionMethod, 9807);
        Type(newCRS->CRSProjectionMethodParameters, Zone31);
    }
    // Source and target are looked up in the user database, so both have to be there before the
    // call. The values must match the method's rows in number and order.
    void TypeShift(int method, int source, int target, const Texts &values) {
        form->ShowPage(CRSManagerPage::CreateTransformation);
        Choose(newShift->CreateIn->Selector, Kind::User);
        Choose(newShift->Method, method);
        Choose(newShift->SourceCRS, source);
        Choose(newShift->TargetCRS, target);
        Type(newShift->Parameters, values);
    }
    // With the newest operation of the user database.
    void ExpectPoint(int source, int target, std::array<double, 2> from, std::array<double, 2> to, double tolerance) {
        // The highest user code belongs to the operation saved last. It is wrapped as the single
        // step of a chain, so that source and target may be projected although the operation
        // itself links their geographic bases, and so that it can also run backwards.
        auto &operations = user->DAO<Operation>();
        const CustomConcatenatedOperation chain({operations.GetByCode(operations.GetHighestUserCode())},
                                                user->DAO<CRS>().GetByCode(source), user->DAO<CRS>().GetByCode(target),
                                                "");
        ASSERT_EQ(chain.GetErrorText(), "");
        // Converts in place: each coordinate is passed as a span of one element, and "from" is a
        // copy, so the caller's point stays as it was.
        chain.TransformAll({&from[0], 1}, {&from[1], 1});
        EXPECT_NEAR(from[0], to[0], tolerance);
        EXPECT_NEAR(from[1], to[1], tolerance);
    }
    // The answers are used up in the order given, one for each question. An empty list stands for
    // a deletion that is refused outright, without asking. The returned text holds the questions
    // as well as the final messages, joined by "|".
    std::string Delete(int crsCode, std::initializer_list<MessageResult> answers) {
        Choose(form->DeleteTab->From->Selector, Kind::User);
        Choose(form->DeleteTab->Items->EntityRow, crsCode);
        for (const MessageResult answer : answers) {
            desktop.Answer(answer);
        }
        form->DeleteTab->Items->Button->click();
        return Messages();
    }

    // Mixes notations on purpose of coverage: hemisphere letters for the angles and a decimal
    // comma in the scale, while NorthSea uses points.
    const Texts Zone31 = {"0 N", "3 E", "0,9996", "500000", "0"};
    const Texts NorthSea = {"-89.5", "-93.8", "-123.1", "0", "0", "-0.156", "1.2"};
    CRSManagerMediator mediator{nullptr};
    // Not owned: these point into the window that Open fetched last, or into the one a test has
    // put in its place.
    TCRSManagerForm *form = nullptr;
    NewCRSWizard *newCRS = nullptr;
    NewTransformationWizard *newShift = nullptr;
};

TEST_F(Manager, WhatIsTypedConvertsAsItsTwinOfTheDataset) {
    TypeZone31();
    EXPECT_EQ(Finish(newCRS), "New CRS \"Client's grid\" successfully created in User DB");
    // After a successful save the wizard starts afresh, with the default name and no method, hence
    // no parameter rows.
    EXPECT_EQ(s(newCRS->Name->text()), "new CRS");
    EXPECT_TRUE(newCRS->CRSProjectionMethodParameters->GetRows().empty());
    // Supplies the target for the check below and, as its base, the 4326 that the shift needs. The
    // base 4230 arrived when the CRS was saved.
    Copy<CRS>(*user, {32631});
    TypeShift(9606, 4230, 4326, NorthSea);
    EXPECT_EQ(Finish(newShift), "New transformation \"new Transformation\" successfully created in User DB");
    // 40000 is the first code given to a user's own entity. The shift moves the point by about
    // 91.34 m to the west and 214.89 m to the south; a swapped or misread parameter would miss the
    // 2 mm tolerance.
    ExpectPoint(40000, 32631, {500000, 6700000}, {499908.663, 6699785.115}, 0.002);
}

// The example of EPSG Guidance Note 7-2.
TEST_F(Manager, ANewUserDefinesABinGrid) {
    BeginCRS("Bins", CRSKind::Engineering);
    Choose(newCRS->EngineeringDatum, Kind::Reference, 9315);
    Choose(newCRS->CoordinateSystem, 1051);
    EXPECT_TRUE(Holds(Finish(newCRS), "successfully"));
    Copy<CRS>(*user, {32631});
    TypeShift(9666, 32631, 40000, {"1", "1", "456781", "5836723", "0.99984", "25", "12.5", "20", "1", "1"});
    // Picks the target once more, this time by its name, which must lead to the same new CRS.
    Search(newShift->TargetCRS, "Bins");
    EXPECT_TRUE(Holds(Finish(newShift), "successfully"));
    // The operation was defined from 32631 to the bin grid and is used backwards here. Bin 300
    // lies 299 steps of 25 m from the origin and bin 247 lies 246 steps of 12.5 m; turned by 20
    // degrees and scaled by 0.99984 this adds 8074.62 to 456781 and 332.90 to 5836723.
    ExpectPoint(40000, 32631, {300, 247}, {464855.62, 5837055.90}, 0.01);
}

TEST_F(Manager, WizardsKeepWhatWasChosenAndTyped) {
    // Both databases need 4230 and 4326, or a change of database would rightly clear the choices.
    // The twin gets code 40000 in each, but as two different CRSs, which the end of the test
    // relies on.
    for (DB *database : {user, working.get()}) {
        Copy<CRS>(*database, {4230, 4326});
        ASSERT_EQ(AddTwin<CRS>(*database, 4277, database == user ? "User's" : "File's"), 40000);
    }
    TypeZone31();
    TypeShift(9606, 4230, 4326, NorthSea);
    // The events run in this order and their effects add up: the deletion needs the copy before
    // it, and "Create In" leaves both wizards on the working file.
    const std::pair<const char *, std::function<void()>> events[] = {
        {"Show deprecated", [&] { form->ShowDeprecatedOption->click(); }},
        {"another database", [&] { Choose(newCRS->BaseGeographicCRS->EntityDB, Kind::User); }},
        {"the extent's database", [&] { Choose(newShift->Info->Extent->EntityDB, Kind::Reference); }},
        {"a copy", [&] { Copy<CRS>(*user, {4171}); }},
        {"a deletion", [&] { user->DAO<CRS>().Delete(4171); }},
        {"cancelled searches", [&] { CancelSearch(newCRS->BaseGeographicCRS), CancelSearch(newShift->SourceCRS); }},
        {"the wheel", [&] { TurnWheel(newCRS->CRSType), TurnWheel(newShift->Method->Entity); }},
        {"Create In",
         [&] {
             Choose(newCRS->CreateIn->Selector, Kind::Working), Choose(newShift->CreateIn->Selector, Kind::Working);
         }},
    };
    for (const auto &[what, happen] : events) {
        SCOPED_TRACE(what);
        happen();
        // Read from the options that a save would use, not from the controls, so a choice that is
        // still displayed but no longer in effect is noticed.
        const CRSOptions crs = newCRS->GetCRSOptions();
        const TransformationOptions shift = newShift->GetTransformationOptions();
        EXPECT_EQ(std::vector({crs.baseCRS.code, crs.coordinateSystem.code, crs.projectionOptions.method.code,
                               shift.method.code, shift.sourceCRS.code, shift.targetCRS.code}),
                  std::vector({4230, 4400, 9807, 9606, 4230, 4326}));
        // The coordinate system has no database choice of its own in this check; it has to follow
        // the one the CRS is created in.
        EXPECT_EQ(crs.coordinateSystem.database, newCRS->CreateIn->GetSelectedDB());
        EXPECT_EQ(Typed(newCRS->CRSProjectionMethodParameters), Zone31);
        EXPECT_EQ(Typed(newShift->Parameters), NorthSea);
    }
    // Code 40000 exists in both databases but names different CRSs. Switching from the working
    // file to the user database therefore has to clear the choice, giving 0, instead of silently
    // taking the other CRS.
    Choose(newShift->SourceCRS, 40000);
    Choose(newShift->CreateIn->Selector, Kind::User);
    EXPECT_EQ(newShift->SourceCRS->GetSelectedCode(), 0);
}

TEST_F(Manager, StepsLinkToTheOpenEnd) {
    Copy<Operation>(*working, {1311, 1149, 1314});
    Copy<Operation>(*user, {1311});
    // "Own" and the twin in the user database both get the first user code, each in its own file,
    // so the code alone cannot tell them apart.
    AddTwin<Operation>(*working, 1149, "Own");
    AddTwin<Operation>(*user, 1314, "Another of that code");
    newShift->TransformationTypeConcat->click();
    Choose(newShift->SourceCRS, 4230);
    Texts offered;
    // Records what the dialog offers, then picks a name from it. For a name that is not offered,
    // find returns the end, the row is past the last one and nothing is selected, so accepting
    // adds no step.
    const auto add = [&](const char *name) {
        desktop.Use<TListDialog>("the steps", [&](TListDialog &dialog) {
            offered.clear();
            for (int row = 0; row < dialog.ListBox->count(); ++row) {
                offered.push_back(s(dialog.ListBox->item(row)->text()));
            }
            dialog.ListBox->setCurrentRow(static_cast<int>(std::ranges::find(offered, name) - offered.begin()));
            dialog.accept();
        });
        newShift->TransformationAddStepBtn->click();
    };
    add("ED50 to WGS 84 (18)");
    // The grid shows the parameters of the step just added, formatted from the stored value.
    EXPECT_EQ(Typed(newShift->Parameters).at(0), "-89.500");
    add("Own"); // backwards, to ETRS89
    add("none");
    // After "Own" the open end is ETRS89, so both transformations between it and WGS 84 are
    // offered, in either direction, while 1311 and 1314 do not touch that CRS.
    EXPECT_EQ(offered, Texts({"ETRS89 to WGS 84 (1)", "Own"}));
    EXPECT_EQ(newShift->GetTransformationOptions().steps.size(), 2U);

    Choose(newShift->CreateIn->Selector, Kind::User);
    // 1311 is the same operation in both databases and stays. "Own" is dropped, because its code
    // belongs to a different operation in the user database.
    ASSERT_EQ(newShift->GetTransformationOptions().steps.size(), 1U);
    Choose(newShift->TargetCRS, 4326);
    EXPECT_TRUE(Holds(Finish(newShift), "successfully"));
    Copy<CRS>(*user, {23031, 32631});
    ExpectPoint(23031, 32631, {500000, 6700000}, {499908.663, 6699785.115}, 0.002);
}

TEST_F(Manager, ARefusedSaveKeepsRowsAndTypedValues) {
    // Makes a locked database fail at once instead of waiting for the lock.
    user->GetSQLite()->ExecuteScalar("pragma busy_timeout = 0");
    TypeZone31();
    const auto expectRefusal = [&](const char *reason) {
        SCOPED_TRACE(reason);
        const std::string message = Finish(newCRS);
        EXPECT_TRUE(Holds(message, "Unable to create new CRS in User DB, error message was:\n\n"));
        EXPECT_TRUE(Holds(message, reason));
        // A save writes the base CRS as well as the new one, so a refusal must undo both and not
        // leave 4230 behind.
        EXPECT_FALSE(user->DAO<CRS>().GetByCode(4230) || user->DAO<CRS>().GetByCode(40000));
        EXPECT_EQ(newCRS->BaseGeographicCRS->GetSelectedCode(), 4230);
        EXPECT_EQ(Typed(newCRS->CRSProjectionMethodParameters).at(1), "3 E");
    };
    {
        ::DB::SQLite other(user->GetFilePath(), ::DB::OpenMode::ReadWrite);
        // Takes the write lock straight away and holds it until the connection is closed at the
        // end of the block.
        other.Execute("begin immediate");
        expectRefusal("locked");
    }
    {
        const FullDisk full(100);
        expectRefusal("disk");
    }
    // With plain degrees as the unit, the "3 E" in that row can no longer be read. The save is
    // refused by the parameter's name until the text becomes "3".
    newCRS->CRSProjectionMethodParameters->SetUnit(1, UnitCode::Degree);
    expectRefusal("Longitude of natural origin");
    newCRS->CRSProjectionMethodParameters->SetValue(1, "3");
    EXPECT_TRUE(Holds(Finish(newCRS), "successfully"));
}

TEST_F(Manager, CopiesAndKeepsTheChoice) {
    CopyPage &page = *form->CopyTab;
    Choose(page.To->Selector, Kind::User);
    Search(page.Items->EntityRow, "23031");
    page.Items->Button->click();
    EXPECT_EQ(Messages(),
              "Successfully imported:\n\nCoordinate Reference System: \"ED50 / UTM zone 31N\" ( code 23031 )");
    // Copying a CRS brings what it is defined by, but not the transformations that merely start
    // from it; those have their own list and button.
    EXPECT_FALSE(user->DAO<Operation>().Exists(1311));
    Search(page.Transformations, "1311");
    page.CopyTransformationButton->click();
    EXPECT_TRUE(user->DAO<Operation>().Exists(1311));
    EXPECT_EQ(page.Items->EntityRow->GetSelectedCode(), 23031);

    // Source and target may not be the same database, so choosing the user database as source
    // pushes the target over to the working file, and the reverse happens two lines on.
    Choose(page.From->Selector, Kind::User);
    EXPECT_EQ(page.To->GetSelectedDB(), working.get());
    Choose(page.To->Selector, Kind::User);
    EXPECT_EQ(page.Items->EntityRow->GetDatabase(), working.get());
    // Reading the messages also clears them, so the check below sees only what the failing import
    // reports.
    Messages();
    const FullDisk full(100);
    Copy<CRS>(*working, {2154});
    page.Items->Button->click();
    EXPECT_TRUE(Holds(Messages(), "Unable to import:"));
    EXPECT_FALSE(user->DAO<CRS>().GetByCode(2154));
}

TEST_F(Manager, DeletesAsAnswered) {
    Copy<CRS>(*user, {23031, 23032, 23033});
    Copy<Operation>(*user, {1311});
    // Reports, in order, the projected CRS 23031, its conversion 16031, the shared base 4230 and
    // the transformation 1311 that starts from that base.
    const auto left = [&] {
        return std::vector({user->DAO<CRS>().Exists(23031), user->DAO<Operation>().Exists(16031),
                            user->DAO<CRS>().Exists(4230), user->DAO<Operation>().Exists(1311)});
    };
    EXPECT_TRUE(Holds(Delete(4230, {}), "cannot be deleted because it is still used by the following:\n\n"
                                        "Coordinate Reference System: 23031 - ED50 / UTM zone 31N\n"));
    // 1311 ends in 4326, so it is named in the question; answering No keeps both.
    EXPECT_TRUE(Holds(Delete(4326, {MessageResult::No}), "Coordinate Operation: 1311"));
    // The second question is about the parts that nothing else uses. Answering No there deletes
    // the CRS but leaves its conversion 16032.
    EXPECT_EQ(Delete(23032, {MessageResult::Yes, MessageResult::No}),
              "The Coordinate Reference System with code 23032 will be deleted, are you sure?|"
              "The following items are used only by this Coordinate Reference System:\n\n"
              "Coordinate Operation: 16032 - UTM zone 32N\n\nDo you wish to delete these as well?");
    EXPECT_TRUE(user->DAO<Operation>().Exists(16032));
    Delete(23033, {MessageResult::Yes, MessageResult::Yes});
    // 23033 is gone, yet the base and 1311 stay, because 23031 still needs that base.
    EXPECT_EQ(left(), std::vector(4, true));
    // 23031 is the last CRS on this base, so a second Yes takes along its conversion, the base,
    // the transformation from it and finally the datum.
    EXPECT_TRUE(Holds(Delete(23031, {MessageResult::Yes, MessageResult::Yes}), "Coordinate Operation: 1311"));
    EXPECT_EQ(left(), std::vector(4, false));
    EXPECT_FALSE(user->DAO<Datum>().Exists(6230));

    // The base has to stay, since its transformation is a step of another.
    Copy<CRS>(*user, {27700});
    Copy<Operation>(*user, {1314});
    AddTwin<Operation>(*user, 1311, "Chain", [&](Operation &chain) {
        chain.type = CoordOpType::ConcatenatedOperation;
        chain.steps = {user->DAO<Operation>().GetByCode(1314)};
    });
    EXPECT_TRUE(Holds(Delete(27700, {MessageResult::Yes, MessageResult::Yes}), "not all of its parts"));
}

TEST_F(Manager, ImportsAGeoFileOrSaysWhyNot) {
    GeoImportPage &page = *form->ImportGeoFileTab;
    // The answer to the file dialog has to be in place before the button opens it.
    desktop.ChooseFile(folder.Write("osgb.geo", Samples::GeoFiles().front().Text()));
    page.ImportGeoOpenFileButton->click();
    EXPECT_EQ(s(page.GeographicCRSName->text()), "OSGB 36");
    page.ProjectedCRSName->setText("Our grid");
    page.ImportGeoImportButton->click();
    EXPECT_TRUE(Holds(Messages(), "Geo file successfully imported"));
    // The list on another page already holds the imported CRS, so it was refreshed without
    // reopening the window.
    EXPECT_EQ(form->DeleteTab->Items->EntityRow->Entity->GetSummaries().back().name, "Our grid");

    desktop.ChooseFile(folder.Write("letter.geo", "Dear client\n"));
    page.ImportGeoOpenFileButton->click();
    page.ImportGeoImportButton->click();
    EXPECT_TRUE(Holds(Messages(), "letter.geo\n\nthis is no geodetic parameter file"));
}

TEST_F(Manager, GoesWithItsDatabaseEvenDuringAQuestion) {
    // QPointer turns null when the widget is destroyed, which makes the deletion of the window
    // visible without touching a dangling pointer.
    const QPointer<QWidget> first = form;
    desktop.Use<QMessageBox>("the question", [&](QMessageBox &box) {
        working.reset();
        // Lets the event loop run while the question is still open, so the closing takes effect
        // before Yes is pressed and the interrupted click handler resumes.
        QTest::qWait(1);
        box.button(QMessageBox::Yes)->click();
    });
    form->DeleteTab->Items->Button->click();
    EXPECT_FALSE(mediator.GetForm());
    // The mediator lets go of the window at once, but the widget itself may be destroyed only when
    // events are processed, hence the wait.
    EXPECT_TRUE(QTest::qWaitFor([&] { return first.isNull(); }));

    working = NewFile({4326});
    Open();
    desktop.Use<TEntitySearchDialog>("the search", [&](auto &) { working.reset(); });
    form->DeleteTab->Items->EntityRow->EntitySelectButton->click();
    EXPECT_FALSE(mediator.GetForm());

    Open();
    // Without a working file, new entities go to the user database, and copying from it is
    // disabled because no other target remains.
    EXPECT_EQ(newCRS->CreateIn->GetSelectedDB(), user);
    EXPECT_FALSE(form->CopyTab->From->Selector->GetButton(Kind::User)->isEnabled());
}

TEST_F(Manager, ANewTransformationIsChosenOnlyWhenAskedFor) {
    Copy<CRS>(*user, {4230, 4326});
    TMultiCRSSelectionFrame picker({}, folder.Path(), nullptr);
    picker.SetParms({23031, 0, 32631, 0, 1133, 0});
    for (QPushButton *button : {picker.CRSManagerButton, picker.NewTransformationButton}) {
        // On the second round this also proves that the transformation saved through the plain
        // manager button did not replace the chosen 1133.
        EXPECT_EQ(picker.GetParms().OpCode, 1133);
        button->click();
        // The picker opens a window of its own. The fixture's pointers are redirected to it, since
        // TypeShift works through them.
        form = picker.findChild<TCRSManagerForm *>();
        newShift = form->CreateTransformationTab;
        if (button == picker.NewTransformationButton) {
            // The projected pair 23031 and 32631 is offered as its geographic bases, between which
            // a datum transformation is defined.
            EXPECT_EQ(newShift->SourceCRS->GetSelectedCode(), 4230);
            EXPECT_EQ(newShift->TargetCRS->GetSelectedCode(), 4326);
        }
        TypeShift(9606, 4230, 4326, NorthSea);
        if (button == picker.NewTransformationButton) {
            desktop.Answer(MessageResult::Yes); // the name is there already
        }
        Finish(newShift);
    }
    EXPECT_EQ(picker.GetParms().OpCode, user->DAO<Operation>().GetHighestUserCode());
    // Codes are unique only within one database, so the source has to change together with the
    // code.
    EXPECT_EQ(picker.GetParms().OpDBSource, 1);
}

TEST_F(Manager, RefusesValuesThatAreNoNumbers) {
    const ParmOptions unreadable[] = {{"500 000", 9001}, {"500000m", 9001}, {"3 E", 9102}, {"N", 9108},
                                      {"3 O", 9108},     {"one", 0},        {" ", 0}};
    Copy<CRS>(*user, {4230, 4326});
    CRSManager manager;
    TransformationOptions options;
    options.sourceCRS = {4230, user};
    options.targetCRS = {4326, user};
    options.method = {MethodCode::LongitudeRotation, user};
    // Saves without the wizard, one bad value at a time. Each refusal must name the parameter and
    // store nothing, so the highest user code stays 0.
    for (const ParmOptions &value : unreadable) {
        options.parameters = {{ParmCode::LongitudeOffset, value}};
        EXPECT_FALSE(manager.SaveNewTransformation(*user, options)) << value.value;
        EXPECT_TRUE(Holds(manager.GetErrorText(), "Longitude offset"));
        EXPECT_EQ(user->DAO<Operation>().GetHighestUserCode(), 0);
    }
    // The same options succeed once the value is readable; a decimal comma counts, so "0,5" is
    // stored as 0.5.
    options.parameters = {{ParmCode::LongitudeOffset, {"0,5", 0}}};
    ASSERT_TRUE(manager.SaveNewTransformation(*user, options));
    EXPECT_EQ(options.newTransformation->parmValues.at(0).value, 0.5);
}

TEST_F(Manager, FitsTheScreen) {
    TypeZone31();
    Copy<CRS>(*user, {4230, 4326});
    TypeShift(9606, 4230, 4326, NorthSea);
    // Clicked before the pictures are taken, so that its effect on the layout counts in them and
    // in the height check at the end.
    newCRS->CRSInfo->findChild<QToolButton *>("MetaDataDropDown")->click();
    for (int page = 1; page < form->MainPageControl->count(); ++page) {
        form->MainPageControl->setCurrentIndex(page);
        TestDesktop::SavePicture(*form, "crs_manager_" + std::to_string(page));
    }
    form->ShowPage(CRSManagerPage::CreateCRS);
    // Steps by hand instead of through Finish, because each step needs its own picture.
    for (int step = 1; step <= 3; ++step) {
        newCRS->NextButton->click();
        TestDesktop::SavePicture(*form, "crs_manager_3_" + std::to_string(step));
    }
    EXPECT_LE(form->height(), 700);
}

using Lists = CRSWindowsTest;

TEST_F(Lists, SearchFindsByKindExtentTextAndUse) {
    const auto codes = [](const EntitySummaries &rows) {
        std::vector<int> found;
        std::ranges::transform(rows, std::back_inserter(found), &EPSG::EntitySummary::code);
        return found;
    };
    DB &dataset = *shared->With(nullptr).reference;
    EntitySearch search(CRSSearchKind::ProjectedOrGeographic2D, dataset, false);
    EXPECT_EQ(search.GetSelectionEntries(), Texts({"GEOGRAPHIC 2D", "PROJECTED", "RECENTLY USED", "ALL"}));
    const int own = AddTwin<CRS>(*user, 23031, "Own");
    // The last code added is the most recent. own + 1 does not exist yet and 5714 is not of the
    // kind searched for first, so each search has codes to leave out.
    for (const int code : {own + 1, own, 4230, 5714, 32631}) {
        search.AddRecentCode(code);
    }
    const EntitySearch inUserDB(CRSSearchKind::Any, *user, false);
    // Newest first: 32631, then 4230. 5714 is skipped for its kind and the two user codes are not
    // in the dataset.
    EXPECT_EQ(codes(search.Search(0, "")), std::vector({32631, 4230}));
    EXPECT_EQ(codes(inUserDB.Search(0, "")), std::vector({4230, own}));
    EXPECT_EQ(codes(search.Search(0, "")), std::vector({32631, 4230})) << "each leaves the other's codes";
    // The new twin receives the number that was noted as recent before it existed. It must not
    // appear as recently used on the strength of that old entry.
    ASSERT_EQ(AddTwin<CRS>(*user, 23031, "Never used"), own + 1);
    EXPECT_EQ(codes(inUserDB.Search(0, "")), std::vector({4230, own}));

    search.SetSelection(1);
    EXPECT_EQ(codes(search.Search(0, "ed50 / utm zone 31")), std::vector({23031}));
    // "3263" alone would also fit the neighbouring zones; the extent narrows the result to 32631.
    EXPECT_EQ(codes(search.Search(dataset.DAO<CRS>().GetByCode(32631)->extent->code, "3263")), std::vector({32631}));

    EntitySearch shifts(CoordOpSearchKind::TransformationOrConcatenated, dataset, true);
    shifts.SetSelection(shifts.GetAllIndex());
    EXPECT_EQ(codes(shifts.Search(0, "16031")), std::vector<int>()) << "a conversion";
    EXPECT_EQ(codes(shifts.Search(0, "8653")), std::vector({8653}));

    TEntitySearchDialog dialog(nullptr, "Search", {CoordOpSearchKind::Any, dataset, false});
    dialog.show();
    // The CRS codes noted above do not count here, since the dialog searches for operations.
    EXPECT_TRUE(dialog.NothingRecentLabel->isVisible());
    dialog.accept();
    // Accepting with nothing selected shows a message and keeps the dialog open.
    EXPECT_TRUE(dialog.isVisible());
    EXPECT_TRUE(Holds(Messages(), "selected"));
}

TEST_F(Lists, OnlyAnEditorsGridConverts) {
    Copy<Operation>(*user, {16031});
    for (const auto use : {ParameterGrid::Use::Wizard, ParameterGrid::Use::Editor}) {
        ParameterGrid grid(use);
        grid.SetDB(user);
        grid.ShowOperation(16031);
        grid.show();
        const auto shown = grid.GetRows();
        grid.SetUnit(1, UnitCode::DegreeMinuteSecondHemisphere);
        // Changing the unit converts the value only in the editor, so 3 degrees is rewritten in
        // the new notation; in the wizard the typed text stays and merely gets another unit.
        EXPECT_EQ(grid.GetRows()[1].text, use == ParameterGrid::Use::Editor ? "003 00 00.000000 E" : shown[1].text);

        grid.FocusCell(ParameterGrid::ValueColumn, 4);
        // The first key goes to the grid and opens the cell's editor, the rest has to go to that
        // editor. Row 4 of the grid is parameter row 3, as the header takes row 0.
        QTest::keyClicks(&grid, "6");
        QTest::keyClicks(grid.findChild<QLineEdit *>(), "00 000");
        std::vector<CoordOpParmVal> values;
        std::string unreadable;
        EXPECT_FALSE(grid.ReadValues(values, unreadable)) << "while the cell is still open";
        EXPECT_EQ(unreadable, "False easting");
        // Changing the unit closes the open cell and takes over its text. "600 000" stays as typed
        // in both uses, even where the editor would otherwise convert.
        grid.SetUnit(3, 9002);
        EXPECT_EQ(grid.GetRows()[3].text, "600 000");
    }
}

} // namespace
