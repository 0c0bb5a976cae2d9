/*
 * Times the formatting of receiver records into P1/90 lines, apart from any disk. The builder
 * writes to a Sink that gathers text in memory and counts lines, and the baseline turns the
 * numbers of the same records into text with to_chars. Both go through the same 300 shots of 10
 * streamers with 600 groups, which is 1.8 million receivers a round.
 */
#include "foundation/streams/stream_writer.h"
#include "p1/ukooa/ukooa_file_builder.h"

#include <charconv>
#include <cstdint>
#include <random>
#include <string_view>
#include <vector>

#include <benchmark/benchmark.h>

namespace {

constexpr int Streamers = 10;
constexpr int Groups = 600;
constexpr int Shots = 300;

// The receivers of one shot, as a conversion leaves them: with any number of decimals.
Domain::UkooaRxRecordsForShot MakeReceivers() {
    // The fixed seed gives both benchmarks the same records.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> shift(0, 12.5);
    Domain::UkooaRxRecordsForShot receivers;
    for (int streamer = 1; streamer <= Streamers; ++streamer) {
        for (int group = 1; group <= Groups; ++group) {
            receivers[streamer].push_back(
                {group, 505281.4 + shift(random), 6706623.9 - group * 12.5 + shift(random), 7 + shift(random) / 5});
        }
    }
    return receivers;
}

// Takes lines as quickly as a file's buffer does.
class Sink final : public App::StreamWriter {
  public:
    Sink() : StreamWriter("nowhere") {}
    void WriteLine(std::string_view line) override {
        // Emptied at about a million characters, so memory doesn't grow with the 600,000 lines of
        // a round. The string keeps its storage when cleared, so later lines mostly cost just the
        // copying.
        if (buffer_.size() > 1'000'000) {
            buffer_.clear();
        }
        buffer_.append(line).append("\r\n");
        ++lines;
    }
    bool Close() override { return true; }
    std::int64_t lines = 0;

  private:
    std::string buffer_;
};

void WriteReceivers(benchmark::State &state) {
    const auto receivers = MakeReceivers();
    for (auto _ : state) {
        // A new sink for each round, so that its count starts at zero.
        Sink sink;
        const auto builder = Domain::MakeUkooaFileBuilder(Domain::UkooaFormat::P190, sink, {});
        for (int shot = 0; shot < Shots; ++shot) {
            builder->WriteShotReceivers(receivers);
        }
        // Three receivers share a line: 300 * 10 * 600 / 3 = 600,000. The number of groups has to
        // stay a multiple of 3, or the last line of a streamer would be partly filled and this sum
        // wrong.
        if (sink.lines != Shots * Streamers * Groups / 3) {
            state.SkipWithError("lines are missing");
        }
    }
}

// Merely converts the same numbers to text.
void ConvertNumbers(benchmark::State &state) {
    const auto receivers = MakeReceivers();
    char text[64];
    const auto convert = [&](double value) {
        // Nothing reads the text, so the end pointer is handed to DoNotOptimize; otherwise the
        // compiler might drop the conversion.
        benchmark::DoNotOptimize(std::to_chars(text, text + sizeof text, value, std::chars_format::fixed, 1).ptr);
    };
    for (auto _ : state) {
        for (int shot = 0; shot < Shots; ++shot) {
            for (const auto &[streamer, records] : receivers) {
                for (const Domain::UkooaRxRecord &record : records) {
                    benchmark::DoNotOptimize(std::to_chars(text, text + sizeof text, record.receiverNumber).ptr);
                    convert(record.easting);
                    convert(record.northing);
                    convert(record.depth);
                }
            }
        }
    }
}

} // namespace

BENCHMARK(WriteReceivers)->Name("p190_receivers")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ConvertNumbers)->Name("p190_receivers_baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
