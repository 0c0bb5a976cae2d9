#pragma once

#include "p1/p1_types.h"

#include <string>
#include <vector>

namespace Domain {

/// One header line of a survey file, byte for byte, with the problems found in it.
struct P1HeaderRecord {
    std::string text;
    DataFormat formatCode = DataFormat::None;
    std::vector<std::string> messages;
    int lineNumber = -1;
};

} // namespace Domain
