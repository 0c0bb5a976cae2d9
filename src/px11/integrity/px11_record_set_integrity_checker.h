#pragma once

#include "px11/header.h"
#include "px11/integrity/px11_integrity_error_handler.h"

namespace Domain {

namespace Px11 {
struct HC_CoordinateTransformationImplicitIdentification;
}

/// Checks that each CRS and each transformation of a header is defined by the records that its type or method takes,
/// no more and no fewer. Records of the second header count too.
class Px11RecordSetIntegrityChecker {
  public:
    Px11RecordSetIntegrityChecker(Px11IntegrityErrorHandler &findings, Px11Revision revision, const Px11Header &header,
                                  const Px11Header &secondHeader)
        : findings_(findings), revision_(revision), header_(header), secondHeader_(secondHeader) {}

    void CheckRecordSets();
    /// Two geographic CRSs call for a transformation.
    void CheckTransformationRequired();

  private:
    using CRSRecord = Px11::HC_CoordinateReferenceSystemImplicitIdentification;
    using TransformationRecord = Px11::HC_CoordinateTransformationImplicitIdentification;

    void CheckCRSRecordSets();
    void CheckCRSRecordSet(const CRSRecord &crs, int typeCode);
    void CheckCompoundCRSNumbers();
    void CheckTransformationRecordSets();
    void CheckTransformationParameters(const TransformationRecord &transformation);
    /// Returns how many the method requires.
    int CheckParameterCount(const Px11::Px11Entity &methodRecord, int methodCode, int declared);

    /// Of the CRS or transformation with this number.
    template <class Record> int Count(int number) const;
    template <class Record> void CheckRecordCount(const auto &owner, int expected, bool orFewer = false);
    void CompareCount(const Px11::Px11Entity &owner, Px11::RecordType type, int expected, int found, bool orFewer);

    Px11IntegrityErrorHandler &findings_;
    Px11Revision revision_;
    const Px11Header &header_;
    const Px11Header &secondHeader_;
};

} // namespace Domain
