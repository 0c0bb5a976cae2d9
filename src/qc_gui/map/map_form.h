#pragma once

#include "gui/base/window_placement.h"
#include "gui/frames/background_queue.h"
#include "gui/plot/plot_image_frame_observer.h"
#include "qc/view/map_data.h"
#include "qc_gui/map/map_plotter.h"

#include <variant>

#include <QWidget>

class QCheckBox;
class QLabel;
class QPushButton;
class QSplitter;

namespace App {
class ApplicationData;
}

namespace Gui {

class HintWindow;
class StatusPanels;
class TagList;
class TColourGradientFrame;
class TPlotImageFrame;

/// The map of a project's preplot and processed lines. A worker reads the tracks once, and an attribute's values when
/// the user chooses it. Its look goes back into the application's settings when it closes.
class TQCMapForm : public QWidget, private PlotImageFrameObserver {
  public:
    TQCMapForm(QWidget *owner, App::ApplicationData *appData, std::string databaseFolder);
    ~TQCMapForm() override;

    bool IsReading() const { return reading_; }
    const QCMapData &Data() const { return data_; }

    QCheckBox *PlotPreplotLines;
    QCheckBox *PlotPostplotLines;
    QCheckBox *PlotLineAttributes;
    QCheckBox *ShowSP;
    TagList *LineList;
    TagList *AttributesList;
    QPushButton *SelectAllLinesButton;
    QPushButton *SelectNoLinesButton;
    TPlotImageFrame *PlotFrame;
    TColourGradientFrame *ColourScale;
    HintWindow *Hint;
    StatusPanels *StatusBar;
    StatusPanels *StatusBarMeasure;
    QLabel *MessageLabel; ///< what is being read, or why something is missing
    QPushButton *PlotOptionsButton;
    QPushButton *CloseButton;

  protected:
    void closeEvent(QCloseEvent *event) override;

  private:
    using Reading = std::variant<QCMapContent, QCMapAttributeValues>;
    using Read = std::function<Reading(const std::function<bool()> &isStopped)>;
    using Queue = BackgroundQueue<Read, Reading>;

    QWidget *MakeLeftPanel();
    QWidget *MakeImagePanel();
    void StartReading(const std::string &message, Read read);
    void Take(QCMapContent &content);
    void Take(QCMapAttributeValues &values);
    void ShowMessage(const std::string &text);
    void ReadControls();
    void RedrawMap();
    void PlotOptionsButtonClick();

    void OnMouseMoveBefore(PixelPoint pixel, App::Coord2D world) override;
    void OnMouseMove(PixelPoint pixel, App::Coord2D world, bool buttonDown, bool hoverMoved) override;
    void OnRectangle(double startX, double currentX, double startY, double currentY) override;
    void OnMouseLeave() override;
    void OnAfterRedraw() override { ClearStatus(); }
    void ClearStatus();

    App::ApplicationData *const appData_;
    const std::string databaseFolder_;
    QCMapData data_;
    QCMapPlotter layer_{data_};
    QSplitter *splitter_;
    WinParmsMediator placement_{this, "QCMap"};
    Queue reads_;
    bool reading_ = false; ///< one read at a time, so that a held arrow key piles up none
    std::string lastingMessage_;
    std::string valuesError_; ///< of the attribute that was read last
};

} // namespace Gui
