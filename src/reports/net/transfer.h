#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// Everything that goes over the network. Each call waits for its end, so it belongs on a worker; it may be left behind
/// when the program ends. Nothing goes unencrypted, and certificate and host name are always checked.
namespace App {

struct TransferOptions {
    std::string certificateFile;                ///< an authority that is trusted besides those of the system
    std::function<bool()> isStopped;            ///< asked many times a second, on the thread of the transfer
    std::chrono::milliseconds patience{30'000}; ///< it gives up after so long without a byte
};

struct TransferResult {
    std::string error; ///< empty after success
    int code = 0;      ///< for support: the status of HTTP, or else the number of libcurl's error

    bool IsOk() const { return error.empty(); }
    std::string ErrorWithCode() const { return code == 0 ? error : error + ", error code " + std::to_string(code); }
};

/// Asks for the headers alone and follows no redirect; any answer is a success, with its status as the code.
TransferResult AskForStatus(const std::string &url, const TransferOptions &options);

/// Hands the file to `take` piece by piece, which ends the transfer by returning false. More than `mostBytes` are a
/// failure.
TransferResult Download(const std::string &url, std::int64_t mostBytes,
                        const std::function<bool(std::string_view piece)> &take, const TransferOptions &options);

struct MailServer {
    std::string host;
    int port = 587;
    std::string userName; ///< empty for a server that wants no login
    std::string password;
    bool operator==(const MailServer &) const = default;
};

/// The caller has checked that nothing in here breaks a line where it shouldn't.
struct MailMessage {
    std::string from;
    std::vector<std::string> recipients;
    std::vector<std::string> headers;
    std::string textBody; ///< UTF-8, like the other one
    std::string htmlBody;
};

struct MailResult : TransferResult {
    bool wasLoggedIn = false; ///< a failure is one of the message, not of the connection
    bool wasLoginRefused = false;
    std::vector<std::string> refusals; ///< of recipients, with the server's answers; the others have the mail
};

/// By SMTP with STARTTLS; a server without that gets nothing. Fails when no recipient is accepted.
MailResult SubmitMail(const MailServer &server, const MailMessage &message, const TransferOptions &options);

} // namespace App
