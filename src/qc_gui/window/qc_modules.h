#pragma once

#include "project/qc_parms.h"

#include <span>
#include <vector>

namespace Gui {

class QCModulePage;

/// What all modules have among the parameters; null where one has no such thing.
struct QCModuleFields {
    bool *run;
    bool *autoName = nullptr;
    std::string *outputFile = nullptr;
    bool *acceptanceTests = nullptr;
};

struct QCPlotButton {
    const char *name;
    const char *caption;
    Domain::QCType type;
};

/// One check of the QC window.
struct QCModule {
    Domain::QCType type;
    const char *name; ///< begins the names of its controls
    const char *caption;
    const char *buttonName;
    QCModuleFields (*fields)(Domain::QCParms &);
    void (*addControls)(QCModulePage &, Domain::QCParms &); ///< those that it doesn't share with the others
    Domain::QCType summaryType = Domain::QCType::None;
    bool hasReport = false;
    std::vector<QCPlotButton> plots = {};
    const char *csvWord = nullptr;   ///< in the question before its CSV file is replaced; null to ask none
    const char *testsWord = nullptr; ///< in the warning about a missing set of acceptance tests
};

/// In the order of their buttons and pages.
std::span<const QCModule> QCModules();
bool IsAnyModuleOn(Domain::QCParms parms);

} // namespace Gui
