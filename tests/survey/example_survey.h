#pragma once

#include "tests/survey/survey_line.h"

#include <string>
#include <vector>

namespace Survey {

struct ExampleFile {
    std::string path; // from the top of the source tree, where tests run
    Line line;        // the truth; without shots for the preplot
    std::string text;
};

// The files of "examples/survey", whose README tells what is in them. The program `example_survey` writes them.
struct ExampleSurvey {
    ExampleSurvey();

    std::vector<ExampleFile> lines;
    ExampleFile preplot;
    ExampleFile reprocessed; // the first line

    std::vector<ExampleFile> Files() const;
};

} // namespace Survey
