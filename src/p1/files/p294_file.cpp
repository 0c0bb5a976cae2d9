/*
 * Recognises P2/94 files and lists them by their line name, sequence number and first and last
 * shot points. CreateP294File checks the format before it makes the object, whose scan reads fixed
 * columns of two kinds of lines, from the start and, if asked to, near the end.
 */
#include "p1/files/p294_file.h"

#include "foundation/files/zip_path.h"
#include "foundation/streams/stream_source.h"
#include "foundation/text/number_text.h"
#include "p1/files/format_detection.h"

namespace Domain {

namespace {

class P1FileP294 final : public P1File {
  public:
    P1FileP294(std::string path, std::string member, bool readToEnd)
        : P1File(std::move(path), std::move(member), DataFormat::P294, readToEnd) {}

  private:
    void ScanDetails(App::IStreamSource &source) override {
        constexpr std::int64_t SearchLimit = 10'000'000; // bytes, from either end
        std::string_view line;
        // Stops at the next E1000 line and stores its shot point. On the way, H0000 lines are used
        // until one gives a line name. False means that the limit or the end of the data came
        // first, and sp is unchanged.
        const auto findEvent = [&](std::int64_t end, int &sp) {
            while (source.Position() < end && source.ReadLineView(line)) {
                if (line.starts_with("E1000")) {
                    sp = Utils::LeadingInt(P294Columns::ShotPoint.Of(line));
                    return true;
                }
                if (line.starts_with("H0000") && details_.lineName.empty()) {
                    details_.lineName = P294Columns::LineName.Of(line);
                    details_.sequenceNumber = Utils::LeadingInt(P294Columns::Sequence.Of(line));
                }
            }
            return false;
        };
        if (findEvent(SearchLimit, details_.firstSP) && readToEnd_) {
            // A file of 25,000,000 bytes is read on from 15,000,000. One shorter than the limit is
            // read again from 0, so a single event becomes both first and last.
            source.Seek(std::max<std::int64_t>(0, source.Size() - SearchLimit));
            source.ReadPreviousLineView(line); // to the start of a line
            // Each event overwrites the one before, so the last stays.
            while (findEvent(source.Size(), details_.lastSP)) {
            }
        }
    }
};

} // namespace

bool IsP294File(const std::string &path) {
    const auto source = App::CreateStreamSource(path);
    if (!source || !source->IsOpen()) {
        return false;
    }
    source->SetStripBOM();
    return DetectFormat(*source) == DataFormat::P294;
}

std::unique_ptr<P1File> CreateP294File(const std::string &path, const std::string &member, bool readToEnd) {
    return IsP294File(App::MakeZipPath(path, member)) ? std::make_unique<P1FileP294>(path, member, readToEnd) : nullptr;
}

} // namespace Domain
