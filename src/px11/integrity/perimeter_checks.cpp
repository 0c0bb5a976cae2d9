/*
 * Checks the perimeter nodes of P1 and P6 records with one template. A first pass over the header
 * looks at the coordinates of each node and groups the nodes by perimeter number; a second pass
 * needs the whole group, because the rules for the computation method and for closing the
 * perimeter depend on which node is last. What breaks a rule goes to the shared findings, together
 * with the record concerned.
 */
#include "px11/entities/entities_p1.h"
#include "px11/entities/entities_p6.h"
#include "px11/integrity/px11_integrity_checker.h"

#include <tuple>
#include <utility>

namespace Domain {

namespace {

using namespace Px11;

// Ties references rather than copies, so the result must not outlive the node.
auto CoordinatesOf(const auto &node) { return std::tie(node.CoordinateA1, node.CoordinateA2, node.CoordinateA3); }

std::string CoordinatesText(const auto &node) {
    return node.CoordinateA1.GetText() + ", " + node.CoordinateA2.GetText() + ", " + node.CoordinateA3.GetText();
}

/// A perimeter ends with its first node once more.
template <class Position>
void CheckClosingNode(const Position &first, const Position &last, Px11IntegrityErrorHandler &findings) {
    // The finding is attached to the last node, the one that has to repeat the first.
    const auto report = [&](const char *rule, const std::string &expected, const std::string &found) {
        findings.AddError("PERIMREF " + std::to_string(first.PerimeterNumber) + ", " + rule +
                              ":\n    expected: " + expected + "\n    found:    " + found,
                          last);
    };
    if (CoordinatesOf(first) != CoordinatesOf(last)) {
        report("coordinates of the first node should be repeated at the end of the list as the (n+1)th node",
               CoordinatesText(first), CoordinatesText(last));
    }
    if (first.PointNumber != last.PointNumber) {
        report("(n+1)th point number should be the same as the first one", std::to_string(first.PointNumber),
               std::to_string(last.PointNumber));
    }
}

} // namespace

template <class Position> void Px11IntegrityChecker::CheckSurveyPerimeterPositions() {
    std::map<int, std::vector<const Position *>> perimeters;
    int lineNumber = 0;
    for (const Position &node : header_.All<Position>()) {
        CheckMandatoryCoordinates(node, 7, "CRS A", node.CoordinateA1, node.CoordinateA2);
        // The exchange stores the number at each node, so only a change of line asks for CRS B:
        // with line numbers 1, 1, 2 the first and third nodes are checked.
        if (std::exchange(lineNumber, node.LineNumber) != node.LineNumber) { // the further nodes of a line needn't
            CheckMandatoryCoordinates(node, 10, "CRS B", node.CoordinateB1, node.CoordinateB2);
        }
        // Nodes keep the order of the header within their perimeter, even when perimeters are
        // interleaved. The pointers refer to the header's own records, which must not be added to
        // or removed meanwhile.
        perimeters[node.PerimeterNumber].push_back(&node);
    }
    for (const auto &[number, nodes] : perimeters) {
        for (const Position *node : nodes) {
            CheckSegmentMethod(*node, node->SegmentComputationMethod, node == nodes.back());
        }
        // A group has at least one node, as it is created by adding one, so front and back exist.
        CheckClosingNode(*nodes.front(), *nodes.back(), findings_);
    }
}

void Px11IntegrityChecker::CheckM1SurveyPerimeters() { CheckSurveyPerimeterPositions<P1_SurveyPerimeterPositions>(); }

void Px11IntegrityChecker::CheckM6SurveyPerimeters() { CheckSurveyPerimeterPositions<P6_SurveyPerimeterPositions>(); }

void Px11IntegrityChecker::CheckMandatoryCoordinates(const Px11Entity &position, int firstField,
                                                     const std::string &crsLabel, const Variant &coordinate1,
                                                     const Variant &coordinate2) {
    for (const int i : {0, 1}) {
        const Variant &coordinate = i == 0 ? coordinate1 : coordinate2;
        // A coordinate of type None is passed over. Field numbers follow on from the first: 10
        // gives field 10 for coordinate 1 and 11 for coordinate 2.
        if (coordinate.GetDataType() != VariantDataType::None && !coordinate.HasValue()) {
            const std::string name = crsLabel + " Coordinate " + std::to_string(i + 1);
            findings_.AddError("Mandatory " + FieldText(firstField + i, name, false) + " is blank", position);
        }
    }
}

void Px11IntegrityChecker::CheckSegmentMethod(const Px11Entity &position, int method, bool isLast) {
    // The label opens the message only for the last node, hence the capital there; otherwise it
    // follows other words.
    const auto field = [isLast] { return FieldText(6, "Segment Computation Method to next point", isLast); };
    if (isLast) {
        if (method != NullInteger) {
            findings_.AddError(field() + "should not be given for (n+1)th point", position);
        }
    } else if (method == NullInteger) {
        // Tested before the range, so that a blank method is reported as missing and not as an
        // invalid number.
        findings_.AddError("Mandatory " + field() + " is blank", position);
    } else if (method < 1 || method > 5) {
        findings_.AddError("Invalid value for " + field() + ", should be between 1 and 5", position);
    }
}

} // namespace Domain
