#pragma once

#include "foundation/stream_source.h"
#include "p1/p1_types.h"

namespace Domain {

/// Recognises a survey file by the first line that tells: P1/90, SPS, P1/11 or P2/94. `None` for anything else, after
/// 64 MB at the latest.
DataFormat DetectFormat(App::IStreamSource &source);

} // namespace Domain
