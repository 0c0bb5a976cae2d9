#pragma once

#include "p1/p1_header_record.h"
#include "p1/p1_shot.h"
#include "project/format_check_parms.h"
#include "px11/values/px11_revision.h"

#include <memory>
#include <string>
#include <vector>

namespace Domain {

/// Checks the lines of a file against its format while a reader reads them.
class P1FormatChecker {
  public:
    explicit P1FormatChecker(const P1FormatCheckParms &parms) : parms_(parms) {}
    virtual ~P1FormatChecker() = default;

    /// Findings go to the record's messages or stay in the checker.
    virtual void CheckHeaderRecord(P1HeaderRecord &record) = 0;
    virtual void CheckDataRecord(P1Record &record) = 0;
    virtual std::vector<std::string> GetHeaderMessages(const std::vector<P1HeaderRecord> &header) = 0;
    virtual void CheckShot(const P1Shot &shot) = 0;
    virtual std::vector<std::string> GetMissingRecordKinds() const = 0;

  protected:
    P1FormatCheckParms parms_;
};

/// Null for a format without a checker.
std::unique_ptr<P1FormatChecker> CreateFormatChecker(DataFormat format, Px11Revision revision,
                                                     const std::string &databasesFolder,
                                                     const P1FormatCheckParms &parms);

} // namespace Domain
