/*
 * Compares the field layout of each record type with a table, for the three versions of the
 * format. Each row gives an identifier, its field counts by version, the repeated group and
 * whether the record has definitions. The test turns the identifier into a type, has the factory
 * create a record from the bare identifier and compares that record's layout with the row. A row
 * thus also says in which versions its type exists.
 */
#include "px11/records/record_factory.h"

#include <gtest/gtest.h>

using namespace Domain;

namespace {

// The repeated fields of a line: first field and size of the group.
struct Group {
    // Counted from 1, with the identifier's own fields included. HC,1,1,1 has 8 fields and repeats
    // 2 from field 7, so its group is fields 7 and 8. Zero stands for no group and -1 marks a
    // list.
    int firstField = 0;
    // The group need not reach the end of the counted fields: R1 has 27 and repeats 10 from field
    // 12, which ends at 21, so its first receiver has six fields that the later ones lack.
    int size = 0;
    // Needed to tell a list from an ordinary group by comparing with List.
    bool operator==(const Group &) const = default;
};
// Definitions of one field each, up to the end of the line; the line may also end before them.
constexpr Group List = {-1, 1};

// One expected row. Group and definitions have defaults, so a plain record needs only its
// identifier and counts; a row with definitions but no group has to write the empty braces in
// between.
struct RecordLayout {
    std::string_view identifier;
    // The position is the numeric value of the revision, so the order must stay 1.0, 1.1, 2.0. A
    // count includes the parts of the identifier and a repeated group once: HC,1,3,0 takes four
    // fields for its identifier and has 12 in all.
    int fieldCounts[3]; // in versions 1.0, 1.1 and 2.0; 0 where the version doesn't have the record
    Group group = {};
    bool hasDefinitions = false;
};

// The tables of the formats.
constexpr RecordLayout Layouts[] = {
    {"IOGP", {9, 9, 9}},
    {"OGP", {9, 9, 9}},
    {"CC", {0, 0, 5}},
    {"CC,0,0,0", {0, 0, 5}},
    {"CC,1,0,0", {5, 5, 0}},
    {"HC,0,0,0", {0, 0, 13}},
    {"HC,0,1,0", {9, 9, 9}},
    {"HC,0,2,0", {10, 10, 10}},
    {"HC,0,3,0", {9, 9, 9}},
    {"HC,0,4,0", {6, 6, 6}},
    {"HC,0,5,0", {6, 6, 6}},
    {"HC,0,6,0", {6, 6, 6}},
    {"HC,0,7,0", {6, 6, 6}},
    {"HC,0,8,0", {0, 0, 6}},
    {"HC,0,9,0", {0, 0, 6}},
    {"HC,1,0,0", {9, 9, 9}},
    {"HC,1,1,0", {19, 19, 19}},
    {"HC,1,1,1", {8, 8, 8}, {7, 2}},
    {"HC,1,2,0", {12, 12, 12}},
    {"HC,1,2,1", {8, 8, 8}, {7, 2}},
    {"HC,1,3,0", {12, 12, 12}},
    {"HC,1,3,1", {0, 0, 7}},
    {"HC,1,4,0", {10, 10, 10}},
    {"HC,1,4,1", {8, 9, 9}, {}, true},
    {"HC,1,4,2", {8, 9, 9}, {}, true},
    {"HC,1,4,3", {8, 9, 9}},
    {"HC,1,4,4", {8, 9, 11}},
    {"HC,1,4,5", {11, 11, 11}},
    {"HC,1,4,6", {12, 12, 12}},
    {"HC,1,4,7", {8, 8, 8}},
    {"HC,1,4,8", {8, 8, 8}},
    {"HC,1,5,0", {8, 8, 8}},
    {"HC,1,5,1", {9, 9, 9}},
    {"HC,1,5,2", {10, 10, 10}},
    {"HC,1,6,0", {11, 11, 11}},
    {"HC,1,6,1", {13, 13, 13}},
    {"HC,1,7,0", {12, 12, 12}},
    {"HC,1,8,0", {9, 9, 9}},
    {"HC,1,8,1", {13, 13, 13}},
    {"HC,1,8,2", {10, 10, 10}},
    {"HC,1,8,3", {9, 9, 9}},
    {"HC,1,8,4", {11, 11, 11}},
    {"HC,1,9,0", {11, 11, 11}, {8, 4}, true},
    {"HC,1,9,1", {0, 0, 12}, {8, 5}, true},
    {"HC,2,0,0", {10, 10, 10}},
    {"HC,2,1,0", {10, 10, 10}},
    {"HC,2,1,1", {10, 10, 10}},
    {"HC,2,1,2", {13, 13, 13}},
    {"HC,2,1,3", {0, 11, 11}, List},
    {"HC,2,2,0", {9, 9, 10}},
    {"HC,2,2,1", {10, 10, 10}, {}, true},
    {"HC,2,3,0", {19, 19, 19}, {}, true},
    {"HC,2,3,1", {10, 10, 10}, {}, true},
    {"C1", {0, 0, 5}},
    {"H1,0,0,0", {7, 7, 7}},
    {"H1,0,1,0", {6, 6, 6}},
    {"H1,0,2,0", {9, 9, 9}},
    {"H1,1,0,0", {13, 13, 13}, List},
    {"H1,1,0,1", {12, 12, 12}, List},
    {"H1,2,0,0", {15, 15, 15}, List},
    {"H1,2,0,1", {12, 12, 12}, List},
    {"H1,2,2,0", {0, 18, 18}, {8, 11}, true},
    {"H1,3,0,0", {7, 10, 10}, List},
    {"H1,4,0,0", {18, 18, 18}, List, true},
    {"H1,4,0,1", {0, 10, 10}},
    {"H1,4,1,0", {0, 0, 9}, List},
    {"H1,5,0,0", {13, 13, 13}, List},
    {"H1,5,0,1", {0, 0, 10}},
    {"H1,6,0,0", {0, 0, 13}, List},
    {"A1", {0, 11, 11}},
    {"D1", {0, 0, 11}, {6, 6}},
    {"K1,0", {0, 0, 13}},
    {"K1,1", {0, 0, 15}},
    {"M1", {13, 13, 13}, {5, 9}, true},
    {"N1,0", {7, 7, 8}},
    {"N1,1", {12, 12, 12}, {5, 8}, true},
    {"N1,2", {22, 22, 22}, {}, true},
    {"N1,3", {26, 26, 26}, {}, true},
    {"N1,4", {27, 27, 27}, {}, true},
    {"N1,5", {0, 0, 6}, {5, 2}},
    {"N1,6", {0, 0, 14}, {6, 6}, true},
    {"P1", {27, 27, 27}},
    {"R1", {27, 27, 27}, {12, 10}},
    {"S1", {27, 27, 27}},
    {"X1,0", {22, 22, 22}, {}, true},
    {"X1,1", {22, 22, 22}, {}, true},
    {"C2", {0, 0, 5}},
    {"H2,0,0,0", {6, 6, 6}},
    {"H2,0,0,1", {9, 9, 10}},
    {"H2,0,1,0", {18, 18, 18}, List, true},
    {"H2,0,1,1", {10, 10, 10}},
    {"H2,0,1,2", {0, 0, 9}, List},
    {"H2,0,2,0", {10, 10, 11}},
    {"H2,0,2,1", {14, 14, 14}, {7, 8}, true},
    {"H2,0,2,2", {24, 24, 24}, {}, true},
    {"H2,0,2,3", {28, 28, 28}, {}, true},
    {"H2,0,2,4", {29, 29, 29}, {}, true},
    {"H2,0,2,6", {0, 0, 16}, {8, 6}, true},
    {"H2,0,3,0", {6, 6, 6}},
    {"H2,0,3,1", {10, 10, 10}},
    {"H2,0,3,2", {11, 11, 11}, {6, 6}, true},
    {"H2,0,4,0", {21, 21, 21}, List, true},
    {"H2,0,4,1", {12, 12, 12}, {7, 6}},
    {"H2,0,5,0", {21, 21, 21}, List, true},
    {"H2,0,5,1", {12, 12, 12}, {7, 6}},
    {"H2,0,5,2", {12, 12, 12}, {10, 3}},
    {"H2,1,0,0", {11, 11, 11}, {}, true},
    {"H2,1,1,0", {6, 6, 6}, {}, true},
    {"H2,1,1,1", {9, 9, 9}, {}, true},
    {"H2,1,1,2", {7, 7, 7}, {}, true},
    {"H2,1,1,3", {8, 8, 8}, {}, true},
    {"H2,1,1,4", {0, 0, 8}},
    {"H2,1,1,5", {0, 0, 15}, {}, true},
    {"H2,1,2,0", {6, 6, 6}, {}, true},
    {"H2,1,3,0", {7, 7, 7}, List},
    {"H2,2,0,0", {14, 14, 14}, {13, 2}},
    {"H2,2,0,1", {0, 6, 6}},
    {"H2,2,1,0", {7, 7, 7}, {}, true},
    {"H2,2,2,0", {16, 16, 16}, {6, 11}, true},
    {"H2,3,0,0", {8, 8, 8}, List, true},
    {"H2,3,1,0", {11, 11, 11}, {6, 6}, true},
    {"H2,5,0,0", {7, 7, 7}},
    {"H2,5,1,0", {6, 6, 6}},
    {"H2,5,2,0", {11, 11, 12}, {}, true},
    {"H2,5,3,0", {14, 14, 15}},
    {"H2,5,4,0", {27, 27, 27}, List, true},
    {"H2,5,4,1", {8, 8, 8}},
    {"H2,5,4,2", {8, 8, 8}},
    {"H2,5,4,3", {7, 7, 7}, {}, true},
    {"H2,5,4,4", {8, 8, 8}, {}, true},
    {"H2,5,5,0", {19, 19, 19}, List, true},
    {"H2,6,0,0", {13, 13, 13}},
    {"H2,6,1,0", {12, 12, 13}, {}, true},
    {"H2,6,2,0", {10, 10, 10}, {}, true},
    {"H2,6,5,0", {12, 12, 12}},
    {"H2,6,5,1", {9, 9, 9}},
    {"H2,6,6,0", {14, 14, 15}, {}, true},
    {"H2,6,6,1", {10, 10, 10}},
    {"H2,6,6,2", {8, 8, 8}},
    {"E2,1,0,0", {10, 10, 10}},
    {"E2,1,0,1", {13, 13, 13}},
    {"T2,0,5,2", {8, 8, 8}, {6, 3}},
    {"T2,1,1,0", {11, 11, 11}, {10, 2}},
    {"T2,1,1,2", {8, 8, 0}},
    {"T2,1,1,3", {0, 0, 8}},
    {"T2,1,1,4", {0, 0, 8}},
    {"T2,3,3,0", {15, 15, 15}},
    {"T2,3,3,1", {20, 20, 20}, {12, 9}},
    {"T2,5,4,0", {8, 8, 8}, {5, 4}},
    {"T2,5,4,1", {9, 9, 9}, {5, 5}},
    {"T2,5,4,2", {28, 28, 28}, List},
    {"T2,5,5,0", {16, 16, 16}},
    {"T2,6,5,1", {9, 9, 9}},
    {"T2,6,6,2", {8, 8, 8}},
    {"C6", {0, 0, 5}},
    {"H6,0,0,0", {7, 7, 7}},
    {"H6,0,1,0", {6, 6, 6}},
    {"H6,0,2,0", {9, 9, 9}},
    {"H6,1,0,0", {10, 10, 10}, List},
    {"H6,2,0,0", {13, 13, 13}, List},
    {"H6,3,0,0", {10, 10, 10}},
    {"B6", {10, 10, 10}},
    {"M6", {13, 13, 13}, {}, true},
};

} // namespace

