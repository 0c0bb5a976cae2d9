#pragma once

namespace Domain {

/// What trend analysis and acceptance testing (TASTE) covers.
struct TasteParms {
    bool absoluteCrosslineValues = true; ///< in the trend plots
    bool offsetsTests = true;
    bool nodesTests = true;
    bool streamerDepthTests = true;
    bool comparisonTests = true;
    bool operator==(const TasteParms &) const = default;

    void Fields(auto &f) {
        f("abs_vals_crossline_plots", absoluteCrosslineValues);
        f("run_offset_acc_tests", offsetsTests);
        f("run_nodes_acc_tests", nodesTests);
        f("run_streamer_depth_acc_tests", streamerDepthTests);
        f("run_comparison_acc_tests", comparisonTests);
    }
};

} // namespace Domain
