/*
 * Cuts a list of files in two by a polygon and writes the log and the optional report. Initialise
 * repeats the plan that the form has checked and keeps its output paths, the prepared polygon and
 * the report writer, which FileWork then uses for one file after another. For each file, BeginFile
 * opens the input and outputs, StepFile advances the processor, and EndFile checks the shots
 * before it commits the outputs and reports the lines. Finish closes the report if at least one
 * file was completed.
 */
#include "tools/split/split_files_process.h"

#include "foundation/files/paths.h"
#include "foundation/streams/stream_writer.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "tools/split/split_file_processor_p111.h"
#include "tools/split/split_file_processor_p190.h"
#include "tools/split/split_file_processor_p294.h"

#include <algorithm>
#include <stdexcept>

namespace Domain {

namespace {

std::unique_ptr<SplitFileProcessor> CreateProcessor(const SplitJob &job) {
    switch (job.input.dataFormat) {
    case DataFormat::P190:
        return std::make_unique<SplitFileProcessorP190>(job);
    case DataFormat::P111:
        return std::make_unique<SplitFileProcessorP111>(job);
    case DataFormat::P294:
        return std::make_unique<SplitFileProcessorP294>(job);
    default:
        throw std::runtime_error("Only P1/90, P1/11 and P2/94 files can be split by location.");
    }
}

} // namespace

class SplitFilesProcess::FileWork final : public App::SingleFileProcess {
  public:
    explicit FileWork(SplitFilesProcess &run) : run_(run) {}

    bool BeginFile() override {
        const SplitFilesProcessParms &parms = run_.parms_;
        const P1FileDetails &input = run_.CurrentFile();
        const auto index = static_cast<std::size_t>(run_.CurrentFileIndex());
        LogInfo("\nProcessing " + input.GetFileDisplayName());
        // The plan lists two paths per file, inside first, so the third file (index 2) has 4 and
        // 5. A report-only run plans no data files; there the bare names serve for the log lines.
        const auto pathOf = [&](std::size_t side, const std::string &modifier) {
            return parms.ReportOnly ? SplitOutputName(input, modifier) : run_.outputPaths_[2 * index + side];
        };
        auto outputs = std::make_unique<SplitOutputs>(pathOf(0, parms.InsideName), pathOf(1, parms.OutsideName),
                                                      parms.ReportOnly, run_.GetOutputChoice());
        auto processor = CreateProcessor(
            {parms, *run_.polygon_, input, *outputs, [this](const std::string &text) { LogInfo(text); }});
        processor->Open();
        SetFileSize(processor->GetFileSize());
        SetDetailText(input.lineName);
        // Handed to the members only after Open has succeeded. The processor refers to the outputs
        // object itself, which stays in place when its unique_ptr is moved.
        outputs_ = std::move(outputs);
        processor_ = std::move(processor);
        return true;
    }

    void StepFile() override {
        processor_->Step();
        SetFinished(processor_->IsFinished());
        SetPosition(processor_->GetFilePosition());
        SetCurrentShot(processor_->GetCurrentSP());
        // Until the processor has found a line, the name from the file details set in BeginFile
        // stays.
        if (!processor_->Lines().empty()) {
            SetDetailText(processor_->Lines().back().name);
        }
    }

    std::vector<App::IInputFile *> Inputs() override { return processor_->Inputs(); }

    void EndFile() override {
        // Moved to locals so that both are released however this method ends, even by an
        // exception. Locals go in reverse order, so the processor is destroyed before the outputs
        // it refers to.
        const auto outputs = std::move(outputs_);
        const auto processor = std::move(processor_);
        if (!IsFinished() || Failed()) {
            return;
        }
        std::vector<SplitLine> lines = processor->Lines();
        // Has to come before Commit: it throws for a file without any tested shot, and the outputs
        // of that file must not be committed.
        CheckShots(lines, processor->Warnings());
        outputs->Commit();
        // A file in which no line was found still gets one entry, an empty one, in the log and
        // report.
        lines.resize(std::max<std::size_t>(lines.size(), 1));
        for (const SplitLine &line : lines) {
            if (lines.size() > 1) {
                LogInfo("Line " + line.name);
            }
            ReportLine(line, *outputs);
        }
    }

  private:
    /// Logs what has not been tested, and fails a file of which nothing has.
    void CheckShots(const std::vector<SplitLine> &lines, std::vector<std::string> warnings) {
        int tested = 0;
        int untested = 0;
        for (const SplitLine &line : lines) {
            tested += line.inside.ShotCount() + line.outside.ShotCount();
            untested += line.untested.ShotCount();
            // The text may be empty; the loop below skips such entries.
            warnings.push_back(UntestedShotsWarning(line));
        }
        if (tested + untested == 0) {
            warnings.emplace_back("No shots found.");
        }
        for (const std::string &warning : warnings) {
            if (!warning.empty()) {
                LogWarning("Warning: " + warning); // this log has no level tags
            }
        }
        // With 0 tested and 40 untested shots the file fails, since the wrong record or position
        // was probably chosen. With 0 and 0 it only gets the warning above, and with 1 and 39 it
        // passes.
        if (tested == 0 && untested > 0) {
            const bool isP2 = run_.CurrentFile().dataFormat == DataFormat::P294;
            throw std::runtime_error(
                std::string("No shot has a position to test. Check the log, and the choice under ") +
                (isP2 ? "\"Use P2 Position\"." : "\"Use P1 Record\"."));
        }
    }

