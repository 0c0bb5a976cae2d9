#pragma once

#include "foundation/app_types.h"
#include "foundation/ini/keyed_fields.h"
#include "project/reader_parms.h"

#include <string>

namespace Domain {

/// The import of a preplot file into the QC preplot database.
struct QCPreplotImportParms {
    std::string preplotFilePath; ///< should hold sail lines only
    int shotIncrement = 0;
    double shotIntervalDistance = 0; ///< between consecutive shot points, in the project's grid units
    App::SeqParms lineNumberParms;   ///< in the names of preplot lines
    bool hasOwnLineNumbers = false;  ///< the user has set them; else those of survey lines are proposed
    P1ReaderParms readerParms;
    bool operator==(const QCPreplotImportParms &) const = default;

    void Fields(auto &f) {
        f("preplot_file_path", preplotFilePath);
        f("sp_inc", shotIncrement);
        f("sp_interval_distance", shotIntervalDistance, App::Keyed::Decimals(3));
        f("line_num_start", lineNumberParms.start);
        f("line_num_len", lineNumberParms.length);
        f("line_num_from_right", lineNumberParms.fromRight);
        f("line_num_own", hasOwnLineNumbers);
    }
};

} // namespace Domain
