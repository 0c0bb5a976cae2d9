#pragma once

#include <stdexcept>

#include <unistd.h>

// While one lives, write protection holds for this program. The administrator may write everywhere, and becomes nobody
// for that time.
class AsNobody {
  public:
    AsNobody() {
        if (user_ == 0 && seteuid(65534) != 0) {
            throw std::runtime_error("cannot give up the administrator's rights");
        }
    }
    ~AsNobody() { [[maybe_unused]] const int result = seteuid(user_); }
    AsNobody(const AsNobody &) = delete;
    AsNobody &operator=(const AsNobody &) = delete;

  private:
    uid_t user_ = geteuid();
};
