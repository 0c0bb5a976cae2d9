#pragma once

#include "tests/support/temp_folder.h"

#include <cstdlib>
#include <string>

// An empty home folder, for a test that must not find what earlier ones have left in that of the test program.
class TempHome {
  public:
    TempHome() { setenv("HOME", folder_.Path().c_str(), 1); }
    ~TempHome() { setenv("HOME", former_.c_str(), 1); }

  private:
    const TempFolder folder_;
    const std::string former_ = std::getenv("HOME");
};
