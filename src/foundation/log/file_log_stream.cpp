/*
 * Appends log lines to a file through a buffer that outlasts failed writes. A new line joins the
 * buffer, which is then written from its front, so whatever an earlier failure left goes out first
 * and the order stays. The public calls lock the mutex that guards buffer, descriptor and hold
 * count; the private methods rely on that and take no lock, since locking it twice in one thread
 * is undefined.
 */
#include "foundation/log/file_log_stream.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"

#include <cerrno>
#include <filesystem>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace App {

namespace {

/// -1 for what is no ordinary file of one name; a pipe without a reader would hold up the program.
int OpenOnlyName(const std::string &path) {
    const int file = ::open(path.c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK, 0666);
    struct stat opened {};
    // Asks the open descriptor rather than the path, so the answer is about the very file that
    // will be written.
    if (file >= 0 && (::fstat(file, &opened) != 0 || !S_ISREG(opened.st_mode) || opened.st_nlink > 1)) {
        ::close(file);
        return -1;
    }
    return file;
}

/// Makes a link a file of its own, which is empty where the link led elsewhere.
bool ReplaceLink(const std::string &path) {
    std::error_code error;
    if (std::filesystem::is_symlink(path, error)) {
        return SafeFile::WriteAll(path, {});
    }
    // On failure the count is the largest possible number, not 0, so the error needs its own test.
    // False tells `Open` that a second try is pointless.
    if (std::filesystem::hard_link_count(path, error) <= 1 || error) {
        return false;
    }
    SafeFile copy(path);
    return Utils::ReadFileBlocks(path, [&copy](std::string_view block) { copy.Write(block); }) && copy.Commit();
}

} // namespace

FileLogStream::FileLogStream(const std::string &fileName) : fileName_(fileName) {
    // A trial opening, which creates a missing file and settles what `IsOk` reports.
    ok_ = Open();
    Close();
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
    // `Open` overwrites the descriptor, so an open one has to be closed first or it would leak.
    Close();
    [[maybe_unused]] const bool isEmpty = Open() && ::ftruncate(file_, 0) == 0;
    CloseUnlessHeld();
}

void FileLogStream::UpdateLastLine(const std::string &line, int, int) { WriteLine(line); }

void FileLogStream::Hold(bool open) {
    const std::lock_guard lock(mutex_);
    // Holding opens nothing by itself; the next write does, and the file then stays open. With two
    // holders, the first release leaves 1 and keeps it open.
    holders_ += open ? 1 : -1;
    CloseUnlessHeld();
}

bool FileLogStream::Open() {
    try {
        const std::string path = Utils::PathToWrite(fileName_);
        file_ = OpenOnlyName(path);
        if (file_ < 0 && ReplaceLink(path)) {
            file_ = OpenOnlyName(path);
        }
    } catch (const std::exception &) { // a path of another system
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

void FileLogStream::CloseUnlessHeld() {
    if (holders_ <= 0) {
        Close();
    }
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
        // A write may take just a part: if 4 of 10 bytes went out, the other 6 stay for the next
        // round.
        unwritten_.erase(0, static_cast<std::size_t>(count));
    }
    // After a failure the next line starts with a file opened anew.
    if (!unwritten_.empty()) {
        Close();
    }
    CloseUnlessHeld();
}

} // namespace App
