#pragma once

#include "p1/p1_header_record.h"

#include <vector>

namespace App {
class IStreamSource;
}

namespace Domain {

/// For tools that go through the lines of a P1 file themselves. Sets a source that was just opened up for the format,
/// and reads the header without its blank lines. The source is left at the first line behind it; `linesRead` came
/// before that one.
std::vector<P1HeaderRecord> ReadLeadingHeader(App::IStreamSource &source, DataFormat format, int &linesRead);

} // namespace Domain
