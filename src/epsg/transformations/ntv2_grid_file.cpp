/*
 * Opens NTv2 grid files, links their grids into a tree and shifts points between the two datums.
 * Open picks the reader by the file's extension and turns exceptions into codes. Link must have
 * run before points are converted, since FindSubFile walks down from the top-level grids to the
 * finest one that holds a point. InterpolateShift then blends the four nodes around the point,
 * which GetShift takes from memory or from the open file. Transform uses that shift directly on
 * the way forward, while ConvertBack repeats it until the estimate maps onto the given point.
 */
#include "epsg/transformations/ntv2_grid_file.h"

#include "epsg/transformations/ntv2_binary_file.h"
#include "epsg/transformations/ntv2_records.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cmath>

namespace Domain::EPSG {

namespace {

// Limits ConvertBack, which may otherwise swing between two grids without end.
constexpr int MaxPasses = 50;
constexpr double Tolerance = 1e-12; // degrees: 0.1 micrometres

// Texts are found by code and not by position, so the order of the table doesn't matter.
struct CodeText {
    NTv2Code code;
    const char *text;
};
constexpr CodeText CodeTexts[] = {
    {NTv2Code::Ok, "No error"},
    {NTv2Code::NoMemory, "No memory"},
    {NTv2Code::IOError, "I/O error"},
    {NTv2Code::NamesNeedFixing, "File needs fixing"},
    {NTv2Code::LatMinAboveLatMax, "LAT_MIN >= LAT_MAX"},
    {NTv2Code::LonMinAboveLonMax, "LON_MIN >= LON_MAX"},
    {NTv2Code::InvalidLatMin, "Invalid LAT_MIN"},
    {NTv2Code::InvalidLatMax, "Invalid LAT_MAX"},
    {NTv2Code::InvalidLatInc, "Invalid LAT_INC"},
    {NTv2Code::InvalidLonInc, "Invalid LON_INC"},
    {NTv2Code::InvalidLonMin, "Invalid LON_MIN"},
    {NTv2Code::InvalidLonMax, "Invalid LON_MAX"},
    {NTv2Code::InvalidNumOrec, "Invalid NUM_OREC"},
    {NTv2Code::InvalidNumSrec, "Invalid NUM_SREC"},
    {NTv2Code::InvalidNumFile, "Invalid NUM_FILE"},
    {NTv2Code::InvalidGSType, "Invalid GS_TYPE"},
    {NTv2Code::InvalidGSCount, "Invalid GS_COUNT"},
    {NTv2Code::InvalidDelta, "Invalid lat/lon delta"},
    {NTv2Code::InvalidParentName, "Invalid parent name"},
    {NTv2Code::ParentNotFound, "Parent not found"},
    {NTv2Code::NoTopLevelParent, "No top-level parent"},
    {NTv2Code::ParentLoop, "Parent loop"},
    {NTv2Code::InvalidExtent, "Invalid extent"},
    {NTv2Code::UnknownFileType, "Unknown file type"},
    {NTv2Code::NoPath, "NULL pathname"},
    {NTv2Code::OriginalsNotKept, "Original data not kept"},
    {NTv2Code::DataNotRead, "Data not read yet"},
    {NTv2Code::CannotOpen, "Cannot open file"},
    {NTv2Code::UnexpectedEof, "Unexpected EOF"},
    {NTv2Code::InvalidLine, "Invalid line"},
    {NTv2Code::InvalidShift, "Invalid shift"},
};

/// How a point lies to a grid, the better the lower.
enum class Position { Inside = 1, NorthernEdge = 2, WesternEdge = 3, NorthWesternCorner = 4, Border = 5, Outside = 6 };

// Rounding may put a point on an edge slightly beyond it; it still counts as on the edge.
bool LessOrEqual(double a, double b) { return a < b || NTv2Equal(a, b); }

/// The southern and the eastern edge count as inside, since the next grid begins at the others.
Position FindPosition(const NTv2SubFile &subFile, NTv2Point point) {
    const auto &[west, south, east, north] = subFile.region;
    const auto [longitude, latitude] = point;
    // The two edges that a neighbour may also claim are noted apart, so that the result can rank
    // below a plain hit.
    const bool onWest = NTv2Equal(longitude, west);
    const bool onNorth = NTv2Equal(latitude, north);
    const bool inLongitudes = onWest || (west < longitude && LessOrEqual(longitude, east));
    const bool inLatitudes = onNorth || (latitude < north && LessOrEqual(south, latitude));
    if (inLongitudes && inLatitudes) {
        return onWest ? (onNorth ? Position::NorthWesternCorner : Position::WesternEdge)
                      : (onNorth ? Position::NorthernEdge : Position::Inside);
    }
    // Less than one cell beyond any edge still counts as near: with an eastern edge at 10 and a
    // spacing of 0.25, a longitude of 10.2 does and 10.25 doesn't.
    const bool nearby =
        NTv2Less(west - subFile.longitudeSpacing, longitude) && NTv2Less(longitude, east + subFile.longitudeSpacing) &&
        NTv2Less(south - subFile.latitudeSpacing, latitude) && NTv2Less(latitude, north + subFile.latitudeSpacing);
    return nearby ? Position::Border : Position::Outside;
}

} // namespace

// A code without an entry in the table gives its number as text.
std::string NTv2ErrorText(NTv2Code code) {
    const auto *const found = std::ranges::find(CodeTexts, code, &CodeText::code);
    return found == std::end(CodeTexts) ? std::to_string(static_cast<int>(code)) : found->text;
}

// No shift can exceed a full circle. NaN fails the comparison too and so is refused.
bool IsNTv2Shift(double latitude, double longitude, double degreesPerUnit) {
    return std::abs(latitude) * degreesPerUnit <= 360 && std::abs(longitude) * degreesPerUnit <= 360;
}

// The tolerance grows with the values but doesn't vanish at zero: about 9e-16 near 0 and 1.6e-13
// near 180. The first test is needed for equal infinities, whose difference is NaN.
bool NTv2Equal(double a, double b) {
    constexpr double LastBits = 0x1p-50;
    return a == b || std::abs(a - b) <= ((std::abs(a) + std::abs(b)) / 2 + 1) * LastBits;
}

bool NTv2Less(double a, double b) { return a < b && !NTv2Equal(a, b); }

NTv2GridFile::NTv2GridFile() = default;
NTv2GridFile::~NTv2GridFile() = default;

// `code` is set on every return, to Ok as well, and a file that fails halfway is destroyed with
// its pointer. Only the binary reader gets the options.
std::unique_ptr<NTv2GridFile> NTv2GridFile::Open(const std::string &path, const OpenOptions &options, NTv2Code &code) {
    std::unique_ptr<NTv2GridFile> file(new NTv2GridFile);
    file->path_ = path;
    file->keepOriginals_ = options.keepOriginals;
    const std::string extension = Utils::ExtractFileExtNoDot(path);
    try {
        if (Utils::SameText(extension, "gsb")) {
            file->ReadBinary(options);
        } else if (Utils::SameText(extension, "gsa")) {
            file->ReadText();
        } else {
            throw NTv2Exception{path.empty() ? NTv2Code::NoPath : NTv2Code::UnknownFileType};
        }
    } catch (const NTv2Exception &error) {
        code = error.code;
        return nullptr;
    } catch (const std::bad_alloc &) {
        code = NTv2Code::NoMemory;
        return nullptr;
    }
    code = NTv2Code::Ok;
    return file;
}

// Builds the tree from the names of the grids. Old links are cleared first, so it can run again
// without doubling children. Parents and children are plain pointers into `subFiles_`; whatever
// moves its elements must be followed by another call.
void NTv2GridFile::Link() {
    topLevel_.clear();
    for (NTv2SubFile &subFile : subFiles_) {
        subFile.parent = nullptr;
        subFile.children.clear();
    }
    for (NTv2SubFile &subFile : subFiles_) {
        if (!subFile.active) {
            continue;
        }
        if (Utils::SameText(subFile.parentName, subFile.name)) {
            throw NTv2Exception{NTv2Code::InvalidParentName};
        }
        if (!Utils::SameText(subFile.parentName, NTv2NoParent)) {
            // Inactive grids can't be parents. Where several active grids have the same name, the
            // first one gets the child.
            const auto parent = std::ranges::find_if(subFiles_, [&subFile](const NTv2SubFile &other) {
                return other.active && &other != &subFile && Utils::SameText(other.name, subFile.parentName);
            });
            if (parent != subFiles_.end()) {
                subFile.parent = &*parent;
                parent->children.push_back(&subFile);
                continue;
            }
            // A blank parent name is taken as none, and both the field and the header record are
            // corrected to match; any other unknown name is an error.
            if (!Utils::Trim(subFile.parentName).empty()) {
                throw NTv2Exception{NTv2Code::ParentNotFound};
            }
            subFile.parentName = subFile.header[SubFileRecord::Parent].text = NTv2NoParent;
        }
        topLevel_.push_back(&subFile);
    }
    if (topLevel_.empty()) {
        throw NTv2Exception{NTv2Code::NoTopLevelParent};
    }
    // A loop beside a proper top-level grid passes the test above. A chain of parents with more
    // steps than there are grids must repeat itself: of three grids, two that name each other fail
    // at the fourth step.
    for (const NTv2SubFile &subFile : subFiles_) {
        std::size_t steps = 0;
        for (const NTv2SubFile *parent = subFile.parent; parent; parent = parent->parent) {
            if (++steps > subFiles_.size()) {
                throw NTv2Exception{NTv2Code::ParentLoop};
            }
        }
    }
}

/// The last grid on the way from coarse to fine that holds the point. With `isOutside` the point lies beside a
/// top-level grid, less than a cell away.
const NTv2SubFile *NTv2GridFile::FindSubFile(NTv2Point point, bool &isOutside) const {
    const NTv2SubFile *found = nullptr;
    Position best = Position::Outside;
    for (const NTv2SubFile *const subFile : topLevel_) {
        const Position position = FindPosition(*subFile, point);
        // Starting from Outside, the strict comparison never picks a grid that the point is
        // outside of, and among equals the first one stays.
        if (position < best) {
            found = subFile;
            best = position;
        }
        if (best == Position::Inside) {
            break;
        }
    }
    isOutside = best == Position::Border;
    if (!found || isOutside) {
        return found;
    }
    // A finer grid is preferred even if the point lies only on its edge, so the rank starts anew
    // here. It starts below Border, which keeps children that the point merely lies near from
    // being chosen.
    best = Position::NorthWesternCorner;
    // Goes one level down at a time and ends when no child of the current grid takes its place.
    for (const NTv2SubFile *parent = nullptr; parent != found;) {
        parent = found;
        for (const NTv2SubFile *const child : parent->children) {
            const Position position = FindPosition(*child, point);
            // Equal ranks count, so that a grandchild can take over from a child with the same
            // rank; between siblings of equal rank the later one wins.
            if (position <= best) {
                found = child;
                best = position;
            }
            if (position == Position::Inside) {
                break;
            }
        }
    }
    return found;
}

bool NTv2GridFile::GetShift(const NTv2SubFile &subFile, int row, int column, NTv2Shift &shift) const {
    if (row < 0 || row >= subFile.rows || column < 0 || column >= subFile.columns) {
        shift = {}; // a ring of nodes without a shift surrounds the grid
        return true;
    }
    if (!subFile.shifts.empty()) {
        shift = subFile.shifts[static_cast<std::size_t>(row) * subFile.columns + column];
        return true;
    }
    // In the file a row is `fileColumns` nodes long, which needn't be `columns`, so the two must
    // not be exchanged. The 64-bit product keeps large files from overflowing.
    const std::int64_t node = static_cast<std::int64_t>(row) * subFile.fileColumns + column;
    std::array<float, 2> numbers{};
    if (!file_ || !file_->Read(subFile.firstNode + node * NTv2RecordSize, std::span<float>(numbers))) {
        return false;
    }
    shift = {numbers[0], numbers[1]};
    // Numbers straight from the file are tested at each read; a node with an impossible shift
    // fails the whole point.
    return IsNTv2Shift(shift.latitude, shift.longitude, degreesPerUnit_);
}

/// In degrees, the longitude positive east. False outside all grids, and when a node can't be read.
bool NTv2GridFile::InterpolateShift(NTv2Point point, NTv2Point &shift) const {
    bool isOutside = false;
    const NTv2SubFile *subFile = FindSubFile(point, isOutside);
    if (!subFile) {
        // A grid across the antimeridian counts on beyond 180 degrees on one side.
        point.longitude += point.longitude < 0 ? 360 : -360;
        // A second try one turn away: -179 becomes 181. The point is a copy, so the caller's
        // longitude keeps its own turn.
        subFile = FindSubFile(point, isOutside);
    }
    if (!subFile) {
        return false;
    }
    // Counted in cells from the south-eastern node, westwards and northwards. With an eastern edge
    // at 10 and a spacing of 0.5, a longitude of 8.8 gives 2.4: column 2, and 0.4 of the way to
    // column 3.
    const double x = (subFile->region.east - point.longitude) / subFile->longitudeSpacing;
    const double y = (point.latitude - subFile->region.south) / subFile->latitudeSpacing;
    int column = static_cast<int>(std::floor(x));
    int row = static_cast<int>(std::floor(y));
    // Beside the grid the cell must not be clamped. At y = -0.25 the row is -1, whose nodes count
    // as zero, and `north` is 0.75, so three quarters of the edge's shift remain.
    if (!isOutside) {
        // A point on the last nodes belongs to the cell before them.
        column = std::clamp(column, 0, std::max(subFile->columns - 2, 0));
        // With a single row, `rows - 2` would be -1, and clamp needs an upper limit that isn't
        // below the lower one.
        row = std::clamp(row, 0, std::max(subFile->rows - 2, 0));
    }
    NTv2Shift southEast;
    NTv2Shift southWest;
    NTv2Shift northEast;
    NTv2Shift northWest;
    if (!GetShift(*subFile, row, column, southEast) || !GetShift(*subFile, row, column + 1, southWest) ||
        !GetShift(*subFile, row + 1, column, northEast) || !GetShift(*subFile, row + 1, column + 1, northWest)) {
        return false;
    }
    const double west = x - column;
    const double north = y - row;
    // Bilinear: exact at the nodes and linear along each side. For 1, 2, 3 and 4 at the corners,
    // the middle of the cell gives 1 + 0.5 + 1 + 0 = 2.5.
    const auto interpolate = [=](double se, double sw, double ne, double nw) {
        return se + (sw - se) * west + (ne - se) * north + (nw - ne - sw + se) * west * north;
    };
    shift.latitude =
        degreesPerUnit_ * interpolate(southEast.latitude, southWest.latitude, northEast.latitude, northWest.latitude);
    // Stored longitude shifts are positive west, hence the sign.
    shift.longitude = -degreesPerUnit_ *
                      interpolate(southEast.longitude, southWest.longitude, northEast.longitude, northWest.longitude);
    return true;
}

// Looks for the point whose forward shift ends at the given one. The first pass takes the shift at
// the target itself, and each later pass takes it at the improved estimate; as shifts change
// little over such distances, the error shrinks fast.
bool NTv2GridFile::ConvertBack(NTv2Point &point) const {
    NTv2Point estimate = point;
    for (int pass = 0; pass < MaxPasses; ++pass) {
        NTv2Point shift;
        // Leaves `point` untouched, since only the estimate has moved so far.
        if (!InterpolateShift(estimate, shift)) {
            return false;
        }
        const double longitudeError = estimate.longitude + shift.longitude - point.longitude;
        const double latitudeError = estimate.latitude + shift.latitude - point.latitude;
        estimate.longitude -= longitudeError;
        estimate.latitude -= latitudeError;
        if (std::abs(longitudeError) <= Tolerance && std::abs(latitudeError) <= Tolerance) {
            break;
        }
    }
    // Where a fine grid doesn't quite meet its parent, a point may come from either, and the passes run out.
    point = estimate;
    return true;
}

int NTv2GridFile::Transform(std::span<NTv2Point> points, double degreesPerUnit, bool forward) const {
    // Zero or less means that the points are in degrees already.
    const double factor = degreesPerUnit > 0 ? degreesPerUnit : 1;
    int converted = 0;
    for (NTv2Point &point : points) {
        NTv2Point degrees = {point.longitude * factor, point.latitude * factor};
        NTv2Point shift;
        // Going back, `degrees` itself becomes the result and `shift` must stay zero, so that the
        // sum below serves both ways. A point that fails keeps its value and isn't counted.
        if (forward ? !InterpolateShift(degrees, shift) : !ConvertBack(degrees)) {
            continue;
        }
        point = {(degrees.longitude + shift.longitude) / factor, (degrees.latitude + shift.latitude) / factor};
        ++converted;
    }
    return converted;
}

} // namespace Domain::EPSG
