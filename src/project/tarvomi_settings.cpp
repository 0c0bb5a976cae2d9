/*
 * Carries the installation's settings between the settings file and a TarvomiSettings record,
 * while the log-on start goes through Autostart. Load and Save walk the same Sections, so a key
 * listed there is both read and written. SaveChanges reads the file anew, lays its own changes
 * over that and saves the result.
 */
#include "project/tarvomi_settings.h"

#include "foundation/autostart.h"
#include "foundation/ini/ini_settings.h"
#include "foundation/version_info.h"

#include <filesystem>

namespace App {

namespace {

/// All sections as one record.
struct WholeSettings {
    TarvomiSettings &settings;

    void Fields(auto &f) {
        settings.Sections([&](std::string_view, auto fields) { fields(f); });
        // Sections leaves this flag out, so without this line SaveChanges would miss a change to
        // it.
        f("", settings.RunAtWindowsStartup);
    }
};

} // namespace

void TarvomiSettings::Load() {
    const IniSettings file({}, true);
    if (!file.IsOk()) {
        return;
    }
    // Reading into *this instead would keep former values where keys are missing.
    TarvomiSettings stored;
    stored.Sections([&](std::string_view section, auto fields) {
        Keyed::Reader reader(file, section);
        fields(reader);
    });
    stored.RunAtWindowsStartup = Autostart::IsStartedAtLogOn(Utils::GetProgramName());
    *this = stored;
}

bool TarvomiSettings::Save() const {
    IniSettings file({}, true);
    if (!file.IsOk()) {
        return false;
    }
    TarvomiSettings copy = *this; // its sections can't be listed while it is const
    copy.Sections([&](std::string_view section, auto fields) {
        Keyed::Writer writer(file, section);
        fields(writer);
    });
    const bool saved = file.Save();
    // The log-on entry comes first in the condition so that it is set even when the file could not
    // be saved.
    return Autostart::SetStartAtLogOn(Utils::GetProgramName(), RunAtWindowsStartup) && saved;
}

bool TarvomiSettings::SaveChanges(const TarvomiSettings &before) const {
    TarvomiSettings now = *this; // sections can't be listed while they are const
    TarvomiSettings old = before;
    // Starts as a copy of now because a failed Load leaves it unchanged.
    TarvomiSettings stored = now;
    stored.Load();
    WholeSettings whole{stored};
    // If the disk threshold went from 95 to 90 here while another copy set the update frequency to
    // 1, both end up in the file.
    TakeOverChanges(whole, WholeSettings{now}, WholeSettings{old});
    return stored.Save();
}

std::string MigrateLegacySettingsFile() {
    const std::string settings = GetDefaultIniPath();
    const std::string legacy = Utils::ChangeFileExt(settings, "prm");
    const std::string backup = Utils::ChangeFileExt(settings, "bak.ini");
    try {
        if (!Utils::FileExists(legacy)) {
            return {};
        }
        // An existing backup is never replaced: the settings file then stays, and the legacy file
        // is left where it is.
        if (Utils::FileExists(settings) && !Utils::FileExists(backup)) {
            std::filesystem::rename(Utils::ExistingPath(settings), Utils::NativePath(backup));
        }
        // Tested afresh, so a run that stopped after the first rename is completed by the next.
        if (!Utils::FileExists(settings)) {
            std::filesystem::rename(Utils::ExistingPath(legacy), Utils::NativePath(settings));
        }
        return {};
    } catch (const std::exception &failure) {
        return failure.what();
    }
}

} // namespace App
