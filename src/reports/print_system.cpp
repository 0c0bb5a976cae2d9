/*
 * Asks a CUPS server for its printers and their paper, and sends PDF documents to it. Each public
 * operation opens a connection of its own with `Connect`. `AskForPrinter` and `Send` hand it to a
 * `Queue`, which throws unless both server and printer are there, so the code after it can use
 * them unchecked. `Send` shares the atomic `state_` with the thread that cancels, and the order in
 * which the two change it decides what becomes of the job.
 */
#include "reports/print_system.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <stdexcept>
#include <utility>

#include <cups/cups.h>
#include <cups/pwg.h>
#include <sys/socket.h>

namespace App {

namespace {

/// A server in good health answers at once. The second limit holds for each answer while it prepares a job.
constexpr int MillisecondsToConnect = 5000;
constexpr double SecondsToAnswer = 5;
constexpr double SecondsForAJob = 60;

// An inch has 2540 of these units and 72 points, so the width of A4, 21000, becomes 595.3 points.
constexpr double PointsPerUnit = 72 / 2540.0; // CUPS measures paper in hundredths of a millimetre

using Connection = std::unique_ptr<http_t, decltype(&httpClose)>;
using DestinationInfo = std::unique_ptr<cups_dinfo_t, decltype(&cupsFreeDestInfo)>;

// The library frees destinations as arrays; a single one is an array of length 1.
struct DestinationFree {
    void operator()(cups_dest_t *destination) const { cupsFreeDests(1, destination); }
};
using Destination = std::unique_ptr<cups_dest_t, DestinationFree>;

// Owns a CUPS option list. Adding may move the array and change its length, so both are updated
// together; a copy would free the same array twice.
class Options {
  public:
    Options() = default;
    ~Options() { cupsFreeOptions(count_, options_); }
    Options(const Options &) = delete;
    Options &operator=(const Options &) = delete;

    // A name that is already in the list gets the new value, so the last call wins.
    void Set(const char *name, const char *value) { count_ = cupsAddOption(name, value, count_, &options_); }
    int Count() const { return count_; }
    cups_option_t *Get() const { return options_; }

  private:
    int count_ = 0;
    cups_option_t *options_ = nullptr;
};

[[noreturn]] void Fail(const std::string &printer, std::string reason) {
    // CUPS messages may end with a full stop of their own; this way the sentence has just one.
    while (reason.ends_with('.')) {
        reason.pop_back();
    }
    throw std::runtime_error("Unable to print on " + printer + ": " + reason + ".");
}

/// Null where no print server runs.
Connection Connect() {
    // Otherwise the library asks for passwords on the terminal.
    cupsSetPasswordCB2([](const char *, http_t *, const char *, const char *, void *) -> const char * { return {}; },
                       nullptr);
    Connection server(
        httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), 1, MillisecondsToConnect, nullptr),
        httpClose);
    if (!server) {
        // No server is a normal result here, and each caller decides what it means: no printers,
        // or an error.
        return server;
    }
    // Returning 0 ends the wait when the time is up; any other value would make the library wait
    // on.
    const auto giveUp = [](http_t *, void *) { return 0; };
    httpSetTimeout(server.get(), SecondsToAnswer, giveUp, nullptr);
    cupsGetDefault2(server.get()); // any answer will do
    // Only statuses from this one upwards are server errors. A lower one, such as "not found"
    // where no default printer exists, is still an answer.
    if (cupsLastError() >= IPP_STATUS_ERROR_INTERNAL) {
        throw std::runtime_error("The print server doesn't answer.");
    }
    httpSetTimeout(server.get(), SecondsForAJob, giveUp, nullptr);
    return server;
}

/// `name` may have the form "printer/instance".
Destination FindDestination(http_t *server, const std::string &name) {
    const std::size_t slash = name.find('/');
    // Without a slash `find` gives `npos`, and `substr` takes the whole name. "Office/draft" gives
    // the printer "Office" and the instance "draft".
    const std::string printer = name.substr(0, slash);
    const std::string instance = slash == std::string::npos ? "" : name.substr(slash + 1);
    return Destination(cupsGetNamedDest(server, printer.c_str(), instance.empty() ? nullptr : instance.c_str()));
}

