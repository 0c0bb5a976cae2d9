#include "p1/files/file_stamp.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/zip_path.h"

namespace Domain {

FileStamp StampOf(const std::string &path) {
    const Utils::FileAttr file = Utils::GetFileAttr(App::GetZipArchivePath(path));
    return {file.size, file.modified, file.modifiedUtc};
}

} // namespace Domain
