#pragma once

#include "foundation/app_types.h"
#include "foundation/files/paths.h"
#include "foundation/ini/keyed_fields.h"
#include "foundation/text/date_time.h"

#include <string>
#include <vector>

namespace App {

/// Settings of the QC window and its map.
struct TarvomiQCSettings {
    bool LaunchModuleAtStartup = false;
    int P1PanelHeight = 0; ///< pixels; 0 leaves the window's own height
    bool MapHintsButtonDown = false;
    bool MapPlotPreplotLines = true;
    bool MapPlotPostplotLines = false;
    bool MapPlotLineAttributes = false;
    bool MapShowSP = false;
    Colour MapBackgroundColour = Colours::Black;
    Colour MapPreplotLinesColour = 0x808080;
    Colour MapPostplotLinesColour = Colours::White;
    Colour MapAttributeColourStart = Colours::Red;
    Colour MapAttributeColourEnd = Colours::Blue;
    std::vector<std::string> MapCustomColours; ///< as the colour picker gives them
    int MapLeftPanelWidth = 0;                 ///< pixels
    bool operator==(const TarvomiQCSettings &) const = default;

    void Fields(auto &f) {
        f("launch_module_at_startup", LaunchModuleAtStartup);
        f("p1_panel_height", P1PanelHeight);
        f("map_hints_button_down", MapHintsButtonDown);
        f("map_plot_preplot_lines", MapPlotPreplotLines);
        f("map_plot_postplot_lines", MapPlotPostplotLines);
        f("map_plot_line_attributes", MapPlotLineAttributes);
        f("map_show_sp", MapShowSP);
        f("map_background_colour", MapBackgroundColour, Keyed::AsColour);
        f("map_preplot_lines_colour", MapPreplotLinesColour, Keyed::AsColour);
        f("map_postplot_lines_colour", MapPostplotLinesColour, Keyed::AsColour);
        f("map_attribute_colour_start", MapAttributeColourStart, Keyed::AsColour);
        f("map_attribute_colour_end", MapAttributeColourEnd, Keyed::AsColour);
        f("map_custom_colours", MapCustomColours);
        f("map_left_panel_width", MapLeftPanelWidth);
    }
};

/// What belongs to the user's installation rather than to a project. The settings file holds more, for example where
/// windows stood; that stays untouched.
struct TarvomiSettings {
    std::string CurrentProject;                                       ///< the project file that was open last
    std::vector<std::string> RecentProjects;                          ///< project files; names alone in old settings
    std::vector<std::string> KnownQCParmsDbs;                         ///< see `TarvomiProjectManager::PrepareForUse`
    std::string DatabasesFolder = Utils::GetDefaultDatabasesFolder(); ///< of the EPSG databases and grid files
    bool DefaultToP190 = true;      ///< read a file of unknown format as P1/90 instead of asking
    int DefaultPrinter = 0;         ///< index in the list of printers, which may change
    std::string DefaultPrinterName; ///< so this decides, when it is set
    int UpdateCheckFrequency = 3;   ///< 0 always, 1 daily, 2 weekly, 3 monthly, 4 never
    DateTime LastUpdateCheck;
    bool DiskSpaceWarningActive = true;
    int DiskSpaceWarningThreshold = 95; ///< percent of the disk in use
    bool RunAtWindowsStartup = false;   ///< start at log-on; the desktop keeps it, not the settings file
    TarvomiQCSettings QCSettings;
    std::vector<std::string> NodeAttributesFiles; ///< of the postplot tool
    std::vector<std::string> MergeRecentProjects;
    bool operator==(const TarvomiSettings &) const = default;

    /// Missing keys give the defaults, but "now" for `LastUpdateCheck`. Nothing changes when the file can't be read.
    void Load();
    /// False when the file or the entry for starting at log-on could not be written.
    bool Save() const;
    /// The same for what differs from `before`, which was loaded or saved last: the rest may be what another running
    /// copy of the program has changed since.
    bool SaveChanges(const TarvomiSettings &before) const;

    /// Calls `visit(section, fields)` for each section; `fields(f)` lists its keys.
    void Sections(auto visit) {
        visit("GENERAL", [this](auto &f) {
            f("CurrentProject", CurrentProject);
            f("RecentProjects", RecentProjects, Keyed::NoUnderscore);
            f("KnownQCParmsDbs", KnownQCParmsDbs);
            f("DatabasesFolder", DatabasesFolder);
            f("DefaultToP190", DefaultToP190);
            f("DefaultPrinter", DefaultPrinter);
            f("DefaultPrinterName", DefaultPrinterName);
        });
        visit("APPLICATION", [this](auto &f) {
            f("UpdateCheckFrequency", UpdateCheckFrequency);
            f("LastUpdateCheck", LastUpdateCheck, Keyed::IfMissing(DateTime::Now()));
            f("disk_space_warning_active", DiskSpaceWarningActive);
            f("disk_space_warning_threshold", DiskSpaceWarningThreshold);
        });
        visit("QC", [this](auto &f) { QCSettings.Fields(f); });
        visit("POSTPLOT_PARMS", [this](auto &f) { f("NodeAttributesFile", NodeAttributesFiles); });
        visit("MERGE", [this](auto &f) { f("RecentProjects", MergeRecentProjects); });
    }
};

/// Turns the parameter file of old versions, Tarvomi.prm, into the settings file; a settings file that exists is kept
/// as Tarvomi.bak.ini. Call it before the settings are loaded. Returns the reason of a failure for the log: the program
/// can go on without.
std::string MigrateLegacySettingsFile();

} // namespace App
