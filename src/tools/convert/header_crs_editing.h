#pragma once

#include <map>
#include <string>
#include <vector>

namespace Domain {

class Px11FileBuilder;
class Px11Header;
struct MultiCRSSelectionEPSGParms;

/// The numbers under which a P1/11 header defines CRS A and its base, and later CRS B and its base; -1 for none.
struct HeaderCRSNumbers {
    int projected = -1;
    int base = -1;
    int wgs84 = -1;
};

/// By record type number: whether the type's coordinates are converted.
struct ConvertedTypes {
    std::map<int, bool> positions;
    std::map<int, bool> receivers;
    std::map<int, bool> preplots;
    std::map<int, bool> p2Preplots; ///< of H2,0,1,0, which some P1/11 files have taken over from P2/11
    std::map<int, bool> perimeters;
};

/// `crsCodes` gives the code of each of the header's CRS numbers.
HeaderCRSNumbers FindHeaderCRSNumbers(const Px11Header &header, const std::map<int, int> &crsCodes, int projectedCode,
                                      int baseCode);

/// Those whose two CRSs are CRS A and its base; the others get warnings.
ConvertedTypes FindConvertedTypes(const Px11Header &header, const HeaderCRSNumbers &numbers,
                                  std::vector<std::string> &warnings);

/// Defines CRS B and its base under the numbers of CRS A and its base, with WGS 84 and the shift to it. Whatever isn't
/// converted keeps its meaning: it refers to an equal new definition, or to the old one under a free number. Old
/// definitions that nothing needs go, as do the example points. Warns of a shift that the header can't hold. Returns
/// the number of WGS 84.
int ReplaceHeaderCRS(Px11Header &header, Px11FileBuilder &builder, const MultiCRSSelectionEPSGParms &selection,
                     const HeaderCRSNumbers &numbers, const ConvertedTypes &converted,
                     std::vector<std::string> &warnings);

} // namespace Domain
