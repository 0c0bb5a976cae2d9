#pragma once

#include "gui/frames/work_queue.h"
#include "project/replay_parms.h"
#include "qc/replay/replay_geodesy.h"
#include "qc/replay/replay_plotter.h"

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <set>

namespace Gui {

struct CoastlineChoice {
    Domain::CoastlineResolution resolution = Domain::CoastlineResolution::Low;
    App::BoundingBox limits; ///< degrees
    bool operator==(const CoastlineChoice &) const = default;
};

/// Keeps the graphics files and the coastline of a replay in the CRS of its line. It is told what is wanted, has a
/// worker load what it lacks, and tells the user of all that is amiss with a file. Nothing is loaded before `SetMap`.
class ReplayOverlayLoader {
  public:
    struct Events {
        std::function<void()> changed;
        /// The user doesn't want this file after all, having seen its errors.
        std::function<void(const std::string &fileName)> declined;
    };

    explicit ReplayOverlayLoader(Events events);

    /// What was loaded for another CRS goes; the next two calls load it anew.
    void SetMap(const Domain::ReplayGeodesy &geodesy, const std::string &databasesFolder);
    /// Those with `plot` are drawn, in this order and with these colours.
    void SetGraphicsFiles(const std::vector<App::GraphicsFileAttributes> &files);
    /// One that failed is tried again with each call, but the same complaint comes only once while it is wanted.
    void SetCoastline(const std::optional<CoastlineChoice> &choice);

    bool IsLoading() const;
    Domain::ReplayOverlays GetOverlays();

  private:
    using File = std::shared_ptr<App::GraphicsFile>;

    void ReadGraphicsFile(const App::GraphicsFileAttributes &attributes);
    void OnGraphicsFileRead(const std::string &fileName, const File &file);
    void TakeGraphicsFile(const std::string &fileName, const File &file);
    void Complain(const std::string &text);

    const Events events_;
    std::optional<Domain::ReplayGeodesy> geodesy_;
    std::string databasesFolder_;

    std::vector<App::GraphicsFileAttributes> wantedFiles_;
    std::map<std::string, File> files_;                      ///< by name; null while one is loaded
    std::deque<std::pair<std::string, File>> arrived_;       ///< the first is being asked about
    std::set<std::pair<std::string, std::string>> accepted_; ///< in spite of errors: name and key of the CRS

    std::optional<CoastlineChoice> coastlineChoice_; ///< that is loaded or on its way
    File coastline_;
    bool isCoastlineLoading_ = false;
    std::string coastlineComplaint_;

    WorkQueue loads_;
};

} // namespace Gui
