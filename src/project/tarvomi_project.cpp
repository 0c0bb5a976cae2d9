/*
 * Gives a project its starting values, builds the paths derived from its folders, and keeps
 * folders held inside tool options in step with them. Names that depend on folders are stored once
 * by InitialiseNewProject, so the main parameters must hold the final folders before it runs. When
 * folders change later, TakeOutputsAlong adjusts the Merge and Postplot options, which keep theirs
 * as ini text.
 */
#include "project/tarvomi_project.h"

#include "foundation/files/paths.h"
#include "foundation/ini/ini_settings.h"
#include "foundation/text/string_utils.h"
#include "project/qc_type_table.h"
#include "project/result_folders.h"

#include <tuple>

namespace App {

namespace {

constexpr char QCParmsDbName[] = "qc_parms.db";

/// "offsets.csv" in the output folder.
std::string CsvFile(const TarvomiProject &project, Domain::QCType type) {
    return PathInFolder(project.GetOutputFolder(), Utils::LowerCase(Domain::ProcessTypeName(type)) + ".csv");
}

} // namespace

// Compares only the rules for reading a line name: another project name, folder or shot count
// still gives true.
bool TarvomiProjectMainParms::HasSameLineNameRules(const TarvomiProjectMainParms &other) const {
    return SequenceParms == other.SequenceParms && LineNumberParms == other.LineNumberParms &&
           LineTypeParms == other.LineTypeParms && LineTypeMappings == other.LineTypeMappings;
}

// TarvomiProjectManager::Load reads into a project made here, so these values also stand in for
// keys that a file lacks.
TarvomiProject::TarvomiProject() {
    qc.sortColumn = 3;
    qc.integrity.run = true;
    qc.offsets.run = true;
    qc.nodes.run = true;
    qc.integrity.formatCheck.level = Domain::FormatCheckLevel::HeaderAndFirstShot;
    qc.integrity.formatCheck.strict = false;
}

// PrepareForUse takes an empty result to mean that the project has no database folder.
std::string TarvomiProject::GetQCParmsDbPath() const { return PathInFolder(GetDatabaseFolder(), QCParmsDbName); }

std::string TarvomiProject::GetLogPath(std::string_view name) const {
    return PathInFolder(ReportFolderOf(*this), name);
}

std::string TarvomiProject::GetLegacyQCParmsDbPath() const {
    return PathInFolder(PathInFolder(GetProjectFolder(), "Configs"), QCParmsDbName);
}

// Goes up one level at most: when "/data/a/b" and "/data/a" are both gone, the project folder is
// taken, without a check that it exists.
void TarvomiProject::ResolveExistingFolder(std::string &folder) const {
    if (!Utils::FolderExists(folder)) {
        folder = Utils::ExtractFileDir(folder);
    }
    if (!Utils::FolderExists(folder)) {
        folder = GetProjectFolder();
    }
}

void InitialiseNewProject(const TarvomiProjectMainParms &mainParms, TarvomiProject &project) {
    using Domain::QCType;
    TarvomiProject fresh;
    fresh.main = mainParms; // which may be the project's own
    project = fresh;

    for (const Domain::QCTypeInfo &info : Domain::QCTypes) {
        // The options are taken from project.qc after the assignment above; taken earlier, the
        // names set through outputFile would be overwritten by it.
        const Domain::QCCheckOptions options = info.options ? info.options(project.qc) : Domain::QCCheckOptions();
        if (options.outputFile) {
            *options.outputFile = options.outputIsReport
                                      ? PathInFolder(project.GetReportFolder(), Utils::LowerCase(info.word) + ".txt")
                                      : CsvFile(project, info.type);
        }
    }
    project.qc.offsets.configName = "offsets config";
    project.qc.nodes.configName = "nodes config";
    project.compare.defaultFolder1 = project.GetProjectFolder();
    project.compare.defaultFolder2 = project.GetProjectFolder();
    project.compare.configName = "compare config";
    // The loop passes on only project.qc, so this record beside it gets its file name here.
    project.compare.csvFile = CsvFile(project, QCType::Compare);
    project.replay.file1 = project.GetProjectFolder();
    project.replay.file2 = project.GetProjectFolder();
    project.streamerShape.P190Shapefile = project.GetProjectFolder();
    project.extract.default_dir = project.GetProjectFolder();
    project.extract.config_name = "extract config";
    project.coordConvert.Convertdir = project.GetProjectFolder();
    project.postplot.node_config_name = "postplot config";
}

// Call it when project.main.Paths already holds the new folders, since Follow compares those with
// the former ones.
void TakeOutputsAlong(TarvomiProject &project, const ProjectPaths &former) {
    for (const auto &[set, section, key] : {std::tuple(&project.merge.set, "GENERAL", "Output_folder"),
                                            std::tuple(&project.postplot.set, "P12DXF_Parms", "OutputFolder")}) {
        IniSettings options(set->lines);
        const std::string then = options.ReadStringUnquoted(section, key);
        // An option set whose folder stays the same isn't touched and so keeps its name.
        if (const std::string now = project.main.Paths.Follow(then, former); now != then) {
            Utils::ForceFolderExists(now); // Merge takes no other
            options.WriteString(section, key, now);
            *set = {{}, options.Lines()}; // the file of its name still has the former folder
        }
    }
}

} // namespace App
