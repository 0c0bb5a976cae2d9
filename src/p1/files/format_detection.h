#pragma once

#include "foundation/streams/stream_source.h"
#include "p1/p1_types.h"

#include <optional>

namespace Domain {

/// Recognises a survey file by the first line that tells: P1/90, SPS, P1/11 or P2/94; `None` for relatives of P1/11
/// such as P2/11 and P6/11. Nothing when no line of the first 64 MB tells.
std::optional<DataFormat> DetectFormat(App::IStreamSource &source);

} // namespace Domain
