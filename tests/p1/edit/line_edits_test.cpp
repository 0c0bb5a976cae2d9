#include "foundation/text/string_utils.h"
#include "p1/edit/p111_line.h"
#include "p1/edit/p190_line.h"

#include <random>

#include <gtest/gtest.h>

TEST(LineEdits, ChangedFieldsLeaveAllOthersAsTheyWere) {
    std::mt19937 random(1);
    const std::string texts[] = {"", " ", "007", "505231.60", "N\xE6s"};
    Domain::P111Line line;
    for (int round = 0; round < 200; ++round) {
        std::vector<std::string> fields(1 + random() % 12);
        std::ranges::generate(fields, [&] { return texts[random() % 5]; });
        const std::string text = Utils::JoinStrings(fields, ",");
        line.Assign(text);
        for (int change = 0; change < round % 7; ++change) {
            const std::size_t index = random() % fields.size();
            fields[index] = texts[random() % 5];
            line.Set(static_cast<int>(index) + 1, fields[index]);
        }
        line.Set(line.FieldCount() + 1, "beyond the end");
        EXPECT_EQ(line.Text(), Utils::JoinStrings(fields, ","));
    }
}

TEST(LineEdits, ColumnsKeepTheirWidth) {
    std::string line = "VOLD LINE NAMxyz";
    Domain::SetColumns(line, Domain::P190Columns::LineName, "NEW");
    EXPECT_EQ(line, "VNEW         xyz");
    Domain::SetColumns(line, Domain::P190Columns::Ids, "12345");
    EXPECT_EQ(line, "VNEW         xyz123");
}
