/*
 * Times copying the large P1/90 line block by block into a neighbouring file with the suffix _out,
 * which each iteration commits anew and which is removed after the last one.
 */
#pragma once

#include "bench/large_line.h"
#include "foundation/files/file_utils.h"
#include "foundation/files/safe_file.h"

#include <benchmark/benchmark.h>

// The baseline of tools that hand lines on unchanged.
inline void PlainCopy(benchmark::State &state) {
    const std::string &path = LargeP190Line();
    for (auto _ : state) {
        App::SafeFile copy(path + "_out");
        if (!Utils::ReadFileBlocks(path, [&](std::string_view block) { copy.Write(block); }) || !copy.Commit()) {
            state.SkipWithError("nothing was copied");
        }
    }
    std::filesystem::remove(path + "_out");
}
