#pragma once

#include "epsg/transformations/ntv2_grid_file.h"

#include <string_view>

/// The headers of NTv2 files, for those who read and write them. All integers, floats and doubles are in the byte order
/// of the system that wrote the file.
namespace Domain::EPSG {

enum class NTv2RecordKind { Integer, Text, Real };

struct NTv2RecordType {
    std::string_view name;
    NTv2RecordKind kind;
};

namespace OverviewRecord {
enum { NumOrec, NumSrec, NumFile, GSType, Version, SystemF, SystemT, MajorF, MinorF, MajorT, MinorT };
}
inline constexpr std::array<NTv2RecordType, 11> NTv2OverviewRecords = {{{"NUM_OREC", NTv2RecordKind::Integer},
                                                                        {"NUM_SREC", NTv2RecordKind::Integer},
                                                                        {"NUM_FILE", NTv2RecordKind::Integer},
                                                                        {"GS_TYPE ", NTv2RecordKind::Text},
                                                                        {"VERSION ", NTv2RecordKind::Text},
                                                                        {"SYSTEM_F", NTv2RecordKind::Text},
                                                                        {"SYSTEM_T", NTv2RecordKind::Text},
                                                                        {"MAJOR_F ", NTv2RecordKind::Real},
                                                                        {"MINOR_F ", NTv2RecordKind::Real},
                                                                        {"MAJOR_T ", NTv2RecordKind::Real},
                                                                        {"MINOR_T ", NTv2RecordKind::Real}}};

/// Angles in the unit of the overview, longitudes positive west.
namespace SubFileRecord {
enum { SubName, Parent, Created, Updated, SLat, NLat, ELong, WLong, LatInc, LongInc, GSCount };
}
inline constexpr std::array<NTv2RecordType, 11> NTv2SubFileRecords = {{{"SUB_NAME", NTv2RecordKind::Text},
                                                                       {"PARENT  ", NTv2RecordKind::Text},
                                                                       {"CREATED ", NTv2RecordKind::Text},
                                                                       {"UPDATED ", NTv2RecordKind::Text},
                                                                       {"S_LAT   ", NTv2RecordKind::Real},
                                                                       {"N_LAT   ", NTv2RecordKind::Real},
                                                                       {"E_LONG  ", NTv2RecordKind::Real},
                                                                       {"W_LONG  ", NTv2RecordKind::Real},
                                                                       {"LAT_INC ", NTv2RecordKind::Real},
                                                                       {"LONG_INC", NTv2RecordKind::Real},
                                                                       {"GS_COUNT", NTv2RecordKind::Integer}}};

/// Why a file can't be opened; stays inside this library.
struct NTv2Exception {
    NTv2Code code;
};

/// Of headers, node records and the end record.
inline constexpr int NTv2RecordSize = 16;
inline constexpr std::string_view NTv2NoParent = "NONE    ";

/// 8 characters; what follows an unprintable one becomes blanks. A strict name has capital letters and "_" only.
std::string NormaliseNTv2Name(std::string_view name, bool strict);

/// False for what can only be damage: no number, or more than a full circle.
bool IsNTv2Shift(double latitude, double longitude, double degreesPerUnit);

/// Numbers that were computed on different ways are equal here when they differ in the last bits only.
bool NTv2Equal(double a, double b);
bool NTv2Less(double a, double b);

} // namespace Domain::EPSG
