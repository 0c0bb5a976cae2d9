#pragma once

#include "p1/p1_node_registry.h"
#include "qc/processors/integrity/format_exceptions.h"
#include "qc/processors/integrity/integrity_report.h"
#include "qc/processors/integrity/reference_header.h"
#include "qc/run/qc_processor.h"
#include "qc/run/qc_source_tracker.h"

#include <optional>
#include <string>
#include <vector>

namespace Domain {

/// Checks that a file is complete and in order: its format, its header and geodesy against their references, at each
/// shot the numbers of vessels, streamers and receivers, the turn of the sources and the step of the SP. It stores
/// nothing but its verdict; what it finds is in its reports.
class QCIntegrityProcessor final : public QCProcessor {
  public:
    explicit QCIntegrityProcessor(QCProcessData &processData) : QCProcessor(QCType::Integrity, processData) {}

    QCStatus Finalise(IP1Reader &reader) override;
    void WriteOutputs() override;

  private:
    bool Initialise(IP1Reader &reader) override;
    void CheckHeaderFormat(IP1Reader &reader);
    void CompareHeaders(IP1Reader &reader);
    void SetUpSources(const std::vector<P1Node> &nodes);

    void ProcessShot(int shotIndex, const QCShot &shot) override;
    void CheckSources(const QCShot &shot);
    void CollectSourceTrackerErrors();
    void CheckReceivers(const QCShot &shot);
    void CheckShotIncrement(int sp);

    void CheckEndOfFile(IP1Reader &reader);
    const QCIntegrityParms &Expected() const { return Parms().integrity; }

    std::optional<ReferenceHeader> reference_; ///< read once, for the first file of the run

    IntegrityFindings findings_;
    FormatExceptions formatExceptions_;
    EPSG::EPSG_DB *geodesy_ = nullptr; ///< the reader's
    std::optional<P1NodeRegistry> sources_;
    std::vector<std::string> sourceIds_; ///< by their place in that registry
    std::optional<QCSourceTracker> sourceTracker_;
    bool layoutIsRight_ = false; ///< a shot has had just the receivers of the line's layout, in the expected numbers
    std::optional<int> previousSP_;
};

} // namespace Domain
