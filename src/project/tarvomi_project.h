#pragma once

#include "foundation/app_types.h"
#include "project/coord_convert_parms.h"
#include "project/extract_parms.h"
#include "project/halvo_parms.h"
#include "project/project_paths.h"
#include "project/qc_compare_parms.h"
#include "project/qc_parms.h"
#include "project/qc_preplot_import_parms.h"
#include "project/reader_parms.h"
#include "project/replay_parms.h"
#include "project/streamer_shape_parms.h"
#include "project/taste_parms.h"
#include "project/tide_parms.h"
#include "project/utility_parms.h"
#include "project/winfrog_parms.h"

#include <string>

namespace App {

/// What the project dialog edits, besides the link to the cloud.
struct TarvomiProjectMainParms {
    std::string ProjectName; ///< that of the project file, which doesn't hold it
    ProjectPaths Paths;
    // Where these stand in a line name. Only the sequence number can come from the time instead.
    SeqParms SequenceParms{3, 3, true};
    SeqParms LineNumberParms{1, 4, false};
    SeqParms LineTypeParms{5, 1, false};
    Domain::P1LineTypeMappings LineTypeMappings{{{"P", "Prime"}, {"I", "Infill"}, {"R", "Reshoot"}}};
    int NumShotsForNodeSearch = 10;
    bool AllowShortLines = false;
    bool AllowWaypointsAfterHeader = false;

    const std::string &GetProjectFolder() const { return Paths.ProjectFolder; }
    /// False means that the line details in the QC databases are out of date.
    bool HasSameLineNameRules(const TarvomiProjectMainParms &other) const;
    bool operator==(const TarvomiProjectMainParms &) const = default;

    /// Without those of the mappings, which stand last in their section.
    void Fields(auto &f) {
        Paths.Fields(f);
        f("Seqstart", SequenceParms.start);
        f("Seqlen", SequenceParms.length);
        f("Seqfromright", SequenceParms.fromRight);
        f("Seqtime", SequenceParms.fromTime);
        f("Startdate", SequenceParms.startDate);
        f("line_num_start", LineNumberParms.start);
        f("line_num_len", LineNumberParms.length);
        f("line_num_from_right", LineNumberParms.fromRight);
        f("line_type_start", LineTypeParms.start);
        f("line_type_len", LineTypeParms.length);
        f("line_type_from_right", LineTypeParms.fromRight);
        f("NumShotsForNodeSearch", NumShotsForNodeSearch);
        f("AllowShortLines", AllowShortLines);
        f("allow_waypoints_after_header", AllowWaypointsAfterHeader);
    }
};

/// A survey's folders and the last parameters of every tool. A tool takes its record from here, and writes it back when
/// the user has changed it.
struct TarvomiProject {
    TarvomiProjectMainParms main;
    std::string GridUnits = "metres";
    Domain::HalvoParms cloudQC;
    Domain::QCParms qc;
    Domain::QCPreplotImportParms preplotImport;
    Domain::QCCompareParms compare;
    Domain::QCPlotFlags plotFlags;
    Domain::TasteParms taste;
    Domain::ReplayParms replay;
    Domain::StreamerShapeParms streamerShape;
    Domain::ExtractParms extract;
    Domain::CoordConvertParms coordConvert;
    Domain::PostplotProjectParms postplot;
    Domain::TideParms tide;
    Domain::SteeringSimulatorParms steeringSimulator;
    Domain::SplitProjectParms splitFiles;
    Domain::MergeProjectParms merge;
    Domain::IntersectParms intersect;
    Domain::WinFrogParms winFrog;

    /// Some QC defaults differ from those of a `QCParms` alone.
    TarvomiProject();

    const std::string &GetProjectFolder() const { return main.Paths.ProjectFolder; }
    const std::string &GetDatabaseFolder() const { return main.Paths.DatabaseFolder; }
    const std::string &GetOutputFolder() const { return main.Paths.OutputFolder; }
    const std::string &GetReportFolder() const { return main.Paths.ReportFolder; }
    std::string GetQCParmsDbPath() const;
    /// In the report folder, or in the database folder of a project without one.
    std::string GetLogPath(std::string_view name) const;
    /// Where older versions kept it.
    std::string GetLegacyQCParmsDbPath() const;
    /// A folder that doesn't exist becomes its parent, or else the project folder.
    void ResolveExistingFolder(std::string &folder) const;
    bool operator==(const TarvomiProject &) const = default;

    /// Those of section "GENERAL".
    void Fields(auto &f) {
        main.Fields(f);
        f("grid_units", GridUnits);
        main.LineTypeMappings.Fields(f);
    }

    /// Calls `visit(section, record)` for all that a project file holds, in its order.
    void Sections(auto visit) {
        visit("GENERAL", *this);
        visit("CLOUDQC", cloudQC);
        visit("QC", qc);
        visit("STREAMER_DEPTH", qc.streamerDepths);
        visit("RX_ANALYSIS", qc.rxInterval);
        visit("QC", qc.feather);
        visit("QC", qc.attributes);
        visit("QC_PREPLOT", preplotImport);
        visit("COMPARE", compare);
        visit("TASTE", taste);
        visit("REPLAY", replay);
        visit("STREAMER_SHAPE", streamerShape);
        visit("QC", plotFlags);
        visit("EXTRACT", extract);
        visit("COORD_CONVERT", coordConvert);
        visit("POSTPLOT", postplot);
        visit("TIDE", tide);
        visit("TIDE_EXDAT", tide.DataFileParms);
        visit("STREAMER_STEERING_SIMULATOR", steeringSimulator);
        visit("SPLIT_FILES", splitFiles);
        visit("MERGE", merge);
        visit("INTERSECT", intersect);
        visit("WINFROG", winFrog);
    }
};

/// A new project: defaults everywhere, and names below its folders for what the tools will write.
void InitialiseNewProject(const TarvomiProjectMainParms &mainParms, TarvomiProject &project);
/// For a project that had the `former` folders: the output folders in the options of Merge and Postplot follow the
/// present ones, and are made there.
void TakeOutputsAlong(TarvomiProject &project, const ProjectPaths &former);

} // namespace App
