#pragma once

#include "p1/reader/p1_waypoints_manager.h"

#include <QGroupBox>

class QButtonGroup;
class QPlainTextEdit;

namespace Gui {

/// Chooses where a check takes its waypoints from, and shows those of the one selected file.
class TQCWaypointSelectionFrame : public QGroupBox {
  public:
    /// The module's name heads its warnings.
    explicit TQCWaypointSelectionFrame(std::string name);

    void SetFileWaypoints(const Domain::P1AllWaypoints &waypoints);
    void SetWaypointParms(const Domain::WaypointParms &parms);
    void SetSelectedFileCount(int count);
    /// The user's waypoints are those that the list shows.
    Domain::WaypointParms GetWaypointParms() const;

    QButtonGroup *WaypointSourceSelection; ///< its ids are the sources
    QPlainTextEdit *WaypointList;

  private:
    Domain::WaypointSource Source() const;
    Domain::P1Waypoints ShownWaypoints() const;
    void Refresh();

    const std::string name_;
    int selectedFileCount_ = 1;
    Domain::P1AllWaypoints fileWaypoints_;
    std::vector<Domain::P1Waypoint> userWaypoints_;
    bool refreshing_ = false;
};

} // namespace Gui
