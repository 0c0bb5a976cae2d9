/*
 * Recognises the format of a file, creates the matching reader and hands it over with its
 * parameters set. Each failure on the way goes through `giveUp`, which stores the reason if the
 * caller asked for one and returns null.
 */
#include "p1/reader/p1_reader.h"

#include "p1/files/p1_file.h"
#include "p1/p111/p111_reader.h"
#include "p1/p190/p190_reader.h"

namespace Domain {

std::unique_ptr<IP1Reader> OpenP1Reader(const P1ReaderParms &parms, const std::string &fileName, std::string *reason) {
    const auto giveUp = [&](const std::string &text) {
        if (reason) {
            *reason = text;
        }
        return nullptr;
    };
    if (fileName.empty()) {
        return giveUp("No file given");
    }
    const auto file = OpenP1File(fileName, false, DataFormat::P190);
    if (!file || !IsP1DataFormat(file->GetDataFormat())) {
        return giveUp(fileName + ": this is no P1 file");
    }
    const std::string path = file->GetFullPathName(); // of an archive the member that was recognised
    std::unique_ptr<IP1Reader> reader;
    if (file->GetDataFormat() == DataFormat::P111) {
        reader = std::make_unique<P111Reader>(path);
    } else {
        // Whatever else `IsP1DataFormat` accepts goes to the P1/90 reader.
        reader = std::make_unique<P190Reader>(path);
    }
    if (!reader->IsOpen()) {
        return giveUp(reader->ErrorText());
    }
    reader->SetParms(parms);
    // The result isn't needed here: in `P1ReaderBase` this call runs the first scan and keeps what
    // it finds. The parameters are set before it.
    reader->GetGeneralInfo(false);
    return reader;
}

} // namespace Domain
