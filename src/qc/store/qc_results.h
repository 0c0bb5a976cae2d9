#pragma once

#include "p1/files/p1_file_details.h"
#include "qc/store/file_change.h"
#include "qc/store/qc_line_records.h"
#include "qc/store/qc_records.h"
#include "qc/store/qc_results_plot_data.h"

#include <array>
#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace App {
struct TarvomiProject;
}

namespace DB {
class QCDB;
class QCProcessDB;
class SQLiteDBFilter;
} // namespace DB

namespace Domain {

class ProcessShotData;
class QCProcessResults;
struct QCResultsSummary;
struct SurveyPlaces;

/// With the versions that were compared. For results of older programs their times are at most that of the results.
using QCComparedFiles = std::array<P1FileDetails, 2>;

/// Told about long reads and about removals, on the thread that does them.
class QCResultsObserver {
  public:
    virtual ~QCResultsObserver() = default;
    virtual void ProgressStarted() {}
    virtual void ProgressChanged(int /*percent*/) {}
    virtual void ProgressFinished() {}
    /// Asked plot by plot; true ends the read with false and no error.
    virtual bool StopRequested() { return false; }
    virtual void FileRemoving(const P1FileDetails &) {}
    virtual void FileRemoved(const P1FileDetails &) {}
};

/// The way to the QC results in a project's database folder. Cheap to make, for one thread; each call opens what it
/// needs (see `DB::KeepOpen`), and changes each database in one transaction. After a false, `LastError` has the reason
/// as a sentence for the log; it is empty when a read merely found nothing.
///
/// A run takes a line through these calls, so that a line is whole or doesn't count, whenever the program ends:
///
///     ClearAwayUnfinishedFiles();                            // after a run that was killed
///     SaveP1File(file);                                      // with status 0 for the checks that will run
///     for each check, on a QCResults of its own:
///         DeleteResultsForRun(file, type, namesakes);
///         OpenLineResultsForFile(file, results);
///         SaveShotData(values);                              // for each shot; only collects
///     for each check:
///         BeginSaveProcessResults(results, plotResults);     // they fill their files side by side
///     for each check:
///         while (!WaitForSave(20ms)) { show GetSavePercent(), or on Stop: DiscardLineResults(); }
///         EndSaveProcessResults();                           // now the results are listed; write CSV and reports
///     SaveLineDB(file, rows); SaveLineAttributes(file, rows);
///     SaveStatTestResults(...);                              // the acceptance tests
///     SaveP1File(file);                                      // all statuses at once
///     UpdateShotCounts(file, shots);
///
/// Files of one name in several folders or archives, namesakes, share the names of their databases. Reads and
/// deletions touch only what is the given file's.
///
/// A survey that is moved or copied with its databases keeps its results: see `SurveyMove`.
class QCResults {
  public:
    explicit QCResults(std::string databaseFolder);
    /// Discards a line that is still open.
    ~QCResults();

    /// Where CSV files and reports lie: they are deleted with the results that they tell of. Copies that the user has
    /// named himself stay.
    void SetOutputFolders(std::string reportFolder, std::string outputFolder);
    /// Not owned; null for none.
    void SetObserver(QCResultsObserver *observer) { observer_ = observer; }
    const std::string &LastError() const { return lastError_; }

    std::string QCDBPath() const;
    std::string LineAttributesDBPath() const;
    std::string LineDBPath(const P1FileDetails &file) const;
    /// Empty for a type without a name.
    std::string ProcessDBPath(const P1FileDetails &file, QCType type) const;

    /// @name The files that QC has seen
    /// @{

