/*
 * Moves ExdatParms between a section of a settings file and memory, leaving the target untouched
 * when the settings aren't in order.
 */
#include "project/exdat_parms.h"

namespace Domain {

void ReadExdatParms(const App::IniSettings &settings, std::string_view section, ExdatParms &parms) {
    if (!settings.IsOk()) {
        return;
    }
    // Starts from the defaults rather than from `parms`, so that a missing key can't leave an
    // older value standing.
    ExdatParms stored;
    App::ReadFields(settings, section, stored);
    App::TakeOverFields(parms, stored);
}

void WriteExdatParms(App::IniSettings &settings, std::string_view section, const ExdatParms &parms) {
    if (settings.IsOk()) {
        App::WriteFields(settings, section, parms);
    }
}

bool WriteExdatParmsFile(const std::string &fileName, std::string_view section, const ExdatParms &parms) {
    App::IniSettings settings(fileName);
    WriteExdatParms(settings, section, parms);
    return settings.IsOk() && settings.Save();
}

} // namespace Domain
