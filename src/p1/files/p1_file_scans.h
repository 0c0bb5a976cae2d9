/*
 * Four formats each have a final class here that hands its DataFormat to P1File and overrides one
 * step, ScanDetails, which fills in the file's details from an open stream. Path, member and the
 * readToEnd choice go to the base, so the classes add no state of their own.
 */
#pragma once

#include "p1/files/p1_file.h"

#include <utility>

/// The input files of each format: what they read for their details.
namespace Domain {

class P1FileP190 final : public P1File {
  public:
    P1FileP190(std::string path, std::string member, bool readToEnd)
        : P1File(std::move(path), std::move(member), DataFormat::P190, readToEnd) {}

  private:
    void ScanDetails(App::IStreamSource &source) override;
};

class P1FileSPS1 final : public P1File {
  public:
    P1FileSPS1(std::string path, std::string member, bool readToEnd)
        : P1File(std::move(path), std::move(member), DataFormat::SPS10, readToEnd) {}

  private:
    void ScanDetails(App::IStreamSource &source) override;
};

// The scan differs from that of P1FileSPS1 in the columns of line name and point, and in taking a
// sequence number from an H023 header line.
class P1FileSPS2 final : public P1File {
  public:
    P1FileSPS2(std::string path, std::string member, bool readToEnd)
        : P1File(std::move(path), std::move(member), DataFormat::SPS21, readToEnd) {}

  private:
    void ScanDetails(App::IStreamSource &source) override;
};

class P1FileP111 final : public P1File {
  public:
    P1FileP111(std::string path, std::string member, bool readToEnd)
        : P1File(std::move(path), std::move(member), DataFormat::P111, readToEnd) {}

  private:
    void ScanDetails(App::IStreamSource &source) override;
};

} // namespace Domain
