/*
 * Appends small pieces under changing keys and checks that each key gives back its own pieces in
 * order, with memory limits from 1 to 100'000 bytes. Some reads come between the appends and must
 * not disturb them.
 */
#include "foundation/files/keyed_spool.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"

#include <random>
#include <system_error>

#include <gtest/gtest.h>

using App::KeyedSpool;

namespace {

std::string Read(KeyedSpool &spool, std::size_t key) {
    const std::span<const std::byte> bytes = spool.Read(key);
    return {reinterpret_cast<const char *>(bytes.data()), bytes.size()};
}

} // namespace

TEST(KeyedSpool, GivesEachKeyItsBytesInTheirOrderWhateverTheMemory) {
    for (const std::size_t memory : {1, 50, 700, 100'000}) {
        TempFolder folder;
        KeyedSpool spool(folder.Path(), memory);
        std::vector<std::string> expected(42);
        std::mt19937 random(7);
        for (int i = 0; i < 1000; ++i) {
            // The divisor grows from 1 to 20, so the first 50 pieces go to key 0 and the last ones
            // to even keys up to 38.
            const std::size_t key = random() % (1 + i / 50) * 2; // high keys come late, odd ones never
            const std::string text = std::to_string(i) + ';';
            spool.Append(key, std::as_bytes(std::span(text)));
            expected[key] += text;
            if (i % 97 == 0) {
                ASSERT_EQ(Read(spool, 0), expected[0]) << memory;
            }
        }
        // The pieces take 20 + 270 + 3600 = 3890 bytes, more than 700 but less than 100'000.
        EXPECT_EQ(spool.HasSpilled(), memory < 100'000);
        EXPECT_TRUE(std::filesystem::is_empty(folder.Path()));
        for (std::size_t i = 0; i < 2 * expected.size(); ++i) {
            const std::size_t key = i < expected.size() ? i : random() % expected.size();
            ASSERT_EQ(Read(spool, key), expected[key]) << "key " << key << ", memory " << memory;
        }
    }
}

TEST(KeyedSpool, RaisesOnAFullDisk) {
    TempFolder folder;
    KeyedSpool spool(folder.Path(), 100);
    const FullDisk full(50);
    // 101 bytes exceed the memory of 100, and the disk has room for 50.
    EXPECT_THROW(spool.Append(0, std::vector<std::byte>(101)), std::system_error);
}
