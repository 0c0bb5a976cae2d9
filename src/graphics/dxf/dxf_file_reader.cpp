/*
 * Turns the lines of a DXF file, which alternate between a group number and its value, into lists
 * of shapes. ReadFile cuts blocks into lines for the Scanner, which gathers values in one Entity
 * until the next group 0 shows that it is complete, and only then adds its shape. An old-style
 * polyline spans several entities, so its state lives in the Scanner between them. Shapes are
 * taken from any section, and those in BLOCKS are counted apart.
 */
#include "graphics/dxf/dxf_file_reader.h"

#include "foundation/files/file_utils.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>

namespace App {

namespace {

/// What stands between one group 0 and the next.
struct Entity {
    std::string kind;
    // Indexed by group number. Only groups from 10 to 99 are stored here.
    std::array<std::optional<double>, 100> numbers; ///< the last value of each group
    std::vector<dxfpoint_struct> vertices;          ///< every pair of groups 10 and 20
    std::string text;

    bool Has(std::initializer_list<int> groups) const {
        return std::ranges::all_of(groups, [this](int group) { return numbers[group].has_value(); });
    }
    // A missing group reads as 0; ask Has where that matters.
    double operator[](int group) const { return numbers[group].value_or(0); }
    int Integer(int group) const { return Utils::SaturatedToInt((*this)[group]); }
    int Flags() const { return Integer(70); }
    bool IsClosed() const { return Flags() & 1; }
    // From degrees counter-clockwise from east to radians clockwise from north. 0 becomes 90
    // degrees and 180 becomes -90, so the result can be negative.
    double Bearing(int group) const { return (90 - (*this)[group]) * DegToRad; }
};

/// Takes the lines of a file one by one and fills the reader's lists.
class Scanner {
  public:
    explicit Scanner(DXFFileReader &reader) : reader_(reader) {}

    void TakeLine(std::string_view line) {
        if (ended_) {
            return;
        }
        // A group that is set means that this line is its value.
        if (group_) {
            TakeValue(*group_, Utils::Trim(line));
            group_.reset();
        } else {
            group_ = Utils::LeadingInt(Utils::Trim(line));
        }
    }

    /// A text that the end of the file cuts off may lack its place or alignment.
    void Finish() {
        // Normally the group 0 of EOF ends the last entity. Without it, that is done here.
        if (!ended_ && entity_.kind != "TEXT") {
            EndEntity();
        }
    }

  private:
    void TakeValue(int group, std::string_view value) {
        if (group == 0) {
            // Has to come before the reset, as it evaluates the entity gathered so far. At the
            // first group 0 of a file that is an empty one, which adds nothing.
            EndEntity();
            entity_ = {};
            entity_.kind = Utils::UpperCase(value);
            ended_ = entity_.kind == "EOF";
        } else if (group == 1) {
            entity_.text = value;
        } else if (group == 2 && entity_.kind == "SECTION") {
            inEntitiesSection_ = Utils::SameText(value, "ENTITIES");
            shapesBeforeBlocks_ =
                Utils::SameText(value, "BLOCKS") ? std::optional(reader_.CountShapes()) : std::nullopt;
        } else if (group >= 10 && group < std::ssize(entity_.numbers)) {
            entity_.numbers[group] = Utils::LeadingDouble(value);
            // The 20 completes a pair with the latest 10, so an LWPOLYLINE, which repeats both
            // groups, gets all its vertices although `numbers` keeps just the last.
            if (group == 20 && entity_.Has({10})) {
                entity_.vertices.push_back({entity_[10], entity_[20]});
            }
        }
    }

    void EndEntity() {
        const Entity &entity = entity_;
        if (entity.kind == "VERTEX") {
            AddVertex();
        } else if (entity.kind == "SEQEND") {
            EndPolyline(polylineClosed_);
        } else {
            // Any other entity ends a polyline that lacks its SEQEND, without closing it. This
            // must precede AddEntity, which opens the next polyline and would see it ended at
            // once.
            EndPolyline(false);
            AddEntity();
        }
    }

    // A shape that lacks a needed group falls through to the last branch, so in the ENTITIES
    // section it is counted as passed over. SECTION is excluded there because its own group 2 has
    // already switched the section on when it ends.
    void AddEntity() {
        const Entity &e = entity_;
        if (e.kind == "POLYLINE") {
            inPolyline_ = true;
            polylineClosed_ = e.IsClosed();
        } else if (e.kind == "LWPOLYLINE") {
            // With 4 vertices announced and 3 found, two lines are drawn and the closing one is
            // left out, since it would start from the wrong vertex. Vertices beyond the announced
            // number are ignored.
            const std::size_t announced = e.Integer(90) > 0 ? e.Integer(90) : e.vertices.size();
            for (std::size_t index = 0; index < std::min(announced, e.vertices.size()); ++index) {
                LineTo(e.vertices[index]);
            }
            EndPolyline(e.IsClosed() && e.vertices.size() >= announced);
        } else if (e.kind == "POINT" && e.Has({10, 20})) {
            reader_.points.push_back({e[10], e[20]});
        } else if (e.kind == "LINE" && e.Has({10, 20, 11, 21})) {
            reader_.lines.push_back({e[10], e[20], e[11], e[21]});
        } else if (e.kind == "CIRCLE" && e.Has({10, 20, 40})) {
            reader_.circles.push_back({e[10], e[20], e[40]});
        } else if (e.kind == "ARC" && e.Has({10, 20, 40, 50, 51})) {
            reader_.arcs.push_back({e[10], e[20], e[40], e.Bearing(50), e.Bearing(51)});
        } else if (e.kind == "TEXT") {
            AddText();
        } else if (e.kind == "ENDSEC") {
            inEntitiesSection_ = false;
            if (const auto before = std::exchange(shapesBeforeBlocks_, std::nullopt)) {
                // Only the difference counts, since the lists may hold shapes from before the
                // section or from an earlier file.
                reader_.shapesInBlocks += reader_.CountShapes() - *before;
            }
        } else if (inEntitiesSection_ && e.kind != "SECTION" && e.kind != "VIEWPORT" && e.kind != "ATTRIB") {
            constexpr std::size_t MostKinds = 20; // a damaged file has any number
            const std::string kind = Utils::TruncateText(Utils::ToUtf8(e.kind), 40, true);
            // Once the table is full, kinds already in it are still counted.
            if (reader_.kindsPassedOver.size() < MostKinds || reader_.kindsPassedOver.contains(kind)) {
                ++reader_.kindsPassedOver[kind];
            }
        }
    }

