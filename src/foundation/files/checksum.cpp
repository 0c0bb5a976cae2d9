/*
 * Hashes a file block by block and compares the result with the text of the checksum file beside
 * it. The cheap questions come first: the times of both files decide whether there is anything to
 * compare, and only then is the data read. A request to stop and a path that can't be looked for
 * both end as `Unreadable`.
 */
#include "foundation/files/checksum.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"

#include <memory>

#include <openssl/evp.h>

namespace fs = std::filesystem;

namespace Utils {

namespace {

// Thrown out of the block callback, which has no return value to end the reading with.
struct Stopped {};

ChecksumResult Verify(const fs::path &dataFile, const fs::path &checksumFile, bool deleteMatching,
                      const std::stop_token &stop) {
    std::error_code error;
    const auto dataTime = fs::last_write_time(dataFile, error);
    if (error) {
        return ChecksumResult::Unreadable;
    }
    if (fs::status(checksumFile, error).type() == fs::file_type::not_found) {
        return ChecksumResult::Good;
    }
    const auto checksumTime = fs::last_write_time(checksumFile, error);
    if (error) {
        return ChecksumResult::Unreadable;
    }
    // An older checksum file belongs to earlier contents and says nothing about these. With equal
    // times the two are compared.
    if (checksumTime < dataTime) {
        return ChecksumResult::Good;
    }

    std::string expected;
    std::string actual;
    // An empty checksum file is still being copied.
    if (!ReadChecksumFile(checksumFile.native(), expected) || expected.empty() ||
        !ComputeFileChecksum(dataFile.native(), actual, stop)) {
        return ChecksumResult::Unreadable;
    }
    // The texts must be equal to the letter, so a digest in upper-case digits counts as different.
    if (actual != expected) {
        return ChecksumResult::Different;
    }
    if (deleteMatching) {
        fs::remove(checksumFile, error);
    }
    return ChecksumResult::Good;
}

} // namespace

std::string ChecksumFilePath(std::string_view path) { return std::string(path) + ".cs.txt"; }

bool ComputeFileChecksum(std::string_view path, std::string &digest, const std::stop_token &stop) {
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    bool isGood = EVP_DigestInit_ex(context.get(), EVP_sha256(), nullptr) == 1;
    const auto add = [&](std::string_view block) {
        if (stop.stop_requested()) {
            throw Stopped();
        }
        isGood = isGood && EVP_DigestUpdate(context.get(), block.data(), block.size()) == 1;
    };
    unsigned char bytes[EVP_MAX_MD_SIZE];
    unsigned int size = 0;
    try {
        // The reading stands first because the callback changes `isGood` on the way. In the other
        // order a failed update would be lost.
        isGood = ReadFileBlocks(path, add) && isGood;
    } catch (const Stopped &) {
        return false;
    }
    if (!isGood || EVP_DigestFinal_ex(context.get(), bytes, &size) != 1) {
        return false;
    }
    digest.clear();
    for (unsigned int i = 0; i < size; ++i) {
        // Two digits for each byte: 10 gives "0a", and the 32 bytes of SHA-256 give 64 digits.
        digest += StrFormat("%02x", bytes[i]);
    }
    return true;
}

bool ReadChecksumFile(std::string_view checksumPath, std::string &digest) {
    std::string text;
    if (!ReadWholeFile(checksumPath, text)) {
        return false;
    }
    digest = Trim(FileTextToUtf8(text));
    return true;
}

ChecksumResult VerifyFileChecksum(std::string_view path, bool deleteMatching, const std::stop_token &stop) {
    try {
        return Verify(ExistingPath(path), ExistingPath(ChecksumFilePath(path)), deleteMatching, stop);
    } catch (const PathError &) {
        return ChecksumResult::Unreadable;
    }
}

} // namespace Utils
