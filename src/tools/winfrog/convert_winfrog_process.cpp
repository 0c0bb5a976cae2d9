/*
 * Converts logs line by line into P1/90 files that begin with the lines of a chosen header file.
 * BeginRun reads that header and settles the output paths, on which BeginFile relies. BeginFile
 * also resets the builder, the line name and the tallies; ReadMore passes each line to
 * ConvertLine, which writes records and counts what it can't read. EndFile turns the counts into
 * warnings and keeps the output, while DropFile takes it back.
 */
#include "tools/winfrog/convert_winfrog_process.h"

#include "foundation/app_constants.h"
#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"
#include "tools/winfrog/winfrog_line.h"

#include <algorithm>
#include <array>
#include <utility>

namespace Domain {

namespace {

std::string LineNameOf(const WinFrogParms &parms, const std::string &path) {
    return parms.line_name_from_file_name ? parms.LineNameParms.Extract(Utils::ExtractFileName(path)) : parms.LineName;
}

} // namespace

App::OutputCheck CheckWinFrogOutputs(const WinFrogParms &parms, const std::vector<std::string> &paths,
                                     const std::string &folder) {
    std::vector<std::string> outputs;
    std::vector<std::string> lines;
    for (const std::string &path : paths) {
        lines.push_back(LineNameOf(parms, path));
        outputs.push_back(Utils::ExpandFullPath(Utils::ChangeFileExt(App::GetZipArchivePath(path), "p190")));
    }
    std::vector<std::string> inputs = paths;
    // The header file is checked as an input too, though it gets no entry among the outputs or
    // line names.
    inputs.push_back(parms.header_file_path);
    App::OutputCheck check = App::CheckOutputs(inputs, outputs, folder);
    check.lines = std::move(lines);
    return check;
}

ConvertWinFrogProcess::ConvertWinFrogProcess(WinFrogParms parms, std::vector<std::string> paths)
    : LineFilesProcess(std::move(paths)), parms_(std::move(parms)) {}

void ConvertWinFrogProcess::BeginRun() {
    header_ = ReadHeaderFile(parms_.header_file_path);
    if (!header_.error.empty()) {
        return AddError(Utils::ReplaceText(header_.error, "\n", " "));
    }
    if (header_.format != DataFormat::P190) {
        return AddError("The header file has no P1/90 header: " + parms_.header_file_path);
    }
    App::OutputCheck check = CheckWinFrogOutputs(parms_, Paths(), GetOutputChoice().folder);
    // BeginFile takes its path from here by FileIndex(), so there must be one entry for each
    // input, in the order of Paths(). The early returns above leave the list as it was.
    outputPaths_ = std::move(check.outputs);
    AppendErrors(std::move(check.problems));
    for (const std::string &note : check.notes) {
        LogWarning(note);
    }
}

std::string ConvertWinFrogProcess::UnableToOpenText(const std::string &path) const {
    return "Unable to open " + path + ", file will not be processed";
}

bool ConvertWinFrogProcess::BeginFile(App::IStreamSource &source) {
    source.SetHasLineBreaks();
    App::StreamWriter *file = output_.Begin(outputPaths_[FileIndex()]);
    if (!file) {
        return Fail(output_.ErrorText());
    }
    for (const P1HeaderRecord &line : header_.lines) {
        file->WriteLine(line.text);
    }
    // Without latitudes no reader could restore a subtracted 10,000,000.
    builder_ = MakeUkooaFileBuilder(UkooaFormat::P190, *file, {.NorthingMode = 1});
    lineName_ = Utils::ToAnsi(LineNameOf(parms_, Paths()[FileIndex()]));
    isFound_.assign(parms_.RecordSetups.size(), false);
    unreadableNumbers_ = unreadableDates_ = wholeNorthings_ = {};
    return true;
}

bool ConvertWinFrogProcess::ReadMore(App::IStreamSource &source) {
    std::string_view text;
    if (!source.ReadLineView(text)) {
        return false;
    }
    ConvertLine(text, source.LinesRead());
    // One check after the line covers all the records it wrote. A failed write ends the file with
    // an error, unlike the plain false at the end of the log.
    return output_.IsGood() || Fail(output_.ErrorText());
}

void ConvertWinFrogProcess::ConvertLine(std::string_view text, int lineNumber) {
    const WinFrogLine line(text);
    UkooaDataRecord record{.lineName = lineName_, .vesselId = '1', .pointNumber = line.PointNumber()};
    const bool hasTime = line.ParseDateTime(record.time);
    const auto countUnreadable = [&](double number) {
        if (number == App::NullValue) {
            unreadableNumbers_.Add(lineNumber);
        }
    };

    bool isUsed = false;
    // Records follow the order of the mapping, not of the log: rows A and B give A before B even
    // when the line holds B first. They share line name, point number and time; the rest is set
    // anew for each row.
    for (std::size_t row = 0; row < parms_.RecordSetups.size(); ++row) {
        const WinFrogRecordSetup &setup = parms_.RecordSetups[row];
        // The name was typed as UTF-8; logs mostly have 8-bit text.
        auto position = line.FindObject(Utils::ToAnsi(setup.RecordName));
        position = position ? position : line.FindObject(setup.RecordName);
        if (!position) {
            continue;
        }
        isFound_[row] = isUsed = true;
        std::ranges::for_each(std::array{position->easting, position->northing, position->depth}, countUnreadable);
        wholeNorthings_.Add(lineNumber, position->northing >= App::TenMillion);
        const bool hasPosition = position->easting != App::NullValue && position->northing != App::NullValue;
        record.recordCode = setup.RecordType;
        // If only the northing is unreadable, the easting is still passed on, but latitude and
        // longitude become null along with the northing.
        record.latitude = record.longitude = hasPosition ? 0 : App::NullValue;
        record.easting = position->easting;
        record.northing = position->northing;
        record.waterDepth = position->depth;
        builder_->WriteDataRecord(record);
    }
    // Point number and date count once for a line, however many objects it gave, and not at all
    // for lines without a mapped object.
    if (isUsed) {
        countUnreadable(record.pointNumber);
    }
    if (isUsed && !hasTime) {
        unreadableDates_.Add(lineNumber);
    }
}

bool ConvertWinFrogProcess::EndFile() {
    // A single object found once is enough for success; other rows without a match only give
    // warnings.
    if (std::ranges::count(isFound_, true) == 0) {
        return Fail("No data line: the file has no \"version=2\" record with an object of the record mapping.");
    }
    for (std::size_t row = 0; row < isFound_.size(); ++row) {
        if (!isFound_[row]) {
            LogWarning("The file has no object " + Utils::Quoted(parms_.RecordSetups[row].RecordName) + '.');
        }
    }
    WarnOf(unreadableNumbers_, "unreadable number", "unreadable numbers", "left blank");
    WarnOf(unreadableDates_, "unreadable date or time", "unreadable dates or times", "written as zeros");
    WarnOf(wholeNorthings_, "northing", "northings", "of 10,000,000 and more written without decimals");
    // The builder was made with the writer of output_, so it goes before that output is kept or,
    // in DropFile, taken back.
    builder_.reset();
    return output_.Keep() || Fail(output_.ErrorText());
}

void ConvertWinFrogProcess::WarnOf(const LineCount &tally, std::string_view singular, std::string_view plural,
                                   const std::string &outcome) {
    if (tally.count > 0) {
        LogWarning(Utils::FormatCount(tally.count, singular, plural) + ' ' + outcome + ", first in line " +
                   std::to_string(tally.firstLine) + '.');
    }
}

void ConvertWinFrogProcess::DropFile() {
    builder_.reset();
    output_.TakeBack();
}

} // namespace Domain
