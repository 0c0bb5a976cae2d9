#include "p1/reader/p1_reader.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/survey_files.h"

#include <gtest/gtest.h>

using namespace Domain;

TEST(P111Header, OfEachVersionIsWithoutFindings) {
    const TempFolder folder;
    for (const Survey::File &file : Survey::P111Files()) {
        const auto reader = OpenP1Reader({}, file.Write(folder.Path()));
        for (const P1HeaderRecord &record : reader->GetHeaderRecords()) {
            for (const std::string &message : record.messages) {
                if (file.name == "careless" && record.lineNumber == 2) {
                    continue; // a name that is no ASCII
                }
                ADD_FAILURE() << file.name << ", line " << record.lineNumber << ", " << record.text << ": " << message;
            }
        }
    }
}
