/*
 * Runs a private cupsd in a temporary folder and a relay that can cut the connection to it
 * partway. The environment variable CUPS_SERVER is the state they share: PrintServer sets it to
 * the path of its Unix socket, BreakingLine reads that path and then puts its own loopback port in
 * its place, and each restores the former value when it ends. So a BreakingLine has to be made
 * after the PrintServer and to die before it. Shell commands inherit the variable and reach the
 * same server that way.
 */
#pragma once

#include "tests/support/command_output.h"
#include "tests/support/temp_folder.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <optional>
#include <stdexcept>
#include <string>
#include <thread>

#include <netinet/in.h>
#include <poll.h>
#include <spawn.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <unistd.h>

// Which one this program's workers ask while one lives.
class UsePrintServer {
  public:
    explicit UsePrintServer(const std::string &address) { setenv("CUPS_SERVER", address.c_str(), 1); }
    ~UsePrintServer() { setenv("CUPS_SERVER", former_.c_str(), 1); }
    UsePrintServer(const UsePrintServer &) = delete;
    UsePrintServer &operator=(const UsePrintServer &) = delete;

  private:
    // Initialized before the constructor's body runs, so it holds the value from before setenv.
    // CUPS_SERVER has to be set already, because a string can't be made from the null pointer that
    // getenv returns otherwise; the main function of the tests sees to that.
    const std::string former_ = std::getenv("CUPS_SERVER");
};

// The way to the print server in use, for workers, while one lives. It breaks once, after so many bytes.
class BreakingLine {
  public:
    explicit BreakingLine(std::size_t bytes) : bytesLeft_(bytes) {
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof address;
        auto *end = reinterpret_cast<sockaddr *>(&address);
        if (bind(listener_, end, size) != 0 || listen(listener_, 16) != 0 || getsockname(listener_, end, &size) != 0) {
            throw std::runtime_error("cannot listen on the loopback");
        }
        // The system has chosen the port, since the address was bound with port 0, and getsockname
        // has just told which. `server_` copied the old address earlier, so the relay doesn't end
        // up calling itself. The thread starts last, when all that it uses is ready.
        use_.emplace("127.0.0.1:" + std::to_string(ntohs(address.sin_port)));
        thread_ = std::thread([this] { Serve(); });
    }
    ~BreakingLine() {
        // Wakes the thread from accept4, which then fails and ends the loop in `Serve`. The join
        // also waits for a caller still being served, so that connection has to end first. Closing
        // the listener only afterwards keeps its number from being reused while the thread may
        // still accept on it.
        shutdown(listener_, SHUT_RDWR);
        thread_.join();
        close(listener_);
    }
    BreakingLine(const BreakingLine &) = delete;
    BreakingLine &operator=(const BreakingLine &) = delete;

    bool IsBroken() const { return bytesLeft_ == 0; }

