#pragma once

#include "foundation/text/date_time.h"
#include "px11/values/px11_revision.h"
#include "px11/values/record_types.h"

#include <string>

namespace App {
class StreamWriter;
}

namespace Domain {

class Px11Header;

/// Writes a header in the order of the format, one line per entity. Nothing is validated.
///
///     const Px11Export exporter(path, revision);
///     exporter.WriteFileIdentificationRecord(*stream);
///     exporter.WriteCommonHeader(header, *stream);
///     exporter.WriteP1HeaderRecords(header, *stream);
///     exporter.WriteCommentRecords(header, *stream);
///     ... the input's lines for which `Writes` says no, then the data
///     if (!stream->Close()) ...
class Px11Export {
  public:
    /// The path only gives the file's name for the first line.
    Px11Export(std::string outputPath, Px11Revision revision);

    /// Whether records of this type are written, or replaced as the identification record is. A tool that rewrites a
    /// header has to carry the lines of all other types over itself.
    bool Writes(Px11::RecordType type) const;

    /// Always a new one. The format code is 1 for P1/11, 2 for P2/11, 6 for P6/11.
    void WriteFileIdentificationRecord(App::StreamWriter &stream, int formatCode = 1,
                                       App::DateTime time = App::DateTime::Now()) const;
    /// The definitions of a CRS or a transformation stand together, and only where HC,1,3,0 or HC,1,7,0 has its number.
    void WriteCommonHeader(const Px11Header &header, App::StreamWriter &stream) const;
    void WriteP1HeaderRecords(const Px11Header &header, App::StreamWriter &stream) const;
    void WriteCommentRecords(const Px11Header &header, App::StreamWriter &stream) const;

  private:
    std::string outputPath_;
    Px11Revision revision_;
};

} // namespace Domain
