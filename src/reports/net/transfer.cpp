/*
 * Runs HTTPS requests and the submission of mail through libcurl. Each public function builds a
 * session, sets what is special about its transfer, runs it and turns the outcome into a result
 * with a text for the user. While a transfer runs, libcurl calls back into the session: one
 * callback ends it when it is stopped or silent for too long, another follows the bytes and notes
 * the mail server's refusals. A count of users, shared by all threads, lets the end of the program
 * wait until the sessions have left the libraries.
 */
#include "reports/net/transfer.h"

#include "foundation/text/string_utils.h"
#include "foundation/version_info.h"

#include <atomic>
#include <cstdlib>
#include <map>
#include <mutex>
#include <thread>

#include <curl/curl.h>
#include <openssl/crypto.h>

namespace App {

namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

// The longest wait between two looks at the limits, so a stop is noticed soon even when no byte
// arrives.
constexpr int PollMilliseconds = 20;

/// A worker that is left behind must not be inside the libraries while the end of the program takes them down. So the
/// end stops all transfers and waits for them to leave, which on a busy machine can take seconds. No new one begins.
class LibraryUse {
  public:
    LibraryUse() {
        // The count goes up before the flag is read. The other way round, `EndAll` could set the
        // flag and find no users in between, while this one still went on into the libraries.
        ++users_;
        isInTime_ = !isEnding_;
        if (isInTime_) {
            static std::once_flag once;
            std::call_once(once, [] {
                curl_global_init(CURL_GLOBAL_DEFAULT);
                // Functions registered with `atexit` run in reverse order, so registering after
                // the setup of libcurl makes this one run before any that the setup has
                // registered.
                std::atexit(EndAll);
            });
        }
    }
    ~LibraryUse() {
        // The answer from the constructor is used, not the flag as it is now: a user from before
        // the end has library data to release, a later one never touched the libraries.
        if (isInTime_) {
            OPENSSL_thread_stop(); // the end of the thread, which would do this, may come after that of the library
        }
        // Comes last, because `EndAll` may return as soon as the count is zero.
        --users_;
    }
    LibraryUse(const LibraryUse &) = delete;
    LibraryUse &operator=(const LibraryUse &) = delete;

    static bool IsEnding() { return isEnding_; }

  private:
    static void EndAll() {
        isEnding_ = true;
        // The flag makes running transfers cancel themselves. The limit keeps one that hangs
        // inside a call from blocking the end of the program for good.
        for (const auto limit = Clock::now() + 10s; users_ > 0 && Clock::now() < limit;) {
            std::this_thread::sleep_for(1ms);
        }
    }

    static inline std::atomic<int> users_ = 0;
    static inline std::atomic<bool> isEnding_ = false;
    bool isInTime_ = false;
};

/// One transfer with its limits: `Set` what is special about it, then `Run`.
class Session {
  public:
    // At the end of the program there is no handle. Setting an option then fails, that error is
    // kept, and `Run` returns it without starting a transfer. The options are held by reference
    // and must outlive the session.
    Session(const std::string &url, const char *protocol, const TransferOptions &options)
        : options_(options), handle_(LibraryUse::IsEnding() ? nullptr : curl_easy_init()) {
        Set(CURLOPT_URL, url.c_str());
        Set(CURLOPT_PROTOCOLS_STR, protocol);
        Set(CURLOPT_REDIR_PROTOCOLS_STR, protocol);
        Set(CURLOPT_USERAGENT, (Utils::GetProgramName() + "/" + Utils::GetProgramVersion()).c_str());
        if (!options.certificateFile.empty()) {
            Set(CURLOPT_CAINFO, options.certificateFile.c_str()); // the system's folder of authorities still counts
        }
        // Keeps libcurl from using signals for its timeouts, which don't suit a program with
        // several threads.
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_QUICK_EXIT, 1L);   // leaves a name lookup behind that hangs
        Set(CURLOPT_FORBID_REUSE, 1L); // so the farewell to the server is part of the transfer, with its limits
        Set(CURLOPT_ERRORBUFFER, details_);
        Set(CURLOPT_NOPROGRESS, 0L);
        Set(CURLOPT_XFERINFOFUNCTION, CheckLimits);
        // libcurl keeps this pointer and that of the error buffer, which is why a session can't be
        // copied.
        Set(CURLOPT_XFERINFODATA, this);
        Set(CURLOPT_VERBOSE, 1L); // into the function below, and nowhere else
        Set(CURLOPT_DEBUGFUNCTION, Watch);
        Set(CURLOPT_DEBUGDATA, this);
    }
    ~Session() {
        // The handle goes first, since it still refers to the mail parts and lists freed after it.
        curl_easy_cleanup(handle_);
        curl_mime_free(mime_);
        for (curl_slist *list : lists_) {
            curl_slist_free_all(list);
        }
    }
    Session(const Session &) = delete;
    Session &operator=(const Session &) = delete;