  private:
    // One caller after the other.
    void Serve() {
        for (int caller = 0; (caller = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
            const int server = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
            // When the print server can't be reached, the caller is just hung up on and the next
            // one gets its turn.
            if (connect(server, reinterpret_cast<const sockaddr *>(&server_), sizeof server_) == 0) {
                while (Carry(caller, server)) {
                }
            }
            close(server);
            close(caller);
        }
    }
    bool Carry(int caller, int server) {
        pollfd ends[] = {{caller, POLLIN}, {server, POLLIN}};
        poll(ends, 2, -1);
        char bytes[1 << 16];
        // The caller goes first when both ends are ready; the server is read only when the caller
        // has nothing. A hangup counts as ready too, and then read returns 0 and ends the
        // connection.
        const bool isAnswer = ends[0].revents == 0;
        const ssize_t count = read(isAnswer ? server : caller, bytes, sizeof bytes);
        if (count <= 0) {
            return false;
        }
        // Only what callers send is counted. With 100 bytes left, a block of 60 passes and leaves
        // 40; the next block of 60 takes off min(40, 60), which leaves 0, and is dropped whole as
        // the connection closes. The min keeps the unsigned count from wrapping. At 0 the counting
        // is over, so later connections pass without limit, and a line made with 0 bytes never
        // breaks.
        if (!isAnswer && !IsBroken()) {
            bytesLeft_ -= std::min<std::size_t>(bytesLeft_, count);
            if (IsBroken()) {
                return false;
            }
        }
        // MSG_NOSIGNAL turns a vanished receiver into an error here instead of a SIGPIPE that
        // would end the test program. A block sent only in part ends the connection as well.
        return send(isAnswer ? caller : server, bytes, count, MSG_NOSIGNAL) == count;
    }

    // Taken before `use_` changes the variable, which has to hold the path of a Unix socket at
    // this point. `copy` writes no terminator, so the last byte of the zeroed array is left for
    // it.
    const sockaddr_un server_ = [] {
        sockaddr_un address{.sun_family = AF_UNIX};
        std::string(std::getenv("CUPS_SERVER")).copy(address.sun_path, sizeof address.sun_path - 1);
        return address;
    }();
    const int listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    // Atomic because the test asks `IsBroken` while the relay's thread counts down.
    std::atomic<std::size_t> bytesLeft_;
    std::optional<UsePrintServer> use_;
    std::thread thread_;
};

// A print server of its own while one lives, which this program's workers then use. Its printers write PDF files. Tests
// skip themselves where `IsInstalled` is false.
class PrintServer {
  public:
    static bool IsInstalled() { return access(Program, X_OK) == 0 && access("/usr/sbin/lpadmin", X_OK) == 0; }

    PrintServer() {
        namespace fs = std::filesystem;
        for (const char *name : {"etc", "spool/tmp", "cache", "state", "log", "out"}) {
            fs::create_directories(folder_.Path(name));
        }
        const bool isRoot = getuid() == 0;
        if (isRoot) { // its filters run as another user
            for (const char *name : {"", "spool", "spool/tmp", "etc"}) {
                // Others may pass through the folders but not write there, except in spool/tmp,
                // where everyone may write and the sticky bit lets users delete only their own
                // files. The comparison needs a std::string, as two plain literals would be
                // compared by address.
                fs::permissions(folder_.Path(name), fs::perms(name == std::string("spool/tmp") ? 01777 : 0755));
            }
        }
        // FileDevice lets a printer write to a file: address, which `AddPrinter` relies on.
        std::string files = "ServerRoot " + folder_.Path("etc") + "\nRequestRoot " + folder_.Path("spool") +
                            "\nTempDir " + folder_.Path("spool/tmp") + "\nCacheDir " + folder_.Path("cache") +
                            "\nStateDir " + folder_.Path("state") + "\nFileDevice Yes\nSystemGroup root\n";
        for (const char *log : {"Access", "Error", "Page"}) {
            files += std::string(log) + "Log " + folder_.Path("log/") + log + "\n";
        }
        // Only root can switch to another user, so the lines are left out for anyone else.
        folder_.Write("files.conf", files + (isRoot ? "User lp\nGroup lp\n" : ""));
        folder_.Write("cupsd.conf", "Listen " + socket_ +
                                        "\nBrowsing Off\nDefaultAuthType None\nLogLevel debug\n"
                                        "<Location />\nAllow all\n</Location>\n"
                                        "<Location /admin>\nAllow all\n</Location>\n"
                                        "<Policy default>\n<Limit All>\nAllow all\n</Limit>\n</Policy>\n");
        // -f keeps cupsd in the foreground, so `process_` stays the server that the destructor
        // signals and waits for.
        std::string arguments[] = {Program, "-f", "-c", folder_.Path("cupsd.conf"), "-s", folder_.Path("files.conf")};
        // The extra element stays null and ends the list, as posix_spawn requires.
        char *argv[std::size(arguments) + 1] = {};
        for (std::size_t i = 0; i < std::size(arguments); ++i) {
            argv[i] = arguments[i].data();
        }
        if (posix_spawn(&process_, Program, nullptr, nullptr, argv, environ) != 0) {
            throw std::runtime_error("the print server doesn't start");
        }
        // posix_spawn returns before the server listens. lpstat finds it through the CUPS_SERVER
        // that `use_` has set.
        WaitUntil("lpstat -r | grep -q 'is running'");
    }
    ~PrintServer() {
        // The server must be gone before the members are destroyed, because its folder goes with
        // them.
        kill(process_, SIGTERM);
        waitpid(process_, nullptr, 0);
    }
    PrintServer(const PrintServer &) = delete;
    PrintServer &operator=(const PrintServer &) = delete;

