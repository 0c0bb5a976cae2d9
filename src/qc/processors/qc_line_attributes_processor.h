#pragma once

#include "qc/run/qc_processor.h"
#include "qc/store/qc_line_records.h"

namespace Domain {

/// Keeps, for the map, the vessel's position at every so many shots with one value of each attribute that the other
/// checks have registered. A window stays open for as many shots as there are sources, so that each has fired in it.
class QCLineAttributesProcessor final : public QCProcessor {
  public:
    explicit QCLineAttributesProcessor(QCProcessData &processData) : QCProcessor(QCType::Attributes, processData) {}

    void PreShot(int shotIndex, const QCShot &shot) override;
    void PostShot(int shotIndex, const QCShot &shot) override;
    QCStatus Finalise(IP1Reader &) override { return QCStatus::Passed; }
    bool CommitResults(std::string &reason) override;

  private:
    bool Initialise(IP1Reader &reader) override;
    void ProcessShot(int, const QCShot &) override { ++windowShotCount_; }
    void AddPoint(int shotIndex, const QCShot &shot, const P1Record &vessel);

    QCLineAttributeRows rows_;
    std::string vessel_; ///< see `QCShot::FindVessel`
    int firingSourceCount_ = 0;
    int windowShotCount_ = 0;
};

} // namespace Domain
