/*
 * Picks the checker for a file format. Only the P1/11 checker takes the revision and the databases
 * folder; formats other than P1/11 and P1/90 get null, which callers have to test for.
 */
#include "p1/reader/p1_format_checker.h"

#include "p1/p111/p111_format_checker.h"
#include "p1/p190/p190_format_checker.h"

namespace Domain {

std::unique_ptr<P1FormatChecker> CreateFormatChecker(DataFormat format, Px11Revision revision,
                                                     const std::string &databasesFolder,
                                                     const P1FormatCheckParms &parms) {
    if (format == DataFormat::P111) {
        return std::make_unique<P111FormatChecker>(databasesFolder, parms, revision);
    }
    return format == DataFormat::P190 ? std::make_unique<P190FormatChecker>(parms) : nullptr;
}

} // namespace Domain
