#pragma once

#include "foundation/log/module_error_handler.h"
#include "project/exdat_parms.h"

#include <cstddef>
#include <vector>

namespace App {
class GraphicsFileReader;
}

namespace Domain {

/// Reads a tide table, a polygon or lines from a text file that a picture describes, a shapefile or a DXF drawing.
///
///     ExternalDataReader reader(parms);
///     reader.SetDefaultYear(year); // if wanted
///     const bool read = reader.Read(data);
///     ... // show the errors and warnings, also after a good read
///
/// Records are left out, and counted in warnings, that have too few fields, a number that can't be read, a blank where
/// a number is needed, a time that is impossible or doesn't increase, or a shot point against the file's direction.
/// A value that is wider than its columns is read as the picture says, with a warning. Nothing is read of aligned
/// columns that shall be divided by single blanks, nor of a polygon with a corner that can't be read.
class ExternalDataReader : public App::ModuleErrorHandler {
  public:
    explicit ExternalDataReader(const ExdatParms &parms);

    /// The year of records without one, and the century of those with two digits; 0 is this year. Returns the year.
    int SetDefaultYear(int year);
    /// Replaces the data, and the messages of an earlier call. True also when no record was found.
    /// A polygon (`ExdatType::Points`) comes without the copy of its first corner that closes a ring.
    bool Read(std::vector<ExdatData> &data);
    /// Whether the text file read last is keyed by shot point, else by time.
    bool IsSPBased() const { return spBased_; }
    /// The data that `Read` gave for a polygon, ring by ring. A text file is one ring, a shapefile may have several:
    /// each closes by itself, and inside is what an odd number of them enclose. None is empty.
    std::vector<std::vector<ExdatData>> Rings(const std::vector<ExdatData> &data) const;

  private:
    bool ReadTextFile(std::vector<ExdatData> &data);
    /// Returns false.
    bool RefuseAlignedColumns(int record);
    bool ReadGraphicsFile(std::vector<ExdatData> &data);
    void ReadGraphicsLines(App::GraphicsFileReader &graphics, std::vector<ExdatData> &data) const;
    void ReadGraphicsPoints(App::GraphicsFileReader &graphics, std::vector<ExdatData> &data);
    /// What has been added to the data since the last call is a ring.
    void EndRing(std::vector<ExdatData> &data);

    ExdatParms parms_;
    int defaultYear_ = 0;
    bool spBased_ = false;
    std::vector<std::size_t> ringEnds_;
};

} // namespace Domain
