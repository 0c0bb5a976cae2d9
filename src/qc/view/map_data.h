#pragma once

#include "foundation/app_types.h"
#include "p1/files/p1_file_details.h"
#include "project/tarvomi_settings.h"
#include "qc/store/qc_line_records.h"

#include <functional>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace Gui {

/// The vessel's track along one line, in shot order.
struct NodePositionsForLine {
    int lineId = 0;
    std::vector<Domain::QCProcessLineAttributeReadNodePos> positions;
    App::BoundingBox bounds = {}; ///< set by the map data
};

struct LineAttributeValsForLine {
    int lineId = 0;
    std::vector<Domain::QCProcessLineAttributeReadValue> values;
    App::BoundingBox bounds = {}; ///< set by the map data
};

/// What lies under the mouse.
struct PlotObjectSummary {
    bool found = false;
    std::string name;
    std::optional<App::Coord2D> position; ///< none for a preplot line that was met between its points
    std::optional<double> sp;
    std::optional<double> value;

    bool operator==(const PlotObjectSummary &) const = default;
    /// "Line 1001, SP 1234, Val=12.35"
    std::string HintText() const;
};

/// All that a map reads when it opens.
struct QCMapContent {
    std::vector<Domain::P1FileDetails> lines;
    std::vector<Domain::QCPreplotLine> preplotLines;
    std::vector<NodePositionsForLine> nodePositions;
    std::vector<Domain::QCProcessLineAttribute> attributes;
    std::string error = {}; ///< of the first read that failed; the rest is there
};

struct QCMapAttributeValues {
    int attributeId = 0;
    std::vector<LineAttributeValsForLine> lines;
    std::string error = {};
};

/// These two are for a worker, and end early once `isStopped` says so.
QCMapContent LoadPlotData(const std::string &databaseFolder, const std::function<bool()> &isStopped = {});
QCMapAttributeValues LoadAttributeValues(const std::string &databaseFolder,
                                         const std::vector<Domain::P1FileDetails> &lines, int attributeId,
                                         const std::function<bool()> &isStopped = {});

/// What the QC map shows, what the user has chosen of it, and what his mouse is on. Opens nothing itself.
class QCMapData {
  public:
    App::TarvomiQCSettings settings;
    PlotObjectSummary summary; ///< of the last `FindObject`

    void SetContent(QCMapContent content);
    const QCMapContent &Content() const { return content_; }

    /// Makes theirs the current attribute.
    void SetAttributeValues(QCMapAttributeValues values);
    const std::vector<LineAttributeValsForLine> &AttributeValues() const { return attributeValues_; }
    const Domain::QCProcessLineAttribute &CurrentAttribute() const { return currentAttribute_; }
    /// Whole numbers around the values of all lines, selected or not; 0 without values.
    double AttributeMin() const { return attributeMin_; }
    double AttributeMax() const { return attributeMax_; }

    /// By their positions in `Content().lines`.
    void SetSelectedLines(const std::vector<int> &rows);
    bool IsSelected(int lineId) const { return selectedLines_.contains(lineId); }

    /// Around everything, shown or not, and always with an area; none without data.
    std::optional<App::BoundingBox> GetExtents() const;
    /// The nearest point of the layers that are on, also of lines that aren't selected; else the nearest preplot line.
    void FindObject(double x, double y, double radius);

  private:
    std::string LineName(int lineId) const;
    void FindPreplotLine(double x, double y, double radius);

    QCMapContent content_;
    std::set<int> selectedLines_;
    Domain::QCProcessLineAttribute currentAttribute_;
    std::vector<LineAttributeValsForLine> attributeValues_;
    double attributeMin_ = 0;
    double attributeMax_ = 0;
};

} // namespace Gui
