#pragma once

#include "p1/files/p1_file_details.h"
#include "project/qc_parms.h"
#include "qc/run/qc_process_configs.h"
#include "qc/store/stat_test.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/ruler_line.h"

#include <functional>
#include <limits>
#include <map>
#include <string>
#include <vector>

using Survey::Ruler;

// A project folder in which QC runs as it does for a user, and whose databases are read with plain SQL, as another
// program would. All checks are switched on, with values that a `Ruler` line meets:
//
//     QCProject project;
//     const std::string path = project.AddLine(Ruler());
//     const std::string log = project.Run({path});
//     EXPECT_EQ(project.Status(path, QCType::Offsets), 2);
class QCProject {
  public:
    // The plots of offsets and nodes, whatever the format calls the nodes.
    enum Pair { VesselToSource, SourceToSource, NearToNear, FarToFar };
    enum Node { Vessel, Source1, Echo, Receiver }; // receiver 12 of streamer 1

    QCProject();

    TempFolder folder;
    Domain::QCParms parms;
    Domain::QCProcessConfigs configs; // from the first file of the first run, unless set before
    std::vector<std::string> errors;  // of the last run

    // These return the file's path. The extension, "p190" or "p111", tells the format.
    std::string Write(const std::string &name, const Survey::Line &line) const;
    // With its line in the preplot.
    std::string AddLine(const Ruler &ruler, const std::string &extension = "p190") const;
    void AddPreplot(const std::string &lineName, const std::vector<App::Coord2D> &points) const;

    // Switches acceptance tests of the offsets on, with this one of the layback alone.
    void TestLayback(int series, const Domain::StatTest &test);

    // From its row where the file has one, as the window's list holds them.
    Domain::P1FileDetails Details(const std::string &path) const;
    // These return the log. Other good SPs than the row's are stored before, as by the window's list. After so many
    // steps the user stops the run.
    std::string RunFiles(std::vector<Domain::P1FileDetails> files, int steps = std::numeric_limits<int>::max(),
                         const std::function<void(int step)> &beforeStep = {});
    std::string Run(const std::vector<std::string> &paths);
    std::string Complete(const std::vector<std::string> &paths);

    // The columns of each row joined by "|"; none when the database doesn't exist.
    std::vector<std::string> Rows(const std::string &database, const std::string &sql) const;
    // "1001P001.p190.offsets.db"
    static std::string DatabaseOf(const std::string &path, Domain::QCType type);
    int Status(const std::string &path, Domain::QCType type) const;
    // Of one series of one plot, by SP.
    std::map<int, double> Series(const std::string &path, Domain::QCType type, int plot, const std::string &name) const;
    // All that is stored of a line's results of one type, its summaries too, without ids and paths.
    std::vector<std::string> Results(const std::string &path, Domain::QCType type) const;
    // The same of its line database and the figures of its row, and of its attributes.
    std::vector<std::string> LineData(const std::string &path) const;
    std::vector<std::string> Attributes(const std::string &path) const;
    // The files in the database folder, sorted.
    std::vector<std::string> DatabaseFiles() const;

  private:
    void Configure(const std::string &path);
    std::string FileId(const std::string &path) const;
};

// Those with a process database.
inline constexpr Domain::QCType TypesWithResults[] = {Domain::QCType::Offsets,          Domain::QCType::Nodes,
                                                      Domain::QCType::StreamerDepth,    Domain::QCType::ReceiverDepth,
                                                      Domain::QCType::ReceiverInterval, Domain::QCType::Feather};
