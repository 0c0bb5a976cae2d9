/*
 * Loads and saves the colours of a palette and blends those of overlays. Load and Save both go
 * through InFileOrder, so one list of fields fixes the file's layout for reading and writing.
 */
#include "gui/multiplot/palette.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/safe_file.h"
#include "graphics/colours.h"
#include "gui/multiplot/file_words.h"

namespace Gui {
namespace {

// Ten series and six other colours, of 4 bytes each. Load reads nothing behind them.
constexpr std::size_t FileSize = 64;
constexpr std::array<App::Colour, 10> BrightSeries{0x00FF00, 0xFFFF00, 0x00FFFF, 0xFF00FF, 0x0000FF,
                                                   0xFF0000, 0x008000, 0x808080, 0x00A5FF, 0xEE82EE};
constexpr std::array<App::Colour, 10> PlainSeries{0x808000, 0x00FFFF, 0xFF00FF, 0x00FF00, 0x0000FF,
                                                  0x000080, 0x008000, 0xFF0000, 0x00A5FF, 0xEE82EE};

// Another order here would give the colours in existing files to other fields.
void InFileOrder(auto &palette, auto visit) {
    for (auto &colour : palette.series) {
        visit(colour);
    }
    for (auto *colour : {&palette.interpolation, &palette.edit, &palette.cursor, &palette.nominal, &palette.grid,
                         &palette.background}) {
        visit(*colour);
    }
}

} // namespace

MultiplotPalette::MultiplotPalette(bool bright) : series(bright ? BrightSeries : PlainSeries) {}

bool MultiplotPalette::Load(const std::string &path) {
    std::string bytes;
    if (!Utils::ReadFileStart(path, FileSize, bytes)) {
        return false;
    }
    std::string_view rest = bytes;
    InFileOrder(*this, [&](App::Colour &colour) {
        // A file of 42 bytes sets the ten series and no more, as its last 2 bytes make no whole
        // colour.
        if (rest.size() >= sizeof colour) {
            colour = TakeWord(rest) & App::Colours::White;
        }
    });
    return true;
}

bool MultiplotPalette::Save(const std::string &path, std::string &error) const {
    std::string bytes;
    InFileOrder(*this, [&](App::Colour colour) { AppendWord(bytes, colour); });
    return App::SafeFile::WriteAll(path, bytes, &error);
}

App::Colour OverlayColour(int number, int overlayCount) {
    // Number 3 of 4 lies at 0.75 of the way. The count must not be 0.
    return InterpolateColour(App::Colours::Red, PlotColours::Lime,
                             static_cast<float>(number) / static_cast<float>(overlayCount));
}

} // namespace Gui
