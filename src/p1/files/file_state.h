#pragma once

#include "p1/files/p1_file_details.h"

/// For runs that open a file twice, and rely on the places that they found the first time.
namespace Domain {

/// Sets size and time to what the file, or its archive, has now.
void NoteFileState(P1FileDetails &file);
bool HasChangedSinceNoted(const P1FileDetails &file);

} // namespace Domain
