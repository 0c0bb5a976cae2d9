#pragma once

#include "foundation/sqlite/sqlite.h"
#include "qc/store/qc_process_results.h"
#include "qc/store/qc_results.h"
#include "tests/support/temp_folder.h"

#include <set>
#include <string>

#include <gtest/gtest.h>

// A project's database folder, looked at as another program would.
struct StoreFolder : testing::Test {
    TempFolder folder;
    Domain::QCResults store{folder.Path()};

    // The rows as "1,a;2,b". Runs statements without rows, too.
    std::string Sql(const std::string &name, const std::string &sql) const {
        DB::SQLite database(folder.Path(name));
        std::string text;
        if (auto row = database.Query(sql)) {
            do {
                for (int i = 0; i < row->ColumnCount(); ++i) {
                    text += row->GetString(i) + (i + 1 < row->ColumnCount() ? "," : ";");
                }
            } while (row->Next());
            row->RaiseIfFailed();
            text.pop_back();
        }
        return text;
    }

    void Script(const std::string &name, const std::string &sql) const {
        DB::SQLite(folder.Path(name)).ExecuteScript(sql);
    }

    // The names in the folder, sorted, with blanks between them.
    std::string Files() const {
        std::set<std::string> names;
        for (const auto &entry : std::filesystem::directory_iterator(folder.Path())) {
            names.insert(entry.path().filename());
        }
        std::string text;
        for (const std::string &name : names) {
            text += (text.empty() ? "" : " ") + name;
        }
        return text;
    }

    // A file with a row.
    Domain::P1FileDetails Register(const std::string &path, const std::string &member = {}) {
        Domain::P1FileDetails file;
        file.SetFilePath(path, member);
        file.lineName = "1001P007";
        file.sequenceNumber = 7;
        EXPECT_TRUE(store.SaveP1File(file)) << store.LastError();
        return file;
    }

    // One item "A" with the value 1 in every series of one shot.
    template <Domain::QCType Type> void StoreResults(const Domain::P1FileDetails &file) {
        Domain::QCResultsOf<Type, Domain::QCProcessSingleResult<Type>> results;
        results.items.emplace_back().name = "A";
        results.shots = {{1001, 5, 100}};
        ASSERT_TRUE(store.OpenLineResultsForFile(file, results)) << store.LastError();
        Domain::ProcessShotData shot(results, 0);
        shot.Add(0, std::vector<double>(results.SeriesCount(), 1));
        store.SaveShotData(shot);
        ASSERT_TRUE(store.SaveProcessResults(results)) << store.LastError();
    }
};
