#pragma once

#include "px11/records/record_errors.h"

#include <map>
#include <string>
#include <vector>

namespace Domain {

namespace EPSG {
class EPSG_DB;
}
class Px11Header;

/// Turns the geodetic records of a header into entities of a working database, to compute with, and compares each with
/// the entity of its code in the reference database. What the header gets wrong becomes a finding, and the rest is
/// mapped all the same. A record is judged by the dataset version in its `EPSGVersion`; HC,1,1,0, HC,1,3,0 and HC,1,7,0
/// by the one that they state themselves.
///
///     Px11ToEPSGMapper mapper(working.get(), header, reference.get());
///     mapper.Map(false);
///     const CoordRefSys *crs = working->DAO<CoordRefSys>().GetByCode(mapper.GetRefCode(1));
class Px11ToEPSGMapper {
  public:
    /// Owns none of them. Without a reference database, records are compared with the working entities.
    Px11ToEPSGMapper(EPSG::EPSG_DB *workingDB, const Px11Header &header, EPSG::EPSG_DB *referenceDB);

    /// Before `Map`: names and other free texts aren't compared.
    void DisableNameComparison() { compareNames_ = false; }
    /// Once. Fills the base tables too, and leaves the caches clear. `completeWGS84` adds the conversion between the 3D
    /// and the 2D CRS of WGS 84 where the header has both without it. When a database raises an exception, no entity of
    /// the header stays.
    void Map(bool completeWGS84);

    /// Codes in the working database by the header's CRS numbers.
    const std::map<int, int> &GetRefCodeMap() const { return refCodeMap_; }
    /// One of them; 0 for a number that the header doesn't define.
    int GetRefCode(int crsNumber) const;
    /// 0 for a header without one.
    int GetFirstProjectedCRSCode() const { return firstProjectedCRSCode_; }

    bool HasGeneralErrors() const { return !generalErrors_.empty(); }
    const std::vector<std::string> &GetGeneralErrors() const { return generalErrors_; }
    bool HasFindings() const { return !findings_.empty(); }
    /// One message each, in the order of the steps: units first, parameter values last.
    const std::vector<PxRecordErrors> &GetFindings() const { return findings_; }

  private:
    EPSG::EPSG_DB *workingDB_;
    const Px11Header &header_;
    EPSG::EPSG_DB *referenceDB_;
    bool compareNames_ = true;
    std::map<int, int> refCodeMap_;
    int firstProjectedCRSCode_ = 0;
    std::vector<std::string> generalErrors_;
    std::vector<PxRecordErrors> findings_;
};

} // namespace Domain
