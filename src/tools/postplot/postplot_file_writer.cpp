/*
 * Guards the calls of the writers: the hooks of a derived class run only while there is no error,
 * and a started file ends in either `EndFile` or `DropFile`.
 */
#include "tools/postplot/postplot_file_writer.h"

#include "p1/reader/p1_reader.h"

#include <utility>

namespace Domain {

PostplotFileWriter::PostplotFileWriter(std::string_view kindName, const PostplotProcessParms &parms,
                                       std::string outputPath)
    : parms_(parms), kindName_(kindName), outputPath_(std::move(outputPath)) {}

void PostplotFileWriter::CloseOutput() {
    if (!HasErrors()) {
        Close();
    }
}

bool PostplotShotWriter::StartFile(IP1Reader &reader) {
    lineName_ = reader.GetGeneralInfo(false).lineName;
    firstShot_ = true;
    shotsBeforeFile_ = shotCounter_;
    inFile_ = !HasErrors();
    return inFile_ && BeginFile(reader);
}

void PostplotShotWriter::ProcessShot(const P1Shot &shot, std::span<const NodeRecord> records) {
    if (HasErrors()) {
        return;
    }
    // `exchange` returns the old name, so the new one is already in place when `BeginShot` runs.
    lineChanged_ = std::exchange(lineName_, shot.GetLineName()) != shot.GetLineName();
    BeginShot(shot);
    for (const NodeRecord &one : records) {
        WriteRecord(*one.record, one.node);
    }
    firstShot_ = lineChanged_ = false;
    ++shotCounter_;
}

void PostplotShotWriter::FinishFile() {
    // Clearing `inFile_` first makes a second call, or `AbandonFile` after this, do nothing.
    if (std::exchange(inFile_, false) && !HasErrors()) {
        EndFile();
    }
}

void PostplotShotWriter::AbandonFile() {
    if (std::exchange(inFile_, false) && !HasErrors()) {
        // Shots of the failed input must not shift the label interval of the next.
        shotCounter_ = shotsBeforeFile_;
        DropFile();
    }
}

} // namespace Domain
