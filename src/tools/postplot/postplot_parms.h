#pragma once

#include "epsg/domain_summaries.h"
#include "graphics/dxf/dxf_map_parms.h"

#include <string>
#include <vector>

namespace App {

/// One row of the revision table of a parameter set.
struct RevisionInfo {
    std::string Date;
    std::string Modification;
    std::string Author;
    bool operator==(const RevisionInfo &) const = default;
};

} // namespace App

namespace Domain {

enum class PostplotDataType { Preplot = 0, Postplot = 1 };

/// Every setting of the postplot tool but the attributes of the nodes, which travel beside it as `NodePlotParm`s. The
/// members have the names of their keys in a parameter set. "Lines in separate files" means an output for each input,
/// "records in separate files" one for each node.
struct PostPlotParms {
    std::string P1Dir;        ///< only stored
    std::string DXF_File;     ///< in sets of an older form, where it stands for the root name
    std::string OutputFolder; ///< empty for the project's own, wherever that is
    std::string OutputFileRootName;
    int CrsCode = 0; ///< 0 for none
    EPSGDatabaseKind CrsDBSource = EPSGDatabaseKind::Working;
    std::string CrsName; ///< of the code when it was chosen; older files have none

    PostplotDataType DataType = PostplotDataType::Postplot;
    int LineLabelSize = 10;
    int PointLabelDir = 0; ///< degrees
    bool AutoPointLabelDir = true;
    bool OutputSPNumber = true;
    bool OutputWD = false;
    double LMargin = 0;     ///< grid units
    double RMargin = 0;     ///< grid units
    double TMargin = 0;     ///< grid units
    double BMargin = 0;     ///< grid units
    double GridSpacing = 1; ///< grid units
    int InfoPos = 0;        ///< of the information block: 0 automatic, 1 side, 2 bottom
    std::vector<App::GeneralInfo> MapInfo;
    std::vector<App::RevisionInfo> Revisions; ///< only stored
    double AnnotatedPointScale = 1;
    bool Metric = false;
    bool OutputMap = true; ///< only stored
    int NumRecs = 0;       ///< how many `NodePlotParm`s go with this record
    bool OutputGeographicGraticule = true;
    bool OutputGridGraticule = true;
    bool OutputBorder = true;
    bool OutputInfoBar = true;
    bool UseModulusInterval = true; ///< labels go by the SP, else by the count of shots
    bool OutputDXF = true;

    bool OutputShapeFilePointZ = true;
    bool OutputShapeFilePolylineM = false;
    bool ShapeLinesInSeparateFiles = false;
    bool ShapeRecordsInSeparateFiles = true;
    int ShapefilePointSPInterval = 1;
    int ShapefilePointLabelInterval = 1;
    int ShapefilePolylineSPInterval = 1;
    int ShapefilePolylineLabelInterval = 1;

    bool OutputKML = true;
    bool KMLLinesInSeparateFiles = false;
    bool KMLRecordsInSeparateFiles = true;
    bool KMLZipped = true;
    int KMLShotPointInterval = 0; ///< 0 for placemarks at the ends of a file only
    bool KmlUseModulusInterval = true;
    bool KmlLabelShowId = true;
    bool KmlLabelShowSp = true;

    bool IncludeCRSInFileName = true;

    bool operator==(const PostPlotParms &) const = default;
    /// Takes over how maps look: nothing that names a survey, or decides which shots and records are written.
    void TakeLook(const PostPlotParms &other) {
        LineLabelSize = other.LineLabelSize;
        PointLabelDir = other.PointLabelDir;
        AutoPointLabelDir = other.AutoPointLabelDir;
        LMargin = other.LMargin;
        RMargin = other.RMargin;
        TMargin = other.TMargin;
        BMargin = other.BMargin;
        GridSpacing = other.GridSpacing;
        InfoPos = other.InfoPos;
        AnnotatedPointScale = other.AnnotatedPointScale;
        Metric = other.Metric;
        OutputGeographicGraticule = other.OutputGeographicGraticule;
        OutputGridGraticule = other.OutputGridGraticule;
        OutputBorder = other.OutputBorder;
        OutputInfoBar = other.OutputInfoBar;
    }
    bool WritesGISFiles() const { return OutputShapeFilePointZ || OutputShapeFilePolylineM || OutputKML; }
    bool IsPreplot() const { return DataType == PostplotDataType::Preplot; }
};

} // namespace Domain
