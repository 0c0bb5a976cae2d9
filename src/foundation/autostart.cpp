/*
 * Keeps one ".desktop" entry per name in the user's autostart folder; that file on the disk is the
 * only state kept here. Both functions build its path with the same helper, so they agree on the
 * place. Whether the program is started is judged by the entry's switches alone: its "Exec" line
 * isn't compared with the running program.
 */
#include "foundation/autostart.h"

#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/ini/ini_settings.h"
#include "foundation/text/string_utils.h"

#include <filesystem>

namespace App::Autostart {

namespace {

/// Empty without a home folder.
std::string EntryPath(std::string_view name) {
    const std::string config = Utils::GetUserConfigFolder();
    return config.empty() ? config : Utils::CombinePath(config, "autostart/" + std::string(name) + ".desktop");
}

/// A program as the "Exec" key wants it: quoted with "\" before special characters, each "\" doubled since the value is
/// an escaped text itself, and "%" doubled since it begins a field code.
std::string ExecText(std::string_view program) {
    std::string text = "\"";
    for (const char c : program) {
        if (c == '\\') {
            // Quoting turns "\" into two and the escaping of the value doubles both, so four are
            // written. A "$" becomes two backslashes and the "$" itself.
            text += "\\\\\\\\";
        } else if (c == '"' || c == '`' || c == '$') {
            text.append("\\\\") += c;
        } else if (c == '%') {
            text += "%%";
        } else {
            text += c;
        }
    }
    return text + "\"";
}

} // namespace

bool IsStartedAtLogOn(std::string_view name) {
    const std::string path = EntryPath(name);
    if (!Utils::FileExists(path)) {
        return false;
    }
    const IniSettings entry(path, true);
    constexpr char Section[] = "Desktop Entry";
    return entry.SectionExists(Section) && !Utils::SameText(entry.ReadString(Section, "Hidden"), "true") &&
           !Utils::SameText(entry.ReadString(Section, "X-GNOME-Autostart-enabled"), "false");
}

bool SetStartAtLogOn(std::string_view name, bool on) {
    const std::string path = EntryPath(name);
    if (path.empty()) {
        return false;
    }
    if (!on) {
        std::error_code error;
        std::filesystem::remove(Utils::NativePath(path), error);
        // Removing an entry that doesn't exist sets no error, so switching off twice succeeds.
        return !error;
    }
    // The entry is written anew as a whole, so a "Hidden" key that had switched it off is gone
    // afterwards.
    const std::string entry = "[Desktop Entry]\n"
                              "Type=Application\n"
                              "Name=" +
                              std::string(name) +
                              "\n"
                              "Exec=" +
                              ExecText(Utils::GetProgramFilePath()) + "\n";
    return Utils::ForceFolderExists(Utils::ExtractFileDir(path)) && SafeFile::WriteAll(path, entry);
}

} // namespace App::Autostart