    void ReportLine(const SplitLine &line, const SplitOutputs &outputs) {
        for (const std::string &text : LogLinesOf(line, Utils::ExtractFileName(outputs.Path(Sides::Inside)),
                                                  Utils::ExtractFileName(outputs.Path(Sides::Outside)))) {
            LogInfo(text);
        }
        if (run_.report_) {
            for (const std::string &row : ReportRowsOf(line, run_.parms_)) {
                run_.report_->WriteLine(row);
            }
        }
    }

    SplitFilesProcess &run_;
    std::unique_ptr<SplitOutputs> outputs_;
    std::unique_ptr<SplitFileProcessor> processor_;
};

SplitFilesProcess::SplitFilesProcess(SplitFilesProcessParms parms)
    : MultiFileProcess(std::make_unique<FileWork>(*this)), parms_(std::move(parms)) {}

SplitFilesProcess::~SplitFilesProcess() = default;

int SplitFilesProcess::FileCount() const { return static_cast<int>(parms_.Files.size()); }

std::string SplitFilesProcess::InputFileName(int index) const {
    return index >= 0 && index < FileCount() ? parms_.Files[static_cast<std::size_t>(index)].GetFileDisplayName() : "";
}

// Returning false ends the run before the first file, either for want of files or because the plan
// found problems.
bool SplitFilesProcess::Initialise() {
    LogInfo("");
    if (FileCount() == 0) {
        LogInfo("No files to process.");
        return false;
    }
    // Planned anew with the folder of the output choice, because the files on disk may have
    // changed since the form's check.
    SplitPlan plan = PlanSplit(parms_, GetOutputChoice().folder);
    AppendErrors(std::move(plan.check.problems));
    if (HasErrors()) {
        return false;
    }
    outputPaths_ = std::move(plan.check.outputs);
    // Also marks the run as started, which Finish looks at.
    polygon_.emplace(plan.gridPolygon);

    // The same lines head both the log and the report.
    std::vector<std::string> polygonLines = {"Polygon: " + parms_.PolyfileParms.DataFilePath};
    for (const auto &ring : plan.gridPolygon) {
        for (const App::Coord2D &node : ring) {
            polygonLines.push_back(Utils::StrFormat("%11.3fE %11.3fN", node.x, node.y));
        }
    }
    polygonLines.emplace_back();
    WriteLogHeader(polygonLines);
    for (const std::string &note : plan.check.notes) {
        LogWarning("Warning: " + note);
    }
    if (!parms_.ReportFile.empty()) {
        OpenReport(polygonLines);
    }
    LogInfo("Starting file processing.");
    return true;
}

void SplitFilesProcess::WriteLogHeader(const std::vector<std::string> &polygonLines) {
    if (!parms_.ProjectionError.empty()) {
        LogWarning(parms_.ProjectionError);
    }
    if (!parms_.CRSName.empty()) {
        LogInfo("Projected CRS: " + parms_.CRSName);
        LogInfo("");
    }
    for (const std::string &line : polygonLines) {
        LogInfo(line);
    }
    for (const std::string &message : parms_.PolygonMessages) {
        LogWarning("Warning: polygon: " + message);
    }
    if (parms_.ReportOnly) {
        LogInfo("Report only - no data file output");
    } else {
        LogInfo("Lines inside polygon are suffixed " + parms_.InsideName);
        LogInfo("Lines outside polygon are suffixed " + parms_.OutsideName);
    }
    LogInfo("");
}

void SplitFilesProcess::OpenReport(const std::vector<std::string> &polygonLines) {
    // PlanSplit appends the report after all data files, so it is the last path.
    const std::string &path = outputPaths_.back();
    const std::string obstacle = GetOutputChoice().FindObstacle(path);
    // With an obstacle no writer is made, so the file there is left untouched and the obstacle
    // itself becomes the error text.
    auto report = obstacle.empty() ? App::CreateTextStreamWriter(path) : nullptr;
    if (!report || report->HasErrors()) {
        AddError("Cannot open report file: " + (report ? report->GetErrors().front() : obstacle));
        LogError(GetErrors().back());
        return;
    }
    for (const std::string &line : polygonLines) {
        report->WriteLine(line);
    }
    report->WriteLine(ReportHeading(parms_));
    // Set only when the heading could go to an open writer; ReportLine takes null as "no report".
    report_ = std::move(report);
}

void SplitFilesProcess::Finish() {
    // Without a completed file the writer is dropped without Close. Moving it out first releases
    // it in either case.
    if (const auto report = std::move(report_); report && FilesCompleted() > 0 && !report->Close()) {
        AppendErrors(report->GetErrors());
    }
    // A run that ended for want of files has neither a polygon nor errors, and so logs no outcome.
    if (polygon_ || HasErrors()) {
        LogInfo("");
        LogOutcome("All processing complete.");
        LogInfo("");
    }
}

} // namespace Domain