// Builds the form that `FindDestination` takes apart, so a listed name can be passed back in.
std::string NameOf(const cups_dest_t &dest) {
    return dest.instance ? std::string(dest.name) + "/" + dest.instance : dest.name;
}

bool IsStopped(const cups_dest_t &dest) {
    // The state comes as text among the options fetched with the destination; nothing new is asked
    // of the server. A missing state counts as not stopped.
    const char *state = cupsGetOption("printer-state", dest.num_options, dest.options);
    return state && std::atoi(state) == IPP_PSTATE_STOPPED;
}

// Gives 0 for a missing attribute, which `FindPaper` reads as no size or no margin. `IPP_TAG_ZERO`
// accepts a value of any type.
int Integer(ipp_t *collection, const char *name) {
    return ippGetInteger(ippFindAttribute(collection, name, IPP_TAG_ZERO), 0);
}

/// False when the printer says nothing about its paper, like a queue without a driver.
bool FindPaper(http_t *server, cups_dest_t &dest, cups_dinfo_t *info, cups_size_t &size) {
    for (const char *option : {"media", "PageSize"}) { // the user's own choice for this printer
        const char *name = cupsGetOption(option, dest.num_options, dest.options);
        // The name may be a PWG one such as "iso_a4_210x297mm" or a PPD one such as "A4"; the
        // second kind is tried when the first finds nothing.
        const pwg_media_t *media = name ? pwgMediaForPWG(name) : nullptr;
        media = name && !media ? pwgMediaForPPD(name) : media;
        if (media && cupsGetDestMediaByName(server, &dest, info, media->pwg, CUPS_MEDIA_FLAGS_DEFAULT, &size)) {
            return true;
        }
    }
    // Without a usable choice of the user, the printer's default counts. The size is a collection
    // nested in this one, while the margins stand beside it.
    ipp_t *media = ippGetCollection(cupsFindDestDefault(server, &dest, info, "media-col"), 0);
    ipp_t *paper =
        media ? ippGetCollection(ippFindAttribute(media, "media-size", IPP_TAG_BEGIN_COLLECTION), 0) : nullptr;
    if (!paper) {
        return false;
    }
    size.width = Integer(paper, "x-dimension");
    size.length = Integer(paper, "y-dimension");
    size.left = Integer(media, "media-left-margin");
    size.right = Integer(media, "media-right-margin");
    size.top = Integer(media, "media-top-margin");
    size.bottom = Integer(media, "media-bottom-margin");
    return size.width > 0 && size.length > 0;
}

PrinterNames NamesOf(http_t *server) {
    PrinterNames names;
    cups_dest_t *dests = nullptr;
    const int count = cupsGetDests2(server, &dests);
    for (int i = 0; i < count; ++i) {
        names.all.push_back(NameOf(dests[i]));
        if (dests[i].is_default) {
            names.systemDefault = names.all.back();
        }
    }
    // Frees the whole array at once; the names have been copied into strings by then.
    cupsFreeDests(count, dests);
    return names;
}

/// What an order needs to know of its printer.
struct Queue {
    // Each member is made only if the one before it exists, so a failure leaves the rest null, and
    // the checks in the body find out where it stopped. An unknown printer shows up as missing
    // `info`.
    Queue(Connection connection, const std::string &name)
        : server(std::move(connection)), destination(server ? FindDestination(server.get(), name) : nullptr),
          info(destination ? cupsCopyDestInfo(server.get(), destination.get()) : nullptr, cupsFreeDestInfo) {
        if (!server) {
            Fail(name, "no print server runs");
        }
        if (!info) {
            Fail(name, cupsLastErrorString());
        }
    }

    // The order of these three matters: each is made from the ones above it, and destruction runs
    // backwards, so the connection closes last.
    Connection server;
    Destination destination;
    DestinationInfo info;
};

} // namespace

PrinterNames AskForPrinters() {
    const Connection server = Connect();
    return server ? NamesOf(server.get()) : PrinterNames();
}

