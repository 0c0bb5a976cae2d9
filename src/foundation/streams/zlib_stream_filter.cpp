/*
 * Gives random access to the unpacked bytes of one zip member. Open picks the member and turns
 * down directory entries that can't be true. Read takes stored bytes straight from the archive;
 * for deflated ones MoveTo brings the decoder to the position and Unpack fills the buffer,
 * fetching input through ReadInput. Both ways end in TestChecksum, which carries the checksum on
 * when a read continues the part already checked.
 */
#include "foundation/streams/zlib_stream_filter.h"

#include "foundation/text/string_utils.h"

#include <algorithm>

namespace App {

namespace {

constexpr std::int64_t InputSize = 256 * 1024;
constexpr std::int64_t VerifiedAtOnce = 1024 * 1024;
/// A checkpoint takes some 40 KB. Members of many gigabytes get no more than a thousand.
constexpr std::int64_t SmallestCheckpointDistance = 4 * 1024 * 1024;
constexpr std::int64_t MostCheckpoints = 1000;
/// Deflate can't pack tighter than 1 : 1032.
constexpr std::int64_t HighestRatio = 1032;
constexpr int Stored = 0;
constexpr int Deflated = 8;

} // namespace

struct ZlibStreamFilter::Checkpoint {
    z_stream decoder{}; // must stay where it is: its inner state points back at it
    std::int64_t inputPosition = 0;
    std::int64_t outputPosition = 0;

