#pragma once

#include <csignal>
#include <cstddef>

#include <sys/resource.h>

// While one lives, no file of this program can grow beyond so many bytes: writing fails as on a full disk.
class FullDisk {
  public:
    explicit FullDisk(std::size_t room) : signal_(std::signal(SIGXFSZ, SIG_IGN)) {
        getrlimit(RLIMIT_FSIZE, &before_);
        const rlimit limit{room, before_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &before_);
        std::signal(SIGXFSZ, signal_);
    }
    FullDisk(const FullDisk &) = delete;
    FullDisk &operator=(const FullDisk &) = delete;

  private:
    rlimit before_{};
    void (*signal_)(int);
};
