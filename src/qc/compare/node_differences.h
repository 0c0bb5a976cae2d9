#pragma once

#include "qc/config/resolve_pairs.h"
#include "qc/processors/node_locator.h"
#include "qc/run/line_offsets.h"
#include "qc/run/qc_compare_process_parms.h"
#include "qc/store/qc_process_results.h"

#include <optional>
#include <string>
#include <vector>

namespace Domain {

class IP1Reader;

/// Measures, shot by shot, where the nodes of file 1 lie from those of file 2, and keeps the statistics. Xline is
/// positive to the right and inline ahead, as seen in the direction in which a reference node of file 1 travels.
class NodeDifferences {
  public:
    /// Moves the readers.
    NodeDifferences(ResolvedMappings pairs, IP1Reader &reader1, IP1Reader &reader2);

    /// Chooses the reference node from the first shot to be compared and the one behind it in file 1, which may be
    /// null. Answers why there is none; else empty.
    std::string FindReference(const P1Shot &first, const P1Shot *next, const std::string &fileName);
    /// Adds the shot to the results, and returns its values for the plots.
    ProcessShotData CompareShot(P1ShotPtr shot1, P1ShotPtr shot2);

    const QCCompareResults &Results() const { return results_; }
    /// Names of the pairs that no shot so far has given both positions of, though it might have.
    std::vector<std::string> FindPairsWithoutValues() const;
    /// Of travel; degrees from 0 to 360.
    double MeanDirection() const;

  private:
    /// The configured nodes in the current shot of one file.
    struct FileNodes {
        FileNodes(const std::vector<P1Node> &nodes, IP1Reader &reader);
        void CaptureNodePositions(P1ShotPtr next);
        /// Leaves both as they are where the shot has no position of the node.
        void Get(int node, std::optional<App::Coord2D> &position, double &depth) const;

        const DataFormat format;
        const QCReceiverLayout layout;
        QCShot shot{layout};
        NodeLocator locator;
        const std::vector<const P1Record *> *records = nullptr; ///< the locator's
    };

    void FollowReference();
    void AddDifference(int pair, const QCCompareNodeData &nodes, ProcessShotData &values);

    const std::vector<P1NodeRange> pairs_;
    FileNodes file1_;
    FileNodes file2_;
    P1Record reference_;
    TravelDirection travel_;
    App::Coord2D directionSum_; ///< of unit vectors
    QCCompareResults results_;
};

} // namespace Domain
