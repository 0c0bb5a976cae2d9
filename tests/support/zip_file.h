/*
 * Writes a zip archive with minizip from a list of names and contents held in memory, one member
 * after another in the given order, and throws a runtime_error at the first step that fails.
 */
#pragma once

#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include <minizip/zip.h>

struct ZipEntry {
    std::string name;
    std::string bytes;
    bool packed = true;
};

// Makes an archive as other programs do. Every member is dated 2024-05-01 12:30:40.
inline void WriteZipFile(const std::string &path, const std::vector<ZipEntry> &entries) {
    const auto archive = zipOpen64(path.c_str(), APPEND_STATUS_CREATE);
    if (!archive) {
        throw std::runtime_error("cannot make " + path);
    }
    for (const auto &entry : entries) {
        zip_fileinfo info{};
        // The month counts from 0, so 4 is May; the fields run from the seconds up to the year.
        info.tmz_date = {40, 30, 12, 1, 4, 2024};
        // Method 0 stores the bytes as they are.
        const int method = entry.packed ? Z_DEFLATED : 0;
        if (zipOpenNewFileInZip(archive, entry.name.c_str(), &info, nullptr, 0, nullptr, 0, nullptr, method,
                                Z_DEFAULT_COMPRESSION) != ZIP_OK ||
            zipWriteInFileInZip(archive, entry.bytes.data(), static_cast<unsigned>(entry.bytes.size())) != ZIP_OK ||
            zipCloseFileInZip(archive) != ZIP_OK) {
            throw std::runtime_error("cannot write " + entry.name + " into " + path);
        }
    }
    if (zipClose(archive, nullptr) != ZIP_OK) {
        throw std::runtime_error("cannot finish " + path);
    }
}
