#include "foundation/autostart.h"

#include "foundation/ini_settings.h"
#include "foundation/paths.h"
#include "foundation/safe_file.h"
#include "foundation/string_utils.h"

#include <cstdlib>
#include <filesystem>

namespace App::Autostart {

namespace {

/// Empty without a home folder.
std::string Folder() {
    const char *config = std::getenv("XDG_CONFIG_HOME");
    if (config && config[0] == '/')
        return Utils::CombinePath(config, "autostart");
    const char *home = std::getenv("HOME");
    return home && home[0] == '/' ? Utils::CombinePath(home, ".config/autostart") : std::string();
}

std::string EntryPath(const std::string &folder, std::string_view name) {
    return Utils::CombinePath(folder, std::string(name) + ".desktop");
}

/// A program as the "Exec" key wants it: quoted with "\" before special characters, each "\" doubled since the value is
/// an escaped text itself, and "%" doubled since it begins a field code.
std::string ExecText(std::string_view program) {
    std::string text = "\"";
    for (const char c : program) {
        if (c == '\\')
            text += "\\\\\\\\";
        else if (c == '"' || c == '`' || c == '$')
            text.append("\\\\") += c;
        else if (c == '%')
            text += "%%";
        else
            text += c;
    }
    return text + "\"";
}

} // namespace

bool IsStartedAtLogOn(std::string_view name) {
    const std::string folder = Folder();
    if (folder.empty() || !Utils::FileExists(EntryPath(folder, name)))
        return false;
    const IniSettings entry(EntryPath(folder, name), true);
    constexpr char Section[] = "Desktop Entry";
    return entry.SectionExists(Section) && !Utils::SameText(entry.ReadString(Section, "Hidden"), "true") &&
           !Utils::SameText(entry.ReadString(Section, "X-GNOME-Autostart-enabled"), "false");
}

bool SetStartAtLogOn(std::string_view name, bool on) {
    const std::string folder = Folder();
    if (folder.empty())
        return false;
    const std::string path = EntryPath(folder, name);
    if (!on) {
        std::error_code error;
        std::filesystem::remove(Utils::NativePath(path), error);
        return !error;
    }
    const std::string entry = "[Desktop Entry]\n"
                              "Type=Application\n"
                              "Name=" +
                              std::string(name) +
                              "\n"
                              "Exec=" +
                              ExecText(Utils::GetProgramFilePath()) + "\n";
    return Utils::ForceFolderExists(folder) && SafeFile::WriteAll(path, entry);
}

} // namespace App::Autostart
