/*
 * Drives the windows that show and edit EPSG records as a user would and checks both what they
 * display and what reaches the tables. A typical test copies some records into the user database,
 * opens an editor with Open, fills controls with Enter, saves, and compares two Dumps of the file
 * with Differences, so that a write to the wrong column shows as well. Message boxes and modal
 * dialogs take their replies from desktop, which has to be told before the step that raises them.
 * Messages() hands over the texts shown since it was last asked, and an empty result proves that
 * nobody was disturbed.
 */
#include "epsg/manager/epsg_integrity_checker.h"
#include "epsg_gui/inspector/crs_inspector_form.h"
#include "epsg_gui/inspector/crs_inspector_frame.h"
#include "epsg_gui/lists/parameter_grid.h"
#include "epsg_gui/pickers/crs_selection_frame.h"
#include "epsg_gui/records/db_form.h"
#include "epsg_gui/records/db_form_factory.h"
#include "epsg_gui/records/integrity_check_details_form.h"
#include "epsg_gui/records/world_map.h"
#include "foundation/sqlite/sqlite.h"
#include "gui/base/list_dialog.h"
#include "gui/controls/image_widget.h"
#include "tests/epsg_gui/sample_databases.h"

#include <map>
#include <set>

#include <QCheckBox>
#include <QDateEdit>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPointer>
#include <QPushButton>
#include <QTreeWidget>
#include <sqlite3.h>

