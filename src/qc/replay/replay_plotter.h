#pragma once

#include "qc/replay/picture_geometry.h"
#include "qc/replay/replay_data.h"

#include <memory>
#include <string>
#include <vector>

namespace App {
class GraphicsFile;
}

namespace Domain {

/// In the order in which they are drawn, under the survey data.
using ReplayOverlays = std::vector<std::shared_ptr<const App::GraphicsFile>>;

enum class ReplayMedium { Screen, Paper };

/// Draws one picture of the replay on a canvas that is black, or white for paper: title, overlays, grid, survey line
/// and the points of both files. A turned picture has neither overlays nor a grid.
void DrawReplay(const ReplayData &data, const ReplayOverlays &overlays, Gui::PlotterCanvas &canvas,
                const Gui::PictureGeometry &geometry, ReplayMedium medium = ReplayMedium::Screen);

/// The hints of the points that such a picture shows less than 4 pixels from this one.
std::vector<std::string> FindPointsAt(const ReplayData &data, const Gui::PictureGeometry &geometry,
                                      Gui::PixelPoint pixel);

} // namespace Domain
