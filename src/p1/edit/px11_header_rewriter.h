#pragma once

#include "foundation/text/date_time.h"
#include "p1/edit/line_count.h"
#include "p1/p1_header_record.h"
#include "px11/export/px11_file_builder.h"
#include "px11/header_decoder.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

/// A P1/11 header that is decoded, edited and written anew:
///
///     Px11HeaderRewriter rewriter(records, databasesFolder);
///     ... change `rewriter.Header()`, also through `rewriter.Builder()`
///     rewriter.Stamp("Convert", comments, inputName, time);
///     ... write `rewriter.Export(path)`, then `rewriter.OtherLines()`, then the data
class Px11HeaderRewriter {
  public:
    Px11HeaderRewriter(const std::vector<P1HeaderRecord> &records, const std::string &databasesFolder);

    Px11Header &Header() { return decoded_.header; }
    PxRecordsVariantData &DataTypes() { return decoded_.dataTypes; }
    Px11FileBuilder &Builder() { return builder_; }

    /// After the edits: counts the definitions, and adds who wrote the file, and from which.
    void Stamp(std::string_view moduleName, const std::vector<std::string> &comments, const std::string &inputName,
               App::DateTime time);
    /// A line with a value that can't be read comes out as it was, unless it has been edited.
    std::vector<P1HeaderRecord> Export(const std::string &outputPath) const;
    /// The input's lines that `Export` has no place for, in their order: preplot, perimeter, comments, unknown ones.
    const std::vector<P1HeaderRecord> &OtherLines() const { return otherLines_; }
    /// Geodetic lines of which nothing can be read, and which are left out.
    const LineCount &LostLines() const { return lostLines_; }

  private:
    Px11HeaderDecoder decoded_{{.keepRecords = true}};
    Px11FileBuilder builder_;
    std::vector<P1HeaderRecord> otherLines_;
    std::multimap<std::string, std::string> faultyLines_; ///< the input's texts, by those of the exporter
    LineCount lostLines_;
};

} // namespace Domain
