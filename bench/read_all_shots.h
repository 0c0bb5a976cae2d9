/*
 * Opens a line anew and walks through its shots, counting their records, so that the baselines
 * include opening the file; a pass with fewer than 18 million records is reported as a failed
 * read.
 */
#pragma once

#include "p1/reader/p1_reader.h"

#include <string>

#include <benchmark/benchmark.h>

inline void ReadAllShotsOnce(benchmark::State &state, const std::string &path) {
    const auto reader = Domain::OpenP1Reader({}, path);
    std::size_t records = 0;
    for (auto shot = reader->GetFirstShot(); shot; shot = reader->GetNextShot()) {
        records += shot->GetRecords().size();
    }
    if (records < 18'000'000) {
        state.SkipWithError("the line could not be read");
    }
}

// The baseline of tools: plain reading of a line of large_line.h.
inline void ReadAllShots(benchmark::State &state, const std::string &path) {
    for (auto _ : state) {
        ReadAllShotsOnce(state, path);
    }
}
