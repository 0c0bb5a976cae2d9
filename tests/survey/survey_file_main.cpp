// Writes a synthetic line:  survey_file PATH [SHOTS [STREAMERS [GROUPS]]]
// It is a P1/11 file when the path ends in ".p111", else P1/90. Without numbers it is a large 3D line of 3,000 shots
// and 10 streamers with 600 receivers each, near 500 MB.

#include "foundation/text/number_text.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"

#include <exception>
#include <iostream>
#include <string_view>

int main(int argc, char **argv) {
    Survey::LineParms parms{.streamers = 10, .groups = 600, .shots = 3000};
    int *const numbers[] = {&parms.shots, &parms.streamers, &parms.groups};
    bool good = argc >= 2 && argc <= 5 && argv[1][0] != '-';
    for (int i = 2; good && i < argc; ++i) {
        good = Utils::ParseInt(argv[i], *numbers[i - 2]) && *numbers[i - 2] > 0;
    }
    if (!good || parms.streamers > 61 || parms.groups > 9999) {
        std::cerr << "Usage: survey_file PATH [SHOTS [STREAMERS [GROUPS]]]\n";
        return 2;
    }
    try {
        if (std::string_view(argv[1]).ends_with(".p111")) {
            Survey::WriteLargeP111(argv[1], parms);
        } else {
            Survey::WriteLargeP190(argv[1], parms);
        }
    } catch (const std::exception &error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
