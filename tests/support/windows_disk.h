#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include <sys/xattr.h>

// A disk as Windows formats it, in a folder that doesn't exist yet. There a file may have a short second name, which
// counts as a link. Where the machine has no ntfs-3g, or doesn't let us mount, `IsMounted` is false.
class WindowsDisk {
  public:
    explicit WindowsDisk(const std::string &folder) : folder_(folder) {
        const std::string image = folder + ".disk";
        std::ofstream(image).close();
        std::filesystem::resize_file(image, 64 << 20);
        std::filesystem::create_directories(folder);
        isMounted_ = Run("PATH=$PATH:/usr/sbin mkntfs -F -q -Q '" + image + "'") &&
                     Run("ntfs-3g '" + image + "' '" + folder + "'");
    }
    ~WindowsDisk() {
        if (isMounted_) {
            Run("umount '" + folder_ + "' || umount -l '" + folder_ + "'");
        }
    }
    WindowsDisk(const WindowsDisk &) = delete;
    WindowsDisk &operator=(const WindowsDisk &) = delete;

    bool IsMounted() const { return isMounted_; }
    // To all files that are there now. Returns how many have got one.
    int GiveShortNames() const {
        int count = 0;
        for (const auto &file : std::filesystem::directory_iterator(folder_)) {
            const std::string name = "QC" + std::to_string(count) + "~1.DB";
            count += setxattr(file.path().c_str(), "system.ntfs_dos_name", name.data(), name.size(), 0) == 0 &&
                     file.hard_link_count() == 2;
        }
        return count;
    }

  private:
    static bool Run(const std::string &command) {
        return std::system(("(" + command + ") >/dev/null 2>&1").c_str()) == 0;
    }

    const std::string folder_;
    bool isMounted_ = false;
};
