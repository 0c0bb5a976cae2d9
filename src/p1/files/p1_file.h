#pragma once

#include "foundation/app_types.h"
#include "foundation/streams/stream_source.h"
#include "p1/files/p1_file_details.h"

#include <memory>
#include <string>

namespace Domain {

/// An input file of any tool. `GetDetails` reads its header and first shot, and with `readToEnd` at most its last
/// 10,000,000 bytes; no reader is involved. Quick, but not for the UI thread: files may lie on slow drives.
class P1File {
  public:
    virtual ~P1File() = default;

    DataFormat GetDataFormat() const { return details_.dataFormat; }
    /// The path to open: of an archive that was named alone, the path of its first member.
    std::string GetFullPathName() const { return details_.GetFullPathName(); }
    /// Reads the file on the first call. A file that can't be read has path and format only.
    const P1FileDetails &GetDetails();
    /// Why the details of a member of an archive can't be trusted: the archive is damaged there.
    const std::string &ErrorText() const { return errorText_; }

  protected:
    P1File(std::string path, std::string member, DataFormat format, bool readToEnd);
    virtual void ScanDetails(App::IStreamSource &source) = 0;

    P1FileDetails details_;
    const bool readToEnd_;

  private:
    bool scanned_ = false;
    std::string errorText_;
};

/// Recognises the file by its first lines. The path may name a plain file, "archive.zip > member", or an archive, which
/// stands for its first member. Null for a folder, for a file of another format (P2/94, P2/11, P6/11), and when nothing
/// is recognised and the default format is none.
std::unique_ptr<P1File> OpenP1File(const std::string &path, bool readToEnd,
                                   DataFormat defaultFormat = DataFormat::None);
std::unique_ptr<P1File> CreateP1File(const std::string &path, const std::string &member, bool readToEnd,
                                     DataFormat defaultFormat = DataFormat::None);
DataFormat GetP1FileFormat(const std::string &path, DataFormat defaultFormat);
/// The two formats that readers exist for.
bool IsP1DataFormat(DataFormat format);

/// The details, with a missing sequence number taken from the line name or the first time.
P1FileDetails ReadP1FileDetails(P1File &file, const App::SeqParms &seqParms);

} // namespace Domain
