#pragma once

#include <cstdio>
#include <string>

#include <gtest/gtest.h>

// What a shell command prints, its complaints too. The test fails when the command does.
inline std::string OutputOf(const std::string &command) {
    std::string output;
    FILE *pipe = popen((command + " 2>&1").c_str(), "r");
    char block[4096];
    while (const std::size_t size = pipe ? std::fread(block, 1, sizeof block, pipe) : 0) {
        output.append(block, size);
    }
    EXPECT_TRUE(pipe && pclose(pipe) == 0) << command << "\n" << output;
    return output;
}
