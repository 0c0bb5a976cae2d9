/*
 * Reads the include lines of the sources under src/ and reports those that break the layering of
 * its folders. FindFaults judges the text of one file, asking RoomOf for a folder's rank, ToolOf
 * for the tool a path belongs to and MayUseQt whether it is window code. The first test walks the
 * real tree and turns each fault into a failure; the second feeds FindFaults single lines to show
 * that the rules themselves work. Paths count from src/ and need forward slashes.
 */
#include <algorithm>
#include <array>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <regex>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

#include <gtest/gtest.h>

namespace {

// The rooms of src/, lowest first: a file includes from its own room and from those before it.
constexpr std::array<std::string_view, 14> Rooms = {"foundation", "project",       "epsg",    "px11", "p1",
                                                    "graphics",   "external_data", "reports", "qc",   "gui",
                                                    "epsg_gui",   "qc_gui",        "tools",   "app"};

// Place of the path's first folder in the list above; the list's size for any other.
size_t RoomOf(std::string_view path) {
    // Without a slash the whole path is looked up, so "reader.h" gives 14, while "p1/reader.h"
    // gives 4.
    return std::find(Rooms.begin(), Rooms.end(), path.substr(0, path.find('/'))) - Rooms.begin();
}

// The name of the tool in whose folder the path lies; empty for other paths.
std::string_view ToolOf(std::string_view path) {
    constexpr std::string_view Tools = "tools/";
    // "tools/extract/extract_form.h" gives "extract". The result points into the caller's path and
    // must not outlive it.
    return path.starts_with(Tools) ? path.substr(Tools.size(), path.find('/', Tools.size()) - Tools.size()) : "";
}

bool MayUseQt(const std::string &path) {
    // The whole path has to match, so in tools/ the ending of the file name decides:
    // extract_form.cpp is a window, extract_process.cpp is not.
    static const std::regex windowFile("(gui|epsg_gui|qc_gui|app)/.*|tools/.*_(form|frame|dialog)\\.(h|cpp)");
    return std::regex_match(path, windowFile);
}

// What is wrong with the includes of a file, whose path counts from src/; empty when all is well.
std::vector<std::string> FindFaults(const std::string &path, std::istream &text) {
    static const std::regex include("\\s*#\\s*include\\s*([<\"])([^>\"]+)[>\"].*");
    // Matches QString, QtCore/QString and qstring.h. The ending .h is required after a small q,
    // which keeps the standard <queue> out.
    static const std::regex qtHeader("(Qt?[A-Z]\\w*/)?(Qt?[A-Z]\\w*|q[a-z0-9]+\\.h)");
    std::vector<std::string> faults;
    std::string line;
    // The number grows in the loop's head, so lines skipped by continue are counted too.
    for (int number = 1; std::getline(text, line); ++number) {
        std::smatch match;
        if (!std::regex_match(line, match, include)) {
            continue;
        }
        const std::string name = match[2];
        const auto complain = [&](std::string_view what) {
            faults.push_back("src/" + path + ":" + std::to_string(number) + ": " + name + " " + std::string(what));
        };
        if (match[1] == "<") {
            if (!MayUseQt(path) && std::regex_match(name, qtHeader)) {
                complain("is of Qt, which this file may not know");
            }
        } else if (name.ends_with(".moc")) {
            // A .moc name has no folder and would fail the next check.
            continue;
        } else if (RoomOf(name) == Rooms.size()) {
            // This check must come before the next one: an unknown folder ranks above all rooms
            // and would be reported as a higher room.
            complain("is not written from src/");
        } else if (RoomOf(name) > RoomOf(path)) {
            complain("belongs to a higher room");
        } else if (RoomOf(name) == RoomOf(path) && ToolOf(name) != ToolOf(path)) {
            // Outside tools/ both names are empty, so this concerns two tools only. The app room
            // ranks higher and may include from any tool.
            complain("belongs to another tool");
        } else if (!MayUseQt(path) && MayUseQt(name)) {
            // The rank alone allows extract_process.cpp to include gui/base/text.h, but that would
            // bring Qt in by a detour.
            complain("belongs to a window, which this file may not know");
        }
    }
    return faults;
}

} // namespace

TEST(Includes, PointToLowerRoomsOnly) {
    ASSERT_TRUE(std::filesystem::is_directory("src")) << "start this program from the top folder of the checkout";
    int files = 0;
    for (const auto &entry : std::filesystem::recursive_directory_iterator("src")) {
        if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") {
            continue;
        }
        ++files;
        const std::string path = entry.path().lexically_relative("src").generic_string();
        // A file in an unknown folder ranks above every room, so none of its includes could count
        // as higher; the folder itself has to be reported.
        EXPECT_LT(RoomOf(path), Rooms.size()) << path << " lies in a folder that this test doesn't know";
        std::ifstream text(entry.path());
        for (const std::string &fault : FindFaults(path, text)) {
            ADD_FAILURE() << fault;
        }
    }
    // A walk that finds no sources must not pass as a success.
    EXPECT_GT(files, 0);
}

TEST(Includes, FaultsAreFound) {
    const struct {
        const char *path;
        const char *line;
        bool sound;
    } cases[] = {
        {"p1/reader.cpp", "#include \"foundation/files/paths.h\"", true},
        {"p1/reader.cpp", "#include \"p1/reader.h\"", true},
        {"p1/reader.cpp", "#include \"reader.h\"", false},
        {"p1/reader.cpp", "#include \"qc/summary.h\"", false},
        {"p1/reader.cpp", "#include <queue>", true},
        {"p1/reader.cpp", "#include <QtGlobal>", false},
        {"p1/reader.cpp", "  # include <QString>", false},
        {"p1/reader.cpp", "#include <QtCore/QString>", false},
        {"p1/reader.cpp", "#include <qstring.h>", false},
        {"gui/base/text.h", "#include <QString>", true},
        {"gui/base/text.cpp", "#include \"text.moc\"", true},
        {"tools/extract/extract_form.cpp", "#include <QWidget>", true},
        {"tools/extract/extract_form.cpp", "#include \"gui/base/text.h\"", true},
        {"tools/extract/extract_process.cpp", "#include <QWidget>", false},
        {"tools/extract/extract_process.cpp", "#include \"gui/base/text.h\"", false},
        {"tools/extract/extract_process.cpp", "#include \"tools/extract/extract_form.h\"", false},
        {"tools/extract/extract_process.cpp", "#include \"app/main_form.h\"", false},
        {"tools/extract/extract_process.cpp", "#include \"tools/extract/extract_processor.h\"", true},
        {"tools/extract/extract_process.cpp", "#include \"tools/intersect/track_reader.h\"", false},
        {"app/tool_table.cpp", "#include \"tools/extract/extract_form.h\"", true},
    };
    for (const auto &[path, line, sound] : cases) {
        std::istringstream text(line);
        EXPECT_EQ(FindFaults(path, text).empty(), sound) << path << ": " << line;
    }
}
