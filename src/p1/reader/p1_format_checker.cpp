#include "p1/reader/p1_format_checker.h"

#include "p1/p190/p190_format_checker.h"

namespace Domain {

std::unique_ptr<P1FormatChecker> CreateFormatChecker(DataFormat format, Px11Revision, const std::string &,
                                                     const P1FormatCheckParms &parms) {
    return format == DataFormat::P190 ? std::make_unique<P190FormatChecker>(parms) : nullptr;
}

} // namespace Domain
