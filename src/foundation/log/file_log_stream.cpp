#include "foundation/log/file_log_stream.h"

#include "foundation/files/paths.h"

#include <cerrno>

#include <fcntl.h>
#include <unistd.h>

namespace App {

FileLogStream::FileLogStream(const std::string &fileName, bool keepOpen) : fileName_(fileName), keepOpen_(keepOpen) {
    ok_ = Open();
    if (!keepOpen_) {
        Close();
    }
}

FileLogStream::~FileLogStream() {
    if (!unwritten_.empty()) {
        WriteOut();
    }
    Close();
}

void FileLogStream::WriteLine(const std::string &line) {
    const std::lock_guard lock(mutex_);
    unwritten_ += line;
    unwritten_ += "\r\n";
    WriteOut();
}

void FileLogStream::Clear() {
    const std::lock_guard lock(mutex_);
    unwritten_.clear();
    Close();
    Open(O_TRUNC);
    if (!keepOpen_) {
        Close();
    }
}

void FileLogStream::UpdateLastLine(const std::string &line, int, int) { WriteLine(line); }

bool FileLogStream::Open(int flags) {
    try {
        file_ = open(Utils::NativePath(fileName_).c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC | flags, 0666);
    } catch (const Utils::PathError &) {
        file_ = -1;
    }
    return file_ >= 0;
}

void FileLogStream::Close() {
    if (file_ >= 0) {
        close(file_);
    }
    file_ = -1;
}

void FileLogStream::WriteOut() {
    if (file_ < 0 && !Open()) {
        return;
    }
    while (!unwritten_.empty()) {
        const ssize_t count = write(file_, unwritten_.data(), unwritten_.size());
        if (count < 0 && errno == EINTR) {
            continue;
        }
        if (count <= 0) {
            break;
        }
        unwritten_.erase(0, static_cast<std::size_t>(count));
    }
    // After a failure the next line starts with a file opened anew.
    if (!keepOpen_ || !unwritten_.empty()) {
        Close();
    }
}

} // namespace App