namespace {

using namespace Domain::EPSG;
using App::MessageResult;
using Gui::DBForm;
using Type = EntityType;

// "table/key/column" to its text, read past the program's table access. NULL, 0 and an empty text are left out.
using Cells = std::map<std::string, std::string>;

// Opens a second, read-only connection, so it sees what has been committed and not what sits in a
// cache or an open transaction. A cell's key looks like
// "epsg_coordoperationparamvalue/1311.8605/parameter_value".
Cells Dump(const EPSG_DB &database) {
    sqlite3 *connection = nullptr;
    EXPECT_EQ(sqlite3_open_v2(database.GetFilePath().c_str(), &connection, SQLITE_OPEN_READONLY, nullptr), SQLITE_OK);
    const auto forEachRow = [&](const std::string &sql, const std::function<void(sqlite3_stmt *)> &use) {
        sqlite3_stmt *query = nullptr;
        EXPECT_EQ(sqlite3_prepare_v2(connection, sql.c_str(), -1, &query, nullptr), SQLITE_OK) << sql;
        while (sqlite3_step(query) == SQLITE_ROW) {
            use(query);
        }
        sqlite3_finalize(query);
    };
    const auto textOf = [](sqlite3_stmt *row, int column) -> std::string {
        // Seventeen significant digits tell any two doubles apart, while SQLite's own conversion
        // to text rounds further and could hide a small change. The type is asked before the text,
        // because reading a column as text may convert it.
        if (sqlite3_column_type(row, column) == SQLITE_FLOAT) {
            return s(QString::number(sqlite3_column_double(row, column), 'g', 17));
        }
        const unsigned char *text = sqlite3_column_text(row, column);
        return text ? reinterpret_cast<const char *>(text) : "";
    };
    Cells cells;
    forEachRow("select name from sqlite_master where type = 'table'", [&](sqlite3_stmt *tables) {
        const std::string table = textOf(tables, 0);
        // Values and steps are written anew with their operation.
        const std::string key = table == "epsg_coordoperationparamvalue" ? "coord_op_code || '.' || parameter_code"
                                : table == "epsg_coordoperationpath" ? "concat_operation_code || '.' || op_path_step"
                                                                     : "rowid";
        forEachRow("select " + key + ", * from " + table, [&](sqlite3_stmt *row) {
            // Column 0 is the key that the query puts in front, so the table's own columns start
            // at 1.
            for (int column = 1; column < sqlite3_column_count(row); ++column) {
                if (const std::string text = textOf(row, column); !text.empty() && text != "0") {
                    cells[table + "/" + textOf(row, 0) + "/" + sqlite3_column_name(row, column)] = text;
                }
            }
        });
    });
    sqlite3_close(connection);
    return cells;
}

// The columns of the cells that differ, by name; a table that has gained a row stands there as "+table".
std::string Differences(const Cells &before, const Cells &after) {
    // A multiset, so a column that changed in two rows is named twice. It also fixes the order:
    // names are sorted, and those with a plus come first, as in "+epsg_scope scope_code".
    std::multiset<std::string> names;
    std::set<std::string> cells;
    Cells differing;
    // Compares pairs of cell and text. A changed cell is in the result of both sides, once with
    // the old text and once with the new, but the map it goes into keeps one entry per cell.
    std::ranges::set_symmetric_difference(before, after, std::inserter(differing, differing.end()));
    for (const auto &[cell, text] : differing) {
        const std::string row = cell.substr(0, cell.rfind('/') + 1);
        // Looks for the first cell at or after "table/key/". If it starts with that prefix, the
        // row existed before and the column is named. Otherwise the row is new and counts once,
        // however many cells it has. Cells of a deleted row are found too and appear by column.
        const auto old = before.lower_bound(row);
        if (old != before.end() && old->first.starts_with(row)) {
            names.insert(cell.substr(row.size()));
        } else if (cells.insert(row).second) {
            names.insert("+" + cell.substr(0, cell.find('/')));
        }
    }
    std::string text;
    for (const std::string &name : names) {
        text += (text.empty() ? "" : " ") + name;
    }
    return text;
}

// Throws instead of returning null, so a renamed control fails the test with its name and not with
// a crash. The search includes nested children.
template <class Control = QWidget> Control *Find(QWidget *form, const char *name) {
    Control *control = form->findChild<Control *>(name);
    if (!control) {
        throw std::logic_error(std::string("no control ") + name);
    }
    return control;
}

// A text, or the code or index of a list's entry.
void Enter(QWidget *form, const char *name, const std::string &text) {
    QWidget *control = Find(form, name);
    // Setting a value from code works on disabled and read-only controls too. Without this check a
    // test could change what a user cannot.
    EXPECT_TRUE(control->isEnabled() && !control->property("readOnly").toBool()) << name;
    // Asked before the plain combo box, because here the text is an entity's code and there it is
    // an index. A code that the list lacks has no index and is reported.
    if (auto *list = qobject_cast<Gui::EntityCombo *>(control)) {
        EXPECT_GE(list->IndexOfCode(std::stoi(text)), 0) << name << " lacks " << text;
        list->setCurrentIndex(list->IndexOfCode(std::stoi(text)));
    } else if (auto *combo = qobject_cast<QComboBox *>(control)) {
        combo->setCurrentIndex(std::stoi(text));
        // Qt emits activated for a choice made by the user but not for setCurrentIndex, so the
        // signal is sent by hand for the handlers that wait for it.
        emit combo->activated(combo->currentIndex());
    } else if (auto *date = qobject_cast<QDateEdit *>(control)) {
        date->setDate(QDate::fromString(q(text), Qt::ISODate));
    } else if (auto *grid = qobject_cast<Gui::ParameterGrid *>(control)) {
        // Row 1 is the second parameter. For operation 1311 that is the Y translation.
        grid->SetValue(1, text);
    } else {
        control->setProperty(control->inherits("QLineEdit") ? "text" : "plainText", q(text));
    }
}

std::string TextOf(QWidget *form, const char *name) { return s(Find(form, name)->property("text").toString()); }
// click() does nothing on a disabled button, so a test that depends on the press has to check its
// effect.
void Press(QWidget *form, const char *name) { Find<QAbstractButton>(form, name)->click(); }

// Widgets released with deleteLater survive processEvents, so their deletion is forced here. After
// that a QPointer to a closed window is null and can be tested.
void Settle() {
    QCoreApplication::processEvents();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

class EditorsTest : public CRSWindowsTest {
  protected:
    DBForm *Open(Type type, int code, EPSG_DB *database = nullptr) {
        DBForm *editor = Gui::DBFormFactory::CreateEditor(type, &owner, code, database ? database : user);
        if (!editor) {
            throw std::logic_error("no editor for " + std::to_string(code));
        }
        editor->show();
        return editor;
    }
    void Import(Type type, int code) { EXPECT_EQ(Importer(*reference, *user).Import(code, type), code); }
    // Writes past the table access classes, whose caches would go on serving the old entities if
    // they were not cleared.
    void Sql(const std::string &sql) {
        user->GetSQLite()->Execute(sql);
        user->ClearCaches();
    }
    static int RowOf(const Gui::TCRSInspectorFrame &inspector, Type type) {
        const auto &rows = inspector.GetRows();
        // Gives the number of rows if no row has the type, so callers ask for types that the tree
        // is known to show.
        return static_cast<int>(std::ranges::find(rows, type, &TreeNode::entityType) - rows.begin());
    }

    // Parent of the editors. Being a member of the derived class, it is destroyed before anything
    // the base class holds, so editors that a test leaves open go first.
    QWidget owner;
};

TEST_F(EditorsTest, ChangingOneTextOfAnAwkwardRecordChangesOneCell) {
    const std::pair<Type, int> records[] = {
        {Type::Ellipsoid, 7008},     {Type::Ellipsoid, 7035},   {Type::Ellipsoid, 7030},   {Type::Datum, 6326},
        {Type::Datum, 1165},         {Type::Datum, 5100},       {Type::CoordOp, 10101},    {Type::CoordOp, 19914},
        {Type::CoordOp, 1146},       {Type::CoordOp, 15753},    {Type::CoordOp, 15933},    {Type::CoordOp, 8569},
        {Type::CoordOp, 9703},       {Type::CoordRefSys, 9895}, {Type::CoordRefSys, 7405}, {Type::CoordRefSys, 4326},
        {Type::PrimeMeridian, 8902}, {Type::UOM, 9003},         {Type::UOM, 9110},         {Type::CoordSys, 4400},
        {Type::CoordAxisName, 9906}};
    {
        // One transaction for the whole set spares a commit per record. An import can bring in
        // related records, hence the Exists check before the next.
        EPSG_Transaction transaction(*user);
        for (const auto &[type, code] : records) {
            if (!user->GetDAO(type)->Exists(code)) {
                Import(type, code);
            }
        }
        Import(Type::CoordOpMethod, 1038);
        transaction.Commit();
    }
    // The method code is stored with the operation and again with each of its parameter values, so
    // both tables have to be changed to keep them consistent.
    Sql("update epsg_coordoperation set coord_op_method_code = 1038 where coord_op_code = 1146");
    Sql("update epsg_coordoperationparamvalue set coord_op_method_code = 1038 where coord_op_code = 1146");
    Sql("update epsg_datum set ellipsoid_code = null, prime_meridian_code = null where datum_code = 6326");
    // An empty date, a CR LF in the remarks and a name of 200 characters are things a control may
    // tidy up or cut short. If one did, its column would turn up beside change_id below.
    Sql("update epsg_coordinatereferencesystem set revision_date = '', remarks = 'a' || char(13, 10) || 'b', "
        "coord_ref_sys_name = '" +
        std::string(200, 'n') + "' where coord_ref_sys_code = 7405");
    for (const auto &[type, code] : records) {
        SCOPED_TRACE(code);
        const Cells before = Dump(*user);
        DBForm *editor = Open(type, code);
        // Filling the controls must not count as an edit, or closing a record that was merely
        // looked at would raise a question.
        EXPECT_TRUE(editor->IsUnchanged());
        Enter(editor, "ChangeId", "changed");
        EXPECT_TRUE(editor->ValidateAndSave());
        EXPECT_TRUE(editor->IsUnchanged());
        EXPECT_EQ(Differences(before, Dump(*user)), "change_id");
        EXPECT_EQ(Messages(), "");
        delete editor;
    }
}

TEST_F(EditorsTest, EachControlWritesItsOwnColumn) {
    Copy<CRS>(*user, {23031, 32632, 7405, 5714, 4807, 4267});
    Copy<Operation>(*user, {1311, 15753});
    Import(Type::Extent, 1175);
    // The rows build on each other, as the database is not reset between them. For datum 6230 the
    // kind comes last, because changing it also alters the ellipsoid and prime meridian that
    // earlier rows set. Flattening and semi-minor axis depend on each other: a flattening for 7008
    // changes its semi-minor axis too, while a semi-minor axis typed for 7022, which has a
    // flattening, is not stored. A new scope text adds a row to epsg_scope and points to it.
    const struct {
        Type type;
        int code;
        const char *control;
        const char *text;
        const char *columns;
    } cases[] = {{Type::CoordRefSys, 23031, "Name", "Mine", "coord_ref_sys_name"},
                 {Type::CoordRefSys, 23031, "Deprecated", "1", "deprecated"},
                 {Type::CoordRefSys, 23031, "Remarks", "r", "remarks"},
                 {Type::CoordRefSys, 23031, "InformationSource", "i", "information_source"},
                 {Type::CoordRefSys, 23031, "DataSource", "d", "data_source"},
                 {Type::CoordRefSys, 23031, "RevisionDate", "2001-02-03", "revision_date"},
                 {Type::CoordRefSys, 23031, "Extent", "1175", "extent_code"},
                 {Type::CoordRefSys, 23031, "Scope", "Survey 7", "+epsg_scope scope_code"},
                 {Type::CoordRefSys, 23031, "SourceCRS", "4326", "base_crs_code"},
                 {Type::CoordRefSys, 23031, "Projection", "16032", "projection_conv_code"},
                 {Type::CoordRefSys, 4807, "CoordSys", "6422", "coord_sys_code"},
                 {Type::CoordRefSys, 4807, "Datum", "6230", "datum_code"},
                 {Type::CoordRefSys, 7405, "HCompoundCRS", "32632", "cmpd_horizcrs_code"},
                 {Type::CoordRefSys, 7405, "VCompoundCRS", "5714", "cmpd_vertcrs_code"},
                 {Type::CoordOp, 1311, "Version", "v2", "coord_tfm_version"},
                 {Type::CoordOp, 1311, "SourceCRS", "4267", "source_crs_code"},
                 {Type::CoordOp, 1311, "TargetCRS", "4807", "target_crs_code"},
                 {Type::CoordOp, 1311, "Extent", "1175", "extent_code"},
                 {Type::CoordOp, 1311, "Scope", "Survey 8", "+epsg_scope scope_code"},
                 {Type::CoordOp, 1311, "Grid", "-93,9", "parameter_value"},
                 {Type::CoordOp, 15753, "SourceUOM", "9001", "uom_code_source_coord_diff"},
                 {Type::CoordOp, 15753, "TargetUOM", "9001", "uom_code_target_coord_diff"},
                 {Type::Datum, 6230, "Origin", "here", "origin_description"},
                 {Type::Datum, 6230, "PublicationDate", "1951", "publication_date"},
                 {Type::Datum, 6230, "Ellipsoid", "7008", "ellipsoid_code"},
                 {Type::Datum, 6230, "PrimeMeridian", "8903", "prime_meridian_code"},
                 {Type::Datum, 6230, "Extent", "1175", "extent_code"},
                 {Type::Datum, 6230, "AnchorEpoch", "2010.5", "anchor_epoch"},
                 {Type::Datum, 6230, "Type", "1", "datum_type ellipsoid_code prime_meridian_code"},
                 {Type::Ellipsoid, 7008, "SMinA", "6356583.9", "semi_minor_axis"},
                 {Type::Ellipsoid, 7008, "SMA", "6378206.4000005", "semi_major_axis"},
                 {Type::Ellipsoid, 7008, "InvFlattening", "295", "inv_flattening semi_minor_axis"},
                 {Type::Ellipsoid, 7022, "SMinA", "6356000", ""},
                 {Type::Ellipsoid, 7022, "InvFlattening", "", "inv_flattening semi_minor_axis"},
                 {Type::Ellipsoid, 7022, "UOM", "9002", "uom_code"},
                 {Type::PrimeMeridian, 8903, "GLon", "2.6", "greenwich_longitude"},
                 {Type::PrimeMeridian, 8903, "UOM", "9102", "uom_code"},
                 {Type::UOM, 9002, "FactorB", "0.3", "factor_b"},
                 {Type::UOM, 9002, "FactorC", "2", "factor_c"},
                 {Type::UOM, 9002, "Target", "9201", "target_uom_code"},
                 {Type::UOM, 9002, "Type", "2", "unit_of_meas_type"},
                 {Type::CoordSys, 4400, "LongName", "Mine", "coord_sys_name"},
                 {Type::CoordSys, 4400, "Type", "11", "coord_sys_type"},
                 {Type::CoordSys, 4400, "Dimension", "0", "dimension"},
                 {Type::CoordAxis, 1, "Name", "9901", "coord_axis_name_code"},
                 {Type::CoordAxis, 1, "Orientation", " west", "coord_axis_orientation"},
                 {Type::CoordAxis, 1, "Abbreviation", "W", "coord_axis_abbreviation"},
                 {Type::CoordAxis, 1, "UOM", "9002", "uom_code"},
                 {Type::CoordAxis, 1, "Order", "3", "coord_axis_order"},
                 {Type::CoordAxisName, 9906, "Description", "d", "description"}};
    // SQLite then no longer waits for the disk at each commit, which adds up over so many saves.
    // Surviving a power failure is of no interest here.
    user->GetSQLite()->Execute("pragma synchronous = off");
    Cells before = Dump(*user);
    for (const auto &[type, code, control, text, columns] : cases) {
        SCOPED_TRACE(std::to_string(code) + " " + control);
        DBForm *editor = Open(type, code);
        Enter(editor, control, text);
        EXPECT_FALSE(editor->IsUnchanged());
        EXPECT_TRUE(editor->ValidateAndSave());
        EXPECT_TRUE(editor->IsUnchanged());
        const Cells after = Dump(*user);
        // exchange passes on the old state and keeps the new one as the start of the next case,
        // which saves a second Dump per case.
        EXPECT_EQ(Differences(std::exchange(before, after), after), columns);
        delete editor;
    }
    EXPECT_EQ(Messages(), "");
    // The grid was given "-93,9", so a decimal comma is read like a point.
    EXPECT_EQ(user->DAO<Operation>().GetByCode(1311)->FindParmValue(ParmCode::YTranslation)->value, -93.9);
    EXPECT_EQ(user->DAO<CRS>().GetByCode(23031)->GetScopeText(), "Survey 7");
    EXPECT_EQ(user->DAO<Ellipsoid>().GetByCode(7008)->inverseFlattening, 295);
}

TEST_F(EditorsTest, RecordsOfTheDatasetOpenUnchangedAndReadOnly) {
    for (const Type type : {Type::CoordAxis, Type::CoordAxisName, Type::CoordOp, Type::CoordOpMethod, Type::CoordOpParm,
                            Type::CoordRefSys, Type::CoordSys, Type::Datum, Type::Ellipsoid, Type::Extent,
                            Type::PrimeMeridian, Type::UOM}) {
        std::vector<EntitySummary> rows;
        reference->GetDAO(type)->GetAllSummaries(rows);
        ASSERT_FALSE(rows.empty());
        // The step limits the test to six records per type, spread over the list. With 100 rows it
        // is 17, which gives the indexes 0, 17, 34, 51, 68 and 85.
        for (std::size_t index = 0; index < rows.size(); index += rows.size() / 6 + 1) {
            DBForm *editor = Open(type, rows[index].code, reference.get());
            EXPECT_TRUE(editor->IsUnchanged()) << rows[index].code;
            for (const QLineEdit *edit : editor->findChildren<QLineEdit *>()) {
                EXPECT_TRUE(edit->isReadOnly() || !edit->isVisible()) << s(edit->objectName());
            }
            for (const QComboBox *list : editor->findChildren<QComboBox *>()) {
                EXPECT_TRUE(!list->isEnabled() || !list->isVisible() || list->objectName() == "Step");
            }
            if (index == 0) {
                EXPECT_FALSE(Find(editor, "PreviousBtn")->isEnabled());
                TestDesktop::SavePicture(*editor, s(editor->objectName()));
            }
            delete editor;
        }
    }
    EXPECT_EQ(Messages(), "");
    // Neither call may open a window: there is no editor for scopes, and 4326 is the code of a CRS
    // and not of a datum.
    EXPECT_FALSE(Gui::DBFormFactory::ShowEditor(Type::Scope, &owner, 1024, reference.get()));
    EXPECT_FALSE(Gui::DBFormFactory::ShowEditor(Type::Datum, &owner, 4326, reference.get()));
}

TEST_F(EditorsTest, RefusesTextThatIsNoNumber) {
    Copy<Operation>(*user, {1311});
    Copy<CRS>(*user, {23031});
    const std::tuple<Type, int, const char *, const char *> cases[] = {
        {Type::CoordOp, 1311, "Grid", "Y-axis translation"},
        {Type::Ellipsoid, 7022, "SMA", "Semi-major Axis"},
        {Type::Datum, 6230, "AnchorEpoch", "Anchor Epoch"},
        {Type::UOM, 9001, "FactorB", "Factor B"},
        {Type::CoordAxis, 1, "Order", "Order"},
        {Type::PrimeMeridian, 8901, "GLon", "Longitude"}};
    const Cells before = Dump(*user);
    for (const auto &[type, code, control, name] : cases) {
        DBForm *editor = Open(type, code);
        // The blank is the trap: a parser that stops at the first odd character would read 500 and
        // store it. The message must name the field, which for the grid is the name of the
        // parameter.
        Enter(editor, control, "500 000");
        EXPECT_FALSE(editor->ValidateAndSave());
        EXPECT_TRUE(Holds(Messages(), name));
    }
    EXPECT_EQ(Differences(before, Dump(*user)), "");
}

TEST_F(EditorsTest, AnotherKindOrMethodDropsWhatItHasNoUseFor) {
    Copy<CRS>(*user, {23031});
    DBForm *editor = Open(Type::CoordRefSys, 23031);
    // Turns a projected CRS into a kind with a datum and a coordinate system of its own. The codes
    // of base CRS and projection must then be stored as 0, or the record would describe two kinds
    // at once.
    Enter(editor, "Type", "3");
    EXPECT_FALSE(Find(editor, "Projection")->isVisible());
    Enter(editor, "CoordSys", "6422");
    Enter(editor, "Datum", "6230");
    EXPECT_TRUE(editor->ValidateAndSave());
    const CRS &crs = *user->DAO<CRS>().GetByCode(23031);
    EXPECT_EQ(std::tuple(crs.coordSysCode, crs.datumCode, crs.baseCRSCode, crs.projectionCode),
              std::tuple(6422, 6230, 0, 0));

    Copy<Operation>(*user, {15753});
    editor = Open(Type::CoordOp, 15753);
    // Method 9603 takes three translations. The values and the units for coordinate differences
    // that 15753 has from its old method must not be carried over, hence 3 values and a unit code
    // of 0.
    Enter(editor, "Method", "9603");
    for (int index = 0; index < 3; ++index) {
        Find<Gui::ParameterGrid>(editor, "Grid")->SetValue(index, "7");
    }
    EXPECT_TRUE(editor->ValidateAndSave());
    const Operation &operation = *user->DAO<Operation>().GetByCode(15753);
    EXPECT_EQ(std::tuple(operation.methodCode, operation.sourceDiffUOMCode, operation.parmValues.size()),
              std::tuple(9603, 0, 3u));

    Import(Type::Datum, 6326);
    editor = Open(Type::Datum, 6326);
    EXPECT_FALSE(Find(editor, "Ellipsoid")->isEnabled()); // an ensemble has its first member's
    Enter(editor, "Type", "0");
    EXPECT_TRUE(editor->ValidateAndSave());
    EXPECT_EQ(user->DAO<Datum>().GetByCode(6326)->ellipsoidCode, 7030);
}

TEST_F(EditorsTest, AStepIsAddedAtTheOpenEndOfTheChain) {
    Copy<Operation>(*user, {8569, 1173}); // ED50 to WGS 84 in two steps; NAD27 to WGS 84
    DBForm *editor = Open(Type::CoordOp, 8569);
    // The reply is registered before the button is pressed, because the press returns only after
    // the modal dialog has closed. Finding the name in the list also proves that the editor offers
    // this step at the present end of the chain.
    const auto addStep = [&](int code) {
        desktop.Use<TListDialog>("the steps", [&](TListDialog &dialog) {
            const auto found =
                dialog.ListBox->findItems(q(user->DAO<Operation>().GetByCode(code)->name), Qt::MatchExactly);
            ASSERT_EQ(found.size(), 1) << code;
            dialog.ListBox->setCurrentItem(found.front());
            dialog.accept();
        });
        Press(editor, "AddStepBtn");
    };
    Copy<Operation>(*user, {1241}); // NAD27 to NAD83: follows only when 1173 runs backwards
    addStep(1173);
    addStep(1241);
    TestDesktop::SavePicture(*editor, "ConcatenatedOperation");
    // Removes the two added steps again. The chain then equals the stored one, so the editor must
    // count as unchanged although its buttons were used.
    Press(editor, "DeleteStepBtn");
    Press(editor, "DeleteStepBtn");
    EXPECT_TRUE(editor->IsUnchanged());
    Press(editor, "DeleteStepBtn");
    // Nothing has been saved yet, so the stored record still knows the step that was just taken
    // out.
    addStep(user->DAO<Operation>().GetByCode(8569)->steps.back()->code);
    addStep(1173);
    const Cells before = Dump(*user);
    EXPECT_FALSE(editor->ValidateAndSave());
    EXPECT_TRUE(Holds(Messages(), "Its steps end at 4267 NAD27, not at 4326 WGS 84."));
    Enter(editor, "TargetCRS", "4267");
    EXPECT_TRUE(editor->ValidateAndSave());
    // Of the three steps two are as before, so one new path row and the new target are the whole
    // difference, even though the steps are written anew.
    EXPECT_EQ(Differences(before, Dump(*user)), "+epsg_coordoperationpath target_crs_code");
}

TEST_F(EditorsTest, AsksBeforeItReplacesWhatAnotherProgramHasWritten) {
    Copy<Operation>(*user, {1311});
    DBForm *editor = Open(Type::CoordOp, 1311);
    Find<Gui::ParameterGrid>(editor, "Grid")->SetValue(0, "-90");
    Enter(editor, "Version", "v2");
    const auto values = [this] {
        const Operation &stored = *user->DAO<Operation>().GetByCode(1311);
        return std::tuple(stored.FindParmValue(8605)->value, stored.FindParmValue(8606)->value, stored.metaData.remarks,
                          stored.transformationVersion);
    };
    {
        // A second database object on the same file has its own cache and connection and so
        // behaves like another program. It changes the Y translation and the remarks, while the
        // editor holds an unsaved X translation and version.
        const auto other = EPSG_DB::NewUserDB(user->GetFilePath(), folder.Path(), false);
        Operation changed = *other->DAO<Operation>().GetByCode(1311);
        changed.parmValues = other->DAO<Operation>().GetByCode(1311)->parmValues;
        changed.parmValues[1].value = -95;
        changed.metaData.remarks = "Theirs";
        EXPECT_TRUE(other->DAO<Operation>().Save(changed));
    }
    // No keeps the file as the other program left it. The typed values stay in the editor, so the
    // second attempt can still save them.
    desktop.Answer(MessageResult::No);
    EXPECT_FALSE(editor->ValidateAndSave());
    EXPECT_TRUE(Holds(Messages(), "has also been changed in another window or program"));
    EXPECT_EQ(values(), std::tuple(-89.5, -95.0, "Theirs", "UKOOA-CO"));
    desktop.Answer(MessageResult::Yes);
    EXPECT_TRUE(editor->ValidateAndSave());
    // Yes merges and does not overwrite: -90 and "v2" come from this editor, -95 and "Theirs" from
    // the other program. Writing the whole record would have undone its changes.
    EXPECT_EQ(values(), std::tuple(-90.0, -95.0, "Theirs", "v2"));
}

TEST_F(EditorsTest, CopiesAndDeletes) {
    Copy<Operation>(*user, {1311});
    // Gives the source a status, so that NotChecked on the copy shows that the status is not
    // copied along.
    user->DAO<Operation>().GetByCode(1311)->SetIntegrityStatus(IntegrityStatus::MatchesReference);
    DBForm *editor = Open(Type::CoordOp, 1311);
    Press(editor, "CopyBtn");
    const QPointer<DBForm> copyEditor = editor->findChild<DBForm *>();
    ASSERT_TRUE(copyEditor);
    const int code = copyEditor->GetEntityCode();
    const Operation &source = *user->DAO<Operation>().GetByCode(1311);
    const Operation &copy = *user->DAO<Operation>().GetByCode(code);
    EXPECT_FALSE(IsEpsgCode(code));
    EXPECT_EQ(copy.GetRot7Values(), source.GetRot7Values());
    EXPECT_EQ(std::tie(copy.name, copy.extent, copy.scope), std::tie(source.name, source.extent, source.scope));
    EXPECT_EQ(copy.metaData.dataSource, "USER");
    EXPECT_EQ(copy.GetIntegrityStatus(), IntegrityStatus::NotChecked);

    desktop.Answer(MessageResult::No);
    Press(editor, "DeleteBtn");
    EXPECT_TRUE(editor->isVisible());
    desktop.Answer(MessageResult::Yes);
    Press(editor, "DeleteBtn");
    Settle();
    EXPECT_FALSE(user->DAO<Operation>().Exists(1311));
    // The copy's editor was a child of the one just closed, but has to outlive it because it shows
    // a different record.
    ASSERT_TRUE(copyEditor && copyEditor->isVisible());

    Messages();
    desktop.Answer(MessageResult::Yes);
    // A datum that a CRS refers to may not go, even after Yes. The message names the CRS that
    // stands in the way.
    Press(Open(Type::Datum, 6230), "DeleteBtn");
    EXPECT_TRUE(
        Holds(Messages(),
              "UNABLE TO DELETE DATA\n\nIt is still used by the following:\n\nCoordinate Reference System: 4230"));
    desktop.Answer(MessageResult::Yes);
    // Deleting the CRS takes the operations that depend on it along, and the question lists them.
    // The copy made above is one of these, so its editor closes too.
    Press(Open(Type::CoordRefSys, 4230), "DeleteBtn");
    EXPECT_TRUE(Holds(Messages(), "ED50 to WGS 84 (18)"));
    Settle();
    EXPECT_FALSE(copyEditor);

    editor = Open(Type::Ellipsoid, 7022);
    Press(editor, "NewBtn");
    DBForm *blank = editor->findChild<DBForm *>();
    Enter(blank, "Name", "Blank");
    Enter(blank, "SMA", "6378000");
    desktop.Answer(MessageResult::No);
    // With a semi-major axis alone the shape is undetermined, so the editor asks, and No leaves
    // the record unsaved.
    EXPECT_FALSE(blank->ValidateAndSave());
    Enter(blank, "InvFlattening", "300");
    EXPECT_TRUE(blank->ValidateAndSave());
    // The semi-minor axis follows from the flattening: 6378000 * (1 - 1/300) = 6378000 - 21260 =
    // 6356740.
    EXPECT_EQ(TextOf(blank, "SMinA") + TextOf(blank, "Comp_b"), "6356740*");
}

TEST_F(EditorsTest, AFailedSaveLeavesRowsCacheAndTypedValues) {
    Copy<CRS>(*user, {23031});
    DBForm *editor = Open(Type::CoordRefSys, 23031);
    Enter(editor, "Name", "Mine");
    // Long enough to need new pages in the file, which is what makes the save fail below once the
    // file may not grow.
    Enter(editor, "Scope", std::string(100'000, 's'));
    const Cells before = Dump(*user);
    // After a failure three things have to agree with the state before: the editor keeps the typed
    // name, the cached entity has its old one, and the file has no partial write, not even the new
    // scope.
    const auto expectFailure = [&](const char *reason) {
        EXPECT_FALSE(editor->ValidateAndSave());
        const std::string message = Messages();
        EXPECT_TRUE(Holds(message, "UNABLE TO SAVE DATA"));
        EXPECT_TRUE(Holds(message, reason));
        EXPECT_EQ(TextOf(editor, "Name"), "Mine");
        EXPECT_EQ(user->DAO<CRS>().GetByCode(23031)->name, "ED50 / UTM zone 31N");
        EXPECT_EQ(Differences(before, Dump(*user)), "");
    };
    {
        const auto other = EPSG_DB::NewUserDB(user->GetFilePath(), folder.Path(), false);
        // Without a timeout the save fails at once instead of waiting for the lock. The other
        // connection holds the write lock until the block ends, and reading is still possible, so
        // Dump works meanwhile.
        user->GetSQLite()->ExecuteScript("pragma busy_timeout = 0");
        other->GetSQLite()->Execute("begin immediate");
        expectFailure("locked");
    }
    // SQLite does not set this limit below the present size of the file, so 1 means that the file
    // cannot grow any further.
    user->GetSQLite()->ExecuteScript("pragma max_page_count = 1");
    expectFailure("full");
    user->GetSQLite()->ExecuteScript("pragma max_page_count = 100000");
    EXPECT_TRUE(editor->ValidateAndSave());
}

TEST_F(EditorsTest, NoEditVanishesUnasked) {
    Copy<CRS>(*user, {23031});
    const QPointer<DBForm> editor = Open(Type::Datum, 6230);
    Enter(editor, "Name", "Typed");
    DBForm *second = Open(Type::Datum, 6230);
    Enter(second, "PublicationDate", "1999");
    EXPECT_TRUE(second->ValidateAndSave());
    // The save in the second editor reaches the first one field by field: the untouched date is
    // refreshed and the typed name stays.
    EXPECT_EQ(TextOf(editor, "Name") + TextOf(editor, "PublicationDate"), "Typed1999");

    // Opens a stack of windows, the ellipsoid from the datum and its unit from the ellipsoid, to
    // see whether edits deep inside are asked about when the outermost one closes.
    Press(editor, "EllipsoidBtn");
    Press(editor->findChild<DBForm *>(), "UOMBtn");
    DBForm *unit = editor->findChild<DBForm *>("UOMDetails");
    Enter(unit, "Name", "meter");
    desktop.Answer(MessageResult::Cancel);
    Press(unit, "NextBtn");
    EXPECT_EQ(Messages(), "Unit of Measure 9001 \"metre\" has been edited and not saved.\n\n Save now?");
    desktop.Answer(MessageResult::Cancel);
    EXPECT_FALSE(editor->close());
    // The replies are used in the order of the questions. The unit is asked about first and saved,
    // then the datum, whose edit is dropped, as the two names below show.
    desktop.Answer(MessageResult::Yes);
    desktop.Answer(MessageResult::No);
    QTest::keyClick(editor, Qt::Key_Escape);
    Settle();
    EXPECT_FALSE(editor);
    EXPECT_EQ(user->DAO<UOM>().GetByCode(9001)->name, "meter");
    EXPECT_EQ(user->DAO<Datum>().GetByCode(6230)->name, "European Datum 1950");

    Press(Open(Type::UOM, 9001), "NextBtn");
    EXPECT_EQ(TextOf(owner.findChild<DBForm *>("UOMDetails"), "Name"), "foot");
}

TEST_F(EditorsTest, TheInspectorsTreeAndEditorShowTheSameEntity) {
    Copy<CRS>(*working, {23031, 32631});
    Gui::TCRSSelectionFrame picker(folder.Path(), nullptr);
    picker.Setup(working.get(), 23031, Kind::Working);
    picker.show();
    auto &inspector = *picker.findChild<Gui::TCRSInspectorFrame *>();
    // Checks that a single row of the tree is selected and that it ends with the name in the
    // heading, then returns the code in the editor, or 0 if there is none.
    const auto shown = [&] {
        Settle();
        const auto selected = inspector.CRSTree->selectedItems();
        EXPECT_EQ(selected.size(), 1);
        EXPECT_TRUE(selected.value(0) && selected.front()->text(0).endsWith(inspector.EntityName->text()));
        return inspector.GetShownEditor() ? inspector.GetShownEditor()->GetEntityCode() : 0;
    };
    EXPECT_EQ(shown(), 23031);
    QTest::keyClick(inspector.CRSTree, Qt::Key_End);
    EXPECT_EQ(shown(), 4230);
    inspector.SelectNode(RowOf(inspector, Type::Ellipsoid));
    Enter(inspector.GetShownEditor(), "Name", "Hayford");
    // Cancel has to undo the move in the tree as well. Otherwise the first row would be selected
    // beside the editor of the ellipsoid.
    desktop.Answer(MessageResult::Cancel);
    QTest::keyClick(inspector.CRSTree, Qt::Key_Home);
    EXPECT_EQ(shown(), 7022);
    EXPECT_FALSE(picker.IsCRSEdited());
    desktop.Answer(MessageResult::Yes);
    QTest::keyClick(inspector.CRSTree, Qt::Key_Home);
    EXPECT_EQ(shown(), 23031);
    EXPECT_TRUE(picker.IsCRSEdited());

    inspector.SelectNode(RowOf(inspector, Type::Datum));
    Enter(inspector.GetShownEditor(), "Name", "Typed");
    // Adding an operation to the database changes what the tree has to show. The selection must
    // stay on the datum, whose edit is not saved yet.
    Copy<Operation>(*working, {1311});
    EXPECT_EQ(shown(), 6230);
    // Choosing another CRS does not lose the edit of the datum: the question about Datum 6230
    // comes later, when the picker is asked whether it is unchanged.
    picker.SelectCRS(32631);
    EXPECT_EQ(shown(), 32631);
    Messages();
    desktop.Answer(MessageResult::Cancel);
    EXPECT_FALSE(picker.IsUnchanged());
    EXPECT_TRUE(Holds(Messages(), "Datum 6230"));
    desktop.Answer(MessageResult::No);
    EXPECT_TRUE(picker.IsUnchanged());
    // No reply is waiting for this call. It passes because No has discarded the edit and there is
    // nothing left to ask.
    EXPECT_TRUE(picker.IsUnchanged());
}

TEST_F(EditorsTest, TheInspectorKeepsItsCRS) {
    Gui::TCRSInspectorForm form(nullptr, *reference, "EPSG");
    const auto go = [&](const char *code) {
        form.QuickCode->setText(code);
        QTest::keyClick(form.QuickCode, Qt::Key_Return);
    };
    go("23031");
    go("7");
    go("2008");
    // Neither the unknown code nor the deprecated one may disturb the CRS shown, which the checks
    // after the cancelled search confirm.
    EXPECT_EQ(Messages(), "Unable to find CRS with code 7|CRS with code 2008 is deprecated.");
    form.ShowDeprecated->click();
    desktop.Use<Gui::TEntitySearchDialog>("the search", [](auto &dialog) { dialog.reject(); });
    Press(&form, "SearchCRSButton");
    EXPECT_EQ(form.CRSList->GetSelectedCode(), 23031);
    EXPECT_EQ(form.Inspector->GetCRSCode(), 23031);
    go("2008");
    // Hiding deprecated records removes the selected one from the list. The inspector must then be
    // empty and not go on showing a CRS that the list no longer has.
    form.ShowDeprecated->click();
    EXPECT_EQ(form.CRSList->GetSelectedCode(), 0);
    EXPECT_TRUE(form.Inspector->GetRows().empty());
}

TEST_F(EditorsTest, ReportsAChangedValueAndReloadsIt) {
    Copy<Operation>(*user, {1311});
    EPSG_IntegrityChecker checker(reference.get(), user);
    // Gives the records their status against the reference. Saving the changed translation must
    // then update it to HasErrors without another full check.
    checker.CheckAll();
    DBForm *editor = Open(Type::CoordOp, 1311);
    Enter(editor, "Grid", "-90");
    EXPECT_TRUE(editor->ValidateAndSave());
    EXPECT_EQ(editor->GetEntity()->GetIntegrityStatus(), IntegrityStatus::HasErrors);

    Gui::TCRSInspectorForm form(nullptr, *user, "", 4230);
    form.show();
    // Icons have no comparison by content, so both are drawn at 16 pixels and compared as images.
    // The top row belongs to the CRS and turns red for an error in an operation further down.
    const auto isRed = [&] {
        Settle();
        return form.Inspector->CRSTree->topLevelItem(0)->icon(0).pixmap(16).toImage() ==
               Gui::IntegrityIcon(IntegrityStatus::HasErrors).pixmap(16).toImage();
    };
    EXPECT_TRUE(isRed());
    form.Inspector->SelectNode(RowOf(*form.Inspector, Type::CoordOp));
    Press(form.Inspector->GetShownEditor(), "ReportIntegrityErrors");
    auto *report = static_cast<Gui::TIntegrityCheckDetailsForm *>(Find(&form, "IntegrityCheckDetailsForm"));
    EXPECT_TRUE(Holds(s(report->DetailsMemo->toPlainText()), "-93.8"));
    report->ReloadButton->click();
    EXPECT_FALSE(isRed());
    // Five characters are the whole of "-93.8", so anything that follows the number in the cell is
    // ignored.
    EXPECT_EQ(Find<Gui::ParameterGrid>(form.Inspector->GetShownEditor(), "Grid")->GetCell(1, 2).substr(0, 5), "-93.8");
    EXPECT_FALSE(Find(form.Inspector->GetShownEditor(), "ReportIntegrityErrors")->isVisible());
    EXPECT_EQ(Messages(), "");
}

TEST_F(EditorsTest, WindowsCloseUnaskedWithTheirDatabase) {
    const QPointer<DBForm> editor = Open(Type::CoordRefSys, 4326, working.get());
    const QPointer<Gui::TCRSInspectorForm> form = new Gui::TCRSInspectorForm(&owner, *working, "");
    form->show();
    Enter(editor, "Name", "Typed");
    Enter(form->Inspector->GetShownEditor(), "Name", "Typed");
    // Destroys the database while the question about unsaved edits is open, then answers Yes. The
    // save has nothing left to write to, so both windows must simply go, including the one that
    // was not asked to close.
    desktop.Use<QMessageBox>("the question", [&](QMessageBox &box) {
        working.reset();
        box.button(QMessageBox::Yes)->click();
    });
    editor->close();
    EXPECT_TRUE(QTest::qWaitFor([&] {
        Settle();
        return !editor && !form;
    }));
}

TEST_F(EditorsTest, ShowsAnExtentFromEveryDatabase) {
    Import(Type::Extent, 2330);
    const auto mapOf = [&](EPSG_DB *database) {
        return Find<Gui::ImageWidget>(Open(Type::Area, 2330, database), "Map")->GetImage();
    };
    EXPECT_EQ(mapOf(user), mapOf(reference.get()));
    // Rules out that the two maps above are equal merely because both are blank.
    EXPECT_NE(mapOf(user), Gui::DrawWorldMap({}));
    TestDesktop::SavePicture(*Open(Type::Extent, 2330), "NorthSea");
    Sql("update epsg_extent set bbox_south_bound_lat = null, bbox_north_bound_lat = null, bbox_west_bound_lon = null, "
        "bbox_east_bound_lon = null");
    // Missing bounds must not be read as zeros. A box of no size at 0, 0 would still leave a mark
    // on the map.
    EXPECT_EQ(mapOf(user), Gui::DrawWorldMap({}));
    EXPECT_EQ(TextOf(Open(Type::Extent, 2330), "BoundN"), "");
}

TEST_F(EditorsTest, ShowsTheAreasOfAnOldDatabase) {
    Copy<CRS>(*user, {4230});
    // Puts the file into an older layout, with areas in a table of their own and the version
    // number to match. The values go in by position: 25 and 84 are the southern and northern
    // bounds, which is why the window shows 84.
    user->GetSQLite()->ExecuteScript(R"(
        drop table if exists epsg_area;
        create table epsg_area (area_code integer primary key, area_name, area_of_use, s, n, w, e, polygon, a2, a3, num,
            remarks, source, data, revision, change, deprecated);
        insert into epsg_area values (1296, 'Europe', 'West', 25, 84, -16, 48, '', '', '', '', '', '', '', '', '', 0);
        update epsg_datum set area_of_use_code = 1296;
        pragma user_version = 9;)");
    const auto old = EPSG_DB::NewUserDB(user->GetFilePath(), folder.Path(), true);
    DBForm *datum = Open(Type::Datum, 6230, old.get());
    // A file in this layout is for viewing: the editor refuses changes and does not offer the
    // field for the epoch.
    EXPECT_FALSE(datum->IsEditable() || datum->findChild<QWidget *>("AnchorEpoch"));
    Press(datum, "ExtentBtn");
    DBForm *area = datum->findChild<DBForm *>();
    ASSERT_TRUE(area);
    EXPECT_EQ(s(area->windowTitle()) + " " + TextOf(area, "BoundN"), "Area: Europe 84");
}

TEST(WorldMapTest, DrawsTheBoxInItsPlace) {
    // Unites the red pixels between two columns into one enclosing rectangle. An empty rectangle
    // adds nothing to the union, so other pixels leave the result as it is.
    const auto redPart = [](const Gui::MapBounds &box, int fromX = 0, int toX = 640) {
        const QImage map = Gui::DrawWorldMap(box);
        QRect part;
        for (int y = 0; y < map.height(); ++y) {
            for (int x = fromX; x < toX; ++x) {
                part |= map.pixelColor(x, y) == Qt::red ? QRect(x, y, 1, 1) : QRect();
            }
        }
        return part;
    };
    // In World Mercator 10 degrees east are 1,113 km, and 80 north 15,497 km; a pixel is 62.5.
    EXPECT_EQ(redPart({89, 0, 0, 10}), QRect(320, 259 - 247, 17, 247));
    // 0.001 degrees are about 0.1 km, far less than a pixel, yet the box is drawn 2 by 2 so that
    // it can be seen.
    EXPECT_EQ(redPart({0, 0, 0, 0.001}), QRect(320, 259, 2, 2));
    // West 170 is greater than east -170, so the box crosses the date line and is drawn in two
    // parts at opposite edges. The halves are searched separately, since one rectangle around both
    // would span the map. The height is 15,497 / 62.5 = 247 whole pixels above the equator at row
    // 259, hence row 12. The box up to 89 degrees ends there too.
    EXPECT_EQ(redPart({80, 0, 170, -170}, 0, 320), QRect(0, 12, 20, 247));
    // 170 degrees east are about 18,924 km, or 302.8 pixels from the middle column 320, so this
    // part starts in column 622 and takes the 18 columns up to the edge.
    EXPECT_EQ(redPart({80, 0, 170, -170}, 320, 640), QRect(622, 12, 18, 247));
}

} // namespace
