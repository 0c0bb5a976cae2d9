/*
 * Holds the application's tools in one constant table and gives read access to it. A row ties a
 * place in the user interface and its fixed texts to a function that takes the owner and the
 * application data and returns a widget. The Window template supplies that function for forms with
 * a matching constructor, so such a tool needs only a row; the others name a function of their
 * own. No form is created until a row's function is called.
 */
#include "app/tool_table.h"

#include "foundation/app_constants.h"
#include "gui/base/application_data.h"
#include "gui/base/file_dialogs.h"
#include "gui/log/log_view.h"
#include "qc_gui/compare/qc_compare_form.h"
#include "qc_gui/replay/replay_form.h"
#include "qc_gui/replay/streamer_shape_form.h"
#include "qc_gui/taste/taste_form.h"
#include "qc_gui/window/qc_form.h"
#include "tools/compare_headers/compare_headers_dialog.h"
#include "tools/concat/concat_form.h"
#include "tools/convert/convert_coords_form.h"
#include "tools/extract/extract_form.h"
#include "tools/header_update/update_header_form.h"
#include "tools/intersect/intersect_form.h"
#include "tools/merge/merge_form.h"
#include "tools/postplot/postplot_form.h"
#include "tools/split/split_by_line_name_dialog.h"
#include "tools/split/split_files_form.h"
#include "tools/tide/tide_form.h"
#include "tools/winfrog/convert_winfrog_form.h"

#include <string>

namespace Gui {

namespace {

/// Most tools are a window that takes the owner and the application data.
template <class Form> QWidget *Window(QWidget *owner, App::ApplicationData *data) { return new Form(owner, data); }

// Returns the dialog's answer, and the chosen name comes back through fileName. The name should be
// used only when the result is true.
bool ChooseFile(const App::ApplicationData &data, std::string &fileName) {
    using namespace App::Filter;
    // The dialog is offered the project folder as its default. The first filter is turned into a
    // std::string so that + joins the rest to it, with P1 files leading and the filter for all
    // files at the end.
    return ShowOpenFileDialog({.Title = "Open file",
                               .DefaultFolder = data.Project.GetProjectFolder(),
                               .Filter = std::string(P1) + SpsPoints + Text + All},
                              fileName);
}

// Has the same signature as the Window functions so that it fits the table, but asks for a file
// before it opens anything. The data pointer is dereferenced without a check and must not be null.
QWidget *EditFile(QWidget *owner, App::ApplicationData *data) {
    std::string fileName;
    // The condition is evaluated first, so fileName is filled before the editor gets it. If no
    // file is chosen the result is null, so whoever calls a tool's function must be ready for a
    // null widget.
    return ChooseFile(*data, fileName) ? EditTextFile(owner, fileName) : nullptr;
}

using enum ToolPlace;

// clang-format off
constexpr Tool Tools[] = {
    {QualityControlButton, "QCButton", "QC", "qc", "QC", "QC", Window<TQCForm>},
    {QualityControlButton, "QCCompareBtn", "Compare", "compare", "Compare P1 files", "COMPARE", Window<TQCCompareForm>},
    {QualityControlButton, "QCTasteBtn", "Trends", "trend", "Trend Analysis and Acceptance Testing", "TASTE", OpenTaste},
    {QualityControlButton, "QCReplayBtn", "Replay", "replay", "Replay P1 files", "REPLAY", Window<TReplay>},
    {QualityControlButton, "QCStreamerShapeBtn", "Streamers", "streamers", "Plot streamer shapes", "STREAMERSHAPE", Window<TStreamerShape>},

    {UtilitiesButton, "UtilitiesExtractBtn", "Extract", "extract", "Extract data from P1 files", "EXTRACT", Window<TExtractForm>},
    {UtilitiesButton, "UtilitiesCoordinateConversionsBtn", "Convert", "convert", "Convert P1 coordinates", "CONVERT", Window<TConvertCoordsForm>},
    {UtilitiesButton, "UtilitiesPostPlotBtn", "Postplot", "postplot", "Postplot", "POSTPLOT", Window<TPostPlotForm>},
    {UtilitiesButton, "UtilitiesConcatBtn", "Concatenate", "concatenate", "Concatenate P1 files", "CONCAT", Window<TConcatForm>},
    {UtilitiesButton, "UtilitiesIntersectBtn", "Intersect", "intersect", "Compute line intersections", "INTERSECT", Window<TIntersect>},
    {UtilitiesButton, "UtilitiesTideBtn", "Tide", "tide", "Apply bathymetric corrections", "TIDE", Window<TTideForm>},
    {UtilitiesButton, "UtilitiesSplitFileBtn", "Split", "split", "Split P1 files by location", "SPLIT", Window<TSplitFilesForm>},
    {UtilitiesButton, "UtilitiesUpdateHeadersBtn", "Headers", "headers", "Update P1 headers", "UPDATE HEADERS", Window<TUpdateHeaderForm>},
    {UtilitiesButton, "UtilitiesMergeBtn", "Merge", "merge", "Merge P1 files", "MERGE", Window<TMergeForm>},

    {ViewerMenuEntry, "MainMenuUtilitiesTextEditor", "&Text Editor", "edit", "", "", EditFile, false},
    {ViewerMenuEntry, "MainMenuUtilitiesViewHeader", "&View Header", "document", "", "VIEWHEADER", ViewHeader},
    {ViewerMenuEntry, "MainMenuUtilitiesCompareHeaders", "&Compare Headers", "compare", "", "COMPAREHEADER", CompareHeaders},

    {UtilityMenuEntry, "MainMenuUtilitiesSplitByLineName", "&Split by Line Name", "split", "", "SPLITLINENAME", SplitByLineName},
    {UtilityMenuEntry, "MainMenuUtilitiesConvertWinfrogFiles", "Convert &WinFrog Files", "convert", "", "CONVERT WINFROG", Window<TConvertWinFrogForm>},
};
// clang-format on

} // namespace

// The span points into a table with static storage, so it stays valid for the whole run and can be
// kept without copying. Its length follows from the array: 5 quality control buttons, 9 utility
// buttons, 3 viewer entries and 2 utility entries give 19 rows now, and a new row is included with
// no change here. Rows come in the order of the table, grouped by place.
std::span<const Tool> GetTools() { return Tools; }

} // namespace Gui
