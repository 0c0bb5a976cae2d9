#include "project/qc_parms.h"

namespace Domain {

void QCParms::ClearRunFlags() {
    integrity.run = false;
    offsets.run = false;
    nodes.run = false;
    streamerDepths.run = false;
    rxInterval.run = false;
    feather.run = false;
}

bool QCParms::IsFormatCheckOn() const { return integrity.run && integrity.formatCheck.level != FormatCheckLevel::None; }

bool QCParms::IsFirstShotFormatCheck() const {
    return IsFullFormatCheck() ||
           (integrity.run && integrity.formatCheck.level == FormatCheckLevel::HeaderAndFirstShot);
}

bool QCParms::IsFullFormatCheck() const {
    return integrity.run && integrity.formatCheck.level == FormatCheckLevel::Full;
}

} // namespace Domain