    // The call is variadic, so the type of a value must be just what the option expects: numbers
    // are passed as 1L, not 1. libcurl copies strings, so temporary ones will do.
    void Set(CURLoption option, auto value) { Check(curl_easy_setopt(handle_, option, value)); }

    void SetList(CURLoption option, const std::vector<std::string> &texts) {
        // Unlike strings, lists aren't copied by libcurl, so they are kept here until the handle
        // is gone.
        curl_slist *&list = lists_.emplace_back();
        for (const std::string &text : texts) {
            list = curl_slist_append(list, text.c_str());
        }
        Set(option, list);
    }

    void AddBody(const std::string &body, const char *type) {
        if (!mime_ && handle_) {
            mime_ = curl_mime_init(handle_);
            Set(CURLOPT_MIMEPOST, mime_);
        }
        // Parts stand in the mail in the order of the calls.
        curl_mimepart *part = curl_mime_addpart(mime_);
        Check(curl_mime_data(part, body.data(), body.size()));
        Check(curl_mime_type(part, type));
        // Base64 turns lines of any length and bytes beyond ASCII into short lines of ASCII.
        Check(curl_mime_encoder(part, "base64"));
    }

    TransferResult Run() {
        // A failed setup, such as an option that was refused, is reported without touching the
        // network.
        if (result_ == CURLE_OK) {
            Perform();
        }
        if (result_ == CURLE_OK) {
            return {.code = Status()};
        }
        // Our own reason goes before the text of libcurl, which would just say that a callback
        // aborted the transfer. It carries no code, so no number is shown to the user.
        if (!endReason_.empty()) {
            return {endReason_};
        }
        return {*details_ ? details_ : curl_easy_strerror(result_), result_};
    }

    int Status() const {
        long status = 0;
        curl_easy_getinfo(handle_, CURLINFO_RESPONSE_CODE, &status);
        return static_cast<int>(status);
    }

    bool hasSentSender = false; ///< of a mail, which comes after the login
    std::string refusal;        ///< the first one of the mail server after that, unless it is about a recipient
    /// By their places among the recipients, with the first line of the answer.
    std::map<int, std::string> refusedRecipients;

  private:
    void Check(CURLcode code) {
        // The first error is kept, as later ones may merely follow from it.
        if (result_ == CURLE_OK) {
            result_ = code;
        }
    }

    /// The simple call of libcurl would look at the limits only once a second.
    void Perform() {
        // Stands until a finished transfer reports its own result, and so covers a loop that could
        // not start or broke off.
        result_ = CURLE_FAILED_INIT;
        CURLM *multi = curl_multi_init();
        int running = curl_multi_add_handle(multi, handle_) == CURLM_OK;
        while (running && curl_multi_perform(multi, &running) == CURLM_OK && running) {
            // Returns early when there is something to read or write; the next
            // `curl_multi_perform` then gets to the limits as well.
            curl_multi_poll(multi, nullptr, 0, PollMilliseconds, nullptr);
        }
        int messagesLeft = 0;
        if (const CURLMsg *end = curl_multi_info_read(multi, &messagesLeft)) {
            result_ = end->data.result;
        }
        curl_multi_remove_handle(multi, handle_);
        curl_multi_cleanup(multi);
    }

