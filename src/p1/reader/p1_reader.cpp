#include "p1/reader/p1_reader.h"

#include "p1/files/p1_file.h"
#include "p1/p190/p190_reader.h"

namespace Domain {

std::unique_ptr<IP1Reader> OpenP1Reader(const P1ReaderParms &parms, const std::string &fileName,
                                        EPSG::EPSG_DB *epsgDB) {
    if (fileName.empty()) {
        return nullptr;
    }
    const auto file = OpenP1File(fileName, false, DataFormat::P190);
    if (!file || file->GetDataFormat() != DataFormat::P190) {
        return nullptr;
    }
    // For an archive the path that was recognised is that of its first member.
    auto reader = std::make_unique<P190Reader>(file->GetFullPathName(), epsgDB);
    if (!reader->IsOpen()) {
        return nullptr;
    }
    reader->SetParms(parms);
    reader->GetGeneralInfo(true);
    return reader;
}

} // namespace Domain
