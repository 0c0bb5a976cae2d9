/*
 * Times the reading of lines from a plain file and from an archive, against a bare memchr scan and
 * the unzip program. The test files are written once, on first use, and shared by all four
 * benchmarks. The readers count lines and compare with LineCount, so a reader that loses some is
 * reported as an error rather than as fast.
 */
#include "foundation/streams/stream_source.h"
#include "foundation/streams/stream_writer.h"
#include "tests/support/temp_folder.h"

#include <cstdio>
#include <cstring>
#include <memory>
#include <random>
#include <stdexcept>
#include <string>

#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <unistd.h>

namespace {

// With 80 characters and a line feed each, these come to about 121 MB.
constexpr int LineCount = 1'500'000;
constexpr std::size_t BlockSize = 1024 * 1024;

// Receiver lines of a survey file, 120 MB, plain and in an archive.
class Files {
  public:
    Files() {
        // The fixed seed gives the same sequence of numbers in each run.
        std::mt19937 random(1);
        const auto plain = App::CreateTextStreamWriter(folder_.Path("line.p190"));
        const auto zip = App::CreateZipStreamWriter(folder_.Path("line.zip"), "line.p190");
        for (int i = 0; i < LineCount; ++i) {
            char line[81];
            int length = std::snprintf(line, sizeof line, "R");
            for (int group = 0; group < 3; ++group) {
                const int receiver = (i * 3 + group) % 600 + 1;
                // Each group adds 4 + 9 + 9 + 4 = 26 characters, so the length goes from 1 to 27,
                // 53 and 79. With the closing zero that fits the 81 bytes.
                length +=
                    std::snprintf(line + length, sizeof line - static_cast<std::size_t>(length), "%4d%9.1f%9.1f%4.1f",
                                  receiver, 505281.4 + i / 200 * 18.75 + random() % 40 * 0.1,
                                  6706623.9 - receiver * 12.5 + random() % 40 * 0.1, 8 + random() % 9 * 0.1);
            }
            plain->WriteLine(std::string(line) + "1");
            zip->WriteLine(std::string(line) + "1");
        }
        // Failed writing shows up here at the latest. The exception leaves the static in TheFiles
        // unbuilt, so the next call would try again.
        if (!plain->Close() || !zip->Close()) {
            throw std::runtime_error(plain->GetErrorText() + zip->GetErrorText());
        }
    }
    std::string Plain() const { return folder_.Path("line.p190"); }
    std::string Archive() const { return folder_.Path("line.zip"); }

  private:
    TempFolder folder_;
};

const Files &TheFiles() {
    // Built by the first benchmark that asks, before its timed loop.
    static const Files files;
    return files;
}

void ReadLines(benchmark::State &state, const std::string &path) {
    for (auto _ : state) {
        const auto source = App::CreateStreamSource(path);
        int lines = 0;
        for (std::string_view line; source->ReadLineView(line);) {
            // Needs lines that aren't empty, as front() has no character to give otherwise; the
            // files written above have none.
            lines += line.front() == 'R';
        }
        if (lines != LineCount || source->Failed()) {
            state.SkipWithError("lines are missing");
        }
    }
}

void Lines(benchmark::State &state) { ReadLines(state, TheFiles().Plain()); }
// The text after the path names the entry to read within the archive.
void ZipLines(benchmark::State &state) { ReadLines(state, TheFiles().Archive() + " > line.p190"); }

void ScanWithMemchr(benchmark::State &state) {
    const auto path = TheFiles().Plain();
    const auto block = std::make_unique<char[]>(BlockSize);
    for (auto _ : state) {
        const int file = open(path.c_str(), O_RDONLY);
        int lines = 0;
        // Both the end of the file and a read error end the loop; after an error the count below
        // comes out too small.
        for (ssize_t size; (size = read(file, block.get(), BlockSize)) > 0;) {
            const char *next = block.get();
            const char *end = next + size;
            // Looks for the next line feed in what is left of the block. A line that spans two
            // blocks counts once, in the block that holds its feed.
            while (const void *feed = std::memchr(next, '\n', static_cast<std::size_t>(end - next))) {
                next = static_cast<const char *>(feed) + 1;
                ++lines;
            }
        }
        close(file);
        if (lines != LineCount) {
            state.SkipWithError("lines are missing");
        }
    }
}

void UnzipToNowhere(benchmark::State &state) {
    // The option -p sends the entry's bytes to standard output. Starting the shell and the program
    // is part of the time.
    const auto command = "unzip -p '" + TheFiles().Archive() + "' > /dev/null";
    for (auto _ : state) {
        if (std::system(command.c_str()) != 0) {
            state.SkipWithError("unzip failed");
        }
    }
}

} // namespace

BENCHMARK(Lines)->Name("lines")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ScanWithMemchr)->Name("lines_baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ZipLines)->Name("zip_lines")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(UnzipToNowhere)->Name("zip_lines_baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
