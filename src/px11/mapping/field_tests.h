#pragma once

#include "epsg/history/epsg_value_checker.h"
#include "px11/records/record_errors.h"

#include <string>
#include <string_view>
#include <vector>

namespace Domain::EPSG {
class Datum;
class Entity;
} // namespace Domain::EPSG

namespace Domain::Px11 {

/// 8 "Datum Name"
std::string QuotedLabel(int number, std::string_view text);

/// Compares single fields of header records with the dataset's values, and words the findings. The key leads to the
/// value's history; an empty one has none.
class FieldTests {
  public:
    FieldTests(std::string_view referenceVersion, bool compareNames, std::vector<PxRecordErrors> &findings)
        : checker_(referenceVersion), compareNames_(compareNames), findings_(findings) {}

    /// A text that passes while names aren't compared.
    void CheckNameField(const Px11Entity &record, std::string_view label, const EPSG::ValueKey &key,
                        std::string_view inDataset, std::string_view inHeader);
    void CheckTextField(const Px11Entity &record, std::string_view label, const EPSG::ValueKey &key,
                        std::string_view inDataset, std::string_view inHeader);
    void CheckDateField(const Px11Entity &record, std::string_view label, const EPSG::Datum &inDataset,
                        App::DateTime inHeader);
    void CheckIntegerField(const Px11Entity &record, std::string_view label, const EPSG::ValueKey &key, int inDataset,
                           int inHeader);
    void CheckRealField(const Px11Entity &record, std::string_view label, const EPSG::ValueKey &key, double inDataset,
                        double inHeader);
    /// A reference to another entity: `mapped` is the one that the header's number leads to, null for none.
    void CheckCodeField(const Px11Entity &record, std::string_view label, int inDataset, const EPSG::Entity *mapped,
                        const EPSG::ValueKey &key = {});
    /// Whether the record follows the installed version of the dataset, for what may have changed without a history.
    bool IsOfReferenceVersion(const Px11Entity &record) const;

    /// `kind` is "Ellipsoid" or the like.
    void ReportNotFound(const Px11Entity &record, std::string_view kind, int code);
    void AddError(const Px11Entity &record, std::string message);

  private:
    bool IsAccepted(const Px11Entity &record, const EPSG::ValueKey &key, std::string_view inDataset,
                    std::string_view inHeader, std::string &expected) const;
    void ReportFieldMismatch(const Px11Entity &record, std::string_view label, const EPSG::ValueKey &key,
                             std::string_view expected, std::string_view found);
    /// Begins the line that ends a finding which another version of the dataset might explain.
    std::string VersionNote(const Px11Entity &record) const;

    EPSG::EPSG_ValueChecker checker_;
    bool compareNames_;
    std::vector<PxRecordErrors> &findings_;
};

} // namespace Domain::Px11