TEST(RecordLayout, IsThatOfTheFormat) {
    // The checks run from the table to the code, so a type without a row here goes unchecked.
    for (const RecordLayout &expected : Layouts) {
        for (const int revision : {0, 1, 2}) {
            // A failed expectation doesn't stop the loops, and without this trace its message
            // wouldn't tell which row and version it came from.
            SCOPED_TRACE(std::string(expected.identifier) + " in revision " + std::to_string(revision));
            const Px11::RecordType type = RecordTypeOfLine(expected.identifier, Px11Revision(revision));
            // Looking for the unknown type wouldn't be enough, as a line can be recognised as
            // another type. In revision 0, CC,0,0,0 is read as CC,1,0,0; the identifier that comes
            // back differs, so the row's own type doesn't exist there, which agrees with its count
            // of 0.
            const bool exists = RecordTypeIdentifier(type) == expected.identifier;
            EXPECT_EQ(exists, expected.fieldCounts[revision] != 0);
            const PxRecordFactory factory{Px11Revision(revision)};
            // Created before the test for existence, so the factory also has to cope with
            // identifiers that the version doesn't have. Such a record has no layout of this row
            // to compare, hence the continue below.
            const auto record = factory.CreateRecord(std::string(expected.identifier), 1);
            if (!exists) {
                continue;
            }
            const Px11::FieldLayout &layout = record->Layout();
            EXPECT_EQ(layout.fieldCount, expected.fieldCounts[revision]);
            // Checked for all rows, so a list that is taken for a group fails as well as the
            // reverse.
            EXPECT_EQ(layout.isList, expected.group == List);
            // The -1 and 1 of List only mark it in this table and aren't compared with the
            // layout's numbers.
            if (!layout.isList) {
                // Rows without a group expect 0 and 0 here, so a repetition that the format
                // doesn't have is noticed too.
                EXPECT_EQ(layout.firstRepeated, expected.group.firstField);
                EXPECT_EQ(layout.GroupSize(), expected.group.size);
            }
            EXPECT_EQ(record->HasDefinitions(), expected.hasDefinitions);
        }
    }
}
