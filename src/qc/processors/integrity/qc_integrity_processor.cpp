/*
 * Runs the integrity check of a file and gathers its results in findings_. Initialise clears the
 * state of the previous file and checks what needs no pass over the shots, ProcessShot takes one
 * shot at a time, and Finalise adds what is known only at the end and gives the verdict;
 * WriteOutputs needs the finished findings. Format messages collect in formatExceptions_ and reach
 * findings_.format only in Finalise. The source tracker keeps errors of its own, which
 * CollectSourceTrackerErrors moves into findings_.sources after the steps that may add some.
 */
#include "qc/processors/integrity/qc_integrity_processor.h"

#include "foundation/text/number_text.h"
#include "p1/reader/p1_reader.h"
#include "qc/run/qc_file_writer.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>

namespace Domain {

using Utils::StrFormat;

bool QCIntegrityProcessor::Initialise(IP1Reader &reader) {
    findings_ = {};
    formatExceptions_ = {};
    layoutIsRight_ = false;
    previousSP_.reset();

    // Comes after the reset, since errors about the sequence itself already go into
    // findings_.sources.
    SetUpSources(reader.GetNodes());
    if (!reader.GetShotAtSP(File().GetFirstGoodSP())) {
        return Refuse("No shot records in file");
    }
    if (Parms().IsFormatCheckOn()) {
        CheckHeaderFormat(reader);
    }
    if (ComparesHeaders(Parms())) {
        CompareHeaders(reader);
    }
    // Only the pointer is kept and WriteOutputs uses it again, so the reader's database must live
    // until then.
    geodesy_ = reader.GetEPSGDB();
    findings_.geodesySummary = SummariseGeodesy(geodesy_);
    if (Expected().checkGeodesy) {
        findings_.geodesy = CheckEPSG(geodesy_, Parms().readerParms.DatabasesFolder);
    }
    return true;
}

void QCIntegrityProcessor::CheckHeaderFormat(IP1Reader &reader) {
    for (int place = 0; const P1HeaderRecord &record : reader.GetHeaderRecords()) {
        ++place;
        // A record without a line number of its own is named by its place among the header
        // records, counted from 1.
        formatExceptions_.AddLine(record.lineNumber > 0 ? record.lineNumber : place, record.text, record.messages);
    }
    for (std::string &message : reader.GetHeaderCheckMessages()) {
        formatExceptions_.Add(std::move(message));
    }
}

void QCIntegrityProcessor::CompareHeaders(IP1Reader &reader) {
    const std::string unreadable = "Unable to open header reference file, please check that it has not been moved or "
                                   "opened in another process.";
    // An unreadable reference is kept too: it isn't opened again and the warning comes once, but
    // the header findings of each file compared with it get the message.
    if (!reference_ && !reference_.emplace(Parms()).IsRead()) {
        AddWarning(unreadable);
    }
    findings_.header =
        reference_->IsRead() ? reference_->FindDifferences(reader.GetHeaderRecords()) : std::vector{unreadable};
}

void QCIntegrityProcessor::SetUpSources(const std::vector<P1Node> &nodes) {
    const bool byName = Expected().sourceSequenceMode == SourceSequenceMode::ShortName;
    std::vector<P1Node> sources;
    sourceIds_.clear();
    // The registry and sourceIds_ get the sources in the same order, so that CheckSources can use
    // the index from one in the other.
    for (const P1Node &node : nodes) {
        if (node.Is(NodeType::FiringSource)) {
            sources.push_back(node);
            sourceIds_.push_back(byName ? node.GetShortName() : std::to_string(node.GetSourceNumber()));
        }
    }
    sources_.emplace(sources);
    sourceTracker_.emplace(QCSourceTrackerParms{"Source out of sequence at SP"});
    sourceTracker_->SetSequence(Expected().sourceSequence, sourceIds_);
    CollectSourceTrackerErrors();
}

void QCIntegrityProcessor::ProcessShot(int shotIndex, const QCShot &shot) {
    const std::vector<P1Record> &records = shot.Whole().GetRecords();
    findings_.lastShotTime = shot.Whole().GetTimeText();
    if (shotIndex == 0) {
        findings_.firstShotTime = findings_.lastShotTime;
    }
    // The first shot has a setting of its own; the later ones are looked at only in a full check.
    if (shotIndex == 0 ? Parms().IsFirstShotFormatCheck() : Parms().IsFullFormatCheck()) {
        for (const P1Record &record : records) {
            formatExceptions_.AddLine(record.lineNumber, record.GetRecordIdText(), record.Extras().messages);
        }
    }
    const int vessels = static_cast<int>(std::ranges::count_if(shot.Others(), &P1Record::IsVessel));
    if (vessels != Expected().vessels) {
        findings_.vessels.Add(StrFormat("Shot: %d num vessels: %d", shot.GetSPNumber(), vessels));
    }
    CheckSources(shot);
    CheckReceivers(shot);
    CheckShotIncrement(shot.GetSPNumber());
}

void QCIntegrityProcessor::CheckSources(const QCShot &shot) {
    const int sp = shot.GetSPNumber();
    int count = 0;
    for (const P1Record *record : shot.Others()) {
        if (!record->IsFiringSource()) {
            continue;
        }
        // Counted even when the registry doesn't know the source, so that the number below is that
        // of the shot's records.
        ++count;
        if (const int index = sources_->GetNodeIndex(*record); index >= 0) {
            sourceTracker_->CheckShot(sp, sourceIds_[static_cast<std::size_t>(index)]);
            CollectSourceTrackerErrors();
        } else {
            findings_.sources.Add(StrFormat("Shot: %d the firing source: %s was not found in scan of file ", sp,
                                            record->GetShortName().c_str()));
        }
    }
    // A shot with two sources or none is an exception, unless no sequence is expected.
    if (count != 1 && !Expected().sourceSequence.empty()) {
        findings_.sources.Add(StrFormat("Shot: %d num sources: %d", sp, count));
    }
}

void QCIntegrityProcessor::CollectSourceTrackerErrors() {
    std::ranges::for_each(sourceTracker_->GetErrors(), [&](const auto &text) { findings_.sources.Add(text); });
    // Without this the next call would add the same errors again.
    sourceTracker_->ClearErrors();
}

void QCIntegrityProcessor::CheckReceivers(const QCShot &shot) {
    // Nearly all shots are such, and counting their millions of receivers once more would tell nothing new.
    const bool isLikeLayout = !shot.HasStrangers() && shot.Receivers().size() == shot.ReceiversBySlot().size();
    // A shot that departs from the layout is counted even after a right one, and a layout with
    // wrong numbers is counted and reported at each shot.
    if (isLikeLayout && layoutIsRight_) {
        return;
    }
    P1StreamerInfo info;
    for (const P1Record *receiver : shot.Receivers()) {
        info.AddRecord(*receiver);
    }
    const int sp = shot.GetSPNumber();
    bool isRight = info.GetStreamerCount() == Expected().streamers;
    if (!isRight) {
        findings_.streamers.Add(StrFormat("Shot: %d num streamers: %d", sp, info.GetStreamerCount()));
    }
    for (const int streamer : info.GetStreamerNumbers()) {
        if (const int count = info.GetReceiverCount(streamer);
            count != Expected().receiversPerStreamer && streamer >= 0) {
            isRight = false;
            findings_.receivers.Add(StrFormat("Shot: %d streamer: %s num receivers: %d", sp,
                                              info.GetStreamerName(streamer).c_str(), count));
        }
    }
    // Once set it stays so for the rest of the file: a later shot that differs is reported, but
    // doesn't make the regular ones be counted again.
    layoutIsRight_ = layoutIsRight_ || (isLikeLayout && isRight);
}

void QCIntegrityProcessor::CheckShotIncrement(int sp) {
    // The numbers may rise or fall. With an increment of 2, 1001 after 1003 passes, while 1007
    // after 1003 is reported as a gap. The subtraction is done in 64 bits because the difference
    // of two ints may not fit an int.
    if (previousSP_ && std::abs(std::int64_t{sp} - *previousSP_) != Expected().shotIncrement) {
        findings_.shots.Add(sp == *previousSP_ ? StrFormat("Duplicate shot number %d", sp)
                                               : StrFormat("Missing between shots %d and %d", *previousSP_, sp));
    }
    // Also set after an exception, so that a gap is reported once and the next step is measured
    // from its far side.
    previousSP_ = sp;
}

// The order matters: FinishLine may leave errors to collect, and CheckEndOfFile adds to
// formatExceptions_, so GetTexts has to follow it. The verdict comes last, over the complete
// lists.
QCStatus QCIntegrityProcessor::Finalise(IP1Reader &reader) {
    std::ranges::for_each(reader.GetShotsInfo().CheckTimeOrder(), [&](const auto &text) { findings_.shots.Add(text); });
    sourceTracker_->FinishLine();
    CollectSourceTrackerErrors();
    CheckEndOfFile(reader);
    findings_.format = formatExceptions_.GetTexts();
    return findings_.HasExceptions() ? QCStatus::Failed : QCStatus::Passed;
}

void QCIntegrityProcessor::CheckEndOfFile(IP1Reader &reader) {
    if (const auto kinds = reader.GetMissingRecordKinds(); Parms().IsFullFormatCheck() && !kinds.empty()) {
        std::string text = "Missing Mandatory Data Records:\n";
        for (const std::string &kind : kinds) {
            text += "   " + kind + "\n";
        }
        formatExceptions_.Add(std::move(text));
    }
    if (!File().HasLastGoodSP() && reader.GetStrayLineCount() > 1) { // one may be "EOF"
        formatExceptions_.Add("One or more lines not processed at end of file, possible blank lines or missing return "
                              "at end of last line\n");
    }
}

void QCIntegrityProcessor::WriteOutputs() {
    QCOutputs &outputs = Data().outputs;
    // The geodesy report is written whether or not the check against the reference is switched on.
    outputs.WriteReports(ReportPath(QCType::CRS), QCReportFormats::TextPdfAndHtml,
                         [this](App::ReportWriter &writer) { WriteGeodesyReport(writer, geodesy_, File().lineName); });
    outputs.WriteReports(
        ReportPath(GetQCType()), QCReportFormats::TextPdfAndHtml,
        [&](App::ReportWriter &writer) {
            WriteIntegrityReport(writer, findings_, File(), Parms(), [&] { return outputs.IsStopped(); });
        },
        GetQCType());

    const std::string shotReport = ShotReportPath(Parms().reportFolder);
    // The SPs are clamped to the range of an int, and the last value is true when there is any
    // source exception. A failed update becomes an error of the outputs and leaves the verdict as
    // it is.
    if (WriteShotReport(Parms().reportFolder,
                        {File().GetFileDisplayName(), GetLineName(), Utils::SaturatedToInt(GetFirstSP()),
                         Utils::SaturatedToInt(GetLastSP()), !findings_.sources.IsEmpty()})) {
        outputs.AddOutputFile(shotReport);
    } else {
        outputs.AddError("Unable to update the shot report: " + shotReport);
    }
}

} // namespace Domain