    static int CheckLimits(void *self, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
        Session &session = *static_cast<Session *>(self);
        const TransferOptions &options = session.options_;
        if (LibraryUse::IsEnding() || (options.isStopped && options.isStopped())) {
            session.endReason_ = "Cancelled";
        } else if (Clock::now() - session.lastByte_ > options.patience) {
            session.endReason_ = "No answer for " +
                                 Utils::FormatGeneral(static_cast<double>(options.patience.count()) / 1000) +
                                 " seconds";
        }
        // Anything but 0 makes libcurl abort the transfer.
        return !session.endReason_.empty();
    }

    static int Watch(CURL *, curl_infotype type, char *data, std::size_t size, void *self) {
        Session &session = *static_cast<Session *>(self);
        const std::string_view text(data, size);
        // Remarks of libcurl itself are no sign of life from the server, so they don't extend the
        // patience.
        if (type != CURLINFO_TEXT) {
            session.lastByte_ = Clock::now();
        }
        if (type == CURLINFO_HEADER_OUT && text.starts_with("MAIL FROM")) {
            session.hasSentSender = true;
        } else if (type == CURLINFO_HEADER_OUT) {
            session.isAboutRecipient_ = text.starts_with("RCPT TO");
            // Adds 1 for a recipient and 0 for any other command. From -1, the first "RCPT TO"
            // leads to 0, which is its index in the list of recipients.
            session.recipient_ += session.isAboutRecipient_;
        } else if (type == CURLINFO_HEADER_IN && session.hasSentSender &&
                   (text.starts_with('4') || text.starts_with('5'))) {
            if (session.isAboutRecipient_) {
                // An answer can have several lines, and `emplace` leaves an existing entry alone,
                // so the first line stays.
                session.refusedRecipients.emplace(session.recipient_, Utils::Trim(text));
            } else if (session.refusal.empty()) {
                session.refusal = Utils::Trim(text);
            }
        }
        return 0;
    }

    // Must stay before the handle: members are built in this order and destroyed in reverse, so
    // the use of the library begins before the handle exists and ends after it is gone.
    LibraryUse use_;
    const TransferOptions &options_;
    CURL *handle_;
    curl_mime *mime_ = nullptr;
    std::vector<curl_slist *> lists_;
    CURLcode result_ = CURLE_OK;
    char details_[CURL_ERROR_SIZE] = "";
    bool isAboutRecipient_ = false; ///< what the mail server answers to
    int recipient_ = -1;            ///< the last one that it was asked to take
    std::string endReason_;         ///< when we have ended the transfer ourselves
    // Starts with the session, so the time to connect counts as silence too.
    Clock::time_point lastByte_ = Clock::now();
};

struct Receiver {
    static std::size_t Take(char *data, std::size_t, std::size_t size, void *self) {
        Receiver &receiver = *static_cast<Receiver *>(self);
        // Subtracting comes first, so a piece that goes over the limit isn't handed on. With a
        // limit of 10, pieces of 6 and 5 leave 4 and then -1; the negative value tells `Download`
        // why the transfer ended.
        receiver.bytesLeft -= static_cast<std::int64_t>(size);
        return receiver.bytesLeft >= 0 && receiver.take({data, size}) ? size : CURL_WRITEFUNC_ERROR;
    }

    std::int64_t bytesLeft;
    const std::function<bool(std::string_view)> &take;
};

TransferResult ExplainProtocol(TransferResult result) {
    // The code may also be an HTTP status, but those have three digits and can't equal this
    // number.
    if (result.code == CURLE_UNSUPPORTED_PROTOCOL) {
        result.error = "The address, or one that it leads to, doesn't begin with https://";
    }
    return result;
}

} // namespace