    /// Stamps `lastProcessed` and gives the record its `id`. A failure leaves the records as they were.
    [[nodiscard]] bool SaveP1File(P1FileDetails &file);
    [[nodiscard]] bool SaveP1Files(std::vector<P1FileDetails> &files);
    /// Gives those files a row that have none. The others become what is stored: a list may be older than that.
    [[nodiscard]] bool AddP1Files(std::vector<P1FileDetails> &files);
    /// Stores the good SPs and the year that the user has chosen in a list, and nothing else of a file with a row.
    [[nodiscard]] bool SaveChoices(P1FileDetails &file);
    /// After `FindChange`, for a record as it was read before. The first is for another content: the results go, and
    /// all that is known of the file but the user's choices. Where a colleague has checked another version meanwhile,
    /// his results stay, and the record becomes his.
    [[nodiscard]] bool ForgetVersion(P1FileDetails &file);
    [[nodiscard]] bool SaveNewTime(const P1FileDetails &file);
    /// Found by path and member name.
    bool ReadP1File(P1FileDetails &file);
    /// The same for many files at once, in their order and without those that have no row.
    std::vector<P1FileDetails> ReadRowsOf(const std::vector<P1FileDetails> &files);
    /// Those of all files with the names of these: a run may have replaced their results.
    std::vector<P1FileDetails> ReadRowsOfNames(const std::vector<P1FileDetails> &files);
    /// True also for none; false when they can't be read.
    [[nodiscard]] bool ReadP1Files(std::vector<P1FileDetails> &files);
    /// With all its results but comparisons. The row stays when they can't all be deleted.
    [[nodiscard]] bool RemoveP1File(const P1FileDetails &file, bool updateShotCounts);
    [[nodiscard]] bool RemoveP1Files(const std::vector<P1FileDetails> &files);
    /// The lines that have a process database, by path. One without a row comes with name and sequence number alone.
    std::vector<P1FileDetails> ReadProcessedP1Files(QCType type);
    std::vector<P1FileDetails> ReadAllProcessedP1Files(bool includeCompare);
    /// Those of all comparisons. A second call opens only the databases that have changed.
    std::vector<QCComparedFiles> ReadComparedFiles();
    /// Those of the comparison that is stored for the first file; none without one.
    std::optional<QCComparedFiles> ReadComparedFiles(const P1FileDetails &file);
    /// Which of the two have another content than when they were compared. `findChange` gets 0 or 1, and asks
    /// `FindChange` for that file; where merely the time is another, that is stored.
    std::array<bool, 2> FindChanges(QCComparedFiles &files,
                                    const std::function<FileChange(std::size_t index)> &findChange);
    /// Where a file is now that a project has named before the survey moved.
    std::string FollowFile(std::string path);
    /// For a project that had its databases in `former` until now, if it wasn't those of another survey: those of older
    /// programs haven't noted where their paths hold. Call it before all others.
    [[nodiscard]] bool TakeFormerFolder(const std::string &former);
    /// What follows from the project's settings and preplot, for all rows. Opens every file.
    [[nodiscard]] bool UpdateLineDetails(const App::TarvomiProject &project);
    /// The shots of each day, from the line databases.
    [[nodiscard]] bool UpdateShotCounts();
    /// The same once `SaveLineDB` has stored these shots. Looks at no other line.
    [[nodiscard]] bool UpdateShotCounts(const P1FileDetails &file, const std::vector<QCProcessLineShot> &shots);

    /// @}
    /// @name Storing a line's results of one QC type
    /// @{

    /// Names and units of all series. Results take their units from there, else "Metres".
    [[nodiscard]] bool WriteSeriesTable(const std::string &gridUnit);
    /// What killed runs have left in the folder.
    void ClearAwayUnfinishedFiles();
    /// The file must have its `id`. Writes nothing yet.
    [[nodiscard]] bool OpenLineResults(const P1FileDetails &file, const P1FileDetails &secondFile,
                                       const QCProcessResults &results);
    [[nodiscard]] bool OpenLineResultsForFile(const P1FileDetails &file, const QCProcessResults &results);
    /// Shots may come in any order. A failure, here or of the opening, is told by the end of the save.
    void SaveShotData(const ProcessShotData &shot);
    void SaveShotDataBatch(const std::vector<ProcessShotData> &shots);
    /// Takes what it needs of the results, `shots` among it, and fills the process database on a thread of its own.
    /// A comparison also notes which versions of its files it has read.
    void BeginSaveProcessResults(const QCProcessResults &results, std::vector<QCProcessPlotResult> plotResults = {},
                                 const QCComparedFiles &comparedFiles = {});
    /// True once `EndSaveProcessResults` won't have to wait.
    bool WaitForSave(std::chrono::milliseconds timeout);
    int GetSavePercent() const;
    /// Lists plots and summaries in "qc.db" and gives the database its name. Closes the line, whatever the outcome.
    [[nodiscard]] bool EndSaveProcessResults();
    /// Begin and end in one, for few values.
    [[nodiscard]] bool SaveProcessResults(const QCProcessResults &results,
                                          std::vector<QCProcessPlotResult> plotResults = {});
    /// Stops the save within a moment, and leaves nothing of an open line behind.
    void DiscardLineResults();

