/*
 * Carries one check through a file: it clears what the last file left, records SP and time of a
 * shot before the subclass sees it, and hands results to stores that save in the background.
 * OpenResults adds a store, SaveShotData and StoreResults feed the newest one, and CommitResults
 * ends the saves once the run has waited for them. Errors and warnings gather in the base class,
 * where the helpers pair them with the value that the subclass returns.
 */
#include "qc/run/qc_processor.h"

#include "foundation/text/first_names.h"
#include "project/qc_type_table.h"
#include "qc/run/qc_file_writer.h"
#include "qc/store/qc_results.h"

#include <algorithm>
#include <utility>

namespace Domain {

QCProcessor::QCProcessor(QCType type, QCProcessData &processData) : type_(type), processData_(processData) {}

QCProcessor::~QCProcessor() = default;

bool QCProcessor::HasAcceptanceTests() const {
    QCParms parms = Parms(); // the options are those of a record that may change
    // A type may have no such option, in which case the pointer is null.
    const bool *tests = QCInfo(type_).options(parms).acceptanceTests;
    return tests && *tests;
}

bool QCProcessor::BeginFile(const P1FileDetails &file, IP1Reader &reader) {
    // What the last file left goes before Initialise, which opens the stores of this one and may
    // already add errors.
    Clear();
    DiscardResults();
    file_ = file;
    shotTimes_.clear();
    firstSP_ = lastSP_ = -1;
    waypoints_ = {};
    processData_.attributes.BeginCheck(type_);
    return Initialise(reader);
}

void QCProcessor::HandleShot(int shotIndex, const QCShot &shot) {
    lastSP_ = shot.GetSP();
    if (shotTimes_.empty()) {
        firstSP_ = lastSP_;
    }
    // The time before is passed along as a pointer into the vector; it is used before push_back
    // can move the elements.
    shotTimes_.push_back(shot.GetShotTime(shotTimes_.empty() ? nullptr : &shotTimes_.back()));
    ProcessShot(shotIndex, shot);
}

bool QCProcessor::WaitForSave(std::chrono::milliseconds timeout) {
    // Each store gets the full timeout in turn, and the first that isn't through ends the wait.
    return std::ranges::all_of(stores_, [timeout](const auto &store) { return store->WaitForSave(timeout); });
}

int QCProcessor::GetSavePercent() const {
    // The slowest store counts: 40 and 90 give 40, and no store gives 100.
    int percent = 100;
    for (const auto &store : stores_) {
        percent = std::min(percent, store->GetSavePercent());
    }
    return percent;
}

bool QCProcessor::CommitResults(std::string &reason) {
    // The stores leave the member first, so a failure drops the rest uncommitted and a second call
    // has nothing to end.
    for (const auto &store : std::exchange(stores_, {})) {
        if (!store->EndSaveProcessResults()) {
            reason = store->LastError();
            return false;
        }
    }
    return true;
}

void QCProcessor::DiscardResults() { stores_.clear(); }

bool QCProcessor::Refuse(std::string reason) {
    AddError(std::move(reason));
    return false;
}

QCStatus QCProcessor::MeasuredNothing(std::string reason) {
    AddError(std::move(reason));
    return QCStatus::CouldNotRun;
}

std::vector<std::string> QCProcessor::UnmeasuredItems(const QCProcessResults &results) {
    std::vector<std::string> unmeasured;
    const std::vector<std::string> names = results.GetItemNames();
    for (std::size_t i = 0; i < names.size(); ++i) {
        // One series with a value is enough for an item to count as measured.
        if (std::ranges::none_of(results.GetItemStats(static_cast<int>(i)), &Utils::SeriesStats::HasValues)) {
            unmeasured.push_back(names[i]);
        }
    }
    return unmeasured;
}

QCStatus QCProcessor::JudgeMeasured(const QCProcessResults &results, std::vector<std::string> missingNodes) {
    // Results without items come out here too, since 0 equals 0.
    if (std::vector<std::string> unmeasured = UnmeasuredItems(results); std::ssize(unmeasured) == results.ItemCount()) {
        return MeasuredNothing("No shot of the line gives the positions for " +
                               Utils::FirstNames(std::move(unmeasured)));
    }
    if (!missingNodes.empty()) {
        AddWarning("No shot gives a position of " + Utils::FirstNames(std::move(missingNodes)));
    }
    return QCStatus::Passed;
}

QCStatus QCProcessor::FailForLateReceivers(QCStatus verdict) {
    const std::string text = processData_.lateReceivers.Text();
    if (text.empty()) {
        return verdict;
    }
    AddError(text);
    return QCStatus::Failed;
}

bool QCProcessor::SetUpProjection(IP1Reader &reader) {
    std::string reason;
    return processData_.InitialiseProjection(reader, reason) || Refuse(reason);
}

bool QCProcessor::SetUpWaypoints(IP1Reader &reader, const WaypointParms &parms) {
    std::string warning;
    const bool found = waypoints_.LoadWaypoints(processData_, reader, parms, warning);
    if (!warning.empty()) {
        AddWarning(warning);
    }
    return found;
}

void QCProcessor::OpenResults(const QCProcessResults &results) {
    stores_.push_back(std::make_unique<QCResults>(Parms().databaseFolder));
    static_cast<void>(stores_.back()->OpenLineResultsForFile(file_, results)); // the end of the save fails, too
}

void QCProcessor::SaveShotData(const ProcessShotData &values) { stores_.back()->SaveShotData(values); }

void QCProcessor::StoreResults(QCProcessResults &results, std::vector<QCProcessPlotResult> plotResults) {
    // A list of shots that the check made itself is kept.
    if (results.shots.empty()) {
        results.shots = shotTimes_;
    }
    stores_.back()->BeginSaveProcessResults(results, std::move(plotResults));
}

std::string QCProcessor::CsvPath() const { return QCOutputFileName(file_, type_, Parms().outputFolder, "csv"); }

std::string QCProcessor::ReportPath(QCType type) const {
    return QCOutputFileName(file_, type, Parms().reportFolder, "txt");
}

void QCProcessor::WriteSummaryCsv(const QCProcessResults &results, const NamePair &columns,
                                  const std::vector<NamePair> &rowNames) {
    QCFileWriter csv;
    csv.AddSummaryHeader(columns.first, columns.second, results.SeriesNames(), GetLineName(), ShotCount());
    const std::vector<std::string> itemNames = results.GetItemNames();
    for (std::size_t i = 0; i < itemNames.size(); ++i) {
        // With three items and one pair in rowNames, the first row takes the pair and the other
        // two their item names with an empty second column.
        const NamePair names = i < rowNames.size() ? rowNames[i] : NamePair(itemNames[i], "");
        csv.AddSummaryRow(names.first, names.second, results.GetItemStats(static_cast<int>(i)));
    }
    csv.AddSummaryTotals();
    processData_.outputs.WriteCsv(csv, CsvPath(), type_);
}

} // namespace Domain