TransferResult AskForStatus(const std::string &url, const TransferOptions &options) {
    Session session(url, "https", options);
    session.Set(CURLOPT_NOBODY, 1L);
    return ExplainProtocol(session.Run());
}

TransferResult Download(const std::string &url, std::int64_t mostBytes,
                        const std::function<bool(std::string_view piece)> &take, const TransferOptions &options) {
    Receiver receiver{mostBytes, take};
    Session session(url, "https", options);
    session.Set(CURLOPT_FOLLOWLOCATION, 1L);
    session.Set(CURLOPT_MAXREDIRS, 5L);
    // Makes a status of 400 or more a failure, so an error page doesn't reach `take` as if it were
    // the file.
    session.Set(CURLOPT_FAILONERROR, 1L);
    session.Set(CURLOPT_WRITEFUNCTION, Receiver::Take);
    session.Set(CURLOPT_WRITEDATA, &receiver);
    const TransferResult result = session.Run();
    // Asked first, since libcurl knows this case just as a failed write.
    if (receiver.bytesLeft < 0) {
        return {"The file has more than " + std::to_string(mostBytes) + " bytes"};
    }
    // A success other than 200, such as 204, doesn't bring the file either. The code returned is
    // the HTTP status instead of libcurl's number.
    if (result.code == CURLE_HTTP_RETURNED_ERROR || (result.IsOk() && result.code != 200)) {
        return {"The server doesn't deliver the file", session.Status()};
    }
    return ExplainProtocol(result);
}

MailResult SubmitMail(const MailServer &server, const MailMessage &message, const TransferOptions &options) {
    // These characters would change the meaning of the address built below: in "a@b", "a" would be
    // a user name and "b" the host.
    if (server.host.find_first_of("/@?#") != std::string::npos) {
        return {{Utils::Quoted(server.host) + " is no name of a server"}};
    }
    Session session("smtp://" + server.host + ":" + std::to_string(server.port), "smtp", options);
    session.Set(CURLOPT_USE_SSL, static_cast<long>(CURLUSESSL_ALL));
    if (!server.userName.empty()) {
        session.Set(CURLOPT_USERNAME, server.userName.c_str());
        session.Set(CURLOPT_PASSWORD, server.password.c_str());
    }
    session.Set(CURLOPT_MAIL_FROM, message.from.c_str());
    session.SetList(CURLOPT_MAIL_RCPT, message.recipients);
    // Without this, one refused recipient would end the mail for all of them.
    session.Set(CURLOPT_MAIL_RCPT_ALLLOWFAILS, 1L);
    std::vector<std::string> headers = message.headers;
    // Declares the two bodies to be versions of one text, of which a mail program shows one. The
    // last is the preferred one, so HTML is added after plain text.
    headers.emplace_back("Content-Type: multipart/alternative");
    session.SetList(CURLOPT_HTTPHEADER, headers);
    session.AddBody(message.textBody, "text/plain; charset=utf-8");
    session.AddBody(message.htmlBody, "text/html; charset=utf-8");

    // Values in braces are evaluated from left to right, so the transfer has ended before the flag
    // is read.
    MailResult result{session.Run(), session.hasSentSender};
    result.wasLoginRefused = result.code == CURLE_LOGIN_DENIED;
    for (const auto &[place, answer] : session.refusedRecipients) {
        result.refusals.push_back(message.recipients.at(static_cast<std::size_t>(place)) + ": " + answer);
    }
    // When nothing but recipients was refused, the answer about the first of them explains the
    // failure.
    if (session.refusal.empty() && !session.refusedRecipients.empty()) {
        session.refusal = session.refusedRecipients.begin()->second;
    }
    if (!result.IsOk() && !session.refusal.empty()) {
        result.error = "The server answers " + Utils::Quoted(session.refusal);
    }
    return result;
}

} // namespace App
