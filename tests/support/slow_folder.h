#pragma once

#include <string>

// While one lives, each access to a file below the folder takes 2 ms, as on a server, or longer. For the test programs
// that are linked with the library `slow_folder`.
class SlowFolder {
  public:
    static constexpr int MillisecondsPerAccess = 2;

    explicit SlowFolder(std::string path, int milliseconds = MillisecondsPerAccess);
    ~SlowFolder();
    SlowFolder(const SlowFolder &) = delete;
    SlowFolder &operator=(const SlowFolder &) = delete;

    // By the calling thread since it began.
    static int AccessesOfThread();

  private:
    std::string path_;
};
