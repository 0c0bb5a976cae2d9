#pragma once

#include "gui/file_list/p1_list_frame_parms.h"
#include "p1/files/p1_file_details.h"

#include <functional>
#include <string>
#include <vector>

namespace Gui {

/// Every column that a list of P1 files can have. Project files store by its number which one QC sorts by: a column put
/// before the statuses would shift theirs.
enum class P1ListColumn {
    File = 0,
    Format = 1,
    LineName = 2,
    Seq = 3,
    FSP = 4,
    FST = 5,
    LSP = 6,
    LST = 7,
    Azimuth = 8,
    Modified = 9,
    Size = 10,
    FirstStatus = 11 ///< from here on one for each QC type with a status, in the order of `QCTypes`
};

struct P1ListColumnInfo {
    P1ListColumn column;
    const char *caption;
    int width;          ///< pixels at least; 0 takes what the others leave
    std::string sample; ///< a long text that should fit
    bool alignRight;
    bool (*isShown)(const P1ListFrameParms &parms);
    std::string (*text)(const Domain::P1FileDetails &file);
    /// `middle` is that of the files' times: those without a year need it.
    std::function<bool(const Domain::P1FileDetails &a, const Domain::P1FileDetails &b, App::DateTime middle)> isBefore;
    Domain::QCType status; ///< of the columns that show one in place of a text; else `None`
};

/// In the order in which lists show them.
const std::vector<P1ListColumnInfo> &P1ListColumns();
const P1ListColumnInfo &InfoOf(P1ListColumn column);

} // namespace Gui
