#pragma once

#include "reports/net/mail_account.h"

#include <string>
#include <string_view>

namespace App {

struct EmailDetails {
    MailAccount account;
    std::string to; ///< addresses separated by ";" or ","
    std::string cc; ///< addresses separated by ";" or ","
    std::string subject;
    std::string htmlBody;
    std::string textBody;
};

/// The maker's, for the end of a body.
std::string GetEmailSignatureHtml();
std::string GetEmailSignatureText();

namespace EmailSender {

/// Through the account's server, and waits for that: it belongs on a worker. The error text is for the user. After
/// success it names those whom the server didn't accept; the others have got the mail, so it isn't sent again.
bool Send(const EmailDetails &details, std::string &errorText, const TransferOptions &options);
/// Hands recipients, subject and the plain body to the user's mail program; false when there is none. UI thread only.
bool OpenInMailClient(const EmailDetails &details);
/// For a part of a mailto link; "£" becomes a blank.
std::string PercentEncode(std::string_view text);

} // namespace EmailSender

} // namespace App
