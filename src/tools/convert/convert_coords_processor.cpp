/*
 * Holds what the conversion does alike for each file format: adding up tallies, transforming
 * batches of points and writing out finished text. A batch is filled with Add or AddGeographic,
 * goes through Convert once and is emptied with Clear before the next one.
 */
#include "tools/convert/convert_coords_processor.h"

#include "epsg/projections/projection.h"
#include "epsg/transformations/custom_concatenated_operation.h"
#include "foundation/streams/stream_writer.h"

namespace Domain {

void ConvertTally::Add(const ConvertTally &other) {
    dataLines += other.dataLines;
    converted += other.converted;
    planned += other.planned;
    failed.Add(other.failed);
    otherCRS.Add(other.otherCRS);
    undefinedType.Add(other.undefinedType);
    unreadable.Add(other.unreadable);
    withoutShot.Add(other.withoutShot);
    withoutGrid.Add(other.withoutGrid);
    wholeNorthings.Add(other.wholeNorthings);
    unknown.Add(other.unknown);
}

void ConvertPoints::AddGeographic(const MultiCRSSelectionEPSGParms &selection, double latitude, double longitude) {
    // Makes the slots first, so that back() is the new point's; a slot that stays unfilled keeps
    // NaN and counts as failed.
    Add(NoNumber, NoNumber);
    selection.InputProjection->GeographicToGrid(latitude, longitude, eastings.back(), northings.back());
}

void ConvertPoints::Convert(const MultiCRSSelectionEPSGParms &selection) {
    latitudes.resize(eastings.size());
    longitudes.resize(eastings.size());
    selection.ConcatenatedOp->TransformAll(eastings, northings, {}, latitudes, longitudes);
}

void ConvertPoints::Clear() {
    eastings.clear();
    northings.clear();
}

void ConvertCoordsProcessor::WriteText(App::StreamWriter &output) {
    if (!text.empty()) {
        output.WriteLine(std::string_view(text).substr(0, text.size() - 2)); // which adds the last line's end
        text.clear();
    }
}

} // namespace Domain
