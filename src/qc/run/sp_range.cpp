/*
 * Compares the good SPs that a user has set with the SPs that the file holds and with each other,
 * whichever way they run along it.
 */
#include "qc/run/sp_range.h"

namespace Domain {

std::string CheckSPRange(int direction, int firstGoodSP, int lastGoodSP, int fileFirstSP, int fileLastSP) {
    constexpr int Unknown = -1;
    if (direction == 0 || fileFirstSP == Unknown || fileLastSP == Unknown) {
        return {};
    }
    const bool rising = direction > 0;
    const auto comesBefore = [rising](int a, int b) { return rising ? a < b : a > b; };
    // Where SPs fall from 200 to 100, an FSP of 120 and an LSP of 180 are swapped, since 180 comes
    // before 120; both names then get a complaint. Equal SPs pass.
    const bool swapped = firstGoodSP != Unknown && lastGoodSP != Unknown && comesBefore(lastGoodSP, firstGoodSP);
    std::string text;
    const auto check = [&](int sp, const std::string &name, const std::string &order) {
        if (sp != Unknown && (comesBefore(sp, fileFirstSP) || comesBefore(fileLastSP, sp))) {
            text += name + " out of range - should be between " + std::to_string(fileFirstSP) + " and " +
                    std::to_string(fileLastSP) + " inclusive\n";
        }
        if (swapped) {
            text += name + " must be " + order + "\n";
        }
    };
    check(firstGoodSP, "FSP", rising ? "<= LSP" : ">= LSP");
    check(lastGoodSP, "LSP", rising ? ">= FSP" : "<= FSP");
    return text;
}

} // namespace Domain
