#pragma once

#include <clocale>
#include <stdexcept>
#include <string>

// While one lives, the whole program runs under a locale with a decimal comma. Throws where there is none.
class GermanLocale {
  public:
    GermanLocale() {
        if (!std::setlocale(LC_ALL, "de_DE.UTF-8")) {
            throw std::runtime_error("no locale de_DE.UTF-8 in the folder that LOCPATH names");
        }
    }
    ~GermanLocale() { std::setlocale(LC_ALL, before_.c_str()); }
    GermanLocale(const GermanLocale &) = delete;
    GermanLocale &operator=(const GermanLocale &) = delete;

  private:
    std::string before_ = std::setlocale(LC_ALL, nullptr);
};
