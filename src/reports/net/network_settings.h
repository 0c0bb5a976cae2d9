#pragma once

#include "foundation/app_constants.h"

#include <string>

namespace App {

/// The keys of the settings file for a ship with servers of its own. They have no controls, and the program never
/// writes them.
struct NetworkSettings {
    std::string updateSite = MakerWebSite;
    std::string certificateFile; ///< an authority that mail and update trust besides those of the system

    /// As the file has them now; any thread may call.
    static NetworkSettings Load();
};

} // namespace App