    /// @}
    /// @name Reading results back
    /// @{

    /// Refreshes `file` from its row, and appends the plots of the summary's QC type.
    bool ReadLineSummary(P1FileDetails &file, QCResultsSummary &summary);
    /// Appends the names of the line's plots.
    bool ReadLinePlots(const P1FileDetails &file, QCType type, std::vector<std::string> &names);
    /// Everything of the selected plots and series; tells the observer.
    bool ReadSelectedPlotData(const P1FileDetails &file, QCType type, QCResultsPlotData &data, const QCMask &plotMask,
                              const QCMask &seriesMask);
    /// Everything but the points.
    bool ReadPlotData(const P1FileDetails &file, QCType type, QCResultsPlotData &data, const QCMask &seriesMask = {});
    /// After `ReadPlotData`: one plot, by its position, as the only entry of `data.points`.
    bool ReadPlotDataWithMask(const P1FileDetails &file, QCType type, QCResultsPlotData &data, int plotIndex,
                              const QCMask &seriesMask = {});

    /// @}
    /// @name Verdicts
    /// @{

    /// These two replace those that the line had. It must have results of the type.
    [[nodiscard]] bool SaveStatTestResults(const P1FileDetails &file, QCType type,
                                           const std::vector<QCProcessStatTestResult> &results,
                                           const std::vector<QCProcessStatTestSummary> &summaries);
    [[nodiscard]] bool SavePlotResults(const P1FileDetails &file, QCType type,
                                       const std::vector<QCProcessPlotResult> &results);
    bool ReadPlotResultDetails(const P1FileDetails &file, QCType type,
                               std::vector<QCProcessPlotResultDetails> &details);
    /// Summaries and results of these tests, in all lines.
    [[nodiscard]] bool DeleteStatTestSummaries(QCType type, const std::vector<int> &testIds);
    [[nodiscard]] bool DeleteLineStatTestSummaries(const P1FileDetails &file, const std::vector<int> &testIds);
    /// Summaries and results of all other tests: of all tests for an empty list.
    [[nodiscard]] bool PurgeStatTestResults(const std::vector<int> &testIdsToKeep);

    /// @}
    /// @name Positions and attributes
    /// @{

    /// Replaces the line database, also a namesake's.
    [[nodiscard]] bool SaveLineDB(const P1FileDetails &file, QCLineRows rows);
    bool ReadLineShots(const P1FileDetails &file, std::vector<QCProcessLineShot> &shots);
    bool ReadLineNodes(const P1FileDetails &file, std::vector<QCProcessLineNode> &nodes);
    /// By rising SP.
    bool ReadNodePositions(const P1FileDetails &file, const QCProcessLineNode &node,
                           std::vector<QCProcessLineNodePos> &positions);

    /// Replaces what `rows` says, and keeps a track below it. Rows without attributes add a track where there is none.
    [[nodiscard]] bool SaveLineAttributes(const P1FileDetails &file, const QCLineAttributeRows &rows);
    /// Those of all lines, by `idx`.
    bool ReadLineAttributes(std::vector<QCProcessLineAttribute> &attributes);
    /// These two come in shot order; the values are those of the vessel.
    bool ReadLineNodePositions(const P1FileDetails &file, NodeType nodeType,
                               std::vector<QCProcessLineAttributeReadNodePos> &positions);
    bool ReadLineAttributeValues(const P1FileDetails &file, int attributeId,
                                 std::vector<QCProcessLineAttributeReadValue> &values);
    /// Tells SQLite's planner how the tables have grown; quick.
    [[nodiscard]] bool OptimiseLineAttributesDB();

    /// @}
    /// @name Deleting
    /// Streamer depths take receiver depths along. The file's row and its statuses stay. What can be deleted is, also
    /// after a failure.
    /// @{

