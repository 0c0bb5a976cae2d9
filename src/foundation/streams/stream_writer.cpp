/*
 * Writes text through a file that has to be committed at the end. The base class finishes it with
 * `WriteEnd` and then commits it or hands it to a group, while the subclass here ends lines with
 * CR LF. `Report` adds an error text only when a step has turned a good file into a bad one, so
 * `IsOk` is noted right before that step.
 */
#include "foundation/streams/stream_writer.h"

#include "foundation/files/file_group.h"
#include "foundation/streams/file_stream_writer.h"

namespace App {

// An indent of 0 or less leaves the line as it is. Blanks and text go out in one `WriteLine`, so
// they form a single line.
void StreamWriter::WriteIndented(std::string_view line, int indent) {
    if (indent > 0) {
        WriteLine(std::string(static_cast<std::size_t>(indent), ' ').append(line));
    } else {
        WriteLine(line);
    }
}

bool StreamWriter::TruncateTo(std::int64_t) { return false; }

FileStreamWriter::FileStreamWriter(const std::string &fileName, const std::string &openError)
    : StreamWriter(fileName), file_(fileName) {
    if (!file_.IsOk()) {
        AddError(openError + file_.ErrorText());
    }
}

bool FileStreamWriter::Close() {
    WriteEnd();
    // Taken after `WriteEnd` and before the commit, so that `Report` adds a text only for a
    // failure of the commit itself.
    const bool wasOk = file_.IsOk();
    return Report(wasOk, file_.Commit());
}

bool FileStreamWriter::CloseInto(FileGroup &group) {
    WriteEnd();
    const bool wasOk = file_.IsOk();
    return Report(wasOk, group.Add({&file_}));
}

bool FileStreamWriter::Report(bool wasOk, bool succeeded) {
    if (wasOk && !file_.IsOk()) {
        AddError("Unable to write output file: " + file_.ErrorText());
    }
    return succeeded;
}

/// A text file with CR LF.
class TextStreamWriter final : public FileStreamWriter {
  public:
    explicit TextStreamWriter(const std::string &fileName)
        : FileStreamWriter(fileName, "Unable to open output file: ") {}

    void WriteLine(std::string_view line) override {
        Write(line);
        Write("\r\n");
    }
    void WritePartOfLine(std::string_view text) override { Write(text); }
    std::int64_t Position() const override { return file_.Position(); }
    bool TruncateTo(std::int64_t position) override {
        const bool wasOk = file_.IsOk();
        return Report(wasOk, file_.TruncateTo(position));
    }
};

std::unique_ptr<FileStreamWriter> CreateTextFileWriter(const std::string &fileName) {
    return std::make_unique<TextStreamWriter>(fileName);
}

std::unique_ptr<StreamWriter> CreateTextStreamWriter(const std::string &fileName) {
    return CreateTextFileWriter(fileName);
}

} // namespace App
