/*
 * Turns log calls into queued entries and replays them on a screen in batches. The calls
 * themselves never touch the screen; the queue's callback does, through `Show`, as long as the
 * screen's lifetime lasts.
 */
#include "foundation/log/log_view_log_stream.h"

#include <utility>
#include <vector>

namespace App {

LogViewLogStream::LogViewLogStream(LogScreen &screen)
    : queue_([&screen, alive = screen.Lifetime().Alive()](std::vector<Entry> &entries) {
          // The stream may outlive the screen, so the captured reference may be used only after
          // this test.
          if (!alive.expired()) {
              Show(screen, entries);
          }
      }) {}

void LogViewLogStream::WriteLine(const std::string &line) { queue_.Add({.line = line}); }

void LogViewLogStream::Clear() {
    // Waiting entries would be wiped anyway, so one Clear replaces them; it is still needed for
    // lines already shown.
    queue_.Change([](std::vector<Entry> &waiting) { waiting.assign(1, {.action = Entry::Action::Clear}); });
}

void LogViewLogStream::UpdateLastLine(const std::string &line, int keyLength, int prefixLength) {
    queue_.Add({Entry::Action::Update, line, keyLength, prefixLength});
}

void LogViewLogStream::Flush() { queue_.Flush(); }

// Collected lines go out before each update or clear, which keeps the order: add a, add b, update
// c, add d becomes AddLines(a, b), UpdateLastLine(c), AddLines(d).
void LogViewLogStream::Show(LogScreen &screen, std::vector<Entry> &entries) {
    std::vector<std::string> lines;
    const auto addLines = [&] {
        if (!lines.empty()) {
            screen.AddLines(lines);
        }
        lines.clear();
    };
    for (Entry &entry : entries) {
        if (entry.action == Entry::Action::Add) {
            lines.push_back(std::move(entry.line));
            continue;
        }
        addLines();
        if (entry.action == Entry::Action::Update) {
            screen.UpdateLastLine(entry.line, entry.keyLength, entry.prefixLength);
        } else {
            screen.Clear();
        }
    }
    addLines();
}

} // namespace App
