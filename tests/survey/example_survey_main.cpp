// Writes the survey files of "examples/survey" anew. Run it at the top of the source tree.

#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "tests/survey/example_survey.h"

#include <iostream>

int main(int argc, char **) {
    if (argc > 1) {
        std::cerr << "Usage: example_survey\n";
        return 2;
    }
    for (const Survey::ExampleFile &file : Survey::ExampleSurvey().Files()) {
        Utils::ForceFolderExists(Utils::ExtractFileDir(file.path));
        if (std::string error; !App::SafeFile::WriteAll(file.path, file.text, &error)) {
            std::cerr << error << '\n';
            return 1;
        }
    }
}
