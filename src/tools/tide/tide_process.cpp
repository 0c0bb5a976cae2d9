#include "tools/tide/tide_process.h"

#include "epsg/entities/entity_copier.h"
#include "tools/tide/tide_checks.h"
#include "tools/tide/tide_p111_processor.h"
#include "tools/tide/tide_p190_processor.h"

#include <utility>

namespace Domain {

TideProcess::TideProcess(TideParms parms, P1ReaderParms readerParms, std::vector<P1FileDetails> files)
    : P1LinesProcess(std::move(readerParms), std::move(files)), parms_(std::move(parms)),
      table_(parms_.TideData, parms_.DataByTime) {
    EPSG::EntityCopier copier;
    for (const EPSG::Entity **entity : {&parms_.ExistingVerticalCrs, &parms_.NewVerticalCrs}) {
        auto *crs = const_cast<EPSG::CoordRefSys *>(dynamic_cast<const EPSG::CoordRefSys *>(*entity)); // only read
        copier.Replace(crs);
        *entity = crs;
    }
    entities_ = std::move(copier.copies);
}

TideProcess::~TideProcess() = default;

void TideProcess::Begin() {
    P1LinesProcess::Begin();
    if (!IsFinished()) {
        LogInfo("");
        LogInfo("The following changes will be made to all files:");
        for (const std::string &comment : BuildTideComments(parms_)) {
            LogInfo(comment);
        }
        if (const std::string warning = SharedShotPointsWarning(parms_, Files()); !warning.empty()) {
            LogWarning(warning);
        }
    }
}

void TideProcess::BeginRun() {
    if (std::string messages; !ValidateTideParms(parms_, messages)) {
        AddError(messages);
    }
    App::OutputCheck check = CheckTideOutputs(parms_, Files(), GetOutputChoice().folder);
    for (const std::string &note : check.notes) {
        LogWarning(note);
    }
    AppendErrors(std::move(check.problems));
    outputPaths_ = std::move(check.outputs);
}

bool TideProcess::BeginLines(IP1Reader &reader, const P1Header &header) {
    const auto index = static_cast<std::size_t>(CurrentFileIndex());
    const DataFormat format = reader.GetGeneralInfo(false).dataFormat;
    if (static_cast<int>(format) != parms_.InputFormat) {
        return Fail("The file has another format than the first one: give it a run of its own.");
    }
    App::StreamWriter *const writer = output_.Begin(outputPaths_[index]);
    if (!writer) {
        return Fail(output_.ErrorText());
    }
    LogInfo("Output file: " + outputPaths_[index]);
    const TideFile file{parms_, table_, Files()[index], reader, *writer, *this, unitOfRun_, startTime_};
    if (format == DataFormat::P111) {
        processor_ = std::make_unique<TideP111Processor>(file);
    } else {
        processor_ = std::make_unique<TideP190Processor>(file);
    }
    if (parms_.apply_tidal_reduction && !parms_.DataByTime && reader.GetGeneralInfo(true).hasSeveralLines) {
        LogWarning("The file has several lines. Where their shot points repeat, the tide data give the same tides.");
    }
    processor_->WriteHeader(header.records);
    return true;
}

void TideProcess::EndStep() {
    processor_->Flush();
    if (!output_.IsGood()) {
        Fail(output_.ErrorText());
    }
}

bool TideProcess::EndFile(IP1Reader &) {
    for (const std::string &gap : processor_->Gaps()) {
        LogWarning(gap);
        NoteGap();
    }
    processor_->Finish();
    processor_.reset();
    return output_.Keep() || Fail(output_.ErrorText());
}

void TideProcess::DropFile() {
    processor_.reset();
    output_.TakeBack();
}

} // namespace Domain
