/*
 * Keeps the mail account in one section of an INI file. Loading and saving name the same five
 * keys, so a change to one of them has to be made in both.
 */
#include "reports/net/mail_account.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/ini/ini_text.h"
#include "foundation/text/string_utils.h"

namespace App {

namespace {

constexpr char Section[] = "ACCOUNT";

std::string AccountFile() { return Utils::CombinePath(Utils::GetDataFolder(), "mail.ini"); }

} // namespace

MailAccount MailAccount::Load() {
    std::string bytes;
    Utils::ReadWholeFile(AccountFile(), bytes);
    const IniText ini(bytes);
    const auto value = [&ini](const char *key) {
        // A missing key reads as empty, and blanks around a value are dropped.
        return std::string(Utils::Trim(ini.Find(Section, key).value_or("")));
    };
    MailAccount account{.server = {.host = value("Server"), .userName = value("UserName")}, .from = value("From")};
    // The port isn't among the initializers above, so it holds the default of `MailServer`, 587,
    // when the parsing begins.
    Utils::ParseInt(value("Port"), account.server.port);
    account.server.password = ini.Find(Section, "Password").value_or(""); // blanks are part of it
    return account;
}

bool MailAccount::Save(std::string &errorText) const {
    IniText ini;
    ini.Set(Section, "Server", server.host);
    ini.Set(Section, "Port", std::to_string(server.port));
    ini.Set(Section, "UserName", server.userName);
    ini.Set(Section, "Password", server.password);
    ini.Set(Section, "From", from);
    Utils::ForceFolderExists(Utils::GetDataFolder());
    // Access is limited to the owner because the text contains the password.
    return SafeFile::WriteAll(AccountFile(), ini.Text(), &errorText, SafeFile::Access::OwnerOnly);
}

} // namespace App
