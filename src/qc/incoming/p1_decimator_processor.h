#pragma once

#include "p1/p1_types.h"

#include <memory>
#include <string_view>

namespace App {
class StreamWriter;
}

/// A decimated file is a P1 file made small for sending ashore: each receiver's position is given as its difference
/// from the receiver before it, without padding. In P1/90 a record of up to three receivers becomes
///
///     R1,505231.4,6707123.9,8.0,2,12.5,0.1,8.1,3,12.5,0.1,,1
///
/// with number, easting, northing and depth (empty for a blank) of each, and the streamer last; only the first receiver
/// of a block of such lines has its own position. P1/11 records keep their fields, and their first position.
namespace Domain {

enum class DecimatorMode { Decimate = 0, Undecimate = 1 };

/// Converts the receiver lines of one file. One that can't be converted without loss is copied, in its place.
class P1DecimatorProcessor {
  public:
    virtual ~P1DecimatorProcessor() = default;

    /// `continuation`: the line before began with "R", too.
    void ProcessReceiverLine(std::string_view line, bool continuation, App::StreamWriter &writer);
    /// Writes what is held back: before any other line, and at the end.
    virtual void Flush(App::StreamWriter &) {}
    int CopiedLineCount() const { return copiedLines_; }

  private:
    /// False, without any effect, for a line that isn't in the expected form.
    virtual bool Convert(std::string_view line, bool continuation, App::StreamWriter &writer) = 0;

    int copiedLines_ = 0;
};

/// Null for other formats than P1/90 and P1/11.
std::unique_ptr<P1DecimatorProcessor> MakeDecimatorProcessor(DataFormat format, DecimatorMode mode);

} // namespace Domain
