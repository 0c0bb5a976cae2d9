/*
 * Works through two lists of files pair by pair, a small step at a time. While no comparison is
 * open, Step tries the pair that index1_ and index2_ name; while one is open in pair_, Step lets
 * it do a piece of its work, or closes it when there is no more. The indexes stand still as long
 * as pair_ is set. ClosePair gathers the tables in summaries_, and End writes them to the user's
 * CSV file after closing a pair that is still open.
 */
#include "qc/compare/qc_compare_process.h"

#include "foundation/text/string_utils.h"
#include "qc/compare/file_pair_comparison.h"
#include "qc/run/qc_user_files.h"
#include "qc/store/qc_results.h"

#include <algorithm>
#include <utility>

namespace Domain {

namespace {

constexpr int Indent = 4;

} // namespace

bool LineNamesMatch(std::string_view name1, std::string_view name2, const QCCompareParms &parms) {
    const auto holdsKeyOf = [&parms](std::string_view name, std::string_view other) {
        const std::string_view key = parms.parseLineName ? Utils::SubText(other, std::max(parms.lineNameStart, 1) - 1,
                                                                          std::max(parms.lineNameLength, 0))
                                                         : other;
        // An empty key would be found in any name, so a file without a line name would match every
        // other.
        return !key.empty() && name.find(key) != std::string_view::npos;
    };
    // Both ways are needed: with start 3 and length 4, "AB1234P1" gives the key "1234", which
    // "XY-1234" holds, while the key of "XY-1234" is "-123", which "AB1234P1" lacks.
    return holdsKeyOf(name1, name2) || holdsKeyOf(name2, name1);
}

QCCompareProcess::QCCompareProcess(QCCompareProcessParms parms, P1ReaderParms readerParms)
    : parms_(std::move(parms)), readerParms_(std::move(readerParms)) {}

// Defined here since the header only declares FilePairComparison, and the unique_ptr needs the
// whole type to delete it.
QCCompareProcess::~QCCompareProcess() = default;

void QCCompareProcess::Begin() {
    tracker_.Start(static_cast<int>(parms_.files1.size()));
    // TryPair indexes both lists without a check, so neither may be empty once stepping starts.
    if (parms_.files1.empty() || parms_.files2.empty()) {
        SetFinished();
    }
}

void QCCompareProcess::Step() {
    if (!pair_) {
        TryPair();
    } else if (pair_->Step()) {
        tracker_.StartFile(static_cast<int>(index1_), 0, pair_->Size());
        tracker_.SetPosition(pair_->Position());
        SetPercent(tracker_.GetPercent());
        SetCurrentShot(pair_->CurrentSP());
    } else {
        ClosePair();
    }
    if (pair_) {
        return;
    }
    // The second list runs fastest: with 2 and 3 files the order is (0,0), (0,1), (0,2), (1,0) and
    // so on. After the last pair index1_ is past the end, so no Step may follow.
    if (++index2_ == parms_.files2.size()) {
        index2_ = 0;
        if (++index1_ == parms_.files1.size()) {
            SetFinished();
        }
    }
}

void QCCompareProcess::TryPair() {
    const P1FileDetails &file1 = parms_.files1[index1_];
    const P1FileDetails &file2 = parms_.files2[index2_];
    if (!LineNamesMatch(file1.lineName, file2.lineName, parms_.compareParms)) {
        return; // in silence: two lists of 400 files have 160,000 pairs
    }
    SetInputFile(static_cast<int>(index1_), file1.GetFullPathName());
    SetSecondFile(static_cast<int>(index2_), file2.GetFullPathName());
    Log().Info("Starting comparison.");
    Log().Info("");
    Log().Info("Checking input files:");
    Log().InfoLines({file1.GetFullPathName(), file2.GetFullPathName()}, Indent);
    Log().Info("Line names match, continuing with comparison.");
    // Noted before the comparison starts, so a file whose comparison fails still counts as matched
    // in LogFilesLeftOut.
    if (!matchedFiles_.insert(index1_).second) {
        Log().Warn("File 1 matches more than one file, and keeps the results of the last comparison only.");
    }
    SetDetailText(file1.lineName);
    pair_ = std::make_unique<FilePairComparison>(parms_, readerParms_, file1, file2, Log());
}

void QCCompareProcess::ClosePair() {
    // All that is wanted from the pair has to be taken before the reset, which also tells Step to
    // go on.
    storedPairs_ += pair_->IsStored() ? 1 : 0;
    summaries_.AddAll(pair_->Summary());
    Merge(*pair_, false);
    pair_.reset();
}

void QCCompareProcess::End() {
    if (pair_) {
        ClosePair();
    }
    SetPercent(100);
    WriteUserCsv();
    // A run that was stopped early hasn't tried all pairs, so it can't tell which files have no
    // partner.
    if (IsFinished()) {
        LogFilesLeftOut();
    }
    Log().Info("");
}

void QCCompareProcess::WriteUserCsv() {
    if (summaries_.IsEmpty()) {
        return;
    }
    std::vector<P1FileDetails> known; // it mustn't replace lines either that aren't part of this run
    static_cast<void>(QCResults(parms_.databaseFolder).ReadP1Files(known));
    std::vector<std::string> inputs;
    for (const auto *files : {&parms_.files1, &parms_.files2, &std::as_const(known)}) {
        for (const P1FileDetails &file : *files) {
            inputs.push_back(file.GetFullPathName());
        }
    }
    const QCUserFiles userFiles(parms_.compareParms, inputs);
    const QCUserFiles::File *csv = userFiles.Find(QCType::Compare, "csv");
    if (!csv) {
        return;
    }
    // A path with a problem is never written to, since the test for it comes first.
    if (csv->problem.empty() && summaries_.Write(csv->path)) {
        Log().Info("Output file: " + csv->path);
    } else {
        const std::string error = "Unable to save CSV file: " + (csv->problem.empty() ? csv->path : csv->problem);
        Log().Error(error);
        AddError(error);
    }
}

void QCCompareProcess::LogFilesLeftOut() {
    for (const auto *files : {&parms_.files1, &parms_.files2}) {
        for (const P1FileDetails &file : *files) {
            if (file.lineName.empty()) {
                Log().Warn("Not compared, since no line was found in it: " + file.GetFullPathName());
            }
        }
    }
    // One warning stands for all here, instead of one for each file of the first list.
    if (matchedFiles_.empty()) {
        Log().Warn("No matching lines found.\n\nCheck line name parsing columns or disable line name parsing.");
        return;
    }
    for (std::size_t index = 0; index < parms_.files1.size(); ++index) {
        if (const P1FileDetails &file = parms_.files1[index];
            !file.lineName.empty() && !matchedFiles_.contains(index)) {
            Log().Warn("Not compared, since no file of the second list has its line: " + file.GetFullPathName());
        }
    }
}

} // namespace Domain
