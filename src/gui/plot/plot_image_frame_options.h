#pragma once

#include <array>
#include <string>
#include <vector>

#include <QIcon>

class QMenu;

namespace Gui {

/// Which of the two canvases of `painter_canvas.h` the layers draw on.
enum class PlotCanvasKind { Normal = 0, Direct2D = 1 };

/// A button of the owner's own, which stays down until it is pressed again.
struct PlotImageFrameButton {
    bool visible = false;
    std::string caption;
    std::string hint;
    bool useImage = false; ///< in place of the caption
    int imageIndex = 0;
};

struct PlotImageFrameOptions {
    std::string title; ///< this and the next head a printed page
    std::string subHeader;
    std::string pdfFolder;
    PlotCanvasKind canvasKind = PlotCanvasKind::Normal;
    bool showOrientationButtons = true;
    bool showPDFButton = true;
    bool showPrintButton = true;
    bool showEqualScalesButton = true;
    bool showHintsButton = true;
    bool hintsOn = false;
    std::array<PlotImageFrameButton, 3> extraButtons;
    bool exclusiveExtraButtons = false; ///< at most one of the first two is down
    bool showScales = false;
    std::vector<QIcon> imageList;
    QMenu *popupMenu = nullptr; ///< opens on a right click; a right drag still measures
};

} // namespace Gui
