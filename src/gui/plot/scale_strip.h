#pragma once

#include "gui/plot/plotter.h"

#include <vector>

#include <QWidget>

/// The bands of coordinates beside a map: blocks of two colours in turn, each labelled with the value at its middle.
namespace Gui {

struct ScaleCalculatorInput {
    double length = 0; ///< pixels
    double from = 0;
    double to = 0; ///< not below `from`
    int divisions = 0;
};

/// Widths are pixels. Before and behind the full divisions there may be a partial block.
struct ScaleCalculatorResult {
    double divisionWidth = 0;
    double leadWidth = 0;
    double leadLabel = 0;
    double trailWidth = 0;
    double trailLabel = 0;
    std::vector<double> labels; ///< of the full divisions: their middle values, rounded
};

ScaleCalculatorResult CalculateScale(const ScaleCalculatorInput &input);

struct ScalePlotterOptions {
    bool horizontal = true;
    int fontSize = 10;
    App::Colour firstBlockColour = App::Colours::Black;
    App::Colour secondBlockColour = 0x808080;
    App::Colour firstTextColour = App::Colours::White;
    App::Colour secondTextColour = App::Colours::White;
    App::Colour penColour = App::Colours::White;
    double topMargin = 0;
    double bottomMargin = 0;
    double leftMargin = 0;
    double rightMargin = 0;
};

/// Values rise to the right or upwards. It needs no setup.
class ScalePlotter : public Plotter {
  public:
    explicit ScalePlotter(const ScalePlotterOptions &options) : options_(options) {}

    void SetSize(double width, double height);
    /// Nothing is drawn before this, nor for an empty range.
    void SetRange(double from, double to);

  private:
    void DrawLayer() override;
    /// Positions count along the strip, from where its values begin.
    void DrawBlock(double begin, double end, bool isFirstColour);
    void DrawLabel(double position, double value, bool isFirstColour);
    PixelRect Bar() const;

    ScalePlotterOptions options_;
    double width_ = 0;
    double height_ = 0;
    double from_ = 0;
    double to_ = 0;
};

class TPlotScaleFrame : public QWidget {
  public:
    explicit TPlotScaleFrame(const ScalePlotterOptions &options, QWidget *parent = nullptr);
    void SetRange(double from, double to);

  private:
    void paintEvent(QPaintEvent *) override;

    ScalePlotter plotter_;
};

} // namespace Gui