std::optional<Printer> AskForPrinter(const std::string &name) {
    Connection server = Connect();
    Printer printer{.name = name};
    // No name means the system's default, or the first printer where none is marked. Only this
    // case can return nothing; a given name that can't be found throws in `Queue`.
    if (name.empty()) {
        const PrinterNames names = server ? NamesOf(server.get()) : PrinterNames();
        if (names.all.empty()) {
            return std::nullopt;
        }
        printer.name = names.systemDefault.empty() ? names.all.front() : names.systemDefault;
    }
    const Queue queue(std::move(server), printer.name);
    cups_size_t size{};
    // Where the paper is unknown, `printer` keeps its initial values: A4 without margins.
    if (FindPaper(queue.server.get(), *queue.destination, queue.info.get(), size)) {
        // The shorter side becomes the width, so paper reported as 29700 by 21000 comes out as 595
        // by 842 points.
        printer.width = std::min(size.width, size.length) * PointsPerUnit;
        printer.height = std::max(size.width, size.length) * PointsPerUnit;
        // The largest margin stands for all four edges, so it holds whichever way round the page
        // is.
        printer.margin = std::max({size.left, size.right, size.top, size.bottom}) * PointsPerUnit;
    }
    return printer;
}

// Creates a job, streams the PDF into it and finishes the document. If any step after the creation
// fails, or a cancel comes in between, the job is withdrawn and an exception ends the call.
bool PrintOrder::Send() {
    const Queue queue(Connect(), printer);
    http_t *server = queue.server.get();
    cups_dest_t *destination = queue.destination.get();
    Options options;
    // Copied first, so that the order's own copies and scaling below replace the user's values.
    for (int i = 0; i < destination->num_options; ++i) { // what the user has set for this printer
        options.Set(destination->options[i].name, destination->options[i].value);
    }
    options.Set(CUPS_COPIES, std::to_string(copies).c_str());
    options.Set("print-scaling", "none"); // drawn for this paper: a map keeps its scale

    int job = 0;
    // This is the highest of the success statuses, so anything above it is an error.
    if (cupsCreateDestJob(server, destination, queue.info.get(), &job, title.c_str(), options.Count(), options.Get()) >
        IPP_STATUS_OK_EVENTS_COMPLETE) {
        Fail(printer, cupsLastErrorString());
    }
    // The job waits for its document, so nothing of it is printed before that is complete.
    const auto send = [&] {
        if (cupsStartDestDocument(server, destination, queue.info.get(), job, title.c_str(), CUPS_FORMAT_PDF, 0,
                                  nullptr, 1) != HTTP_STATUS_CONTINUE) {
            return false;
        }
        // The document goes out in pieces of 65536 bytes, so that a cancel is noticed between
        // them: 150000 bytes take three, the last one of 18928.
        constexpr std::size_t Piece = 64 << 10;
        for (std::size_t i = 0; i < pdf.size(); i += Piece) {
            if (state_ == State::Cancelled ||
                cupsWriteRequestData(server, pdf.data() + i, std::min(Piece, pdf.size() - i)) != HTTP_STATUS_CONTINUE) {
                return false;
            }
        }
        State waiting = State::Waiting;
        // Succeeds only from `Waiting`. A cancel that came first stays in place and the document
        // is never finished; one that comes later finds `Complete`.
        if (!state_.compare_exchange_strong(waiting, State::Complete)) {
            return false;
        }
        // Where the connection breaks, the library knows of no error, but there is no answer either.
        return cupsFinishDestDocument(server, destination, queue.info.get()) <= IPP_STATUS_OK_EVENTS_COMPLETE &&
               httpGetStatus(server) == HTTP_STATUS_OK;
    };
    const bool isTaken = send();
    // Read before the second `Connect` below, whose own requests would overwrite the library's
    // last error.
    const std::string problem = cupsLastError() > IPP_STATUS_OK_EVENTS_COMPLETE
                                    ? cupsLastErrorString()
                                    : "the connection to the print server broke";
    // A cancel can still arrive while the server is answering. The exchange reveals it, and the
    // job is then withdrawn although the server has taken it.
    if (isTaken && state_.exchange(State::Sent) != State::Cancelled) {
        return !IsStopped(*destination);
    }
    if (const Connection another = Connect()) { // the first one may wait for the rest of the document
        cupsCancelDestJob(another.get(), destination, job);
    }
    Fail(printer, problem); // after a cancel nobody hears it
}

} // namespace App
