#pragma once

#include "foundation/app_types.h"

namespace Gui {

/// What the file lists of the tools differ in.
struct P1ListFrameParms {
    bool ShowFormat = false;
    bool ShowLineName = true;
    bool ShowSeq = true;
    bool ShowTimes = false; ///< the last time only together with `ShowLSP`
    bool ShowLSP = true;    ///< files are read to their ends for it
    bool ShowAzimuth = false;
    bool AcceptP111 = true;
    bool AcceptP190 = true;
    bool AcceptSPS = false;
    bool AcceptP294 = false;
    bool MultiSelect = true;
    bool AllowSPRange = false;
    bool AllowSetYear = false;
    bool SameFormatOnly = false;
    bool AssumeP190 = true; ///< of files that aren't recognised; otherwise the user is asked
    bool ShowQCStatus = false;
    bool AllowHeaderReference = false;
    bool ConfirmRemove = false;
    bool AllowMissingFiles = false;
    bool AllowSelectAll = true;
    App::SeqParms SeqParms; ///< for files that don't tell their sequence number
};

} // namespace Gui
