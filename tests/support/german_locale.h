#pragma once

#include <clocale>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

// While one lives, the whole program runs under a locale with a decimal comma. Throws where there is none.
class GermanLocale {
  public:
    GermanLocale() {
        // The build makes the locale. LOCPATH doesn't stay: with it, the C library leaks in every `newlocale`.
        const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "locale";
        setenv("LOCPATH", folder.c_str(), 1);
        const bool isSet = std::setlocale(LC_ALL, "de_DE.UTF-8");
        unsetenv("LOCPATH");
        if (!isSet) {
            throw std::runtime_error("no locale de_DE.UTF-8 in " + folder.string());
        }
    }
    ~GermanLocale() { std::setlocale(LC_ALL, before_.c_str()); }
    GermanLocale(const GermanLocale &) = delete;
    GermanLocale &operator=(const GermanLocale &) = delete;

  private:
    std::string before_ = std::setlocale(LC_ALL, nullptr);
};