    [[nodiscard]] bool DeleteProcessResults(const P1FileDetails &file, QCType type);
    /// Also the results of namesakes, which the run will replace: their status of the type becomes 0, and their paths
    /// are appended for the log.
    [[nodiscard]] bool DeleteResultsForRun(const P1FileDetails &file, QCType type,
                                           std::vector<std::string> &replacedNamesakes);
    [[nodiscard]] bool DeleteProcessResultsOfLines(const std::vector<P1FileDetails> &files, QCType type);
    /// Of all checks, with line database and attributes; comparisons stay.
    [[nodiscard]] bool DeleteLineResults(const P1FileDetails &file);
    /// Those of acceptance tests.
    void DeleteTestReports(const P1FileDetails &file, QCType type);
    [[nodiscard]] bool DeleteLineDB(const P1FileDetails &file);
    [[nodiscard]] bool DeleteLineAttributes(const P1FileDetails &file);
    /// Of all lines; they are kept as "qc_line_attributes.bak.db".
    [[nodiscard]] bool ClearLineAttributesDB();
    [[nodiscard]] bool DeleteCompareDatabases(std::vector<std::string> &deletedPaths);

    /// @}

  private:
    struct OpenLine;
    /// What a database of Compare tells of its files.
    struct Comparison {
        FileStamp stamp; ///< of the database
        QCProcessP1File header;
        std::string writtenIn;
        std::optional<QCComparedFiles> versions; ///< without paths; none from older programs
    };

    /// Runs the work; a failure becomes `LastError` and false. Calls may be nested: the first failure counts for all.
    bool Try(const char *action, const std::string &path, const std::function<void()> &work);
    bool Together(const std::function<void()> &calls) { return Try("", {}, calls); }
    /// Gives "qc.db" in one state, with the paths of its files as they are now. Without one, `read` isn't called.
    bool ReadQCDB(const std::function<void(DB::QCDB &)> &read);
    /// In one transaction. Creates it where it is missing.
    bool WriteQCDB(const std::function<void(DB::QCDB &)> &write);
    /// Whose results a database holds; all that ask for that ask here. None in an emptied one. Raises.
    std::optional<QCProcessP1File> ReadHeader(DB::QCProcessDB &database);
    /// Null when there are none, or a namesake's. Raises.
    std::shared_ptr<DB::QCProcessDB> OpenResults(const P1FileDetails &file, QCType type);
    /// Fails when the file has none.
    bool ChangeResults(const P1FileDetails &file, QCType type, const std::function<void(DB::QCProcessDB &)> &change);
    /// As the disk has it, like the paths of watched files. Empty for one of another system.
    const std::string &RealFolder(const std::string &folder);
    const std::string &Folder() { return RealFolder(folder_); }
    std::vector<std::string> ReadFolders(DB::QCDB &database);
    std::string PlaceNow(const std::string &path, const std::string &writtenIn);
    std::string PathInFolder(const std::string &name) const;
    /// By path.
    std::map<std::string, FileStamp> ListProcessDatabases(QCType type) const;
    /// Nothing of an emptied database. This one raises.
    static std::optional<Comparison> ReadComparison(const std::string &path, const FileStamp &stamp);
    QCComparedFiles FilesOf(const Comparison &comparison);
    std::vector<P1FileDetails> MatchProcessP1Files(const std::vector<QCType> &types);
    void OnOpenLine(const std::function<void(OpenLine &)> &work);
    bool SaveNewTimes(const QCComparedFiles &files);
    /// The id of the file's row, also for a record that doesn't know it; 0 without one.
    int StoredId(const P1FileDetails &file);
    template <class Row, class Read> bool ReadFromLineDB(const P1FileDetails &file, std::vector<Row> &rows, Read read);
    template <class Row, class Read> bool ReadFromAttributesDB(std::vector<Row> &rows, Read read);
    bool DeleteStatTests(const std::vector<QCType> &types, const DB::SQLiteDBFilter &tests);
    bool DeleteResults(const P1FileDetails &file, QCType type, std::vector<std::string> *replacedNamesakes);
    void DeleteOutputs(const P1FileDetails &file, QCType type);
    void RemoveOutputs(const P1FileDetails &file, QCType type, const std::string &folder,
                       std::initializer_list<const char *> extensions);

    std::string folder_;
    std::map<std::string, std::string> realFolders_;
    std::optional<std::string> firstFolder_;        ///< of `ReadFolders`, once it was called; empty for none
    std::unique_ptr<SurveyPlaces> places_;          ///< read at most once a question
    std::map<std::string, Comparison> comparisons_; ///< by the path of the database
    std::string reportFolder_;
    std::string outputFolder_;
    QCResultsObserver *observer_ = nullptr;
    std::unique_ptr<OpenLine> line_;
    std::string lineError_; ///< why the line that was opened last can't be stored
    std::string lastError_;
    int tryDepth_ = 0;
};

} // namespace Domain
