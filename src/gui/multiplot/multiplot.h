#pragma once

#include "gui/multiplot/plot_list.h"
#include "gui/multiplot/records.h"
#include "gui/multiplot/single_plot.h"
#include "gui/plot/wheel_steps.h"

#include <memory>
#include <string>
#include <vector>

#include <QMainWindow>
#include <QPointer>

class QComboBox;
class QGroupBox;
class QLabel;
class QScrollBar;
class QSpinBox;
class QSplitter;
class TPlotLegend;
class TPrintPlot;

namespace Gui {
class HintWindow;
class MultiplotSeriesCheckBox;
class PlotPanel;
struct PlotPages;
} // namespace Gui

/// The window of stacked plots, a page of them at a time, with derived views, overlays, tables, export and printing:
///     auto *window = new TMultiplot(this);
///     window->SetParms(std::move(parms));
///     window->SetPointTexts(days, times);     // if there are any
///     window->show();
/// From then on it is on its own, and deletes itself when it is closed.
class TMultiplot : public QMainWindow, public TPlotListWindowObserver {
    Q_OBJECT

  public:
    static constexpr int MostPlotsPerScreen = 10;

    explicit TMultiplot(QWidget *owner);
    ~TMultiplot() override;

    /// Once, before it is shown. Raises `std::invalid_argument` for more than `Gui::MaxPlotSeries`.
    void SetParms(Gui::multiplot_parms_struct parms);
    /// Two texts for each shot, shown after `TimeLabel` in place of the shot's own.
    void SetPointTexts(std::vector<std::string> first, std::vector<std::string> second);

    /// Makes the plot the current one and brings it on screen.
    void SelectPlot(int plot);
    void SetPlotsPerScreen(int count);
    void ShowPlotList(bool show);
    void ShowOverlayKey();
    void ShowDataTable();
    /// These two tell the user of a failure.
    bool LoadPalette(const std::string &path);
    void SavePalette(const std::string &path);
    void OnPlotSelected(int plot) override { SelectPlot(plot); }
    void OnPlotListClosed() override;

    const Gui::MultiplotData &Data() const { return data_; }
    int CurrentPlot() const { return currentPlot_; }
    int FirstVisiblePlot() const { return firstVisiblePlot_; }
    int PlotsPerScreen() const { return plotsPerScreen_; }
    /// Null for a plot that isn't on screen.
    Gui::PlotPanel *PanelOf(int plot) const;

    /// For callers whose x is no time: disable the button, and give the label another text.
    QToolButton *Shot_TimeBtn;
    QLabel *TimeLabel;

