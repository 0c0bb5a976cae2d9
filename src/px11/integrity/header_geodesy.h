#pragma once

#include "epsg/database/epsg_db.h"
#include "epsg/transformations/custom_concatenated_operation.h"

#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Domain {

class Px11Header;
class Px11IntegrityErrorHandler;
struct Px11IntegrityOptions;

/// A header as EPSG entities, for the checks that compute with it.
class HeaderGeodesy {
  public:
    /// Adds what the mapping finds to the findings. Null, with a finding, when a database can't be opened; raises when
    /// one fails later.
    static std::unique_ptr<HeaderGeodesy> Map(const Px11Header &header, const std::string &databasesFolder,
                                              const Px11IntegrityOptions &options, Px11IntegrityErrorHandler &findings);

    EPSG::EPSG_DB &Reference() { return *reference_; }
    /// By the header's numbers, of which several may share a CRS. Each has the resolution of the options' tolerance.
    const std::map<int, const EPSG::CoordRefSys *> &CRSs() const { return systems_; }
    /// Both are null when there is none.
    const EPSG::CoordRefSys *CRS(int number) const;
    const EPSG::CoordRefSys *FirstProjectedCRS() const { return firstProjected_; }
    /// The highest number that the header gives this CRS; 0 for none.
    int NumberOf(const EPSG::CoordRefSys *crs) const;
    /// All that the header defines, by code.
    const std::vector<EPSG::CoordOp *> &Operations() const { return operations_; }
    /// Planned once for each pair; it has an error when there is no way.
    EPSG::CustomConcatenatedOperation &GetConcatenatedOperation(const EPSG::CoordRefSys &source,
                                                                const EPSG::CoordRefSys &target);

  private:
    HeaderGeodesy() = default;

    std::unique_ptr<EPSG::EPSG_DB> working_;
    std::unique_ptr<EPSG::EPSG_DB> reference_;
    std::map<int, const EPSG::CoordRefSys *> systems_;
    const EPSG::CoordRefSys *firstProjected_ = nullptr;
    std::vector<EPSG::CoordOp *> operations_;
    std::map<std::pair<int, int>, EPSG::CustomConcatenatedOperation> chains_; ///< by source and target code
};

} // namespace Domain