    Checkpoint() = default;
    ~Checkpoint() { inflateEnd(&decoder); }
    Checkpoint(const Checkpoint &) = delete;
    Checkpoint &operator=(const Checkpoint &) = delete;
};

ZlibStreamFilter::ZlibStreamFilter(const std::string &archive, const std::string &member) : archive_(archive) {
    error_ = Open(archive, member);
    isOpen_ = error_.empty();
}

// For a stored member the decoder was never set up; inflateEnd merely returns an error for the
// zeroed structure.
ZlibStreamFilter::~ZlibStreamFilter() { inflateEnd(&decoder_); }

std::string ZlibStreamFilter::Open(const std::string &archive, const std::string &member) {
    if (!archive_.IsOpen()) {
        return archive_.ErrorText();
    }
    ZipArchive zip(archive);
    if (!zip.IsOpen()) {
        return "is no zip archive, or a damaged one";
    }
    // The exact name comes first; archives from other systems are asked for names in any case.
    bool found = false;
    // The first loose match is kept until an exact one replaces it: asked for "a.txt", an archive
    // with "A.TXT" and then "a.txt" gives the second.
    for (ZipMember candidate; zip.Next(candidate);) {
        const bool exact = candidate.name == member;
        if (exact || (!found && Utils::SameText(Utils::Trim(candidate.name), member))) {
            found = true;
            member_ = candidate;
            dataStart_ = zip.FindData(candidate);
        }
        if (exact) {
            break;
        }
    }
    if (!found) {
        return "the archive has no such member";
    }
    if (member_.isEncrypted) {
        return "the member is encrypted";
    }
    if (member_.method != Stored && member_.method != Deflated) {
        return "the member is packed by a method that can't be read (" + std::to_string(member_.method) + ")";
    }
    // Dividing the size can't overflow as multiplying the packed size could. It rounds down: 10
    // packed bytes allow up to 11351 unpacked ones. An empty member is tested here because
    // TestChecksum compares nothing without new bytes.
    const auto highestRatio = member_.method == Stored ? 1 : HighestRatio;
    if (dataStart_ < 0 || member_.packedSize < 0 || member_.packedSize > archive_.Size() - dataStart_ ||
        member_.size < 0 || member_.size / highestRatio > member_.packedSize ||
        (member_.size == 0 && member_.crc != 0)) {
        return "the archive is damaged";
    }
    if (member_.method == Deflated) {
        // Negative: bare deflate data without a header.
        if (inflateInit2(&decoder_, -MAX_WBITS) != Z_OK) {
            return "there is no memory to unpack it";
        }
        input_ = std::make_unique_for_overwrite<char[]>(InputSize);
        checkpointDistance_ = std::max(SmallestCheckpointDistance, member_.size / MostCheckpoints);
        // MoveTo and Unpack take for granted that the list holds a checkpoint at 0.
        KeepCheckpoint();
    }
    return {};
}

std::int64_t ZlibStreamFilter::Read(std::int64_t position, char *buffer, std::int64_t count) {
    if (!isOpen_) {
        return 0;
    }
    bool complete = false;
    if (member_.method == Stored) {
        complete = archive_.Read(dataStart_ + position, buffer, count) == count || Fail(archive_.ErrorText());
        complete = complete && TestChecksum(position, buffer, count);
    } else {
        // The caller's buffer also takes the bytes skipped on the way; Unpack overwrites them
        // afterwards.
        complete = MoveTo(position, buffer, count) && Unpack(buffer, count);
    }
    // Where damaged data stop to make sense, those just before are wrong too: all or nothing.
    return complete ? count : 0;
}

// Starts where the checked part ends, so TestChecksum counts the whole piece and moves
// `checkedBytes_` on for the next call.
bool ZlibStreamFilter::VerifyNextPiece() {
    const auto count = std::min(VerifiedAtOnce, member_.size - checkedBytes_);
    const auto piece = std::make_unique_for_overwrite<char[]>(static_cast<std::size_t>(count));
    return Read(checkedBytes_, piece.get(), count) == count;
}

bool ZlibStreamFilter::MoveTo(std::int64_t position, char *scratch, std::int64_t scratchSize) {
    const auto after = std::upper_bound(checkpoints_.begin(), checkpoints_.end(), position,
                                        [](auto wanted, const auto &point) { return wanted < point->outputPosition; });
    auto &nearest = **(after - 1); // the first one stands at 0
    // Also jumps forwards when a checkpoint lies between the decoder and the target: with the
    // decoder at 1 MB, checkpoints at 4 and 8 MB and a target of 9 MB, only the last megabyte is
    // unpacked.
    if ((position < outputPosition_ || outputPosition_ < nearest.outputPosition) && !Restore(nearest)) {
        return false;
    }
    while (outputPosition_ < position) {
        if (!Unpack(scratch, std::min(scratchSize, position - outputPosition_))) {
            return false;
        }
    }
    return true;
}

bool ZlibStreamFilter::Unpack(char *buffer, std::int64_t count) {
    decoder_.next_out = reinterpret_cast<Bytef *>(buffer);
    decoder_.avail_out = static_cast<uInt>(count);
    while (decoder_.avail_out > 0) {
        // Once all packed bytes are handed over, ReadInput asks for 0 more. inflate then gives out
        // what it still holds, or returns Z_BUF_ERROR, which ends the loop as damage.
        if (decoder_.avail_in == 0 && !ReadInput()) {
            return false;
        }
        const int result = inflate(&decoder_, Z_NO_FLUSH);
        // An end of the stream before the buffer is full means that the member is shorter than was
        // asked for.
        if (result != Z_OK && !(result == Z_STREAM_END && decoder_.avail_out == 0)) {
            return Fail("the archive is damaged");
        }
    }
    const auto start = outputPosition_;
    outputPosition_ += count;
    // Measured from the last checkpoint, so the list stays sorted for the search in MoveTo, and
    // unpacking a stretch again adds no duplicates.
    if (outputPosition_ >= checkpoints_.back()->outputPosition + checkpointDistance_) {
        KeepCheckpoint();
    }
    return TestChecksum(start, buffer, count);
}

bool ZlibStreamFilter::ReadInput() {
    const auto count = std::min(InputSize, member_.packedSize - inputPosition_);
    if (archive_.Read(dataStart_ + inputPosition_, input_.get(), count) < count) {
        return Fail(archive_.ErrorText());
    }
    inputPosition_ += count;
    decoder_.next_in = reinterpret_cast<Bytef *>(input_.get());
    decoder_.avail_in = static_cast<uInt>(count);
    return true;
}

void ZlibStreamFilter::KeepCheckpoint() {
    auto point = std::make_unique<Checkpoint>();
    if (inflateCopy(&point->decoder, &decoder_) == Z_OK) {
        // The copy still points into `input_`, which later reads overwrite. It therefore drops its
        // input and notes the first unused byte: 262144 handed over with 100000 left gives 162144,
        // where ReadInput goes on after Restore.
        point->decoder.avail_in = 0;
        point->inputPosition = inputPosition_ - decoder_.avail_in;
        point->outputPosition = outputPosition_;
        checkpoints_.push_back(std::move(point));
    }
}

bool ZlibStreamFilter::Restore(Checkpoint &point) {
    // inflateCopy allocates a new state, so the old one has to be released first. The checkpoint
    // itself stays usable.
    inflateEnd(&decoder_);
    if (inflateCopy(&decoder_, &point.decoder) != Z_OK) {
        return Fail("there is no memory to unpack it");
    }
    inputPosition_ = point.inputPosition;
    outputPosition_ = point.outputPosition;
    return true;
}

bool ZlibStreamFilter::TestChecksum(std::int64_t position, const char *bytes, std::int64_t count) {
    // How many bytes at the front are checked already. With 1000 checked, a read of 500 at 800
    // gives 200; the other 300 are added, which makes 1300. A negative number means a gap, which a
    // running checksum can't skip.
    const auto known = checkedBytes_ - position;
    if (known < 0 || known >= count) {
        return true;
    }
    const auto *unseen = reinterpret_cast<const Bytef *>(bytes + known);
    crc_ = static_cast<std::uint32_t>(crc32_z(crc_, unseen, static_cast<z_size_t>(count - known)));
    checkedBytes_ = position + count;
    return checkedBytes_ < member_.size || crc_ == member_.crc || Fail("the archive is damaged (wrong checksum)");
}

bool ZlibStreamFilter::Fail(const std::string &reason) {
    error_ = reason;
    return false;
}

} // namespace App
