#pragma once

#include "tests/survey/survey_line.h"

#include <string>

namespace Survey {

enum class SpsVersion { Sps10, Sps21 };

// A source file ("S" records): the firing source of each shot.
std::string SpsText(const Line &line, SpsVersion version);

} // namespace Survey
