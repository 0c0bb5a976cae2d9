#pragma once

#include "foundation/files/safe_file.h"
#include "foundation/streams/stream_writer.h"

namespace App {

class FileGroup;

/// What the writers have in common: the file behind them, whose first failure becomes an error of the writer.
class FileStreamWriter : public StreamWriter {
  public:
    /// The beginning of a line that is too long to be held: `WriteLine` ends it.
    virtual void WritePartOfLine(std::string_view text) = 0;
    bool Close() override;
    /// As `Close`, but the file waits in the group for its place.
    bool CloseInto(FileGroup &group);

  protected:
    FileStreamWriter(const std::string &fileName, const std::string &openError);

    bool Write(std::string_view bytes) {
        const bool wasOk = file_.IsOk();
        return file_.Write(bytes) || Report(wasOk, false);
    }
    /// What the format has at the end of a file. It may be called again.
    virtual void WriteEnd() {}
    /// Adds the error of a step that broke the file; returns whether the step succeeded.
    bool Report(bool wasOk, bool succeeded);

    SafeFile file_;
};

/// `CreateTextStreamWriter` and `CreateZipStreamWriter` with all that their writers can do.
std::unique_ptr<FileStreamWriter> CreateTextFileWriter(const std::string &fileName);
/// `Quick` makes a somewhat larger archive in much less time.
enum class Packing { Usual, Quick };
std::unique_ptr<FileStreamWriter> CreateZipFileWriter(const std::string &archivePath, const std::string &memberName,
                                                      Packing packing);

} // namespace App
