/*
 * Turns the details of an email into a message with headers and two bodies, and either submits it
 * through the account's server or hands it to the user's mail program as a mailto link. Sending
 * composes the message first, then looks for faults in it, and contacts the server if there are
 * none. Both ways split the address lists alike and share one byte encoder, which differs in its
 * mark: "=" for headers, "%" for links.
 */
#include "reports/net/email.h"

#include "foundation/app_constants.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"
#include "foundation/ui_services.h"
#include "reports/character_code.h"
#include "reports/english_date.h"

#include <algorithm>
#include <random>
#include <vector>

namespace App {

namespace {

using Addresses = std::vector<std::string>;

constexpr char ContactFailure[] = "Unable to contact the email server: ";
constexpr char SendFailure[] = "Unable to send message: ";

constexpr char Disclaimer[] = "This e-mail (including attachments) may contain sensitive and/or\n"
                              "confidential information. If received in error, its use by you\n"
                              "is not authorised and may be unlawful. Please notify the sender\n"
                              "and delete all copies immediately. E-mails may be subject to\n"
                              "error, interference and virus and no liability is accepted for\n"
                              "loss or damage however it arises and whether direct or indirect.";

bool IsControl(unsigned char byte) { return byte < ' ' || byte == 0x7F; }

Addresses SplitAddresses(std::string_view list) {
    // Either separator will do, and doubled ones leave no empty address: "a@x;,b@x" gives two.
    Addresses addresses = Utils::SplitString(Utils::ReplaceText(Utils::ToUtf8(list), ",", ";"), ';', true);
    std::erase(addresses, "");
    return addresses;
}

/// All but letters, digits and the bytes named become the mark and two hexadecimal digits.
std::string EncodeBytes(std::string_view text, std::string_view kept, char mark) {
    std::string encoded;
    for (const char byte : text) {
        const bool isLetter = (byte >= 'a' && byte <= 'z') || (byte >= 'A' && byte <= 'Z');
        if (isLetter || Utils::IsDigit(byte) || kept.find(byte) != kept.npos) {
            encoded += byte;
        } else {
            // Without the cast a signed byte such as C3 would be widened and print as FFFFFFC3
            // instead of C3.
            encoded += Utils::StrFormat("%c%02X", mark, static_cast<unsigned char>(byte));
        }
    }
    return encoded;
}

/// As it is where a header can hold it so, else as the encoded words of RFC 2047, one a line.
std::string EncodeSubject(std::string_view text) {
    // With "Subject: " before it, the longest plain subject makes a line of 77 characters, within
    // the 78 that mail standards recommend.
    constexpr std::size_t LongestPlain = 68;
    constexpr std::size_t FullWord = 40; // one more character still fits the line
    std::string subject = Utils::ReplaceText(Utils::ToUtf8(text), "\r\n", " ");
    // A line break left in the subject would end the header and turn the rest into another one.
    std::ranges::replace_if(subject, IsControl, ' ');
    const bool isAscii = Utils::TextLength(subject) == subject.size();
    // A plain subject with "=?" in it could be taken for an encoded word by the reader, so it gets
    // encoded as well.
    if (isAscii && subject.size() <= LongestPlain && !Utils::ContainsText(subject, "=?")) {
        return subject;
    }
    std::vector<std::string> words(1);
    for (std::string_view rest = subject; !rest.empty();) {
        // The size is tested before a whole character is added, so its bytes stay in one word, as
        // RFC 2047 demands. A word of 39 can grow by four bytes of three characters each to 51;
        // with the 12 around it and "Subject: " that makes 72, below the limit of 76 for a line.
        if (words.back().size() >= FullWord) {
            words.emplace_back();
        }
        words.back() += EncodeBytes(TakeCharacter(rest).bytes, "", '=');
    }
    // Each joint closes a word, folds the header with a line break and a blank, and opens the next
    // word. Readers drop the blank between two encoded words, so none appears in the subject.
    return "=?UTF-8?Q?" + Utils::JoinStrings(words, "?=\r\n =?UTF-8?Q?") + "?=";
}

std::string MakeMessageId(const std::string &from) {
    std::random_device random;
    // Four random numbers give 32 hexadecimal digits. Without an "@" in the address, `rfind`
    // returns `npos`, which plus one is 0, so the whole address becomes the domain.
    return Utils::StrFormat("<%08x%08x%08x%08x@%s>", random(), random(), random(), random(),
                            EncodeBytes(from.substr(from.rfind('@') + 1), ".-", '=').c_str());
}

std::string AsMailText(std::string_view body) {
    // Going down to "\n" first keeps existing pairs from getting a second "\r": "a\r\nb\nc"
    // becomes "a\r\nb\r\nc".
    return Utils::ReplaceText(Utils::ReplaceText(Utils::ToUtf8(body), "\r\n", "\n"), "\n", "\r\n");
}

// Doesn't check anything: the result must pass `FindFault` before it is sent, as the addresses go
// into the headers as they are.
MailMessage Compose(const EmailDetails &details) {
    const std::string &from = details.account.from;
    const Addresses to = SplitAddresses(details.to);
    const Addresses cc = SplitAddresses(details.cc);
    MailMessage message{.from = from,
                        .recipients = to,
                        .headers = {"Date: " + FormatMailDate(std::time(nullptr)), "Message-ID: " + MakeMessageId(from),
                                    "From: " + from},
                        .textBody = AsMailText(details.textBody),
                        .htmlBody = AsMailText(details.htmlBody)};
    // The server has to be told of the Cc recipients too, since the headers don't decide who gets
    // the mail. Their order, To before Cc, is what the places of refused recipients refer to.
    message.recipients.insert(message.recipients.end(), cc.begin(), cc.end());
    if (!to.empty()) {
        // One address a line; the blank after the line break marks a continuation of the same
        // header.
        message.headers.push_back("To: " + Utils::JoinStrings(to, ",\r\n "));
    }
    if (!cc.empty()) {
        message.headers.push_back("Cc: " + Utils::JoinStrings(cc, ",\r\n "));
    }
    message.headers.push_back("Subject: " + EncodeSubject(details.subject));
    return message;
}

/// Empty when it can be sent.
std::string FindFault(const MailServer &server, const MailMessage &message) {
    if (server.host.empty()) {
        return ContactFailure + std::string("No server is set. Enter the email account in Tools / Options.");
    }
    if (message.from.empty()) {
        return SendFailure + std::string("There is no from address. Enter it in Tools / Options.");
    }
    if (message.recipients.empty()) {
        return SendFailure + std::string("There is no recipient.");
    }
    // A copy, so the question marks put in below change the error text and not the message.
    Addresses addresses = message.recipients;
    addresses.push_back(message.from);
    for (std::string &address : addresses) {
        if (std::ranges::any_of(address, IsControl)) {
            std::ranges::replace_if(address, IsControl, '?');
            return SendFailure + ("The address " + Utils::Quoted(address) + " holds a control character.");
        }
    }
    return {};
}

} // namespace

std::string GetEmailSignatureHtml() {
    const auto paragraph = [](const std::string &size, const std::string &colour, const std::string &html) {
        // The quotes around the font names are entities because the style itself stands in double
        // quotes.
        return "<p style=\"font-size:" + size +
               ";font-family:&quot;Arial&quot;,&quot;sans-serif&quot;;color:" + colour + "\">" + html + "</p>";
    };
    return paragraph("10.0pt", "#1F497D",
                     Utils::StrFormat("%s<br>office: %s<br>web: %s<br>", MakerFullName, MakerPhone, MakerWebLink)) +
           paragraph("7.5pt", "gray", Utils::ReplaceText(Disclaimer, "\n", " "));
}

std::string GetEmailSignatureText() {
    return Utils::StrFormat("%s\noffice: %s\nweb: %s\n\n%s\n\n", MakerFullName, MakerPhone, MakerWebSite, Disclaimer);
}

bool EmailSender::Send(const EmailDetails &details, std::string &errorText, const TransferOptions &options) {
    const MailMessage message = Compose(details);
    // This also clears an error text left from an earlier call, so after a full success it is
    // empty.
    errorText = FindFault(details.account.server, message);
    if (!errorText.empty()) {
        return false;
    }
    const MailResult result = SubmitMail(details.account.server, message, options);
    if (result.wasLoginRefused) {
        errorText = ContactFailure + std::string("Login denied. Check user name and password in Tools / Options.");
    } else if (!result.IsOk()) {
        // Once the sender has been sent, the login is over and the fault lies with the message;
        // before that it lies with the connection or the account.
        errorText = (result.wasLoggedIn ? SendFailure : ContactFailure) + result.error;
    } else if (!result.refusals.empty()) {
        // The result is still true here: a message that reached two of three recipients returns
        // true and names the third.
        errorText = "Not sent to " + Utils::JoinStrings(result.refusals, ", ");
    }
    return result.IsOk();
}

bool EmailSender::OpenInMailClient(const EmailDetails &details) {
    // The link gets one list of recipients, so those of Cc become ordinary ones.
    Addresses addresses = SplitAddresses(details.to + ";" + details.cc);
    for (std::string &address : addresses) {
        address = EncodeBytes(address, "-_.@", '%');
    }
    return Ui().OpenExternally("mailto:" + Utils::JoinStrings(addresses, ",") + "?subject=" +
                               PercentEncode(details.subject) + "&body=" + PercentEncode(details.textBody));
}

std::string EmailSender::PercentEncode(std::string_view text) {
    // Works on the bytes of UTF-8: a blank becomes %20, a line feed %0A, and "é" becomes %C3%A9.
    return EncodeBytes(Utils::ReplaceText(Utils::ToUtf8(text), "£", " "), "-_.", '%');
}

} // namespace App
