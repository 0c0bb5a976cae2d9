#pragma once

#include "foundation/streams/stream_writer.h"
#include "p1/p1_node_registry.h"
#include "p1/reader/p1_reader.h"
#include "tools/extract/extract_process_parms.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace Domain {

/// Writes the configured nodes of the extracted shots to one output file, which several input files may share.
class ExtractProcessor {
  public:
    virtual ~ExtractProcessor() = default;

    /// Before the shots of each input. What heads the output is written while it is empty. `fileNodes` are
    /// needed only to renumber receivers.
    virtual void BeginInput(IP1Reader & /*reader*/, const std::vector<P1Node> & /*fileNodes*/) {}
    /// Returns the number of positions of configured nodes.
    virtual int ProcessShot(const P1Shot &shot) = 0;
    /// After the shots of each input, for P1/11 output: the planned lines and perimeters that the file has from a place
    /// on, or behind its last shot without one. Returns the number of lines.
    virtual int CopyLatePreplot(const std::string & /*path*/, std::optional<std::int64_t> /*begin*/) { return 0; }
    /// Ends the output; only for inputs with an "EOF" record.
    virtual void WriteEOF() {}
};

/// For delimited text or for records in the format of the input, as the parameters say. All arguments must outlive it.
/// Null for a format that can't be written.
std::unique_ptr<ExtractProcessor> MakeExtractProcessor(DataFormat format, const ExtractProcessParms &parms,
                                                       const P1NodeRegistry &registry, App::StreamWriter &output);

} // namespace Domain
