/*
 * Reads two settings anew on each call.
 */
#include "reports/net/network_settings.h"

#include "foundation/ini/ini_settings.h"

namespace App {

NetworkSettings NetworkSettings::Load() {
    const IniSettings file("", true);
    NetworkSettings settings{.certificateFile = file.ReadString("APPLICATION", "CertificateFile")};
    // An empty site leaves the built-in default of the struct in place, so the check for updates
    // still has an address.
    if (const std::string site = file.ReadString("APPLICATION", "UpdateSite"); !site.empty()) {
        settings.updateSite = site;
    }
    return settings;
}

} // namespace App