  protected:
    void showEvent(QShowEvent *event) override;
    void closeEvent(QCloseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

  private:
    // multiplot_controls.cpp
    QWidget *MakeToolBox();
    QWidget *MakePlotArea();
    QWidget *MakeInfo();
    QWidget *MakeSeriesBox();
    QWidget *MakeScaleBox();
    void MakeFileMenu();
    void MakeViewMenu();
    void MakeOptionsMenu();
    void MakePopupMenu();

    // multiplot.cpp
    void AddSeriesControls();
    void ApplyPlotAttributes();
    void ApplyAuxPanelLayout();
    void PlacePlotList(TPlotListWindow &list);
    void SaveSettings();
    void EditZoomFactor();
    void EditHotkey(int index, const std::string &caption);

    // multiplot_navigation.cpp
    int PlotCount() const { return data_.PlotCount(); }
    int UnzoomedPlotWidth() const;
    int MaximumPlotWidth() const;
    void SetPlotWidth(double width, double scrollPosition);
    void ZoomWidth(bool in);
    void RebuildVisiblePlots();
    std::unique_ptr<Gui::PlotPanel> CreatePlotPanel(int plot);
    void MakeCurrent(int plot);
    void PageUp();
    void PageDown();
    void UpdateNavigationButtons();
    void HandleKey(int key);
    void ZoomOrPanPlot(Gui::AxisAction action);
    void WheelZoomPlot(Gui::AxisAction action, QPointF onScreen);
    void ZoomOutPlot();

    // multiplot_series.cpp
    Gui::PlotOptions Options() const;
    void RedrawPlot(int plot);
    void RedrawVisiblePlots();
    void ShowScaleFields();
    void ApplyScale(bool toAll);
    void ShowPlotSeries(int plot);
    void SeriesCheckBoxClick(const Gui::MultiplotSeriesCheckBox &box);
    void ActivateSeries(const Gui::MultiplotSeriesCheckBox &box);
    void ApplySeries(bool toAll);
    void ApplyDerivedView();
    void ChooseComparison();
    void ChooseOverlays();
    void RefreshOverlayKey();
    void ResetEdits();
    void ChooseColour(App::Colour &colour);
    void ApplyPalette();

    // multiplot_mouse.cpp
    void ShowPlotInfo(int plot);
    void ShowReadouts(const Gui::SinglePlot &plot, double x);
    bool ShowOverlayHint(Gui::PlotPanel &panel, Gui::PixelPoint point);
    void PlotMouseMove(int plot, Gui::PixelPoint point);
    void PlotMouseDown(int plot, Qt::MouseButton button, Gui::PixelPoint point);
    void PlotMouseUp(int plot, Qt::MouseButton button, Gui::PixelPoint point);
    void PlotMouseLeave(int plot);

    // multiplot_files.cpp
    Gui::MultiplotView View() const;
    void PrintCurrent();
    void PrintChosen();
    void Print(const Gui::PlotPages &pages, bool landscape);
    void SaveBitmap(bool wholeWindow);
    void SavePlotsToCsv();
    void ChoosePaletteToLoad();
    void ChoosePaletteToSave();

    QToolButton *UpBtn, *DownBtn, *PageUpBtn, *PageDownBtn, *ViewListBtn;
    QToolButton *ZoomInBtn, *ZoomOutBtn, *ZoomOriginalBtn, *ZoomWindowBtn;
    QToolButton *ROCBtn, *AccBtn, *DeltaBtn, *PolyDeltaBtn, *NominalBtn, *PlotPointsBtn;
    QSpinBox *DPolyOrderUpDown;
    QWidget *PlotBox, *OrdinatePanel, *AuxPanel;
    QScrollBar *PlotScrollBar;
    QSplitter *Splitter;
    QLabel *PlotLabel, *Label0, *Info0, *ActiveColour, *SeriesType, *Mean, *Stdev, *InfoNumObs;
    QLabel *XLabel, *Xcoord, *Ycoord, *Info5, *TimeValue;
    QGroupBox *SeriesBox;
    QComboBox *ScaleBy;
    QWidget *ScaleValuePanel, *ScaleMaxMinPanel;
    QLabel *ScaleByValueLabel;
    QLineEdit *ScaleByValue, *ScaleMin, *ScaleMax;
    QMenu *MainMenuViewPlotsPerScreen, *MainMenuViewColour, *QCPopupMenu;
    QAction *MainMenuViewGridLines, *MainMenuViewCursorHorizontal, *MainMenuViewCursorVertical;
    QAction *MainMenuViewPlotNames, *MainMenuViewMarkers, *MainMenuOptionsMouseWheelPlotUpDown;
    QAction *QCPopupTitle, *PlotZoomOut1;

    Gui::MultiplotData data_;
    Gui::MultiplotPalette palette_;
    std::vector<std::unique_ptr<Gui::PlotPanel>> panels_; ///< of the page, from the top
    std::vector<Gui::MultiplotSeriesCheckBox *> seriesBoxes_;
    Gui::HintWindow *hint_;
    TPlotListWindow *plotList_ = nullptr;
    QPointer<TPlotLegend> legend_;
    TPrintPlot *printDialog_ = nullptr;

    int currentPlot_ = 0;
    int pointedPlot_ = 0;
    int firstVisiblePlot_ = 0;
    int plotsPerScreen_ = 1;
    int wantedPlotsPerScreen_ = 1; ///< for the next window, which may have more plots than this one
    int zoomedWidth_ = 0;          ///< of every plot; 0 while they fit the window
    double zoomFactor_ = 2;
    int polyOrder_ = 5;
    Gui::WheelSteps wheel_;
    App::Colour lastChosenColour_ = App::Colours::Black;
    App::Colour shownColour_ = ~App::Colour{}; ///< of `ActiveColour`
    bool setUp_ = false;
    bool shown_ = false;
};
