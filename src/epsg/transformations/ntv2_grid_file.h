#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Domain::EPSG {

enum class NTv2Code {
    Ok = 0,
    NoMemory = 1,
    IOError = 2,
    NamesRepaired = 101,
    InvalidLatMin = 203,
    InvalidLatMax = 204,
    InvalidLatInc = 205,
    InvalidLonInc = 206,
    InvalidLonMin = 207,
    InvalidLonMax = 208,
    InvalidNumOrec = 301,
    InvalidNumSrec = 302,
    InvalidNumFile = 303,
    InvalidGSType = 304,
    InvalidGSCount = 305,
    InvalidDelta = 306,
    InvalidParentName = 307,
    ParentNotFound = 308,
    NoTopLevelParent = 309,
    ParentLoop = 310,
    InvalidExtent = 313,
    UnknownFileType = 315,
    NoPath = 318,
    OriginalsNotKept = 319,
    DataNotRead = 320,
    CannotOpen = 321,
    UnexpectedEof = 322,
    InvalidLine = 323
};

/// Degrees, longitude positive east.
struct NTv2Region {
    double west = 0;
    double south = 0;
    double east = 0;
    double north = 0;
};

struct NTv2Point {
    double longitude = 0;
    double latitude = 0;
};

/// Of one node, in the file's unit; the longitude is positive west.
struct NTv2Shift {
    float latitude = 0;
    float longitude = 0;
};

/// A header record: the name in the file, and the value that its place in the header calls for.
struct NTv2Record {
    std::string name; ///< 8 characters, as is the text
    std::string text;
    double number = 0;
};
using NTv2Header = std::array<NTv2Record, 11>;

/// One grid of a file. Node (row r, column c) is element c + r * columns; rows run north from the southern edge,
/// columns west from the eastern one.
struct NTv2SubFile : NTv2Region {
    std::string name; ///< 8 characters, as the next
    std::string parentName;
    const NTv2SubFile *parent = nullptr;
    std::vector<NTv2SubFile *> children; ///< in file order
    bool active = true;                  ///< false when it lies outside the region that was asked for
    int index = 0;                       ///< in the file
    int rows = 0;
    int columns = 0;
    double latitudeSpacing = 0;
    double longitudeSpacing = 0;
    std::vector<NTv2Shift> shifts; ///< empty when they are read from the file one by one
    std::vector<NTv2Shift> accuracies;
    NTv2Header header; ///< only with the originals, as the accuracies

    /// Where the file has the node of this row and column, for binary files.
    std::int64_t NodePosition(int row, int column) const;
    std::int64_t firstNode = 0; ///< byte position of the south-eastern node
    int fileColumns = 0;        ///< columns before a region was cut out
};

/// An NTv2 grid shift file, binary (".gsb") or text (".gsa"): grids of shifts between two datums, where finer grids lie
/// in coarser ones. Once open it isn't changed by converting points, so that several threads may do it.
class NTv2GridFile {
  public:
    struct OpenOptions {
        bool keepOriginals = false;       ///< headers and accuracies, for writing and listing
        bool loadNow = true;              ///< else a binary file stays open and each node is read when it is needed
        std::optional<NTv2Region> region; ///< of binary files only the part that it touches is read
    };

    /// Null when the code isn't `Ok`.
    static std::unique_ptr<NTv2GridFile> Open(const std::string &path, const OpenOptions &options, NTv2Code &code);
    static std::string ErrorText(NTv2Code code);
    ~NTv2GridFile();

    /// Converts points in place and returns how many; those outside all grids stay as they are. `degreesPerUnit` tells
    /// the unit of the points.
    int Transform(std::span<NTv2Point> points, double degreesPerUnit, bool forward) const;

    const std::vector<NTv2SubFile> &GetSubFiles() const { return subFiles_; }

    enum class ByteOrder { AsRead = 0, Opposite = 1, Machine = 3 };
    /// These two need the originals and all shifts. Names in the headers are repaired first.
    NTv2Code WriteBinary(const std::string &path, ByteOrder order = ByteOrder::AsRead);
    NTv2Code WriteText(const std::string &path);

  private:
    NTv2GridFile() = default;

    std::vector<NTv2SubFile> subFiles_;
};

} // namespace Domain::EPSG
