#pragma once

#include "foundation/ui_services.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace App {

/// One place that log lines go to.
class LogStream {
  public:
    virtual ~LogStream() = default;
    virtual void WriteLine(const std::string &line) = 0;
    /// Empties the file or screen.
    virtual void Clear() = 0;
    /// Replaces the last line on screens when the key after the prefix is the same (or `keyLength` is below 1); files
    /// get a new line.
    virtual void UpdateLastLine(const std::string &line, int keyLength, int prefixLength) = 0;
    /// Sends waiting lines on; never waits for them to arrive.
    virtual void Flush() {}
    /// Whether a file stays open between its lines; the last `false` of as many ends it.
    virtual void Hold(bool) {}
    /// False when the sink could not be set up.
    bool IsOk() const { return ok_; }

  protected:
    bool ok_ = true;
};

/// A log window or log frame, as a logger sees it. All operations run on the UI thread; lines come in batches, at most
/// every 40 ms.
class LogScreen {
  public:
    virtual ~LogScreen() = default;
    virtual void AddLines(const std::vector<std::string> &lines) = 0;
    virtual void UpdateLastLine(const std::string &line, int keyLength, int prefixLength) = 0;
    virtual void Clear() = 0;
    /// Ends when the user closes the screen; loggers may live on.
    const UiLifetime &Lifetime() const { return lifetime_; }

  protected:
    UiLifetime lifetime_;
};

/// Formats messages and writes them to each of its sinks. Add the sinks before use; then any thread may log.
class Logger {
  public:
    /// Lives as long as a run that logs much, whose files needn't be opened for each line then. Null for no logger.
    class Hold {
      public:
        explicit Hold(Logger *logger) : logger_(logger) { Set(true); }
        ~Hold() { Set(false); }
        Hold(const Hold &) = delete;
        Hold &operator=(const Hold &) = delete;

      private:
        void Set(bool open);

        Logger *const logger_;
    };

    explicit Logger(bool timeStamps) : timeStamps_(timeStamps) {}
    Logger(const Logger &) = delete;
    Logger &operator=(const Logger &) = delete;

    /// The sink's index, or -1 when it can't be used. `AllStreamsOk` remembers that.
    int AddStream(std::unique_ptr<LogStream> stream);
    int AddFileStream(const std::string &fileName);
    int AddLogViewStream(LogScreen &screen);
    bool AllStreamsOk() const { return allOk_; }

    /// A message of several lines becomes as many log lines. `indent` is a number of blanks.
    void Info(std::string_view text, int indent = 0);
    void Warn(std::string_view text, int indent = 0);
    void Error(std::string_view text, int indent = 0);
    void InfoLines(const std::vector<std::string> &texts, int indent = 0);
    void WarnLines(const std::vector<std::string> &texts, int indent = 0);
    void ErrorLines(const std::vector<std::string> &texts, int indent = 0);
    /// For a line that shows a changing value. Screens replace their last line when its text starts with the same
    /// `keyLength` characters.
    void UpdateLastLine(std::string_view text, int keyLength, int indent = 0);
    void Flush();

  private:
    void Write(std::string_view levelTag, std::string_view text, int indent);
    void WriteLines(std::string_view levelTag, const std::vector<std::string> &texts, int indent);
    std::string Prefix(std::string_view levelTag, int indent) const;

    std::vector<std::unique_ptr<LogStream>> streams_;
    bool timeStamps_;
    bool allOk_ = true;
};

std::unique_ptr<Logger> CreateFileLogger(const std::string &fileName, bool timeStamps);
std::unique_ptr<Logger> CreateLogViewLogger(LogScreen &screen, bool timeStamps);
std::unique_ptr<Logger> CreateFileAndLogViewLogger(const std::string &fileName, LogScreen &screen, bool timeStamps);

} // namespace App
