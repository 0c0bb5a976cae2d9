/*
 * Walks the table of QC types and checks, row by row, that the optional members fit together, then
 * that the options of each row survive a save and a load of a project file. A new row is covered
 * without a change here, and the trace names its word when it fails.
 */
#include "project/qc_type_table.h"
#include "project/tarvomi_project_manager.h"
#include "tests/support/temp_folder.h"

#include <set>

#include <gtest/gtest.h>

using Domain::QCTypeInfo;

TEST(QCTypes, HaveAllThatGoesTogether) {
    std::set<std::string> words;
    for (const QCTypeInfo &info : Domain::QCTypes) {
        SCOPED_TRACE(info.word);
        EXPECT_TRUE(words.insert(info.word).second) << "its files would be another type's";
        const bool isDone = info.options || !info.series.empty(); // by a run of QC or Compare
        EXPECT_EQ(isDone, *info.caption != 0 && info.type != Domain::QCType::CRS);
        // Attributes may have options but no status column; the column, the list caption and the
        // letter come together or not at all.
        EXPECT_EQ(info.options && info.type != Domain::QCType::Attributes, info.statusColumn != nullptr);
        EXPECT_EQ(info.statusColumn != nullptr, info.listCaption != nullptr);
        EXPECT_EQ(info.statusColumn != nullptr, info.letter != nullptr);
        EXPECT_EQ(!info.series.empty(), info.plotTitle != nullptr);
        EXPECT_TRUE(info.trendWord || !info.testsWord) << "its tests go by the same word";
    }
}

TEST(QCTypes, HaveTheirOptionsInProjectFiles) {
    const TempFolder folder;
    for (const QCTypeInfo &info : Domain::QCTypes) {
        SCOPED_TRACE(info.word);
        App::TarvomiProject project;
        if (info.options) {
            // The members are pointers, so values can be changed through a const record. Flipping
            // run moves it off its default, whichever that is.
            const Domain::QCCheckOptions options = info.options(project.qc);
            *options.run = !*options.run;
            if (options.outputFile) {
                *options.autoName = false;
                *options.outputFile = "mine";
            }
            if (options.acceptanceTests) {
                *options.acceptanceTests = true;
            }
        }
        if (!info.series.empty()) {
            // The two values differ, so mixing them up in the file would show.
            project.plotFlags[info.type] = {true, false};
        }
        App::TarvomiProject loaded;
        const std::string path = folder.Path("a.prj");
        ASSERT_TRUE(App::TarvomiProjectManager::Save(path, project));
        ASSERT_TRUE(App::TarvomiProjectManager::Load(path, loaded));
        EXPECT_TRUE(loaded.qc == project.qc)
            << "a record that `TarvomiProject` doesn't visit, or a key that is missing";
        EXPECT_TRUE(loaded.plotFlags == project.plotFlags);
    }
}
