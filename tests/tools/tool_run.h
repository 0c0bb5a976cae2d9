#pragma once

#include "foundation/process/threadable_process.h"
#include "p1/files/p1_file.h"

#include <functional>
#include <limits>
#include <memory>
#include <string>
#include <utility>
#include <vector>

// Collects the lines of a log.
class LogLines : public App::LogStream {
  public:
    explicit LogLines(std::string &text) : text_(text) {}
    void WriteLine(const std::string &line) override { text_ += line + '\n'; }
    void Clear() override { text_.clear(); }
    void UpdateLastLine(const std::string &line, int, int) override { WriteLine(line); }

  private:
    std::string &text_;
};

// Drives a tool as its worker thread does and returns the log. After so many steps the user stops it.
inline std::string RunTool(App::ThreadableProcess &tool, int steps = std::numeric_limits<int>::max(),
                           const std::function<void(int step)> &beforeStep = {}) {
    std::string log;
    App::Logger logger(false);
    logger.AddStream(std::make_unique<LogLines>(log));
    tool.SetLogger(&logger);
    tool.Begin();
    for (int step = 0; step < steps && !tool.IsFinished(); ++step) {
        if (beforeStep) {
            beforeStep(step);
        }
        tool.Step();
    }
    tool.End();
    tool.SetLogger(nullptr);
    return log;
}

// As the file list of a window hands them over.
inline std::vector<Domain::P1FileDetails> ListFiles(const std::vector<std::string> &paths) {
    std::vector<Domain::P1FileDetails> files;
    for (const std::string &path : paths) {
        if (const auto file = Domain::OpenP1File(path, false)) {
            files.push_back(file->GetDetails());
        } else {
            files.emplace_back().SetFullPathName(path);
        }
    }
    return files;
}
