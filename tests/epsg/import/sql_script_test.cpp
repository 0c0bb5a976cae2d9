#include "epsg/import/sql_script.h"
#include "tests/support/temp_folder.h"

#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include <gtest/gtest.h>

using Domain::EPSG::SqlScript;

namespace {

// "table(columns)" and "[value|value]" for each row, NULL as "~".
std::vector<std::string> Read(const std::string &text) {
    TempFolder folder;
    SqlScript script(folder.Write("data.sql", text));
    std::vector<std::string> found;
    SqlScript::Statement statement;
    while (script.Next(statement)) {
        std::string all = statement.table + "(";
        for (const std::string &column : statement.columns) {
            all += column + ",";
        }
        all += ")";
        for (const SqlScript::Row &row : statement.rows) {
            all += "[";
            for (const std::optional<std::string> &value : row) {
                all += value.value_or("~") + "|";
            }
            all += "]";
        }
        found.push_back(all);
    }
    return found;
}

} // namespace

TEST(SqlScript, ReadsTablesAndRows) {
    const struct {
        std::string text;
        std::vector<std::string> expected;
    } cases[] = {
        {"INSERT INTO epsg_datum VALUES ( 1, 'a', Null, -1.5e-3 );", {"epsg_datum()[1|a|~|-1.5e-3|]"}},
        {"insert into public.T(a, \"B\") values(1,''),\n(2,'x');", {"t(a,b,)[1||][2|x|]"}},
        {"INSERT INTO t VALUES ('Clarke''s; foot -- no comment\nsecond line', E'a\\nb\\'c');",
         {"t()[Clarke's; foot -- no comment\nsecond line|a\nb'c|]"}},
        {"INSERT INTO t VALUES ('a' || chr(10) || 'b', true);", {"t()[a\nb|1|]"}},
        {"INSERT INTO t VALUES ('140\xB0"
         "E', '140\xC2\xB0"
         "E');",
         {"t()[140\u00B0E|140\u00B0E|]"}},
        {"-- a comment; with 'quotes\n/* insert into x values (1); */ SET client_encoding = 'UTF8';\n"
         "ALTER TABLE t ADD CONSTRAINT f FOREIGN KEY (a) REFERENCES u(b);\nINSERT INTO t VALUES (1);",
         {"t()[1|]"}},
        {"\xEF\xBB\xBF"
         "CREATE TABLE IF NOT EXISTS epsg_t ( code INTEGER NOT NULL, accuracy NUMERIC(10, 3),\n"
         "name VARCHAR(80) CHECK (name <> ''), CONSTRAINT pk PRIMARY KEY ( code, name ) );",
         {"epsg_t(code,accuracy,name,)"}},
        {"", {}},
    };
    for (const auto &[text, expected] : cases) {
        EXPECT_EQ(Read(text), expected) << text;
    }
}

TEST(SqlScript, ReadsTextsAcrossItsBlocks) {
    const std::string row = "INSERT INTO t VALUES ('It''s " + std::string(1000, 'x') + "');\n";
    std::string text;
    while (text.size() < 3'000'000) {
        text += row;
    }
    const std::vector<std::string> found = Read(text);
    EXPECT_EQ(found.size(), text.size() / row.size());
    for (const std::string &statement : found) {
        ASSERT_EQ(statement, "t()[It's " + std::string(1000, 'x') + "|]");
    }
}

TEST(SqlScript, NamesTheLineThatItCannotRead) {
    const std::string nul(1, '\0');
    const std::pair<std::string, std::string> cases[] = {
        {"INSERT INTO t VALUES (1);\n" + nul + "INSERT INTO t VALUES (2);", "line 2: a NUL byte"},
        {"-- a comm" + nul + "nt\nINSERT INTO t VALUES (2);", "line 1: a NUL byte"},
        {"INSERT INTO t VALUES ('a te" + nul + "t');", "line 1: a NUL byte"},
        {"INSERT INTO t VALUES (1);\nINSERT INTO t VALUES ('cut", "line 2: the file ends within a text"},
        {"\n\nINSERT INTO t VALUES (1, ", "line 3"},
        {"INSERT INTO t VALUES (1", "line 1"},
        {"INSERT INTO t SELECT * FROM u;", "line 1: expected \"values\""},
    };
    for (const auto &[text, expected] : cases) {
        try {
            Read(text);
            ADD_FAILURE() << "read without an error: " << text;
        } catch (const std::runtime_error &error) {
            EXPECT_NE(std::string(error.what()).find("data.sql, " + expected), std::string::npos) << error.what();
        }
    }
}
