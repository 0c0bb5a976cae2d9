#include "p1/files/file_state.h"

#include "foundation/files/file_utils.h"

namespace Domain {

void NoteFileState(P1FileDetails &file) {
    const Utils::FileAttr now = Utils::GetFileAttr(file.GetFilePath());
    file.size = now.size;
    file.modified = now.modified;
}

bool HasChangedSinceNoted(const P1FileDetails &file) {
    const Utils::FileAttr now = Utils::GetFileAttr(file.GetFilePath());
    return file.size != now.size || file.modified != now.modified;
}

} // namespace Domain
