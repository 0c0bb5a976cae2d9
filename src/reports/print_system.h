#pragma once

#include <atomic>
#include <optional>
#include <string>
#include <vector>

/// The computer's print system, CUPS. Its server may be slow, elsewhere or gone: whatever is asked here waits for the
/// answer, so call it on a worker. Failures are exceptions whose text tells the user the reason.
namespace App {

struct PrinterNames {
    std::vector<std::string> all; ///< none where there is no print system
    std::string systemDefault;    ///< may be empty
};

PrinterNames AskForPrinters();

/// The paper that a printer takes where nobody asks for another, upright, in points.
struct Printer {
    std::string name;
    double width = 210 / 25.4 * 72;
    double height = 297 / 25.4 * 72;
    double margin = 0; ///< at least so much stays blank at each edge
};

/// An empty name stands for the system's default printer. Nothing when there isn't any.
std::optional<Printer> AskForPrinter(const std::string &name);

/// A PDF document on its way to a printer. Held by a `std::shared_ptr`, since the thread that sends it may outlast the
/// one that waits for it.
class PrintOrder {
  public:
    std::string printer;
    std::string title;
    int copies = 1;
    std::string pdf;

    /// Returns when the print system has taken the whole document. It takes nothing of one that fails or is cancelled.
    /// False when the printer is stopped, so that the document waits in its queue.
    bool Send();
    enum class State {
        Waiting,
        Complete, ///< the print system has all of it, and hasn't answered yet: it may be printed
        Sent,
        Cancelled
    };
    /// Callable on any thread. Returns how far it has come: with `Sent` it is too late.
    State Cancel() { return state_.exchange(State::Cancelled); }

  private:
    std::atomic<State> state_ = State::Waiting;
};

} // namespace App
