/*
 * Holds the settings of a replay and ties them to their keys. `Fields` hands key and member in
 * pairs to a visitor `f`, so one list serves reading and writing alike. `ReplayParms` passes its
 * visitor on to the display flags, whose keys thus stand among its own. The defaulted comparisons
 * take in a new member by themselves, but it is stored only once it has a line in `Fields`.
 */
#pragma once

#include "foundation/app_types.h"
#include "foundation/ini/keyed_fields.h"
#include "project/waypoint_parms.h"

#include <string>
#include <vector>

namespace Domain {

/// What the replay draws.
struct ReplayDisplayFlags {
    bool vessels = true;
    bool firingSources = true;
    bool sources = false;
    bool cmps = false;
    bool antennas = false;
    bool streamers = false;
    bool receivers = true;
    bool buoys = true;
    bool echoSounders = true;
    bool otherNodes = true;
    bool errorEllipses = false;
    bool grid = true;
    bool labels = false;
    bool surveyLine = true;
    bool lineRelative = false; ///< the view follows the vessel
    bool operator==(const ReplayDisplayFlags &) const = default;

    // Some keys don't match the member names: `firingSources` goes under "Replaysources", while
    // `sources` goes under "Replayzrecords". Swapping them to look tidier would make settings that
    // are already saved switch the wrong items.
    void Fields(auto &f) {
        f("Replayvessels", vessels);
        f("Replaysources", firingSources);
        f("Replayzrecords", sources);
        f("Replaycrecords", cmps);
        f("Replayarecords", antennas);
        f("Replaystreamers", streamers);
        f("Replayreceivers", receivers);
        f("Replaytailbuoys", buoys);
        f("Replayechosounders", echoSounders);
        f("ReplayOtherRecords", otherNodes);
        f("ReplayErrorEllipses", errorEllipses);
        f("Replaygrid", grid);
        f("Replaylabels", labels);
        f("Replaysurveyline", surveyLine);
        f("Replaylinerelative", lineRelative);
    }
};

enum class CoastlineResolution { Low = 0, Medium = 1, High = 2 };

/// The settings of the replay window.
struct ReplayParms {
    std::string file1;
    std::string member1; ///< of the zip archive `file1`; empty for a plain file
    std::string file2;   ///< replayed beside the first
    std::string member2;
    int gridEast = 1000; ///< spacing of the grid lines
    int gridNorth = 1000;
    ReplayDisplayFlags display;
    // The default 999 thus gives 1 ms a shot, and 500 gives 500 ms: a higher position replays
    // faster.
    int speedPosition = 999; ///< a shot is shown for 1000 - speedPosition ms
    bool plotStreamerDepths = false;
    double minDepth = 0;
    double maxDepth = 0;
    App::Colour minDepthColour = App::Colours::Red;
    App::Colour maxDepthColour = App::Colours::Blue;
    bool plotGraphics = false;
    std::vector<App::GraphicsFileAttributes> graphicsFiles;
    bool plotCoastline = false;
    CoastlineResolution coastlineResolution = CoastlineResolution::Low;
    bool manualCoastlineLimits = false;
    int coastlineMinLongitude = 0; ///< whole degrees, like the other limits
    int coastlineMaxLongitude = 0;
    int coastlineMinLatitude = 0;
    int coastlineMaxLatitude = 0;
    // This size is that of a freshly made record. Reading settings that lack the window's key puts
    // an empty `WinParms` in its place, as `Fields` asks for.
    App::WinParms window = {.height = 400, .width = 600};
    WaypointSource waypointSource = WaypointSource::FirstAndLastRecords;
    bool operator==(const ReplayParms &) const = default;

    // Members can be renamed freely but keys can't: a value saved under the old key would no
    // longer be found.
    void Fields(auto &f) {
        f("P190Replayfile1", file1);
        f("P1ReplayfileInZip1", member1);
        f("P190Replayfile2", file2);
        f("P1ReplayfileInZip2", member2);
        f("Replaygride", gridEast);
        f("Replaygridn", gridNorth);
        // The flags get the same `f` with no prefix, so their keys must differ from those in this
        // list.
        display.Fields(f);
        f("Replaytrackbarpos", speedPosition);
        f("Replayplotstreamerdepths", plotStreamerDepths);
        // Three decimals are kept, while `operator==` compares doubles exactly: a depth of 7.12345
        // comes back as 7.123, and the record then differs from the one that was saved.
        f("Replaystreamerdepthmin", minDepth, App::Keyed::Decimals(3));
        f("Replaystreamerdepthmax", maxDepth, App::Keyed::Decimals(3));
        f("Replaystreamerdepthmincol", minDepthColour, App::Keyed::AsColour);
        f("Replaystreamerdepthmaxcol", maxDepthColour, App::Keyed::AsColour);
        // Nobody reads this count: the list below has its own.
        f.ByHand(
            graphicsFiles, [](const auto &, auto, auto &) {},
            [](auto &settings, auto section, const auto &files) {
                // Only this writing function acts, and the one for reading is empty: with three
                // files the key gets 3, and a wrong number there can't change the list.
                settings.WriteInteger(section, "Replaynumgraphicsfiles", static_cast<int>(files.size()));
            });
        f("Replayplotextgraphics", plotGraphics);
        f("ReplayGraphicsAttributes", graphicsFiles);
        f("Replayplotcoastline", plotCoastline);
        f("ReplaycoastlineResolution", coastlineResolution);
        f("ReplaycoastlineLimits", manualCoastlineLimits);
        f("ReplaycoastlineMinLon", coastlineMinLongitude, App::Keyed::Decimals(3));
        f("ReplaycoastlineMaxLon", coastlineMaxLongitude, App::Keyed::Decimals(3));
        f("ReplaycoastlineMinLat", coastlineMinLatitude, App::Keyed::Decimals(3));
        f("ReplaycoastlineMaxLat", coastlineMaxLatitude, App::Keyed::Decimals(3));
        // Size 0 tells the window to open at its own size.
        f("Replaywinparms", window, App::Keyed::IfMissing(App::WinParms{}));
        f("WpReplay", waypointSource);
    }
};

} // namespace Domain
