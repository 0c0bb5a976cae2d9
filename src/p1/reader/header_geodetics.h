#pragma once

#include "p1/p1_header_record.h"
#include "p1/reader/p1_reader_base.h"

#include <optional>
#include <string>
#include <vector>

namespace Domain {

class P111RefCache;
class Px11Header;

P1Geodetics MapP111Geodetics(const Px11Header &header, const P111RefCache &references,
                             const std::string &databasesFolder);

/// Also of a header in mid-file, where files have been joined.
P1Geodetics MapHeaderGeodetics(const std::vector<P1HeaderRecord> &header, const std::string &databasesFolder);
/// Whether the positions behind such a header are in another CRS than those before it. False where one isn't known.
bool ChangesCRS(const std::vector<P1HeaderRecord> &header, const EPSG::CoordRefSys *before,
                const std::string &databasesFolder);
/// Whether the positions behind both headers are in one grid. Nothing where one isn't known.
std::optional<bool> DefineSameGrid(const std::vector<P1HeaderRecord> &header, const std::vector<P1HeaderRecord> &other,
                                   const std::string &databasesFolder);
/// For the log, where a header changes the CRS.
std::string OtherCRSText(int headerLine);

} // namespace Domain
