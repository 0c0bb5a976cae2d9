/*
 * Reads and writes the shared window layout as one section of an ini file. Load settles the path
 * in `parms_file` first, and Save writes to that path, so Load has to come before Save unless the
 * caller has set a path. Each key must have the same name in both.
 */
#include "gui/multiplot/parms_file.h"

#include "foundation/files/paths.h"
#include "foundation/ini/ini_settings.h"
#include "foundation/text/text_encoding.h"
#include "gui/multiplot/records.h"

#include <algorithm>

#include <QRect>

namespace Gui {
namespace {

constexpr char Section[] = "MULTIPLOT";
constexpr int DefaultPolyOrder = 5;

void BringInto(App::WinParms &window, const QRect &area) {
    // Top and left stay within the first three quarters of the area, so a corner of the window
    // remains in reach: in an area from 0 to 1000, a top of 1200 becomes 750. The size is held
    // between a quarter of the area and the whole, but the window may still stick out below or to
    // the right.
    window.top = std::clamp(window.top, area.y(), area.y() + area.height() - area.height() / 4);
    window.left = std::clamp(window.left, area.x(), area.x() + area.width() - area.width() / 4);
    window.height = std::clamp(window.height, area.height() / 4, area.height());
    window.width = std::clamp(window.width, area.width() / 4, area.width());
}

std::array<char, 4> HotkeysOf(const std::string &text) {
    // A text shorter than four keys leaves the others as they are here: "ab" gives 'a', 'b', 0,
    // 'u'. Only an empty text brings in the whole default set.
    std::array<char, 4> keys{0, 0, 0, 'u'};
    (text.empty() ? "qazu" : Utils::ToAnsi(text)).copy(keys.data(), keys.size());
    return keys;
}

} // namespace

std::string GetMultiplotParmsFileName() { return Utils::CombinePath(Utils::GetDataFolder(), "multiplt.prm"); }

void LoadMultiplotParms(multiplot_parms_struct &parms, const QRect &workArea) {
    if (parms.parms_file.empty()) {
        // The whole path is stored back, because SaveMultiplotParms uses it as it stands.
        parms.parms_file = GetMultiplotParmsFileName();
    } else if (Utils::ExtractFileName(parms.parms_file) == parms.parms_file) {
        parms.parms_file = Utils::CombinePath(Utils::GetDataFolder(), parms.parms_file);
    }
    Utils::ForceFolderExists(Utils::ExtractFileDir(parms.parms_file));

    const App::IniSettings file(parms.parms_file);
    parms.window = file.ReadWinParms(
        Section, "Window",
        {.top = 150, .left = workArea.x(), .height = workArea.height() - 150, .width = workArea.width() + 1});
    // Also trims the default width, which is one more than the area's.
    BringInto(parms.window, workArea);
    parms.plot_list_window = file.ReadWinParms(Section, "PlotListWindow", {});
    parms.hotkeys = HotkeysOf(file.ReadString(Section, "HotKeys"));
    parms.num_visible_plots = file.ReadInteger(Section, "NumVizPlots", 4);
    // A missing entry and a stored 0 both lead to DefaultPolyOrder.
    const int order = file.ReadInteger(Section, "DPolyOrder", 0);
    parms.dpoly_order = order == 0 ? DefaultPolyOrder : order;
    parms.list_showing = file.ReadBool(Section, "ListShowing", true);
    parms.palette_file = file.ReadString(Section, "PaletteFile");
    parms.aux_panel_align = static_cast<AuxPanelAlign>(file.ReadInteger(Section, "AuxPanelAlign", 2));
    parms.aux_panel_height = file.ReadInteger(Section, "AuxPanelHeight", 200);
    parms.aux_panel_width = file.ReadInteger(Section, "AuxPanelWidth", 200);
}

void SaveMultiplotParms(const multiplot_parms_struct &parms) {
    App::IniSettings file(parms.parms_file);
    file.WriteWinParms(Section, "Window", parms.window);
    file.WriteWinParms(Section, "PlotListWindow", parms.plot_list_window);
    file.WriteString(Section, "HotKeys",
                     Utils::ToUtf8(std::string(parms.hotkeys.begin(), std::ranges::find(parms.hotkeys, '\0'))));
    file.WriteInteger(Section, "NumVizPlots", parms.num_visible_plots);
    file.WriteInteger(Section, "DPolyOrder", parms.dpoly_order);
    file.WriteBool(Section, "ListShowing", parms.list_showing);
    file.WriteString(Section, "PaletteFile", parms.palette_file);
    // Stored as a number, so the values of AuxPanelAlign are part of the file format.
    file.WriteInteger(Section, "AuxPanelAlign", static_cast<int>(parms.aux_panel_align));
    file.WriteInteger(Section, "AuxPanelHeight", parms.aux_panel_height);
    file.WriteInteger(Section, "AuxPanelWidth", parms.aux_panel_width);
}

} // namespace Gui
