#pragma once

#include "foundation/log/module_error_handler.h"
#include "tools/postplot/postplot_process_parms.h"

#include <span>
#include <string>
#include <string_view>

namespace Domain {

class IP1Reader;
class P1Record;
class P1Shot;

/// One output of a postplot run. It replaces an old file only in `CloseOutput`; a writer that ends without that, or
/// has errors by then, leaves the old one. A failure is an error with path and reason.
class PostplotFileWriter : public App::ModuleErrorHandler {
  public:
    virtual ~PostplotFileWriter() = default;
    PostplotFileWriter(const PostplotFileWriter &) = delete;
    PostplotFileWriter &operator=(const PostplotFileWriter &) = delete;

    std::string_view GetKindName() const { return kindName_; }
    const std::string &GetOutputPath() const { return outputPath_; }
    /// False with an error.
    bool OpenOutput() { return !HasErrors() && Open(); }
    void CloseOutput();

  protected:
    /// The kind is "DXF", "KML" or "Shapefile". The parameters outlive the writer.
    PostplotFileWriter(std::string_view kindName, const PostplotProcessParms &parms, std::string outputPath);

    virtual bool Open() { return true; }
    virtual void Close() = 0;

    const PostplotProcessParms &parms_;

  private:
    const std::string_view kindName_;
    const std::string outputPath_;
};

/// A record of a configured node that has a position.
struct NodeRecord {
    const P1Record *record;
    std::size_t node; ///< index in the configuration
};

/// An output of all inputs and nodes that is drawn while they are read. A writer with errors gets no more calls.
///
///     Open
///         BeginFile, for each shot BeginShot and WriteRecord ..., then EndFile or DropFile
///     Close
class PostplotShotWriter : public PostplotFileWriter {
  public:
    bool StartFile(IP1Reader &reader);
    void ProcessShot(const P1Shot &shot, std::span<const NodeRecord> records);
    void FinishFile();
    /// In place of `FinishFile`; does nothing when no file is started.
    void AbandonFile();

  protected:
    using PostplotFileWriter::PostplotFileWriter;

    /// It may read shots: the run begins at the first one afterwards. A P1/11 preplot brings none.
    virtual bool BeginFile(IP1Reader &reader) = 0;
    /// The shot has its firing source whether that is configured or not, and may have records without a position.
    virtual void BeginShot(const P1Shot &) {}
    virtual void WriteRecord(const P1Record &record, std::size_t node) = 0;
    virtual void EndFile() = 0;
    /// The input has failed: takes back all that was drawn since `BeginFile`.
    virtual void DropFile() = 0;

    std::string lineName_;     ///< of the file, then of the latest shot
    bool lineChanged_ = false; ///< during the first shot under a new name
    bool firstShot_ = false;   ///< of the file
    int shotCounter_ = 0;      ///< shots before this one, of all inputs that were kept

  private:
    int shotsBeforeFile_ = 0;
    bool inFile_ = false;
};

} // namespace Domain
