#pragma once

#include "project/qc_type_table.h"

#include <span>
#include <vector>

namespace Gui {

class QCModulePage;

struct QCPlotButton {
    const char *name;
    const char *caption;
    Domain::QCType type;
};

/// One check of the QC window.
struct QCModule {
    Domain::QCType type;
    const char *name; ///< begins the names of its controls
    const char *buttonName;
    void (*addControls)(QCModulePage &, Domain::QCParms &); ///< those that it doesn't share with the others
    Domain::QCType summaryType = Domain::QCType::None;
    std::vector<QCPlotButton> plots = {};

    const Domain::QCTypeInfo &Info() const { return Domain::QCInfo(type); }
    Domain::QCCheckOptions Options(Domain::QCParms &parms) const { return Info().options(parms); }
};

/// In the order of their buttons and pages.
std::span<const QCModule> QCModules();
bool IsAnyModuleOn(Domain::QCParms parms);

} // namespace Gui
