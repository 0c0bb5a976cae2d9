#pragma once

#include "foundation/files/paths.h"
#include "foundation/ini/ini_settings.h"
#include "foundation/text/string_utils.h"
#include "reports/net/mail_account.h"
#include "tests/support/command_output.h"
#include "tests/support/temp_folder.h"

#include <cstdio>
#include <stdexcept>
#include <string>

#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

// A mail server and an update site on the loopback while one lives; local_servers.py tells what they do.
class LocalServers {
  public:
    static constexpr char Setup[] = "Tarvomi-99.1-setup.tar.gz";

    int mailPort = 0;
    int plainMailPort = 0; // without STARTTLS
    std::string site;
    std::string plainSite; // HTTP

    // Debian's own Python is the one that has its packages.
    LocalServers()
        : script_(popen(("exec /usr/bin/python3 tests/support/local_servers.py " + folder_.Path()).c_str(), "we")) {
        for (pollfd input{fileno(script_), 0}; !std::filesystem::exists(folder_.Path("ports"));) {
            if (poll(&input, 1, 5) > 0) {
                throw std::runtime_error("the servers don't start");
            }
        }
        const std::vector<int> ports = Utils::SplitToIntegers(folder_.Read("ports"), ' ');
        mailPort = ports.at(0);
        plainMailPort = ports.at(1);
        site = "https://127.0.0.1:" + std::to_string(ports.at(2));
        plainSite = "http://127.0.0.1:" + std::to_string(ports.at(3));
    }
    ~LocalServers() { pclose(script_); }

    std::string Certificate() const { return folder_.Path("cert.pem"); }
    App::MailAccount Account() const {
        return {{"127.0.0.1", mailPort, "navigator", "s3cret word"}, "qc@ship.example"};
    }
    std::string Mail() const { return folder_.Read("mail"); }
    std::string Log() const { return folder_.Read("log"); }

    void HoldLogins() const { folder_.Write("hold", ""); }
    void ReleaseLogins() const { std::filesystem::remove(folder_.Path("hold")); }

    // Makes them those of the program's settings file.
    void WriteSettings() const {
        App::IniSettings settings("");
        settings.WriteString("APPLICATION", "UpdateSite", site);
        settings.WriteString("APPLICATION", "CertificateFile", Certificate());
    }

    // Puts a file beside the control file; "../../../index" is the site's front page.
    std::string Publish(const std::string &name, const std::string &bytes) const {
        return folder_.Write("www/media/software/tarvomi/" + name, bytes);
    }

    // Clears the site and publishes version 99.1 with a setup of 100,000 bytes. Returns the control file's text.
    std::string PublishNewVersion() const {
        std::filesystem::remove_all(folder_.Path("www"));
        folder_.Write("www/index", "Welcome");
        Publish("Tarvomi.txt", "Version: 99.01\r\n<b>Faster</b>\r\nVersion: 15.70\r\nOld news\r\n");
        const std::string checksum = OutputOf("sha256sum " + Publish(Setup, std::string(100'000, 's'))).substr(0, 64);
        const std::string control = Utils::StrFormat(
            "[update]\nversion=99.1\nnotes=Tarvomi.txt\nsetup=%s\nsize=100000\nsha256=%s\n", Setup, checksum.c_str());
        Publish("Tarvomi.inf", control);
        return control;
    }

  private:
    const TempFolder folder_;
    FILE *script_;
};

// A port of the loopback that takes connections and never says a word.
class SilentServer {
  public:
    SilentServer() {
        socklen_t size = sizeof address_;
        auto *address = reinterpret_cast<sockaddr *>(&address_);
        if (bind(socket_, address, size) != 0 || listen(socket_, 16) != 0 ||
            getsockname(socket_, address, &size) != 0) {
            throw std::runtime_error("cannot listen on the loopback");
        }
    }
    ~SilentServer() { close(socket_); }
    SilentServer(const SilentServer &) = delete;
    SilentServer &operator=(const SilentServer &) = delete;

    int Port() const { return ntohs(address_.sin_port); }
    bool HasCaller() const {
        pollfd caller{socket_, POLLIN};
        return poll(&caller, 1, 0) > 0;
    }

  private:
    int socket_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address_{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
};
