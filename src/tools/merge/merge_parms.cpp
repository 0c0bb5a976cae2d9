/*
 * Loads and saves a merge project as INI settings. MergeOptions::Fields lists each option once
 * with its key and hands it to a reader or a writer, so both directions use the same keys; window
 * placements and heights are handled by hand beside it.
 */
#include "tools/merge/merge_parms.h"

#include "foundation/ini/ini_settings.h"
#include "foundation/text/number_text.h"

namespace Domain {

namespace {

constexpr char General[] = "GENERAL";

// Each field is passed by reference with its present value as the default. An option of a new type
// needs an overload here and in OptionWriter.
struct OptionReader {
    const App::IniSettings &ini;
    void operator()(const char *key, bool &value) { value = ini.ReadBool(General, key, value); }
    void operator()(const char *key, int &value) { value = ini.ReadInteger(General, key, value); }
    void operator()(const char *key, double &value) { value = ini.ReadDouble(General, key, value); }
    void operator()(const char *key, std::string &value) { value = ini.ReadString(General, key, value); }
};

struct OptionWriter {
    App::IniSettings &ini;
    void operator()(const char *key, bool value) { ini.WriteBool(General, key, value); }
    void operator()(const char *key, int value) { ini.WriteInteger(General, key, value); }
    void operator()(const char *key, double value) { ini.WriteString(General, key, Utils::FormatAtLeast(value, 1)); }
    void operator()(const char *key, const std::string &value) { ini.WriteString(General, key, value); }
};

} // namespace

MergeParms ReadMergeProject(const App::IniSettings &ini) {
    MergeParms parms;
    parms.plotWindow = ini.ReadWinParms("PLOT", "Window", {});
    parms.logWindow = ini.ReadWinParms("LOG", "Window", {});
    parms.windowHeight = ini.ReadInteger("MAIN", "Height", 0);
    // Needs the window height read just before: 900 gives 300, and 0 stays 0, which leaves the
    // choice to the window.
    parms.p1PanelHeight = ini.ReadInteger("MAIN", "P1_panel_height", parms.windowHeight / 3);
    OptionReader reader{ini};
    parms.Fields(reader);
    return parms;
}

void WriteMergeProject(App::IniSettings &ini, const MergeParms &parms) {
    ini.WriteWinParms("PLOT", "Window", parms.plotWindow);
    ini.WriteWinParms("LOG", "Window", parms.logWindow);
    ini.WriteInteger("MAIN", "Height", parms.windowHeight);
    ini.WriteInteger("MAIN", "P1_panel_height", parms.p1PanelHeight);
    OptionWriter writer{ini};
    // Fields is not const, so it can't be called on `parms`; it runs on a copy of the options
    // part.
    MergeOptions(parms).Fields(writer);
    for (const char *note : {"Project_folder", "Database_folder", "Project_name"}) { // of earlier versions
        ini.EraseKey(General, note);
    }
}

} // namespace Domain
