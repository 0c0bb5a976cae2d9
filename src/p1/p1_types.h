#pragma once

#include "foundation/app_constants.h"

#include <string>
#include <string_view>

/// The vocabulary of survey data: formats, kinds of node, the identity of a node, times of shots.
namespace Domain {

/// "No value" of shot points and coordinates.
inline constexpr double NoValue = App::NullValue;
/// Within 0.0001.
bool AlmostEqual(double a, double b);
bool IsNoValue(double value);

/// What a file holds. Not to be mixed up with `UkooaFormat` of the writers.
enum class DataFormat {
    None = -1,
    P190 = 0,
    SPS10 = 1,
    SPS21 = 2,
    P294 = 3,
    P111 = 4,
    P211 = 5,
    P611 = 6,
    P698 = 7,
    P717 = 8
};

std::string FileFormatName(DataFormat format, bool emptyForUnknown = false, bool longSPSNames = false);
bool IsSPSFormat(DataFormat format);

enum class NodeType {
    Unknown = 0,
    Vessel = 1,
    Antenna = 2,
    Echo = 3,
    Source = 4,
    FiringSource = 5,
    CMP = 6,
    Streamer = 7,
    Receiver = 8,
    Float = 9,
    Tailbuoy = 10,
    GunString = 11,
    Gun = 12,
    Other = 13,
    NFH = 14,
    TypeQ = 15, ///< records with the letter Q
    UserDefined = 16
};

std::string_view NodeTypeName(NodeType type);
/// The first letter of a P1/90 record; a blank for an unknown type.
char NodeTypeLetter(NodeType type);
/// Capital letters only; X and Q don't lead back to their types.
NodeType NodeTypeFromLetter(char letter);

/// Where a node configuration takes the depth of a node from.
enum class DepthSource { Default = 0, Coord3 = 1, WaterDepth = 2, PointDepth = 3 };
std::string_view DepthSourceName(DepthSource source);

/// The five numbers that tell nodes of one type apart.
struct P1NodeNumbers {
    int vesselNumber = 0;
    int sourceNumber = 0;
    int streamerNumber = 0;
    int nodeNumber = 0;
    int receiverNumber = 0;
    bool operator==(const P1NodeNumbers &) const = default;
};

/// Negative numbers stand for "none" in files and change nothing.
inline void StoreNodeNumber(int &member, int number) {
    if (number >= 0) {
        member = number;
    }
}
/// The number that identifies a node within its kind.
int NodeIdNumber(NodeType type, const P1NodeNumbers &numbers);

/// A node's numbers and its names.
struct P1NodeAttributes : P1NodeNumbers {
    std::string name; ///< "S03 R00012"
    std::string shortName;
};
/// Compares the numbers only.
bool NodeAttributesEqual(const P1NodeAttributes &a, const P1NodeAttributes &b);

/// A labelled pair of positions in a node list.
struct P1NodeRange {
    int first = 0;
    int second = 0;
    std::string name;
};

/// The four error-ellipse values of a P1/11 record; all are 0 where it gives none.
struct ErrorEllipse {
    double semiMajorAxis = 0; ///< or the radial error
    double semiMinorAxis = 0;
    double azimuth = 0;
    double vertical = 0;
    bool operator==(const ErrorEllipse &) const = default;
};

/// The time of a shot as a key that keeps rising over midnight.
struct ShotTime {
    int sp = 0;
    int day = 0;        ///< of the year
    double seconds = 0; ///< of that day, raised by whole days where the shots before it require it
};
/// "hh:mm:ss.zzzzzz"
std::string ShotTimeText(const ShotTime &time);

/// The first number in a text, or all its digits joined; 0 for none.
int NumberInText(std::string_view text, bool allDigits);
/// At least so many digits, a sign ahead of them: "007", "-01".
std::string NumberWithZeros(int number, int digits);

} // namespace Domain
