#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdexcept>
#include <string>
#include <string_view>

// An empty folder of its own for one test, removed with all it holds at the end.
class TempFolder {
  public:
    TempFolder() {
        std::string path = std::filesystem::temp_directory_path() / "tarvomi-test-XXXXXX";
        if (!mkdtemp(path.data())) {
            throw std::runtime_error("cannot make a folder " + path);
        }
        path_ = path;
    }
    ~TempFolder() {
        std::error_code ignored;
        std::filesystem::remove_all(path_, ignored);
    }
    TempFolder(const TempFolder &) = delete;
    TempFolder &operator=(const TempFolder &) = delete;

    std::string Path(std::string_view name = {}) const { return name.empty() ? path_ : path_ / name; }

    // Writes the bytes as they are, making missing folders, and returns the file's path.
    std::string Write(std::string_view name, std::string_view bytes) const {
        std::filesystem::create_directories((path_ / name).parent_path());
        std::ofstream file(path_ / name, std::ios::binary);
        file << bytes;
        file.close();
        if (!file) {
            throw std::runtime_error("cannot write " + Path(name));
        }
        return Path(name);
    }

    std::string Read(std::string_view name) const {
        std::ifstream file(path_ / name, std::ios::binary);
        if (!file) {
            throw std::runtime_error("cannot read " + Path(name));
        }
        return {std::istreambuf_iterator<char>(file), {}};
    }

  private:
    std::filesystem::path path_;
};
