#pragma once

#include "p1/files/p1_file_details.h"
#include "project/qc_parms.h"
#include "qc/processors/integrity/exception_list.h"
#include "qc/processors/integrity/line_geodesy.h"

#include <functional>
#include <string>
#include <vector>

namespace Domain {

/// What the integrity check has found in one file: a list of exceptions for each section of its report, and what the
/// report tells before them.
struct IntegrityFindings {
    std::vector<std::string> format;
    std::vector<std::string> header;
    GeodesyFindings geodesy;
    ExceptionList vessels;
    ExceptionList streamers;
    ExceptionList receivers;
    ExceptionList sources;
    ExceptionList shots;

    std::string firstShotTime;
    std::string lastShotTime;
    std::vector<std::string> geodesySummary;

    bool HasExceptions() const;
};

/// It is switched on, and has a file to compare with.
bool ComparesHeaders(const QCParms &parms);

/// The exceptions may fill thousands of pages: `isStopped` is asked before each, and leaves the rest out.
void WriteIntegrityReport(App::ReportWriter &writer, const IntegrityFindings &findings, const P1FileDetails &file,
                          const QCParms &parms, const std::function<bool()> &isStopped);

} // namespace Domain