    // Unlike the other shapes, a text is added even without its groups; a missing place is then 0,
    // 0.
    void AddText() {
        const Entity &e = entity_;
        dxftext_struct &text = reader_.texts.emplace_back(
            dxftext_struct{e[10], e[20], 0, 0, e[50], e[40], e.Integer(72), e.Integer(73), Utils::ToUtf8(e.text)});
        text.ResetAlignmentPoint();
        // Groups 11 and 21 each replace their own coordinate, so the reset has to come first and
        // the completion last.
        text.alignX = e.numbers[11].value_or(text.alignX);
        text.alignY = e.numbers[21].value_or(text.alignY);
        text.CompleteAlignmentPoint();
    }

    void AddVertex() {
        // The faces of a mesh are written as vertices at 0, 0.
        const bool isFace = (entity_.Flags() & (128 | 64)) == 128 && entity_.Has({71});
        // Flag 128 together with 64 is a true corner of a mesh and passes; 128 alone with a group
        // 71 is a face. Vertices outside a POLYLINE are dropped.
        if (inPolyline_ && !isFace && entity_.Has({10, 20})) {
            LineTo({entity_[10], entity_[20]});
        }
    }

    // The first point only opens the polyline; each later one adds a line from the one before.
    // Four vertices make three lines, and closing adds a fourth.
    void LineTo(dxfpoint_struct point) {
        if (first_) {
            reader_.lines.push_back({last_.x, last_.y, point.x, point.y});
        } else {
            first_ = point;
        }
        last_ = point;
    }

    void EndPolyline(bool close) {
        if (close && first_) {
            LineTo(*first_);
        }
        first_.reset();
        inPolyline_ = false;
    }

    DXFFileReader &reader_;
    std::optional<int> group_; ///< of the value in the next line
    Entity entity_;
    bool ended_ = false;
    bool inEntitiesSection_ = false;
    std::optional<std::size_t> shapesBeforeBlocks_; ///< while in that section
    bool inPolyline_ = false;
    bool polylineClosed_ = false;
    // Empty until the polyline has a point; `last_` means nothing before that.
    std::optional<dxfpoint_struct> first_;
    dxfpoint_struct last_;
};

} // namespace

bool DXFFileReader::ReadFile(std::string_view fileName) {
    Scanner scanner(*this);
    // Carries the start of a line that a block cuts off: "LI" at the end of one block and "NE" at
    // the start of the next are joined before scanning.
    std::string line;
    const bool read = Utils::ReadFileBlocks(fileName, [&](std::string_view block) {
        for (std::size_t end; (end = block.find('\n')) != block.npos; block.remove_prefix(end + 1)) {
            // The scanner gets a view of `line`, which is cleared right after, so it has to copy
            // what it keeps.
            scanner.TakeLine(line.append(block.substr(0, end)));
            line.clear();
        }
        line += block;
    });
    // The last line may lack its line break.
    if (!line.empty()) {
        scanner.TakeLine(line);
    }
    // Also after a failed read, so the shapes found up to then stay in the lists.
    scanner.Finish();
    return read;
}

std::size_t DXFFileReader::CountShapes() const {
    return points.size() + lines.size() + circles.size() + arcs.size() + texts.size();
}

std::string DXFFileReader::GetNoShapesText(std::string_view fileName) const {
    // At least one shape lies outside the blocks.
    if (CountShapes() > shapesInBlocks) {
        return {};
    }
    const std::string text = "No points, lines, circles, arcs or texts in DXF file: " + std::string(fileName);
    return kindsPassedOver.empty() ? text : text + '\n' + GetPassedOverText();
}

std::string DXFFileReader::GetPassedOverText() const {
    std::vector<std::string> kinds;
    // The map sorts by kind, so the text reads like "3 HATCH, 1 MTEXT".
    for (const auto &[kind, count] : kindsPassedOver) {
        kinds.push_back(std::to_string(count) + ' ' + kind);
    }
    return kinds.empty() ? std::string() : "Entities of these kinds are not read: " + Utils::JoinStrings(kinds, ", ");
}

} // namespace App