    // With half an inch that it can't reach at the top and the bottom.
    void AddPrinter(const std::string &name, const std::string &paper) const {
        // Name and paper reach the shell unquoted, so they must be plain words, and the paper one
        // of the sizes in `Driver`. The -E at the end enables the printer and makes it accept
        // jobs.
        const std::string driver = folder_.Write(name + ".ppd", Driver);
        OutputOf("lpadmin -p " + name + " -v file://" + folder_.Path("out/" + name) + " -P " + driver +
                 " -o PageSize=" + paper + " -E");
    }
    void Stop(const std::string &name) const { OutputOf("cupsdisable " + name); }
    void RefuseJobs(const std::string &name) const { OutputOf("cupsreject " + name); }

    // The file that the last job has come to.
    std::string Printed(const std::string &name) const {
        // lpstat -o lists unfinished jobs, so an empty answer means that all are done. If the
        // printer was stopped with a job waiting, that never comes and `WaitUntil` throws.
        WaitUntil("test -z \"$(lpstat -o " + name + ")\"");
        return folder_.Path("out/" + name);
    }
    // One line a job, done or not.
    std::string Jobs() const { return OutputOf("lpstat -W all -o"); }

  private:
    static constexpr char Program[] = "/usr/sbin/cupsd";
    // An imageable area gives left, bottom, right and top in points. For A4, 36 points stay free
    // at the bottom and 842 - 806 = 36 at the top. The filter line takes PDF as it is, without a
    // conversion program.
    static constexpr char Driver[] = R"ppd(*PPD-Adobe: "4.3"
*FormatVersion: "4.3"
*FileVersion: "1.0"
*LanguageVersion: English
*LanguageEncoding: ISOLatin1
*PCFileName: "TEST.PPD"
*Manufacturer: "Test"
*Product: "(Test)"
*ModelName: "Test"
*ShortNickName: "Test"
*NickName: "Test"
*PSVersion: "(3010.000) 0"
*LanguageLevel: "3"
*ColorDevice: True
*DefaultColorSpace: RGB
*FileSystem: False
*cupsFilter2: "application/vnd.cups-pdf application/pdf 0 -"
*OpenUI *PageSize: PickOne
*DefaultPageSize: A4
*PageSize Letter: ""
*PageSize A4: ""
*PageSize A3: ""
*PageSize Wide: ""
*CloseUI: *PageSize
*OpenUI *PageRegion: PickOne
*DefaultPageRegion: A4
*PageRegion Letter: ""
*PageRegion A4: ""
*PageRegion A3: ""
*PageRegion Wide: ""
*CloseUI: *PageRegion
*DefaultImageableArea: A4
*ImageableArea Letter: "18 36 594 756"
*ImageableArea A4: "18 36 577 806"
*ImageableArea A3: "18 36 824 1155"
*ImageableArea Wide: "18 36 982 664"
*DefaultPaperDimension: A4
*PaperDimension Letter: "612 792"
*PaperDimension A4: "595 842"
*PaperDimension A3: "842 1191"
*PaperDimension Wide: "1000 700"
)ppd";

    static void WaitUntil(const std::string &command) {
        // Gives up after 600 pauses of 50 ms, which is 30 seconds plus the time that the commands
        // take.
        for (int i = 0; std::system((command + " 2>/dev/null").c_str()) != 0; ++i) {
            if (i == 600) {
                throw std::runtime_error("the print server doesn't get there: " + command);
            }
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
    }

    // The order matters: the socket's path needs the folder, and `use_` needs the path. At the end
    // the variable is restored before the folder goes.
    const TempFolder folder_;
    const std::string socket_ = folder_.Path("socket");
    const UsePrintServer use_{socket_};
    pid_t process_ = 0;
};
