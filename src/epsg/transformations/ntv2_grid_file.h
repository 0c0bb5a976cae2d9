#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace Domain::EPSG {

class NTv2BinaryFile;

/// What can be wrong with a grid file; `NTv2ErrorText` says it in words.
enum class NTv2Code {
    Ok = 0,
    NoMemory = 1,
    IOError = 2,
    NamesNeedFixing = 101,
    LatMinAboveLatMax = 201,
    LonMinAboveLonMax = 202,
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
    InvalidLine = 323,
    InvalidShift = 324
};
/// The number for a code without a text.
std::string NTv2ErrorText(NTv2Code code);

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

/// A header record. Its place in the header tells whether it holds a text or a number, and what its name should be.
struct NTv2Record {
    std::string name; ///< 8 characters, as is the text
    std::string text;
    double number = 0;
};
using NTv2Header = std::array<NTv2Record, 11>;

/// One grid of a file. Node (row r, column c) is element c + r * columns; rows run north from the southern edge,
/// columns west from the eastern one.
struct NTv2SubFile {
    std::string name;       ///< 8 characters
    std::string parentName; ///< 8 characters
    NTv2SubFile *parent = nullptr;
    std::vector<NTv2SubFile *> children; ///< in file order
    int index = 0;                       ///< in the file
    bool active = true;                  ///< false when it lies outside the region that was asked for
    NTv2Region region;
    double latitudeSpacing = 0;  ///< degrees
    double longitudeSpacing = 0; ///< degrees
    int rows = 0;
    int columns = 0;
    std::vector<NTv2Shift> shifts;     ///< empty when nodes are read from the file one by one
    std::vector<NTv2Shift> accuracies; ///< only with the originals
    NTv2Header header;

    /// Where a binary file has the south-eastern node, and the columns of its rows, which a region may have cut.
    std::int64_t firstNode = 0;
    int fileColumns = 0;
};

/// An NTv2 grid shift file, binary (".gsb") or text (".gsa"): grids of shifts between two datums, the finer ones inside
/// coarser ones. Converting points doesn't change it: any thread may.
class NTv2GridFile {
  public:
    struct OpenOptions {
        bool keepOriginals = false;       ///< with the accuracies, for writing and listing
        bool loadNow = true;              ///< else a binary file stays open, and nodes are read when they are needed
        std::optional<NTv2Region> region; ///< of a binary file, only what lies in it is taken
    };

    /// Null when the code isn't `Ok`.
    static std::unique_ptr<NTv2GridFile> Open(const std::string &path, const OpenOptions &options, NTv2Code &code);
    ~NTv2GridFile();
    NTv2GridFile(const NTv2GridFile &) = delete;
    NTv2GridFile &operator=(const NTv2GridFile &) = delete;

    /// From the file's first datum to its second, or back. Returns how many points were converted; the others, outside
    /// all grids, stay as they are. `degreesPerUnit` tells the unit of the points; 0 stands for degrees.
    int Transform(std::span<NTv2Point> points, double degreesPerUnit, bool forward) const;

    /// Both need the originals and loaded shifts. Record names are put right on the way.
    enum class ByteOrder { AsRead, Opposite, Machine };
    NTv2Code WriteBinary(const std::string &path, ByteOrder order = ByteOrder::AsRead);
    NTv2Code WriteText(const std::string &path);

    const std::string &GetPath() const { return path_; }
    NTv2Header &GetOverview() { return overview_; }
    const NTv2Header &GetOverview() const { return overview_; }
    std::vector<NTv2SubFile> &GetSubFiles() { return subFiles_; }
    const std::vector<NTv2SubFile> &GetSubFiles() const { return subFiles_; }
    const std::vector<NTv2SubFile *> &GetTopLevelSubFiles() const { return topLevel_; }
    double GetDegreesPerUnit() const { return degreesPerUnit_; }

  private:
    NTv2GridFile();

    /// Opening, which raises `NTv2Exception`.
    void ReadBinary(const OpenOptions &options);
    void ReadText();
    void TakeOverview();
    void TakeHeader(NTv2SubFile &subFile) const;
    void Link();
    void Clip(const NTv2Region &region);
    void LoadShifts(NTv2SubFile &subFile) const;

    const NTv2SubFile *FindSubFile(NTv2Point point, bool &isOutside) const;
    bool InterpolateShift(NTv2Point point, NTv2Point &shift) const;
    bool GetShift(const NTv2SubFile &subFile, int row, int column, NTv2Shift &shift) const;
    bool ConvertBack(NTv2Point &point) const;

    NTv2Code PrepareWriting();

    std::string path_;
    bool keepOriginals_ = false;
    NTv2Header overview_;
    double degreesPerUnit_ = 1;
    std::vector<NTv2SubFile> subFiles_; ///< never resized once they point to each other
    std::vector<NTv2SubFile *> topLevel_;
    std::unique_ptr<NTv2BinaryFile> file_; ///< while nodes are read one by one
    bool isSwapped_ = false;               ///< the file's byte order isn't the machine's
};

} // namespace Domain::EPSG
