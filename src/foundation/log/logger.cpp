/*
 * Turns messages into prefixed lines and passes each line to the sinks in the order they were
 * added. The level methods differ in their tag and meet in `Write`, which converts, splits and
 * distributes; a replaceable line takes its own path because sinks must also learn how long its
 * prefix is. The list of sinks is read without a lock, so it must not change while other threads
 * log.
 */
#include "foundation/log/logger.h"

#include "foundation/log/file_log_stream.h"
#include "foundation/log/log_view_log_stream.h"
#include "foundation/text/date_time.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"

#include <algorithm>
#include <utility>

namespace App {

// Sinks must not be added while a hold lives: a new file sink would get the closing call alone,
// its count would drop to -1, and the next hold would bring it just to 0, which doesn't keep the
// file open.
void Logger::Hold::Set(bool open) {
    if (logger_) {
        for (const auto &stream : logger_->streams_) {
            stream->Hold(open);
        }
    }
}

int Logger::AddStream(std::unique_ptr<LogStream> stream) {
    // A refused sink is destroyed here and takes no index, so the next one gets the number it
    // would have had.
    if (!stream->IsOk()) {
        allOk_ = false;
        return -1;
    }
    streams_.push_back(std::move(stream));
    return static_cast<int>(streams_.size()) - 1;
}

int Logger::AddFileStream(const std::string &fileName) { return AddStream(std::make_unique<FileLogStream>(fileName)); }

int Logger::AddLogViewStream(LogScreen &screen) { return AddStream(std::make_unique<LogViewLogStream>(screen)); }

void Logger::Info(std::string_view text, int indent) { Write("", text, indent); }

void Logger::Warn(std::string_view text, int indent) { Write("WARN", text, indent); }

void Logger::Error(std::string_view text, int indent) { Write("ERROR", text, indent); }

void Logger::InfoLines(const std::vector<std::string> &texts, int indent) { WriteLines("", texts, indent); }

void Logger::WarnLines(const std::vector<std::string> &texts, int indent) { WriteLines("WARN", texts, indent); }

void Logger::ErrorLines(const std::vector<std::string> &texts, int indent) { WriteLines("ERROR", texts, indent); }

void Logger::UpdateLastLine(std::string_view text, int keyLength, int indent) {
    const std::string prefix = Prefix("", indent);
    const std::string line = prefix + Utils::ToUtf8(text);
    for (const auto &stream : streams_) {
        // The prefix length lets a screen find the key behind a time stamp that differs from call
        // to call. It is counted in bytes, and the text isn't split at line breaks.
        stream->UpdateLastLine(line, keyLength, static_cast<int>(prefix.size()));
    }
}

void Logger::Flush() {
    for (const auto &stream : streams_) {
        stream->Flush();
    }
}

void Logger::Write(std::string_view levelTag, std::string_view text, int indent) {
    // Messages may quote survey files, which aren't UTF-8.
    for (const std::string &piece : Utils::SplitString(Utils::ToUtf8(text), '\n')) {
        // The prefix is made anew for each piece, so "a\nb" gives two complete log lines, whose
        // times may differ.
        const std::string line = Prefix(levelTag, indent) + piece;
        for (const auto &stream : streams_) {
            stream->WriteLine(line);
        }
    }
}

void Logger::WriteLines(std::string_view levelTag, const std::vector<std::string> &texts, int indent) {
    for (const std::string &text : texts) {
        Write(levelTag, text, indent);
    }
}

std::string Logger::Prefix(std::string_view levelTag, int indent) const {
    std::string prefix;
    if (timeStamps_) {
        // The level tag appears only together with a time stamp; without stamps a warning looks
        // like plain information. An empty tag still leaves " : " after the time.
        prefix.append(DateTime::Now().ToText()).append(" ").append(levelTag).append(": ");
    }
    // A negative indent counts as 0, since the cast would turn it into a huge length.
    return prefix.append(static_cast<std::size_t>(std::max(indent, 0)), ' ');
}

std::unique_ptr<Logger> CreateFileLogger(const std::string &fileName, bool timeStamps) {
    auto logger = std::make_unique<Logger>(timeStamps);
    // The index is ignored: if the file can't be used, the caller still gets a logger, one without
    // sinks, and learns of it from `AllStreamsOk`.
    logger->AddFileStream(fileName);
    return logger;
}

std::unique_ptr<Logger> CreateLogViewLogger(LogScreen &screen, bool timeStamps) {
    auto logger = std::make_unique<Logger>(timeStamps);
    logger->AddLogViewStream(screen);
    return logger;
}

std::unique_ptr<Logger> CreateFileAndLogViewLogger(const std::string &fileName, LogScreen &screen, bool timeStamps) {
    auto logger = std::make_unique<Logger>(timeStamps);
    // The file comes first, so the view has index 1, or 0 when the file was refused.
    logger->AddFileStream(fileName);
    logger->AddLogViewStream(screen);
    return logger;
}

} // namespace App
