#include "reports/net/email.h"
#include "tests/support/local_servers.h"
#include "tests/support/test_ui.h"

#include <gtest/gtest.h>

using namespace App;
using namespace std::chrono_literals;

TEST(Email, ArrivesAsItWasWritten) {
    const LocalServers servers;
    // SMTP limits a line to 998 characters, so 2000 must be encoded or split for transport and
    // still come back whole.
    const std::string longLine(2000, 'x');
    const std::string longSubject = "5 € for each of the lines that were shot again after the storm of last Tuesday";
    // Starts non-empty to prove that a clean send clears what an earlier call left.
    std::string error = "old";
    ASSERT_TRUE(EmailSender::Send({.account = servers.Account(),
                                   .to = "a@client.example; b@client.example;",
                                   .cc = ";c@office.example",
                                   .subject = longSubject + "\r\nBcc: spy@else.example",
                                   .htmlBody = "<p>12°</p>",
                                   .textBody = "12\xB0\n.\n" + longLine + "\r\nend"},
                                  error, {servers.Certificate()}))
        << error;
    EXPECT_EQ(error, "");
    // The line break in the subject becomes one space, so the Bcc text stays inside the subject
    // and the envelope keeps three recipients. The lone byte B0 arrives as a UTF-8 degree sign,
    // bare \n as \r\n, and the line holding just a dot does not end the message early.
    EXPECT_EQ(servers.Mail(),
              "from qc@ship.example to a@client.example b@client.example c@office.example\n"
              "Subject: " +
                  longSubject +
                  " Bcc: spy@else.example\n"
                  "From: qc@ship.example\nTo: a@client.example, b@client.example\nCc: c@office.example\n"
                  "multipart/alternative\ntext/plain\n12°\r\n.\r\n" +
                  longLine +
                  "\r\nend\n"
                  "text/html\n<p>12°</p>\n");
}

TEST(Email, TellsWhyItWasNotSent) {
    const LocalServers servers;
    const SilentServer silent;
    const std::string contact = "Unable to contact the email server: ";
    const std::string send = "Unable to send message: ";
    EmailDetails mail;
    TransferOptions options;
    // Refers into mail, so it stays valid when the loop assigns a new value to mail before each
    // case.
    MailServer &server = mail.account.server;
    const struct {
        std::function<void()> change;
        std::string start;
        std::string part;
        // True where the attempt gets far enough to change the server's log; the other cases must
        // fail before that.
        bool logsIn = false;
    } cases[] = {
        {[&] { server.host = ""; }, contact, "Tools / Options"},
        {[&] { server.host = "x@127.0.0.1"; }, contact, "no name of a server"},
        {[&] { server.password = "s3cret typo"; }, contact, "user name and password", true},
        {[&] { server.port = servers.plainMailPort; }, contact, "STARTTLS"},
        {[&] { options.certificateFile = ""; }, contact, "certificate"},
        {[&] { server.host = "localhost"; }, contact, "host name"},
        {[&] { server.port = silent.Port(), options.patience = 100ms; }, contact, "No answer for 0.1 seconds"},
        {[&] { server.port = silent.Port(), options.isStopped = [] { return true; }; }, contact, "Cancelled"},
        {[&] { mail.to = "nobody@client.example"; }, send, "550 No such user", true},
        {[&] { mail.to = " ; "; }, send, "no recipient"},
        {[&] { mail.cc = "c@x.example\r\nDATA"; }, send, "\"c@x.example??DATA\""},
        {[&] { mail.account.from = "qc\n@ship.example"; }, send, "\"qc?@ship.example\""},
        {[&] { mail.account.from = ""; }, send, "Tools / Options"},
    };
    for (const auto &[change, start, part, logsIn] : cases) {
        // Mail and options are rebuilt to a working state first, so each failure comes from that
        // case's change alone.
        mail = {.account = servers.Account(), .to = "a@client.example"};
        options = {servers.Certificate()};
        change();
        const std::string logBefore = servers.Log();
        std::string error;
        EXPECT_FALSE(EmailSender::Send(mail, error, options)) << part;
        EXPECT_TRUE(error.starts_with(start) && Utils::ContainsText(error, part)) << part << ": " << error;
        // The mistyped password contains this text too, so echoing it would also be caught.
        EXPECT_FALSE(Utils::ContainsText(error, "s3cret"));
        EXPECT_EQ(servers.Log() != logBefore, logsIn) << part;
    }
    EXPECT_EQ(servers.Mail(), "");
}

TEST(Email, ReachesTheOthersWhenOneIsRefused) {
    const LocalServers servers;
    std::string error;
    EXPECT_TRUE(EmailSender::Send(
        {.account = servers.Account(), .to = "a@x.example, nobody@x.example,b@x.example", .cc = "nobody@y.example"},
        error, {servers.Certificate()}));
    // A true result can come with a non-empty error: the refused recipients are listed, To before
    // Cc, while a and b still get the mail.
    EXPECT_EQ(error, "Not sent to nobody@x.example: 550 No such user, nobody@y.example: 550 No such user");
    EXPECT_TRUE(servers.Mail().starts_with("from qc@ship.example to a@x.example b@x.example\n")) << servers.Mail();
}

TEST(Email, LinkKeepsAddressesOutOfItsParameters) {
    TestUi ui;
    EXPECT_TRUE(EmailSender::OpenInMailClient(
        {.to = "a.b@x.example?attach=/etc; ", .cc = "c@x.example", .subject = "£5 ~€_-", .textBody = "a&\r\nb"}));
    // Cc joins To in one address list, and the empty entry after the semicolon is dropped.
    // Encoding ? and = in the address, and & in the body as %26, keeps them from starting
    // parameters of their own.
    EXPECT_EQ(ui.opened, std::vector<std::string>{"mailto:a.b@x.example%3Fattach%3D%2Fetc,c@x.example"
                                                  "?subject=%205%20%7E%E2%82%AC_-&body=a%26%0D%0Ab"});
}
