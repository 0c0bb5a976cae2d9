#pragma once

#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"

#include <string>

// A 3D line: 18 million receivers in 3,000 shots, near 500 MB as a file. The functions write one at their first call,
// and return its path.
inline Survey::LineParms LargeLineParms() { return {.streamers = 10, .groups = 600, .shots = 3000}; }

inline const std::string &LargeP190Line() {
    static const TempFolder folder;
    static const std::string path = [] {
        Survey::WriteLargeP190(folder.Path("line.p190"), LargeLineParms());
        return folder.Path("line.p190");
    }();
    return path;
}

inline const std::string &LargeP111Line() {
    static const TempFolder folder;
    static const std::string path = [] {
        Survey::WriteLargeP111(folder.Path("line.p111"), LargeLineParms());
        return folder.Path("line.p111");
    }();
    return path;
}

inline const std::string &LargeP111LineWithEllipses() {
    static const TempFolder folder;
    static const std::string path = [] {
        Survey::WriteLargeP111(folder.Path("line.p111"), LargeLineParms(), {.errorEllipses = true});
        return folder.Path("line.p111");
    }();
    return path;
}
