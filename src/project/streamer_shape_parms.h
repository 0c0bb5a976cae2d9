#pragma once

#include <string>

namespace Domain {

/// The last settings of the streamer-shape plot.
struct StreamerShapeParms {
    std::string P190Shapefile;      ///< a P1/90 file or the zip archive that holds it
    std::string P190ShapefileInZip; ///< its member; empty for a plain file
    bool P190Shapespnumbers = false;
    bool P190Shaperxnumbers = false;
    int P190Shapespinterval = 0; ///< between labelled shot points
    int P190Shaperxinterval = 0; ///< between labelled receivers
    bool operator==(const StreamerShapeParms &) const = default;

    void Fields(auto &f) {
        f("P190Shapefile", P190Shapefile);
        f("P190ShapefileInZip", P190ShapefileInZip);
        f("P190Shapespnumbers", P190Shapespnumbers);
        f("P190Shaperxnumbers", P190Shaperxnumbers);
        f("P190Shapespinterval", P190Shapespinterval);
        f("P190Shaperxinterval", P190Shaperxinterval);
    }
};

} // namespace Domain
