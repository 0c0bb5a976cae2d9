#pragma once

#include "foundation/log/logger.h"
#include "foundation/ui_queue.h"

#include <string>

namespace App {

/// Hands lines from any thread to a `LogScreen`; writes nothing once the user has closed it. Make it on the UI thread.
class LogViewLogStream : public LogStream {
  public:
    explicit LogViewLogStream(LogScreen &screen);

    void WriteLine(const std::string &line) override;
    void Clear() override;
    void UpdateLastLine(const std::string &line, int keyLength, int prefixLength) override;
    void Flush() override;

  private:
    struct Entry {
        enum class Action { Add, Update, Clear };
        Action action = Action::Add;
        std::string line;
        int keyLength = 0;
        int prefixLength = 0;
    };
    static void Show(LogScreen &screen, std::vector<Entry> &entries);

    UiQueue<Entry> queue_;
};

} // namespace App
