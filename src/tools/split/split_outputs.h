#pragma once

#include "foundation/files/output_check.h"

#include <array>
#include <memory>
#include <string>

namespace App {
class SafeFile;
}

namespace Domain {

/// Of the polygon. Its boundary is outside.
enum class Sides : unsigned char { None = 0, Inside = 1, Outside = 2, Both = 3 };

constexpr Sides &operator|=(Sides &sides, Sides more) {
    return sides = static_cast<Sides>(static_cast<unsigned>(sides) | static_cast<unsigned>(more));
}
constexpr bool Includes(Sides sides, Sides side) {
    return (static_cast<unsigned>(sides) & static_cast<unsigned>(side)) != 0;
}
inline constexpr Sides EachSide[] = {Sides::Inside, Sides::Outside};

/// The inside and the outside file of one input. They appear together, with `Commit`, or not at all. Whatever fails
/// raises an exception.
class SplitOutputs {
  public:
    /// For a run that only reports, the files have names and nothing else.
    SplitOutputs(std::string insidePath, std::string outsidePath, bool reportOnly,
                 const App::OutputChoice &choice = {});
    ~SplitOutputs();

    const std::string &Path(Sides side) const { return paths_[side == Sides::Outside]; }
    /// Whole lines with their ends.
    void Write(Sides sides, std::string_view lines);
    void WriteLine(Sides sides, std::string_view line);
    void Commit();

  private:
    std::array<std::string, 2> paths_;
    std::array<std::unique_ptr<App::SafeFile>, 2> files_;
};

} // namespace Domain
