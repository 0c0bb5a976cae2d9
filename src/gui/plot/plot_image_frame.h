#pragma once

#include "gui/plot/plot_image_frame_observer.h"
#include "gui/plot/plot_image_frame_options.h"
#include "gui/plot/plot_image_setup.h"
#include "gui/plot/wheel_steps.h"

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include <QImage>
#include <QTimer>
#include <QWidget>

class QGridLayout;
class QToolButton;

namespace Gui {

class Plotter;
class TPlotScaleFrame;

/// A map to zoom, pan, turn, measure in and print:
///     frame = new TPlotImageFrame(mapPanel, buttonPanel, options, std::make_unique<Factory>(), this);
///     frame->AddPlotter(&layer);
///     layer.FitExtentsPass();    // whenever the map shall fit the data again
///     frame->Redraw();           // whenever the data has changed; a resize needs no call
class TPlotImageFrame : public QWidget {
  public:
    /// The frame and its button bar go into the layouts of their parents, or fill a parent that has none. Without a
    /// parent for the bar there are no buttons, and without a factory only the wheel and the middle button work.
    TPlotImageFrame(QWidget *parent, QWidget *buttonBarParent, PlotImageFrameOptions options,
                    std::unique_ptr<PlotImageMouseHandlerFactory> factory, PlotImageFrameObserver *observer);
    ~TPlotImageFrame() override;

    /// Over the layers before it. It stays the caller's, and must live as long as the frame is shown.
    Plotter *AddPlotter(Plotter *layer);
    void Redraw();
    void ClearImage();
    /// Also of the layers added so far. This and the canvas kind show with the next redraw.
    void SetBackgroundColour(App::Colour colour);
    void SetCanvasKind(PlotCanvasKind kind) { options_.canvasKind = kind; }
    /// Asks the factory for one.
    void CreateHoverHandler();
    /// The strips stay empty while the map is turned.
    void ShowScales(bool show);

    QPoint ImageToScreen(double x, double y) const;
    bool ShowHintsOn() const;
    double WorldUnitsPerPixel() const { return setup_.WorldUnitsPerPixel(); }
    PlotImageSetup &GetSetup() { return setup_; }

    /// The view on one page. These two show a failure in an error box; the file is replaced without a question.
    void WritePDF(const std::string &fileName, App::PaperSize paper);
    void Print(int copies = 1);
    /// The whole document. False when it failed or was cancelled, as the writer's error text tells.
    bool WriteReport(App::ReportWriter &writer, double scaleFactor, App::PaperSize paper);

    QWidget *const ImageBase; ///< shows the map
    QWidget *ImageControlButtonsFlowPanel = nullptr;
    QToolButton *PDFButton = nullptr;
    QToolButton *PrintButton = nullptr;
    QToolButton *TrueScaleButton = nullptr;
    QToolButton *PanButton = nullptr;
    QToolButton *ZoomWindowButton = nullptr;
    QToolButton *ZoomInButton = nullptr;
    QToolButton *ZoomOutButton = nullptr;
    QToolButton *ZoomExtentsButton = nullptr;
    QToolButton *OrientUpButton = nullptr;
    QToolButton *OrientRightButton = nullptr;
    QToolButton *ShowHintsButton = nullptr;
    std::array<QToolButton *, 3> ExtraButtons{};

  private:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void ImageMouseDown(MouseButton button, QPointF position);
    void ImageMouseMove(QPointF position);
    void ImageMouseUp(MouseButton button, QPointF position);
    void WheelZoom(int steps, QPointF position);
    void ReportRectangle();
    PixelPoint PixelAt(QPointF position) const;
    App::Coord2D WorldAt(QPointF position) const;

    void CatchUp();
    bool HasChangedSize() const;
    void DrawLayers();
    void UpdateScales();
    void PaintImage();

    void CreateButtons();
    void ConnectButtons();
    void SetupExtraButton(QToolButton &button, const PlotImageFrameButton &options);
    void Orient(PlotOrientationMode mode);
    PlotImageFrameButtonStates GetButtonStates() const;

    void PDFButtonClick();
    void PrintButtonClick();
    void DrawPage(App::ReportWriter &writer, double scaleFactor, App::PaperSize paper);
    PlotImageSetup CreatePageSetup(int width, int height) const;

    PlotImageFrameOptions options_;
    PlotImageFrameObserver &observer_;
    QGridLayout *grid_;
    QImage image_;
    PlotImageSetup setup_;
    std::vector<Plotter *> layers_;
    App::Colour backgroundColour_ = App::Colours::Black;
    double referenceBearing_ = 0;
    std::vector<TPlotScaleFrame *> eastingScales_;
    std::vector<TPlotScaleFrame *> northingScales_;

    std::unique_ptr<PlotImageMouseHandlerFactory> factory_;
    std::unique_ptr<PlotImageMouseHandler> dragHandler_;
    std::unique_ptr<PlotImageMouseHandler> hoverHandler_;
    QPointF mouseDownAt_;
    bool isButtonDown_ = false;
    WheelSteps wheel_;

    QTimer catchUpTimer_; ///< draws once for all the moves, wheel steps and resizes that have piled up
    std::optional<QPointF> zoomedAt_;
    QSize drawnSize_;
    QPoint drawnOffset_;
};

} // namespace Gui
