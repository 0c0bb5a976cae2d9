#pragma once

#include "reports/net/transfer.h"

#include <string>

namespace App {

/// Whom the program sends its mail as. It is kept in `mail.ini` in the data folder, which only its owner can read, and
/// the password nowhere else.
struct MailAccount {
    MailServer server;
    std::string from;
    bool operator==(const MailAccount &) const = default;

    /// An empty one when there is no such file.
    static MailAccount Load();
    /// False with path and reason.
    bool Save(std::string &errorText) const;
};

} // namespace App
