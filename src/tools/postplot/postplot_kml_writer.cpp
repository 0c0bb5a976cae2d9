/*
 * Writes points and tracks of nodes to a KML file. Points that pass the placemark test become
 * single labelled placemarks, and a track becomes one line. Both go through the same conversion,
 * which turns grid coordinates into WGS 84 in bulk, and positions that come out as NaN are left
 * out. The file's error text is picked up after writing and after closing, and just the first one
 * becomes an error of the writer.
 */
#include "foundation/files/paths.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "foundation/text/text_encoding.h"
#include "graphics/kml_writer.h"
#include "tools/postplot/map_geodesy.h"
#include "tools/postplot/postplot_track_writer.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace Domain {

namespace {

// A NaN in either coordinate makes the sum NaN, so one test covers both.
bool IsUnconverted(const App::KMLPoint &point) { return std::isnan(point.latitude + point.longitude); }

class PostplotKMLWriter final : public PostplotTrackWriter {
  public:
    explicit PostplotKMLWriter(const TrackOutput &output)
        : PostplotTrackWriter("KML", output), options_(output.parms.postplot), isOfOneInput_(output.isOfOneInput) {}

    void WritePoints(std::span<const TrackPoint> points) override {
        std::vector<TrackPoint> marked;
        // Filtering comes first, so only points that get a placemark are converted; `marked` and
        // `positions` then share their index.
        std::ranges::copy_if(points, std::back_inserter(marked), [&](auto &point) { return HasPlacemark(point); });
        const std::vector<App::KMLPoint> positions = Convert(marked);
        for (std::size_t i = 0; i < marked.size(); ++i) {
            if (!IsUnconverted(positions[i])) {
                WritePlacemark(marked[i], positions[i]);
            }
        }
        TakeError();
    }

    void WriteTrack(std::span<const TrackPoint> track) override {
        // The track must not be empty: its first point stands for the line, the node and the input
        // of all of it.
        const TrackPoint &first = track.front();
        std::vector<App::KMLPoint> positions = Convert(track);
        if (const std::size_t count = std::erase_if(positions, IsUnconverted); count > 0) {
            unconverted[tracks_.ShotOf(first).input] += static_cast<std::int64_t>(count);
        }
        if (!positions.empty()) {
            hasPoints = true;
            file_.WriteLinePlacemark("Line = " + tracks_.InputOf(first).lineName,
                                     "Record = " + tracks_.NodeOf(first).GetName(), positions);
        }
        TakeError();
    }

  private:
    bool Open() override {
        if (!file_.Open(Utils::ChangeFileExt(GetOutputPath(), "kml"), options_.KMLZipped)) {
            AddError("Unable to create KML file. " + file_.ErrorText());
        }
        return !HasErrors();
    }

    void Close() override {
        file_.Close(group_);
        TakeError();
    }

    void TakeError() {
        // Once the writer has an error, later texts are ignored, so one that lasts isn't added
        // after each write.
        if (std::string error = file_.ErrorText(); !error.empty() && !HasErrors()) {
            AddError(std::move(error));
        }
    }

    bool HasPlacemark(const TrackPoint &point) const {
        const TrackShot &shot = tracks_.ShotOf(point);
        if (shot.isFirst || shot.isLast || options_.KMLShotPointInterval < 1) {
            return shot.isFirst || shot.isLast;
        }
        // An output shared by inputs counts on across them: with 100 shots before this input,
        // counter 5 becomes 105. In an output of one input it stays 5.
        const int counter = shot.counter + (isOfOneInput_ ? 0 : tracks_.InputOf(point).shotsBefore);
        return Utils::IsOnShotInterval(options_.KMLShotPointInterval, options_.KmlUseModulusInterval, counter,
                                       Utils::SaturatedToInt(shot.sp));
    }

    // All points are converted at the epoch of the first one's input, so the points of a call must
    // share that epoch. The two arrays are converted in place.
    std::vector<App::KMLPoint> Convert(std::span<const TrackPoint> points) const {
        std::vector<double> first(points.size());
        std::vector<double> second(points.size());
        std::ranges::transform(points, first.begin(), &TrackPoint::easting);
        std::ranges::transform(points, second.begin(), &TrackPoint::northing);
        if (!points.empty()) {
            parms_.geodesy->ToWGS84(first, second, tracks_.InputOf(points.front()).coordinateEpoch);
        }

        std::vector<App::KMLPoint> positions(points.size());
        for (std::size_t i = 0; i < points.size(); ++i) {
            const double depth = points[i].depth; // of other nodes it is that of the water
            // A receiver at depth 12.5 gets altitude -12.5. With a depth of NaN or -1, and for
            // other nodes, the altitude is 0.
            const bool isBelow = tracks_.NodeOf(points[i]).IsReceiver() && !std::isnan(depth) && depth != -1;
            positions[i] = {first[i], second[i], isBelow ? -depth : 0};
        }
        return positions;
    }

    void WritePlacemark(const TrackPoint &point, const App::KMLPoint &position) {
        const TrackShot &shot = tracks_.ShotOf(point);
        const std::string id = Utils::ToUtf8(tracks_.NodeOf(point).GetName()); // each name has its own encoding
        const std::string sp = Utils::FormatGeneral(shot.sp);
        // With both labels on, id "7" and SP 1001 give "7 1001". With both off the name is empty,
        // but the description still has id and SP.
        const std::string name = !options_.KmlLabelShowId  ? (options_.KmlLabelShowSp ? sp : "")
                                 : options_.KmlLabelShowSp ? id + ' ' + sp
                                                           : id;
        file_.WritePointPlacemark(name, "Line = " + Utils::ToUtf8(*shot.lineName) + ", Id = " + id + ", SP = " + sp,
                                  position);
    }

    const PostPlotParms &options_;
    const bool isOfOneInput_;
    App::KMLWriter file_{true};
};

} // namespace

std::unique_ptr<PostplotTrackWriter> MakeKMLWriter(const TrackOutput &output) {
    return std::make_unique<PostplotKMLWriter>(output);
}

} // namespace Domain
