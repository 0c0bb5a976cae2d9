#pragma once

#include "tools/postplot/node_tracks.h"
#include "tools/postplot/postplot_file_writer.h"

#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string>

namespace App {
class FileGroup;
}

namespace Domain {

/// Where a `PostplotTrackWriter` reads and writes. What it refers to outlives the writer.
struct TrackOutput {
    const PostplotProcessParms &parms;
    const NodeTracks &tracks;
    App::FileGroup &group; ///< takes the files in `CloseOutput`
    std::string path;
    bool isOfOneInput;
};

/// An output that is written from the tracks of complete inputs. Of each input it gets all its positions twice: first
/// in the order of the file, in any portions, then node by node. Most writers need only one of the two.
class PostplotTrackWriter : public PostplotFileWriter {
  public:
    virtual void WritePoints(std::span<const TrackPoint>) {}
    /// One node in one input, or on one of its lines; never empty.
    virtual void WriteTrack(std::span<const TrackPoint>) {}

    bool hasPoints = false; ///< otherwise there is no need to complete the output
    /// By input, how many positions were left out because they can't be converted.
    std::map<std::size_t, std::int64_t> unconverted;

  protected:
    PostplotTrackWriter(std::string_view kindName, const TrackOutput &output)
        : PostplotFileWriter(kindName, output.parms, output.path), tracks_(output.tracks), group_(output.group) {}

    const NodeTracks &tracks_;
    App::FileGroup &group_;
};

/// A point with its attributes for each chosen position.
std::unique_ptr<PostplotTrackWriter> MakeShapefilePointWriter(const TrackOutput &output);
/// A polyline for each node on each line of each input.
std::unique_ptr<PostplotTrackWriter> MakeShapefilePolylineWriter(const TrackOutput &output);
/// Placemarks at chosen shots, and a track for each node in each input. The geodesy must lead to WGS 84.
std::unique_ptr<PostplotTrackWriter> MakeKMLWriter(const TrackOutput &output);

} // namespace Domain
