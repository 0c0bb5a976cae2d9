#include "p1/edit/stamped_header.h"

#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "foundation/text/string_utils.h"
#include "px11/file_stamps.h"

namespace Domain {

std::vector<std::string> StampedHeader(DataFormat format, const std::vector<P1HeaderRecord> &header,
                                       const HeaderStamp &stamp) {
    const bool isP111 = format == DataFormat::P111;
    const std::string outputName = Utils::ExtractFileName(stamp.outputPath);
    std::vector<std::string> lines;
    for (const P1HeaderRecord &record : header) {
        lines.push_back(isP111 ? RestampFileIdentificationRecord(record.text, outputName, stamp.time) : record.text);
    }
    if (!isP111) {
        lines.push_back(Utils::PadText("H2600 " + MakeFileWrittenByComment(stamp.module, true, stamp.time), 80));
        return lines;
    }
    lines.push_back("H1,0,1,0,Processing Details," +
                    MakeFileWrittenByComment(stamp.module, stamp.p111TimeWithColon, stamp.time));
    for (const std::string &path : stamp.inputPaths) {
        const bool isMemberAlone = App::IsZipPath(path) && !stamp.namesArchives;
        const std::string name =
            isMemberAlone ? Utils::ExtractFileName(App::GetZipMemberName(path)) : App::GetZipDisplayName(path);
        lines.push_back("H1,0,2,0,Original File,2," + Utils::EncodeUnicodeEscapes(name) + ",,");
    }
    return lines;
}

} // namespace Domain
