#pragma once

#include "tests/support/test_desktop.h"

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

class TMainForm;
class TMultiplot;

namespace Gui {
class TConcatForm;
class TConvertCoordsForm;
class TExtractForm;
class TIntersect;
class TMergeForm;
class TPostPlotForm;
class TQCCompareForm;
class TQCForm;
class TQCMapForm;
class TReplay;
class TSplitFilesForm;
class TStreamerShape;
class TTasteForm;
class TTideForm;
class TUpdateHeaderForm;
} // namespace Gui

// A person who starts the program in an empty home, and uses its tools by their buttons and menus as the manual says:
//     Surveyor surveyor("North Sea");
//     Gui::TConcatForm &window = surveyor.Concatenate({first, second}, output);
//     ... look at the window and the output ...
//     surveyor.Exit(window);
// Each step opens its tool from the main window, waits for the end of the run, and leaves the window open. A control
// that is grey or hidden fails the test, and so does a message that the step doesn't expect.
class Surveyor {
  public:
    using Paths = std::vector<std::string>;

    // A text file with the picture of its fixed-width lines.
    struct Table {
        std::string path;
        std::string picture;
        int firstLine = 1;
    };

    explicit Surveyor(const std::string &projectName);
    ~Surveyor();

    QWidget &MainWindow() const;

    // In place of the lines that it has listed, in the order of their sequence numbers.
    Gui::TQCForm &OpenQC(const Paths &lines);
    // In place of the former one. Returns number, first SP, last SP, shots, azimuth and length of each line.
    std::vector<std::string> ImportPreplot(Gui::TQCForm &qc, const Paths &files);
    // Every check, with the values of the example survey.
    void RunQC(Gui::TQCForm &qc);
    void ShowResults(Gui::TQCForm &qc, int line, const char *control);
    // Of the selected line, with all series.
    TMultiplot &Plot(Gui::TQCForm &qc, const char *button);
    Gui::TQCMapForm &ShowMap(Gui::TQCForm &qc, const std::string &attribute);
    // The plot is a window of the one returned.
    Gui::TTasteForm &PlotFeatherTrend();
    // All nodes, and receivers of each streamer.
    Gui::TQCCompareForm &Compare(const Paths &first, const Paths &second);
    void ShowResults(Gui::TQCCompareForm &compare, const std::string &firstFile);

    Gui::TTideForm &SubtractTide(const Paths &lines, const Table &tides);
    // The codes are those of the EPSG dataset.
    Gui::TConvertCoordsForm &Convert(const Paths &lines, int crs, int transformation);
    Gui::TUpdateHeaderForm &UpdateHeaders(const Paths &lines, const std::string &headerFile);
    // These two go by the vessel.
    Gui::TSplitFilesForm &Split(const Paths &lines, const Table &polygon);
    Gui::TMergeForm &Merge(const Paths &parts, const std::string &outputFolder);
    Gui::TConcatForm &Concatenate(const Paths &lines, const std::string &output);
    // Returns the closing message.
    std::string SplitByLineName(const std::string &file);
    QWidget &ConvertWinFrog(const std::string &log, const std::string &headerFile);

    // SP, easting, northing and depth of the vessel.
    Gui::TExtractForm &Extract(const Paths &lines);
    Gui::TIntersect &Intersect(const Paths &lines);
    // The vessel, as DXF, shapefile and KML.
    Gui::TPostPlotForm &Postplot(const Paths &lines, const std::string &outputFolder, const std::string &name);
    // One file or two, paused after so many shots.
    Gui::TReplay &Replay(const Paths &lines, int shots);
    void PlayToEnd(Gui::TReplay &replay);
    Gui::TStreamerShape &PlotStreamers(const std::string &line);

    void Exit(QWidget &window);
    // For Split, which asks whether to keep its options.
    void ExitWithoutSaving(QWidget &window);

    // These two first turn to the control's page.
    static void Press(QAbstractButton *button);
    static void Type(QLineEdit *edit, const std::string &text);
    static void Press(QWidget &window, const char *name) { Press(&Find<QAbstractButton>(window, name)); }
    // These two throw when they fail: no later step could succeed.
    static void WaitFor(const std::string &what, const std::function<bool()> &isDone);
    template <class Control> static Control &Find(QObject &window, const char *name = nullptr) {
        for (QObject *child : window.findChildren<QObject *>(name ? QString(name) : QString())) {
            if (auto *control = dynamic_cast<Control *>(child)) {
                return *control;
            }
        }
        throw std::runtime_error(s(window.objectName()) + " has no " + (name ? name : typeid(Control).name()));
    }

  private:
    // By the name of the button or menu entry.
    template <class Form> Form &Open(const char *tool);
    template <class Form> Form &OpenWith(const char *tool, const Paths &files);
    // To the next message, which has to hold those words.
    void Answer(QMessageBox::StandardButton button, const std::string &words);
    void Describe(const Table &table);
    void ChooseVessel();
    void ExpectNoMessages();

    TestDesktop desktop_;
    std::unique_ptr<TMainForm> main_;
    bool hasQCNodes_ = false;
    bool hasComparedNodes_ = false;
};
