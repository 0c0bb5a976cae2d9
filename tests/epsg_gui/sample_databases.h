/*
 * Gives GUI tests a temporary folder with database files, and helpers that work the widgets
 * through clicks, wheel turns and dialogs. SetUp links the dataset into the folder, opens the
 * shared databases there and then makes a working database with one system in it. The helpers
 * import or clone entities, choose them in the lists and collect the messages shown meanwhile.
 */
#pragma once

#include "epsg/database/epsg_db_populator.h"
#include "epsg/manager/importer.h"
#include "epsg_gui/lists/entity_search_dialog.h"
#include "epsg_gui/model/shared_databases.h"
#include "epsg_gui/pickers/entity_selection_frame.h"
#include "tests/epsg/dataset.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"

#include <filesystem>
#include <initializer_list>

#include <QLineEdit>
#include <QListWidget>
#include <QRadioButton>
#include <QToolButton>
#include <QWheelEvent>

// A databases folder with the dataset and a new user database, the working database of a file, and a user's hands.
class CRSWindowsTest : public DatasetTest {
  protected:
    using Kind = Domain::EPSGDatabaseKind;
    using Row = Gui::TEPSG_EntitySelectionFrame;
    using DB = Domain::EPSG::EPSG_DB;
    using CRS = Domain::EPSG::CoordRefSys;
    using Operation = Domain::EPSG::CoordOp;

    void SetUp() override {
        DatasetTest::SetUp();
        // A skip or fatal failure in the base class merely returns from its own SetUp, so it has
        // to be asked for here, before reference is used.
        if (IsSkipped() || HasFatalFailure()) {
            return;
        }
        std::filesystem::create_directory(folder.Path("EPSG"));
        // Writing through this link would change the reference file itself.
        std::filesystem::create_symlink(reference->GetFilePath(), folder.Path("EPSG/epsg_v10.db"));
        shared = Gui::SharedDatabases::Open(folder.Path());
        user = shared->With(nullptr).user;
        ASSERT_TRUE(user);
        working = NewFile({4326});
    }

    // The working database of a file with these CRSs of the dataset.
    std::unique_ptr<DB> NewFile(std::initializer_list<int> crsCodes) {
        auto database = DB::NewWorkingDB(folder.Path());
        Domain::EPSG::EPSG_DB_Populator(*database).PopulateBaseTables();
        Copy<CRS>(*database, crsCodes);
        return database;
    }
    template <class T> void Copy(DB &target, std::initializer_list<int> codes) {
        for (const int code : codes) {
            EXPECT_EQ(Domain::EPSG::Importer(*reference, target).Import(code, T::Type), code);
        }
    }
    // A user's own copy of an entity of the dataset, and its code.
    template <class T>
    int AddTwin(DB &target, int code, const std::string &name, std::function<void(T &)> change = {}) {
        // The original stays in the target beside its twin. The twin goes in with code 0, and the
        // code returned is the one in the result of Add. The change runs after the name is set, so
        // it can override that too.
        Copy<T>(target, {code});
        auto twin = std::make_unique<T>(*target.DAO<T>().GetByCode(code));
        twin->code = 0;
        twin->name = name;
        if (change) {
            change(*twin);
        }
        return target.DAO<T>().Add(std::move(twin))->code;
    }

    static void Choose(Gui::DatabaseSelector *selector, Kind kind) { selector->GetButton(kind)->click(); }
    static void Choose(Gui::EntityCombo *list, int code) {
        EXPECT_GE(list->IndexOfCode(code), 0) << s(list->objectName()) << " lacks " << code;
        list->setCurrentIndex(list->IndexOfCode(code));
    }
    static void Choose(Row *row, int code) { Choose(row->Entity, code); }
    // The database comes first, because the code is looked up in what the list holds at that
    // moment.
    static void Choose(Row *row, Kind kind, int code) {
        Choose(row->EntityDB, kind);
        Choose(row, code);
    }
    static void TurnWheel(QWidget *control) {
        QWheelEvent event({5, 5}, control->mapToGlobal(QPoint(5, 5)), {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
        QApplication::sendEvent(control, &event);
    }
    void CancelSearch(Row *row) {
        // The handler has to be in place before the click that brings up the dialog.
        desktop.Use<Gui::TEntitySearchDialog>("the search", [](auto &dialog) { dialog.reject(); });
        row->EntitySelectButton->click();
    }
    void Search(Row *row, const std::string &text) {
        desktop.Use<Gui::TEntitySearchDialog>("the search", [text](Gui::TEntitySearchDialog &dialog) {
            dialog.SelectionList->setCurrentRow(dialog.SelectionList->count() - 1);
            dialog.EntityFilter->setText(q(text));
            // A failed ASSERT leaves just this lambda, so accept is then not called.
            ASSERT_GT(dialog.EntityList->GetCount(), 0) << text;
            dialog.accept();
        });
        row->EntitySelectButton->click();
    }
    // Since the last call.
    std::string Messages() {
        std::string text;
        // The exchange empties the list, so two messages give "a|b" and a second call gives an
        // empty string.
        for (const TestDesktop::Message &message : std::exchange(desktop.messages, {})) {
            text += (text.empty() ? "" : "|") + message.text;
        }
        return text;
    }

    // Members are destroyed from the last to the first, so working and shared go before the folder
    // that holds their files.
    TestDesktop desktop;
    const TempFolder folder;
    std::shared_ptr<Gui::SharedDatabases> shared;
    DB *user = nullptr;
    std::unique_ptr<DB> working;
};

// Returns a result with a text, so that a failed EXPECT_TRUE shows both strings.
inline testing::AssertionResult Holds(const std::string &text, std::string_view part) {
    return text.find(part) != std::string::npos
               ? testing::AssertionSuccess()
               : testing::AssertionFailure() << "\"" << part << "\" is not in: " << text;
}
