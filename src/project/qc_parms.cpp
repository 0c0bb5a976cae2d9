/*
 * Clears the run flags through the type table, and answers how deep the format check goes; each
 * answer is no while integrity isn't run.
 */
#include "project/qc_parms.h"

#include "project/qc_type_table.h"

namespace Domain {

void QCParms::ClearRunFlags() {
    for (const QCTypeInfo &info : QCTypes) {
        // Types without options, such as Compare, have no flag here to clear.
        if (info.options && info.type != QCType::Attributes) {
            *info.options(*this).run = false;
        }
    }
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
