/*
 * Answers questions about record types and reference types from two constant tables, in which each
 * row stands at the index of its enumerator. Text lookups and the revision check go through
 * `Entry`, which handles values outside a table, and the number of the first field is worked out
 * from the identifier found that way. The grouping functions don't read the tables but compare
 * enumerators by their order, so they rely on `RecordType` being declared in the sequence of the
 * rows. Nothing here changes at run time, so the functions can be called in any order.
 */
#include "px11/values/record_types.h"

#include <algorithm>
#include <array>

namespace Domain {

namespace {

using Px11::RecordType;
using Px11::RefType;

// The span of revisions that know a record type. Until11 means 1.0 and 1.1, From11 means 1.1 and
// 2.0. `ExistsInRevision` needs a case for each value.
enum Revisions { EveryRevision, Until11, From11, Only20 };

// One row of the record type table. The identifier is more than a label: `FirstFieldNumber` counts
// its commas, so it has to be spelled with exactly the commas that stand in the file.
struct RecordTypeText {
    std::string_view identifier;
    std::string_view description;
    // Most rows leave this out and so apply to every revision; a row needs a third entry only when
    // its record type is limited.
    Revisions revisions = EveryRevision;
};

// A new row must go in at the same position as its enumerator, and the array size must grow with
// it. A forgotten row still compiles, because the array fills up with empty entries at the end,
// but all rows behind the gap would then describe the wrong record type. The position also decides
// the group that a type falls into, as the range tests below work on the same order.
constexpr std::array<RecordTypeText, 164> RecordTypes = {{
    {"UNKNOWN", "UNKNOWN"},
    {"IOGP", "File Identification Record v2"},
    {"OGP", "File Identification Record"},
    {"CC", "Common Header Comment (context sensitive)", Only20},
    {"CC,0,0,0", "Comment (general)", Only20},
    {"CC,1,0,0", "Additional Information", Until11},
    {"HC,0,0,0", "File version history", Only20},
    {"HC,0,1,0", "Project Name"},
    {"HC,0,2,0", "Survey Description"},
    {"HC,0,3,0", "Geographic Extent"},
    {"HC,0,4,0", "Client"},
    {"HC,0,5,0", "Geophysical Contractor"},
    {"HC,0,6,0", "Positioning Contractor"},
    {"HC,0,7,0", "Position Processing Contractor"},
    {"HC,0,8,0", "Preplot Producer", Only20},
    {"HC,0,9,0", "Bin Grid Producer", Only20},
    {"HC,1,0,0", "Reference Systems Summary Information"},
    {"HC,1,1,0", "Units of Measure Definition"},
    {"HC,1,1,1", "Example Unit Conversion"},
    {"HC,1,2,0", "Time Reference System"},
    {"HC,1,2,1", "Example Time Conversions"},
    {"HC,1,3,0", "Coordinate Reference System Implicit Identification"},
    {"HC,1,3,1", "Coordinate Reference System Related File Version", Only20},
    {"HC,1,4,0", "Coordinate Reference System Details (Explicit Definition)"},
    {"HC,1,4,1", "Compound CRS Horizontal CRS Identification"},
    {"HC,1,4,2", "Compound CRS Vertical CRS Identification"},
    {"HC,1,4,3", "Base CRS Details"},
    {"HC,1,4,4", "Geodetic Datum Details"},
    {"HC,1,4,5", "Prime Meridian Details"},
    {"HC,1,4,6", "Ellipsoid Details"},
    {"HC,1,4,7", "Vertical Datum Details"},
    {"HC,1,4,8", "Engineering Datum Details"},
    {"HC,1,5,0", "Projection/Conversion Details"},
    {"HC,1,5,1", "Projection/Conversion Method Details"},
    {"HC,1,5,2", "Projection/Conversion Parameter Details"},
    {"HC,1,6,0", "Coordinate System Details"},
    {"HC,1,6,1", "Coordinate Axis Details"},
    {"HC,1,7,0", "Coordinate Transformation Implicit Identification"},
    {"HC,1,8,0", "Coordinate Transformation Name"},
    {"HC,1,8,1", "Coordinate Transformation Details"},
    {"HC,1,8,2", "Coordinate Transformation Method Details"},
    {"HC,1,8,3", "Transformation Parameter File Details"},
    {"HC,1,8,4", "Transformation Parameter Details"},
    {"HC,1,9,0", "Example Point Conversion"},
    {"HC,1,9,1", "Example point conversion (involving a dynamic CRS)", Only20},
    {"HC,2,0,0", "General Survey Configuration Information"},
    {"HC,2,1,0", "Production System Information"},
    {"HC,2,1,1", "Production System Attributes"},
    {"HC,2,1,2", "Auxiliary Channel Definition"},
    {"HC,2,1,3", "Attribute Record Type Definition", From11},
    {"HC,2,2,0", "Receiver Type Definition"},
    {"HC,2,2,1", "Receiver Attributes (Land and OBS seismic)"},
    {"HC,2,3,0", "Object Summary Information"},
    {"HC,2,3,1", "Positioning Object Attributes"},
    {"C1", "P1-Specific Header Comment", Only20},
    {"H1,0,0,0", "File Contents Description"},
    {"H1,0,1,0", "File Processing Details"},
    {"H1,0,2,0", "File Contents Attribute"},
    {"H1,1,0,0", "P1/S1 Position Record Type Definitions"},
    {"H1,1,0,1", "P1/S1 Position Record - Quality Definition"},
    {"H1,2,0,0", "R1 Receiver Record Type Definition"},
    {"H1,2,0,1", "R1 Receiver Record - Quality Definition"},
    {"H1,2,2,0", "Seismic Receiver Group Definition", From11},
    {"H1,3,0,0", "X1 Relation Record Definition"},
    {"H1,4,0,0", "N1 Preplot Record Type Definition"},
    {"H1,4,0,1", "N1 Preplot Record Type Attributes", From11},
    {"H1,4,1,0", "N1 Preplot Additional Data Fields Definition", Only20},
    {"H1,5,0,0", "M1 Survey Perimeter Definition"},
    {"H1,5,0,1", "M1 Survey Perimeter Attributes", Only20},
    {"H1,6,0,0", "D1 Current Prediction Record Definition", Only20},
    {"A1", "Production System Attribute Record", From11},
    {"D1", "Current Prediction Data Record", Only20},
    {"K1,0", "Shot Edits Record Definition", Only20},
    {"K1,1", "Receiver Edits Record", Only20},
    {"M1", "Survey Perimeter Positions"},
    {"N1,0", "Preplot Line Details"},
    {"N1,1", "Preplot Line: Single Position Record"},
    {"N1,2", "Preplot Line: Straight Line Segment Record"},
    {"N1,3", "Preplot Line: Arc Segment Record"},
    {"N1,4", "Preplot Line: Spiral Segment Record"},
    {"N1,5", "Preplot Line: additional data fields (only) record definition", Only20},
    {"N1,6", "Receiver (streamer-mounted) preplot line: point position record definition", Only20},
    {"P1", "Position Record"},
    {"R1", "Receiver Position Record"},
    {"S1", "Fired Energy Source Position Record"},
    {"X1,0", "Receiver Relation Record"},
    {"X1,1", "Source Relation Record"},
    {"C2", "P2-Specific Header Comment", Only20},
    {"H2,0,0,0", "Acquisition Line Prefix"},
    {"H2,0,0,1", "Acquisition Line Details"},
    {"H2,0,1,0", "Preplot Record Type Definition"},
    {"H2,0,1,1", "Preplot Record Type Attributes"},
    {"H2,0,1,2", "Preplot Additional Data Fields Definition", Only20},
    {"H2,0,2,0", "Preplot Line Details"},
    {"H2,0,2,1", "Preplot Line: Single Position Record"},
    {"H2,0,2,2", "Preplot Line: Line Segment Record"},
    {"H2,0,2,3", "Preplot Line: Arc Segment Record"},
    {"H2,0,2,4", "Preplot Line: Spiral Segment Record"},
    {"H2,0,2,6", "Receiver (Streamer-mounted) Preplot Line: Point Position Record", Only20},
    {"H2,0,3,0", "Magnetic Variation Description"},
    {"H2,0,3,1", "Magnetic Variation - General Information"},
    {"H2,0,3,2", "Magnetic Variation - Data"},
    {"H2,0,4,0", "Observed Speed of Sound - Definitions"},
    {"H2,0,4,1", "Observed Speed of Sound - Profile"},
    {"H2,0,5,0", "Tidal Correction - Port Definition"},
    {"H2,0,5,1", "Tidal Correction - Harmonic Data"},
    {"H2,0,5,2", "Tidal Correction - Correction Data"},
    {"H2,1,0,0", "Vessel Reference Point Definition"},
    {"H2,1,1,0", "Steered Point Definition"},
    {"H2,1,1,1", "Pivot Point Definition"},
    {"H2,1,1,2", "Shot Reference Point Definition"},
    {"H2,1,1,3", "Streamer Steering Definition"},
    {"H2,1,1,4", "Source Array Steering Definition", Only20},
    {"H2,1,1,5", "USBL System Definition", Only20},
    {"H2,1,2,0", "Vessel Time System Definition"},
    {"H2,1,3,0", "Definition of General Event Data"},
    {"H2,2,0,0", "Streamer Component Type Definitions"},
    {"H2,2,0,1", "Receiver Record Type Definition", From11},
    {"H2,2,1,0", "Streamer Layout Definition"},
    {"H2,2,2,0", "Seismic Receiver Group Definitions"},
    {"H2,3,0,0", "Gun Array Definition"},
    {"H2,3,1,0", "Individual Gun Definition"},
    {"H2,5,0,0", "Observation Type Definition"},
    {"H2,5,1,0", "Positioning System Definition"},
    {"H2,5,2,0", "Node Definition (fixed locations)"},
    {"H2,5,3,0", "Node Definition (non-fixed locations)"},
    {"H2,5,4,0", "Observation Definition"},
    {"H2,5,4,1", "Observation Definition - Additional Definition"},
    {"H2,5,4,2", "Differential Observation - follow up record"},
    {"H2,5,4,3", "Composite Range - follow up record"},
    {"H2,5,4,4", "Instrument Correction"},
    {"H2,5,5,0", "Position Observation Definition"},
    {"H2,6,0,0", "GNSS System Description"},
    {"H2,6,1,0", "Definition of Differential Reference Stations"},
    {"H2,6,2,0", "GNSS Receiver Definition"},
    {"H2,6,5,0", "GNSS Receiver Raw Data Recording Definition"},
    {"H2,6,5,1", "GNSS Receiver Raw Data - Header"},
    {"H2,6,6,0", "Correction Source Definition"},
    {"H2,6,6,1", "Correction Source Raw Data Recording Definition"},
    {"H2,6,6,2", "Correction Source Raw Data - Header"},
    {"E2,1,0,0", "General Event Data"},
    {"E2,1,0,1", "Event Attribute Data"},
    {"T2,0,5,2", "Tidal Correction - Realtime Correction Data"},
    {"T2,1,1,0", "Auxiliary Seismic Channel Data"},
    {"T2,1,1,2", "Steered Streamer Reference Update", Until11},
    {"T2,1,1,3", "Steered Streamer Reference Update v2", Only20},
    {"T2,1,1,4", "Steered Source Array Reference Update", Only20},
    {"T2,3,3,0", "Source Fired Event: Seismic Record Id and Local Offset"},
    {"T2,3,3,1", "Source Fired Event and Gun Firing Data"},
    {"T2,5,4,0", "Observation Data"},
    {"T2,5,4,1", "Observation Parameters Update"},
    {"T2,5,4,2", "Online Observation Definition"},
    {"T2,5,5,0", "Position Data"},
    {"T2,6,5,1", "GNSS Receiver Raw Data"},
    {"T2,6,6,2", "Correction Source Raw Data"},
    {"C6", "P6-Specific Header Comment", Only20},
    {"H6,0,0,0", "File Contents Description"},
    {"H6,0,1,0", "File Processing Details"},
    {"H6,0,2,0", "File Contents Attribute"},
    {"H6,1,0,0", "Bin Node Position Record Type Definitions"},
    {"H6,2,0,0", "M6 Survey Perimeter Definition"},
    {"H6,3,0,0", "Bin Grid Attributes"},
    {"B6", "Bin Node Position Record"},
    {"M6", "Survey Perimeter Positions"},
}};

// Indexed by `RefType`, with the same need for matching order and size as the table above. The
// names are for display and aren't unique: "P1RXTYPEREF" and "P1TYPEREF" each stand for two
// neighbouring enumerators, so a name can't be turned back into one enumerator. The repeated rows
// must stay, or every later name would move up by one.
constexpr std::array<std::string_view, 72> RefTypeNames = {
    "UNKNOWN",
    "RECORD EXTENSION",
    "ACQREF",
    "ATTREF",
    "AUXGROUPREF",
    "AUXREF",
    "BINGRIDATTREF",
    "Bin Node Position Record Extension Field Identifier",
    "COTRANSREF",
    "CRSREF",
    "CRSTYPEREF",
    "CSRAWDATAREF",
    "CSREF",
    "CSTYPEREF",
    "DATATYPEREF",
    "Event Attribute Record Extension Field Identifier",
    "FORMATREF",
    "General Event Record Extension Field Identifier",
    "GNSSOBSID",
    "GROUPREF",
    "GUNREF",
    "OBJATTREF",
    "Object Full Name",
    "OBJNAME",
    "OBJREF",
    "OBJREF[NODE]",
    "OBJREF[RX]",
    "OBJTYPE",
    "OBJTYPEREF",
    "OBSDATATYPE",
    "Observation Data Additional Extension Field Identifier",
    "OBSID",
    "NON POSITION OBSID",
    "POSITION OBSID",
    "OBSTYPEREF",
    "P1CURRENTTYPEREF",
    "P1/S1 Position Record Extension Field Data Identifier",
    "P1RELTYPEREF",
    "P1RXTYPEREF",
    "P1RXTYPEREF",
    "P1TYPEREF",
    "P1TYPEREF",
    "P6TYPEREF",
    "PERIMATTREF",
    "PERIMREF",
    "PERIMETER TYPE",
    "Position Data Record Extension Field Identifier",
    "PPSEGREF",
    "PPTYPEATTREF",
    "PREPLOTREF",
    "PREPLOTTYPEREF",
    "Preplot Type Number Extension Field Identifier",
    "Preplot Position Record Field Extension Identifier",
    "PRODSYSREF",
    "PSATTREF",
    "PSATTTYPEREF",
    "RECSYSREF",
    "REFSTN",
    "RXATTREF",
    "RXREF",
    "RXTYPE",
    "RXTYPEREF",
    "SATSYSREF",
    "Shot Event Record Extension Field Identifier",
    "STRMCOMPREF",
    "SYSREF",
    "TIDALREF",
    "TIMEREF",
    "TRSREF",
    "UNITREF",
    "VELREF",
    "VERREF",
};

/// The table's entry for an enumerator, null for a value that is none.
template <class Table> auto Entry(const Table &table, auto enumerator) -> decltype(table.data()) {
    // A negative value becomes a very large index through the cast, so the single comparison below
    // covers it as well.
    const auto index = static_cast<std::size_t>(enumerator);
    // The pointer leads into a constant table that exists as long as the program, so callers may
    // keep it or the texts it refers to.
    return index < table.size() ? &table[index] : nullptr;
}

// Both ends belong to the range. An enumerator inserted between `first` and `last` joins the group
// without any change to the callers, so each use has to be looked at when `RecordType` grows.
bool IsBetween(RecordType type, RecordType first, RecordType last) { return type >= first && type <= last; }

} // namespace

std::string_view RecordTypeIdentifier(RecordType type) {
    const auto *entry = Entry(RecordTypes, type);
    // A value outside the table gives an empty text, unlike the enumerator for an unknown type,
    // whose row says "UNKNOWN".
    return entry ? entry->identifier : std::string_view();
}

std::string_view RecordTypeDescription(RecordType type) {
    const auto *entry = Entry(RecordTypes, type);
    return entry ? entry->description : std::string_view();
}

std::string FormatPxRecordTypeLabel(RecordType type) {
    // The quotes are part of the result, as in "HC,0,1,0 - Project Name". For a value outside the
    // table both texts are empty and just the separator remains between the quotes.
    return '"' + std::string(RecordTypeIdentifier(type)) + " - " + std::string(RecordTypeDescription(type)) + '"';
}

int RecordTypeFileFormat(RecordType type) {
    // The table holds the common records first and then one block per format, each starting with
    // its comment record: C1 to X1,1, C2 to T2,6,6,2 and C6 to M6. The types before C1, such as
    // the file identification and the HC records, belong to no single format and give 0, as does a
    // value outside the table.
    return IsBetween(type, RecordType::C1, RecordType::X1_1)       ? 1
           : IsBetween(type, RecordType::C2, RecordType::T2_6_6_2) ? 2
           : IsBetween(type, RecordType::C6, RecordType::M6)       ? 6
                                                                   : 0;
}

bool ExistsInRevision(RecordType type, Px11Revision revision) {
    const auto *entry = Entry(RecordTypes, type);
    // A value without a row exists in no revision. This also guards the access to the entry below.
    if (!entry) {
        return false;
    }
    // Without a default case a compiler can warn when a new value of `Revisions` isn't handled. As
    // an example, HC,2,1,3 is marked From11, so it is refused for 1.0 and accepted for 1.1 and
    // 2.0.
    switch (entry->revisions) {
    case Until11:
        return !IsPx11Version2(revision);
    case From11:
        return IsPx11Version11OrLater(revision);
    case Only20:
        return IsPx11Version2(revision);
    case EveryRevision:
        // Leaves the switch for the common result. The "UNKNOWN" row has no limit either, so that
        // type passes for every revision.
        break;
    }
    return true;
}

int FirstFieldNumber(RecordType type) {
    const std::string_view identifier = RecordTypeIdentifier(type);
    // The parts of the identifier take up the first fields of the line, one more than it has
    // commas, and the data starts behind them. Counting from 1, "P1" gives 2, "N1,1" gives 3 and
    // "HC,1,4,0" with its three commas gives 5. An empty identifier gives 2.
    return 2 + static_cast<int>(std::count(identifier.begin(), identifier.end(), ','));
}

bool IsCommentRecordType(RecordType type) {
    // The range takes in the three CC rows. The comments of the single formats stand at the head
    // of their own blocks, far apart in the order, so they are compared one by one.
    return IsBetween(type, RecordType::CC, RecordType::CC_1_0_0) || type == RecordType::C1 || type == RecordType::C2 ||
           type == RecordType::C6;
}

bool IsCRSDefinitionRecordType(RecordType type) {
    // Two tests instead of one range, because HC,1,3,1 lies between them and only names a related
    // file version. The range runs from the explicit definition through datum, ellipsoid and
    // projection to the coordinate axes, and ends before the transformations that start at
    // HC,1,7,0.
    return type == RecordType::HC_1_3_0 || IsBetween(type, RecordType::HC_1_4_0, RecordType::HC_1_6_1);
}

bool IsPreplotLineRecordType(RecordType type) {
    // The same kinds of line record exist in the P1 and the P2 block: line details, single
    // positions, and straight, arc and spiral segments. Both ranges stop at the spiral, which
    // leaves out N1,5 and N1,6 as well as H2,0,2,6.
    return IsBetween(type, RecordType::N1_0, RecordType::N1_4) ||
           IsBetween(type, RecordType::H2_0_2_0, RecordType::H2_0_2_4);
}

bool IsDataRecordType(RecordType type) {
    // The first range covers D1 and the two K1 types. The M1 and N1 rows that follow are skipped,
    // and the second range goes on with P1, R1, S1 and X1. The third takes all E2 and T2 rows up
    // to the end of the P2 block. In the P6 block B6 alone counts, not the perimeter record M6.
    return IsBetween(type, RecordType::D1, RecordType::K1_1) || IsBetween(type, RecordType::P1, RecordType::X1_1) ||
           IsBetween(type, RecordType::E2_1_0_0, RecordType::T2_6_6_2) || type == RecordType::B6;
}

std::string_view RefTypeName(RefType kind) {
    const auto *name = Entry(RefTypeNames, kind);
    // The fallback is for values outside the table. The enumerator at index 0 has a row of its own
    // and gives "UNKNOWN", so the two cases can be told apart in a message.
    return name ? *name : "<unknown type ref>";
}

} // namespace Domain
