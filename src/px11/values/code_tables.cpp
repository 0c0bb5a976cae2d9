/*
 * Turns integer codes into fixed English names and answers a few yes-or-no questions about ranges
 * of codes. The names sit in constant tables, and the public name functions come down to NameOf,
 * which gets a code, one table and a fallback text and returns the matching name or that fallback.
 * For object types and CRS types the answer also depends on the revision, so those functions
 * branch on IsPx11Version2 around the table lookup. No mutable state is kept here, so the
 * functions can be called in any order.
 */
#include "px11/values/code_tables.h"

#include <algorithm>
#include <span>

namespace Domain {

namespace {

using Px11::VariantDataType;

// One row of a table. The name is a view, not a copy, so it must refer to text that lives for the
// whole program; the string literals used below do. That is what lets the lookup functions hand
// the view straight to their callers without allocating.
struct CodeName {
    int code;
    std::string_view name;
};

// Finds a name by comparing codes, not by indexing, so a table may have gaps, start at 0 or be in
// another order. With duplicate codes the first row would win. The fallback comes back as the same
// view that was passed in, so it too must outlive the call; callers here pass literals or an empty
// view. The span takes its length from the array, so adding a row needs no count to be updated.
std::string_view NameOf(int code, std::span<const CodeName> names, std::string_view unknown) {
    // The search is linear from the front. Looking up 6 in FormatRefNames passes over 0, 1 and 2
    // and stops at the fourth row, while looking up 3 runs to the end and leaves found equal to
    // names.end().
    const auto found =
        std::find_if(names.begin(), names.end(), [&](const CodeName &entry) { return entry.code == code; });
    // The end iterator must be tested before it is dereferenced, since a missing code leaves found
    // pointing past the last row.
    return found == names.end() ? unknown : found->name;
}

// Codes run from 1 to 5 without a gap. Zero has no row, so an unset code of 0 gives the fallback
// text, not a time system.
constexpr CodeName TimeReferenceNames[] = {{1, "UTC"}, {2, "GPS"}, {3, "GLONASS"}, {4, "GST"}, {5, "BST"}};

// Codes run from 1 to 53 and then from 60 to 62, so 54 to 59 give the fallback. The table holds a
// single name per code; the one name that differs by revision, code 12, is swapped in
// ObjectTypeName before the table is searched. IsSourceObjectType repeats some of these codes as
// plain numbers, so renumbering a row here means changing that test as well.
constexpr CodeName ObjectTypeNames[] = {{1, "Vessel"},
                                        {2, "Streamer"},
                                        {3, "Node"},
                                        {4, "Air Gun Array"},
                                        {5, "Water Gun Array"},
                                        {6, "Vibroseis"},
                                        {7, "Explosive"},
                                        {8, "Electromagnetic"},
                                        {9, "Gun String"},
                                        {10, "Float"},
                                        {11, "Echo Sounder"},
                                        {12, "Mean Point"},
                                        {13, "Air Gun"},
                                        {14, "Water Gun"},
                                        {15, "Streamer Compass"},
                                        {16, "Streamer Depth Sensor"},
                                        {17, "Streamer Acoustic Device"},
                                        {18, "Streamer Integrated Compass/Depth Sensor"},
                                        {19, "Streamer Vertical Controller ('Bird')"},
                                        {20, "Streamer Lateral Controller"},
                                        {21, "Streamer Combined Compass/Bird"},
                                        {22, "CFG"},
                                        {23, "CNG"},
                                        {24, "PCMP"},
                                        {25, "CMP"},
                                        {26, "Streamer Combined Vertical/Lateral Controller"},
                                        {27, "Streamer Combined Acoustic/Vertical/Lateral Controller"},
                                        {28, "Streamer Housing"},
                                        {29, "Cross Cable Port"},
                                        {30, "Cross Cable Starboard"},
                                        {31, "Tailbuoy"},
                                        {32, "Gun Pressure Sensor"},
                                        {33, "Gun Depth Sensor"},
                                        {34, "NFH"},
                                        {35, "ROV"},
                                        {36, "ROV Gripper"},
                                        {37, "Dynamic Air Gun Source"},
                                        {38, "Fixed Base Station"},
                                        {39, "Fixed Acoustic Transponder/Responder/Pinger"},
                                        {40, "GNSS Receiver"},
                                        {41, "Sparker Array"},
                                        {42, "Boomer Array"},
                                        {43, "Marine Vibrator Array"},
                                        {44, "Marine Vibrator String"},
                                        {45, "Marine Vibrator Projector"},
                                        {46, "Acoustic Transceiver"},
                                        {47, "Acoustic Transponder"},
                                        {48, "Gyrocompass"},
                                        {49, "Depth Sensor"},
                                        {50, "Pitch and Roll Sensor"},
                                        {51, "AHRS"},
                                        {52, "Seabed Sounding Point"},
                                        {53, "WAZ Source Vessel"},
                                        {60, "ASV"},
                                        {61, "AUV"},
                                        {62, "Towfish"}};

// Attribute codes count within their own table and mean nothing outside it. Code 2 is the total
// charge size here, the sample interval in PSAttributeNames and the damping coefficient in
// ReceiverAttributeNames, so a caller must choose the function that fits the record the code came
// from.
constexpr CodeName ObjectAttributeNames[] = {{1, "Polarity"},
                                             {2, "Total Charge Size"},
                                             {3, "Force"},
                                             {4, "Air Volume"},
                                             {5, "Vertical Fold of Stack"},
                                             {6, "Number of Sweeps Per VP"},
                                             {7, "Number of Elements in Pattern"},
                                             {8, "Inline Dimension of the Pattern"},
                                             {9, "Crossline Dimension of the Pattern"},
                                             {10, "Inline Distance Between Elements in the Pattern"},
                                             {11, "Crossline Distance Between Elements in the Pattern"},
                                             {12, "Control Type"},
                                             {13, "Correlator Type"},
                                             {14, "Noise Suppression Type Applied Before Summing"},
                                             {15, "Sweep Type"},
                                             {16, "Sweep Length"},
                                             {17, "Sweep Start Frequency"},
                                             {18, "Sweep End Frequency"},
                                             {19, "Taper Type"},
                                             {20, "Taper Start Length"},
                                             {21, "Taper End Length"},
                                             {22, "Nominal Shot Depth"},
                                             {23, "Length of Charge"},
                                             {24, "Nominal Soil Type"},
                                             {25, "Drilling Method"},
                                             {26, "Nominal Weathering Thickness"},
                                             {27, "Peak to Peak Output"},
                                             {28, "Primary to Bubble Ratio"},
                                             {29, "Nominal Air Pressure"},
                                             {30, "Number of Sub Arrays"},
                                             {31, "Nominal Towing Depth"},
                                             {32, "Depth Corrections Applied"},
                                             {33, "Sound Velocity Used"},
                                             {34, "Heave Corrections Applied"},
                                             {35, "Number of Receivers"},
                                             {36, "Near Receiver Number"},
                                             {37, "Far Receiver Number"},
                                             {38, "Receiver Spacing"},
                                             {39, "Shot Point Interval"},
                                             {40, "Master Echo Sounder"},
                                             {41, "Charge Size (kg)"},
                                             {42, "Receiver Reference"}};

// Zero is a real code here, and the numbering jumps from 2 to 6, so the position of a row says
// nothing about its code: 6 sits at index 3.
constexpr CodeName FormatRefNames[] = {{0, "Common Header"}, {1, "P111"}, {2, "P211"}, {6, "P611"}, {7, "P717"}};

// These are coordinate system types, numbered separately from the CRS types in CRSTypeNames. Code
// 5 happens to be "Vertical" in both, but code 1 is "Affine" here and a projected CRS there.
constexpr CodeName CSTypeNames[] = {{1, "Affine"}, {2, "Cartesian"}, {3, "Ellipsoidal"},
                                    {4, "Polar"},  {5, "Vertical"},  {6, "Ordinal"}};

// Codes 8 to 10 describe the high cut filter, 11 to 13 the notch filter and 14 to 16 the low cut
// filter. Codes 17 and 18 belong together: the first is a time delay and the second the flag for
// whether it was applied to the data.
constexpr CodeName PSAttributeNames[] = {{1, "Polarity"},
                                         {2, "Sample Interval"},
                                         {3, "Record Length"},
                                         {4, "Channels Per Record"},
                                         {5, "Tape Type"},
                                         {6, "Tape Format"},
                                         {7, "Tape Density"},
                                         {8, "High Cut Filter Frequency"},
                                         {9, "High Cut Filter dB Level"},
                                         {10, "High Cut Filter Slope"},
                                         {11, "Notch Filter Centre Frequency"},
                                         {12, "Notch Filter Lower -3dB Point Frequency"},
                                         {13, "Notch Filter Higher -3dB Point Frequency"},
                                         {14, "Low Cut Filter Frequency"},
                                         {15, "Low Cut Filter dB Level"},
                                         {16, "Low Cut Filter Slope"},
                                         {17, "Time Delay FTB to SOD"},
                                         {18, "Time Delay FTB to SOD Applied to Data Flag"},
                                         {19, "Components Recorded"},
                                         {20, "Method Of Transfer With Recording System"}};

// Codes 4 to 8 cover the layout of a receiver group much as codes 7 to 11 of ObjectAttributeNames
// cover a source pattern, but the numbers are shifted by three. The inline dimension is 5 here and
// 8 there, so the two tables can't stand in for each other.
constexpr CodeName ReceiverAttributeNames[] = {{1, "Polarity"},
                                               {2, "Damping Coefficient"},
                                               {3, "Natural Frequency"},
                                               {4, "Number of Elements in Group"},
                                               {5, "Inline Dimension of the Group"},
                                               {6, "Crossline Dimension of the Group"},
                                               {7, "Inline Distance Between Elements in the Group"},
                                               {8, "Crossline Distance Between Elements in the Group"}};

// Codes 3 and 5 have no row, so they give the fallback although their neighbours are known. Water
// depth has two codes that differ in what it is measured from: 21 is relative to sea level and 22
// to the transducer. Code 39 is also relative to sea level but is a depth, not a water depth.
constexpr CodeName ObservationTypeNames[] = {{1, "3D Range"},
                                             {2, "Hyperbolic"},
                                             {4, "Pseudo Range"},
                                             {6, "Differential Observation"},
                                             {7, "Composite Observation"},
                                             {8, "Horizontal Angle"},
                                             {9, "Horizontal Direction"},
                                             {10, "Horizontal Magnetic Bearing"},
                                             {11, "Horizontal True Bearing"},
                                             {12, "Horizontal Differential True Bearing"},
                                             {13, "Horizontal Range"},
                                             {14, "Speed of Sound in Water"},
                                             {15, "Temperature"},
                                             {16, "Time"},
                                             {17, "Time Difference"},
                                             {18, "Water Relative Speed"},
                                             {19, "Ground Relative Speed"},
                                             {20, "Current Speed"},
                                             {21, "Water Depth relative to Sea Level"},
                                             {22, "Water Depth relative to Transducer"},
                                             {23, "Pitch Angle"},
                                             {24, "Roll Angle"},
                                             {25, "Lateral Object Control Fin Angle"},
                                             {26, "Vertical Object Control Fin Angle"},
                                             {27, "Heave"},
                                             {28, "Vertical Angle"},
                                             {29, "Signal to Noise Ratio"},
                                             {30, "Salinity"},
                                             {31, "Conductivity"},
                                             {32, "Tension"},
                                             {33, "Pressure"},
                                             {34, "Horizontal Force"},
                                             {35, "Vertical Force"},
                                             {36, "Gravity"},
                                             {37, "Wind Speed"},
                                             {38, "Wind Direction"},
                                             {39, "Depth relative to Sea Level"}};

// Standard deviations take codes 1 to 3 and variances 13 to 15, one for each coordinate in both
// cases. A reader of these values has to tell the two apart by code, since a variance is the
// square of a standard deviation: a deviation of 2 corresponds to a variance of 4.
constexpr CodeName PositionDataExtensionNames[] = {{1, "Standard Deviation of Coordinate 1"},
                                                   {2, "Standard Deviation of Coordinate 2"},
                                                   {3, "Standard Deviation of Coordinate 3"},
                                                   {4, "GDOP"},
                                                   {5, "PDOP"},
                                                   {6, "HDOP"},
                                                   {7, "TDOP"},
                                                   {8, "VDOP"},
                                                   {9, "Age of Correction"},
                                                   {10, "Number of Satellites Tracked"},
                                                   {11, "Number of Reference Stations Used"},
                                                   {12, "External Reliability (MDE)"},
                                                   {13, "Variance Coordinate 1"},
                                                   {14, "Variance Coordinate 2"},
                                                   {15, "Variance Coordinate 3"},
                                                   {16, "Covariance Coordinate 1 Coordinate 2"},
                                                   {17, "Fix Status Code"},
                                                   {18, "Unit Variance"},
                                                   {19, "Course Made Good"},
                                                   {20, "Degrees of Freedom"},
                                                   {21, "Number of Observations"}};

// Codes 6 and 7 are the same kind of scale factor for the error ellipse, split by 2D and 3D, so
// the code must be kept with the value for it to be used correctly.
constexpr CodeName GeneralAttributeNames[] = {{1, "Receiver Groups Per Shot"},
                                              {2, "Original File"},
                                              {3, "Level of significance"},
                                              {4, "Detection power"},
                                              {5, "Critical Value W-Test"},
                                              {6, "Scale Factor 95% Error Ellipse (2D)"},
                                              {7, "Scale Factor 95% Error Ellipse (3D)"},
                                              {8, "Sequence(s) in P1/11 file"}};

// These extensions are separate from PositionDataExtensionNames even where a name recurs: "Course
// Made Good" is code 7 here and code 19 there. Passing 19 to PositionRecordExtensionName gives the
// fallback.
constexpr CodeName PositionRecordExtensionNames[] = {
    {1, "Water Depth"},       {2, "Vertical CRS Difference"}, {3, "Point Depth"},
    {4, "Static Correction"}, {5, "Seismic Datum Offset"},    {6, "Uphole Time"},
    {7, "Course Made Good"},  {8, "Field File Id (FFID)"},    {9, "Charge Depth"}};

// Just two codes are known for preplot positions, and neither matches the meaning it has in
// PositionRecordExtensionNames, where 1 is the water depth and 2 the vertical CRS difference.
constexpr CodeName PreplotPositionExtensionNames[] = {{1, "Base Feather"}, {2, "Source ID"}};

// Two functions share this table. EventAttributeExtensionName offers all seven rows, while
// ShotEventExtensionName hides code 7 by searching for 0 in its place. That works because no row
// has code 0; adding one would make its name appear for shot event code 7.
constexpr CodeName EventAttributeExtensionNames[] = {{1, "FFID"},
                                                     {2, "Unit Variance"},
                                                     {3, "External Reliability (MDE)"},
                                                     {4, "Degrees of Freedom"},
                                                     {5, "Number of Observations"},
                                                     {6, "Streamer Rotation"},
                                                     {7, "Misclosure"}};

// Status and quality are separate codes, so one observation can carry both. Codes other than 1 and
// 2 give the fallback.
constexpr CodeName ObservationDataExtensionNames[] = {{1, "General Measurement Status"},
                                                      {2, "General Measurement Quality"}};

// Codes 4 and 5 name the null counterparts of full fold coverage and of coverage. They classify a
// perimeter as a whole; values attached to a perimeter are named by PerimeterAttributeNames, where
// the same low numbers mean something else.
constexpr CodeName PerimeterTypeNames[] = {{1, "Data Extent"},        {2, "Total Coverage"},
                                           {3, "Full Fold Coverage"}, {4, "Null Full Fold Coverage"},
                                           {5, "Null Coverage"},      {6, "Merged Survey Outline"}};

// Codes 1 to 3 match PositionRecordExtensionNames, but 4 is the fold here and the static
// correction there. The tables therefore have to stay apart, even though they look alike at the
// start.
constexpr CodeName BinNodePositionExtensionNames[] = {
    {1, "Water Depth"}, {2, "Vertical CRS Difference"}, {3, "Point Depth"}, {4, "Fold"}};

constexpr CodeName BinGridAttributeNames[] = {
    {1, "I Axis Name"}, {2, "I Axis Description"}, {3, "I Axis Direction/Orientation"},
    {4, "J Axis Name"}, {5, "J Axis Description"}, {6, "J Axis Direction/Orientation"}};

// Code 1 is the area of the perimeter and code 2 the area excluded from it, so they are two
// separate figures and the text for one must not be used for the other.
constexpr CodeName PerimeterAttributeNames[] = {{1, "Perimeter Area"},
                                                {2, "Area Excluded from Perimeter"},
                                                {3, "Nominal Full Fold"},
                                                {4, "Epoch of Perimeter Coordinates"},
                                                {5, "File Version Associated with Perimeter"}};

// Zero is a real code, "metre", so it can't serve as a marker for a missing unit. Codes 4, 5 and 6
// share the name "second", which means a name can't be turned back into a single code; keep the
// code itself wherever the units must be told apart.
constexpr CodeName StandardUOMNames[] = {{0, "metre"},
                                         {1, "radian"},
                                         {2, "degree"},
                                         {3, "unity"},
                                         {4, "second"},
                                         {5, "second"},
                                         {6, "second"},
                                         {7, "millisecond"},
                                         {8, "US survey foot"},
                                         {9, "arc-second"},
                                         {10, "metre per second"},
                                         {11, "feet per second"},
                                         {12, "pascal"},
                                         {13, "pound/square inch"},
                                         {14, "kilogram  per square centimetre"},
                                         {15, "degrees Kelvin"},
                                         {16, "degrees Celsius"},
                                         {17, "degrees Fahrenheit"},
                                         {18, "Promille"},
                                         {19, "Siemens/metre"},
                                         {20, "millimhos/centimetre"}};

// Specific and general types stand side by side: 8 is a plain geophone, 9 a single-component one
// and 10 a multi-component one. The lookup matches the exact code and doesn't fall back from a
// specific type to its general one.
constexpr CodeName ReceiverTypeNames[] = {{1, "Streamer-mounted Hydrophone"},
                                          {2, "Streamer-mounted Multi-sensor Receiver"},
                                          {3, "Hydrophone"},
                                          {4, "1C OBC Receiver"},
                                          {5, "Multi-component OBC Receiver"},
                                          {6, "OBS Node Multi-component Receiver"},
                                          {7, "OBS NOAR Multi-component Receiver"},
                                          {8, "Geophone"},
                                          {9, "1C Geophone"},
                                          {10, "Multi-component Geophone"},
                                          {11, "Marsh Geophone"},
                                          {12, "Autonomous Multi-component Geophone"}};

// Codes come in blocks: 1 to 8, 21 to 34, 41 to 62, 71 to 83, 91 to 108 and 121 to 123. The
// numbers between the blocks have no row and give the fallback, for example 9, 35 or 109. Several
// lengths appear twice, measured on the grid and on the ellipsoid, such as 97 and 99 for the total
// sail line length, so the code decides which measure a value uses.
constexpr CodeName PreplotTypeAttributeNames[] = {{1, "Perimeter used to generate preplot"},
                                                  {2, "Inline Direction (grid)"},
                                                  {3, "Trace Interval"},
                                                  {4, "CMP Line Interval"},
                                                  {5, "Bin Along Dimension"},
                                                  {6, "Bin Across Dimension"},
                                                  {7, "MAZ Azimuth Number"},
                                                  {8, "Stacking Fold at Target Depth"},
                                                  {21, "Planning Origin Coordinate 1"},
                                                  {22, "Planning Origin Coordinate 2"},
                                                  {23, "Planning Origin Coordinate 3"},
                                                  {24, "Sail Line Direction (grid)"},
                                                  {25, "Receiver Group Interval"},
                                                  {26, "Source Separation"},
                                                  {27, "Number of Sources"},
                                                  {28, "Streamer Separation"},
                                                  {29, "Number of Streamers"},
                                                  {30, "Streamer Length"},
                                                  {31, "Sail Line Spacing"},
                                                  {32, "Shot Distance Interval"},
                                                  {33, "Run-in Length Per Line"},
                                                  {34, "Run-out Length Per Line"},
                                                  {41, "File Version Number"},
                                                  {42, "Line Generation Mode"},
                                                  {43, "Patch Reference Number"},
                                                  {44, "First Sail Line Number"},
                                                  {45, "Sail Line Number Increment"},
                                                  {46, "Sail Line Numbering Convention"},
                                                  {47, "Sail Line Number Multiplier"},
                                                  {48, "Number of Digits in Line Number"},
                                                  {49, "First Shot Point Number"},
                                                  {50, "Shot Point Increment"},
                                                  {51, "Shot Point Number Precision"},
                                                  {52, "Line Prefix"},
                                                  {53, "Line Suffix"},
                                                  {54, "Client Prefix"},
                                                  {55, "Client Suffix"},
                                                  {56, "Line Number at Origin"},
                                                  {57, "Shot Number at Origin"},
                                                  {58, "CMP Number at Origin"},
                                                  {59, "CMP Increment"},
                                                  {60, "Origin Offset Inline Cells"},
                                                  {61, "Origin Offset Crossline Cells"},
                                                  {62, "Intersection Strategy"},
                                                  {71, "Significance of Line Sequence"},
                                                  {72, "Vessel ID"},
                                                  {73, "Vessel Track ID"},
                                                  {74, "Vessel to Source Offset"},
                                                  {75, "Source to First Group Offset"},
                                                  {76, "Shooting Point Description"},
                                                  {77, "Shooting Point Starboard Offset"},
                                                  {78, "Shooting Point Forward Offset"},
                                                  {79, "Trigger delay time"},
                                                  {80, "Nominal Streamer Depth"},
                                                  {81, "Nominal Source Volume"},
                                                  {82, "Source Firing Sequence"},
                                                  {83, "Source Sequence Repeat Length"},
                                                  {91, "CMP Columns per Sail Line"},
                                                  {92, "Number of Sail Lines"},
                                                  {93, "Number of CMP Lines"},
                                                  {94, "Minimum Sail Line Length"},
                                                  {95, "Maximum Sail Line Length"},
                                                  {96, "Receiver Groups per Streamer"},
                                                  {97, "Total Sail Line Length (grid)"},
                                                  {98, "Average Sail Line Length (grid)"},
                                                  {99, "Total Sail Line Length (ellipsoidal)"},
                                                  {100, "Average Sail Line Length (ellipsoidal)"},
                                                  {101, "Total CMP Line Length (grid)"},
                                                  {102, "Average CMP Line Length (grid)"},
                                                  {103, "Total CMP Line Length (ellipsoidal)"},
                                                  {104, "Average CMP Line Length (ellipsoidal)"},
                                                  {105, "Total Number of Shots"},
                                                  {106, "Original Outline Polygon Area (grid)"},
                                                  {107, "Calculated/Used Polygon Area (grid)"},
                                                  {108, "Total Exclusion Polygon Area (grid)"},
                                                  {121, "Source Line Distance Increment per Tile"},
                                                  {122, "Tile Reference"},
                                                  {123, "Line Azimuth Increment"}};

// These codes are the numeric values of VariantDataType, because DataTypeName casts the enum
// before searching. The two must be changed together. The gaps, 6 to 9 and 13 to 19, separate the
// plain values, the times and the angle formats. IsNumericDataType and IsSexagesimalDataType
// depend on codes 1 to 3 and 28 to 30 staying contiguous.
constexpr CodeName DataTypeNames[] = {{0, "<unknown>"},
                                      {1, "Integer"},
                                      {2, "Floating Point Number"},
                                      {3, "Engineering Format Floating Point Number"},
                                      {4, "Text"},
                                      {5, "Boolean"},
                                      {10, "Relative Time"},
                                      {11, "Date and Time"},
                                      {12, "Julian Day and Time"},
                                      {20, "Degree Hemisphere"},
                                      {21, "Degree Minute"},
                                      {22, "Degree Minute Hemisphere"},
                                      {23, "Degree Minute Second"},
                                      {24, "Degree Minute Second Hemisphere"},
                                      {25, "Hemisphere Degree"},
                                      {26, "Hemisphere Degree Minute"},
                                      {27, "Hemisphere Degree Minute Second"},
                                      {28, "Sexagesimal DM"},
                                      {29, "Sexagesimal DMS"},
                                      {30, "Sexagesimal DMSS"}};

// Names as used for version 2. Under an earlier revision CRSTypeName replaces the name of code 1
// and rejects codes above 7, so it reads just rows 2 to 7 from here. A new row above 7 is
// therefore visible to version 2 alone.
constexpr CodeName CRSTypeNames[] = {{1, "Projected 2D"},
                                     {2, "Geographic 2D"},
                                     {3, "Geographic 3D"},
                                     {4, "Geocentric"},
                                     {5, "Vertical"},
                                     {6, "Engineering"},
                                     {7, "Compound"},
                                     {8, "Derived"},
                                     {9, "Dynamic Geographic 2D"},
                                     {10, "Dynamic Geographic 3D"},
                                     {11, "Dynamic Geocentric"},
                                     {12, "Projected 3D"}};

// Both ends are included. With the range 4 to 8, codes 4 and 8 pass while 3 and 9 don't. If first
// were greater than last, the result would be false for each code.
bool IsBetween(int code, int first, int last) { return code >= first && code <= last; }

} // namespace

// Two different texts can signal an unknown type. The value 0 is listed and gives "<unknown>",
// while a value without a row, such as 6, gives "<unknown data type>". Code that compares the
// result with one of them misses the other.
std::string_view DataTypeName(VariantDataType type) {
    return NameOf(static_cast<int>(type), DataTypeNames, "<unknown data type>");
}

// Covers integer, floating point and engineering format floating point, codes 1 to 3. Text is 4
// and boolean is 5, so both are excluded, as are the times and the angle formats even though they
// carry figures.
bool IsNumericDataType(VariantDataType type) { return IsBetween(static_cast<int>(type), 1, 3); }

// Covers the DM, DMS and DMSS forms, codes 28 to 30. The degree and hemisphere formats, 20 to 27,
// also describe angles but give false here, so a false result doesn't mean that the value is not
// an angle.
bool IsSexagesimalDataType(VariantDataType type) { return IsBetween(static_cast<int>(type), 28, 30); }

// Names an object type, with the revision affecting code 12 alone: it is "Mean Point" in version 2
// and "Mid Point" before that. Other codes go to the shared table whichever revision is given, so
// a name coming back doesn't show that the revision defines the code.
std::string_view ObjectTypeName(int code, Px11Revision revision) {
    // The override has to be decided before the search, because the table does have a row for 12
    // and would return the version 2 wording.
    return code == 12 && !IsPx11Version2(revision) ? "Mid Point" : NameOf(code, ObjectTypeNames, "<unknown obj type>");
}

// Tells whether an object type counts as a source. Codes 4 to 8, from the air gun array to the
// electromagnetic source, qualify under both revisions. Version 2 adds the single air gun and
// water gun (13, 14), the dynamic air gun source (37) and the sparker and boomer arrays (41, 42).
// So 5 is true whatever the revision, 13 is true in version 2 and false earlier, and the gun
// string, 9, is false in both.
bool IsSourceObjectType(int code, Px11Revision revision) {
    // The extra codes must stay behind the revision check, since from 21 upwards an earlier
    // revision treats codes as user-defined: there 37 is a number chosen by the user and says
    // nothing about being a source.
    return IsBetween(code, 4, 8) ||
           (IsPx11Version2(revision) && (code == 13 || code == 14 || code == 37 || code == 41 || code == 42));
}

// Gives the lowest code that users may define for themselves. Version 2 moves the start from 21 to
// 100, which leaves room for its own object types, the highest of which is 62 in ObjectTypeNames.
int FirstUserObjectTypeCode(Px11Revision revision) { return IsPx11Version2(revision) ? 100 : 21; }

// There is no upper limit, and negative codes give false. Code 50 is user-defined in an earlier
// revision but not in version 2. In version 2 the codes 63 to 99 fall between the two groups: they
// have no name in the table and are not user-defined either.
bool IsUserDefinedObjectType(int code, Px11Revision revision) { return code >= FirstUserObjectTypeCode(revision); }

// Names a CRS type by the rules of the given revision. Code 1 is "Projected 2D" in version 2 and
// "Projected" earlier, since the split into 2D and 3D comes with code 12. Code 9 is "Dynamic
// Geographic 2D" in version 2 and unknown earlier, while 5 is "Vertical" in both.
std::string_view CRSTypeName(int code, Px11Revision revision) {
    // Held in one constant because three paths return it, so a code that is missing from the table
    // and one that is too new for the revision give the same text.
    constexpr std::string_view unknown = "<unknown crs type>";
    if (IsPx11Version2(revision)) {
        // Version 2 uses the table as it stands, so the 12 rows are all reachable from here.
        return NameOf(code, CRSTypeNames, unknown);
    }
    // The limit of 7 must be tested before the search, as the table holds rows up to 12 that an
    // earlier revision must not show. Codes of 0 or below pass both tests but match no row, so
    // they still come back as unknown.
    return code == 1 ? "Projected" : code > 7 ? unknown : NameOf(code, CRSTypeNames, unknown);
}

// Code 0 gives "Common Header", so a zero that merely means unset would be reported as a real
// format. Codes 3 to 5 give the fallback.
std::string_view FormatRefName(int code) { return NameOf(code, FormatRefNames, "<unknown format ref>"); }

// The fallback is ordinary non-empty text, as it is for most of the lookups here, so testing the
// result for emptiness won't reveal an unknown code.
std::string_view TimeReferenceName(int code) { return NameOf(code, TimeReferenceNames, "<unknown time ref>"); }

// Takes no revision, unlike CRSTypeName: the six coordinate system types read the same whichever
// revision the data follows.
std::string_view CSTypeName(int code) { return NameOf(code, CSTypeNames, "<unknown cs type>"); }

// User-defined attributes get no special treatment. A code above 42 gives the fallback, so a
// caller that has its own name for such a code must look there itself.
std::string_view ObjectAttributeName(int code) { return NameOf(code, ObjectAttributeNames, "<unknown obj att ref>"); }

// The fallbacks differ from function to function, so an unknown code shown in output also tells
// which kind of reference failed. Changing one of these texts changes what users and comparing
// code see.
std::string_view PSAttributeName(int code) { return NameOf(code, PSAttributeNames, "<unknown PSATTREF>"); }

std::string_view ReceiverAttributeName(int code) { return NameOf(code, ReceiverAttributeNames, "<unknown RXATTREF>"); }

// Names the type of a receiver; the properties of that receiver come from ReceiverAttributeName.
// Code 3 is "Hydrophone" here and "Natural Frequency" there, so mixing up the two gives a
// plausible but wrong name instead of the fallback.
std::string_view ReceiverTypeName(int code) { return NameOf(code, ReceiverTypeNames, "<unknown receiver type>"); }

std::string_view ObservationTypeName(int code) { return NameOf(code, ObservationTypeNames, "<unknown obs type>"); }

// Code 8 is the last row and 9 gives the fallback.
std::string_view GeneralAttributeName(int code) { return NameOf(code, GeneralAttributeNames, "<unknown ATTREF type>"); }

// A result other than the fallback means that the code lies in one of the table's blocks. Code 34
// is the run-out length per line, 35 is unknown, and 41 starts the next block with the file
// version number.
std::string_view PreplotTypeAttributeName(int code) {
    return NameOf(code, PreplotTypeAttributeNames, "<unknown PPTYPEATTREF>");
}

std::string_view BinGridAttributeName(int code) {
    return NameOf(code, BinGridAttributeNames, "<unknown bin grid axis attribute type>");
}

std::string_view PerimeterAttributeName(int code) {
    return NameOf(code, PerimeterAttributeNames, "<unknown perimeter attribute type>");
}

// Expects the type code of a perimeter, not an attribute code. Both start at 1 and both have a row
// for 5, "Null Coverage" here and the file version in PerimeterAttributeName, so a mix-up isn't
// caught by the lookup.
std::string_view PerimeterTypeName(int code) { return NameOf(code, PerimeterTypeNames, "<unknown perimeter type>"); }

std::string_view PositionRecordExtensionName(int code) {
    return NameOf(code, PositionRecordExtensionNames, "<unknown position record ext ref>");
}

// Its fallback speaks of an observation extension, and its codes reach 21. A code from 10 to 21 is
// known here but unknown to PositionRecordExtensionName, which stops at 9.
std::string_view PositionDataExtensionName(int code) {
    return NameOf(code, PositionDataExtensionNames, "<unknown pos obs ext ref>");
}

std::string_view PreplotPositionExtensionName(int code) {
    return NameOf(code, PreplotPositionExtensionNames, "<unknown preplot position record ext ref>");
}

// Offers the full table, including code 7, "Misclosure". Use ShotEventExtensionName for shot
// events, where that code has no meaning.
std::string_view EventAttributeExtensionName(int code) {
    return NameOf(code, EventAttributeExtensionNames, "<unknown shot event ext ref>");
}

// Reuses the event attribute names for shot events, except that code 7 must be unknown. Code 6
// passes through and gives "Streamer Rotation"; 7 becomes 0, finds no row and gives "<unknown shot
// event ext ref>". Other unknown codes, such as 8, reach the same text without being changed.
std::string_view ShotEventExtensionName(int code) {
    return EventAttributeExtensionName(code == 7 ? 0 : code); // the same codes but the last
}

std::string_view ObservationDataExtensionName(int code) {
    return NameOf(code, ObservationDataExtensionNames, "<unknown obs data record ext ref>");
}

// Goes to its own table because code 4 is the fold for a bin node. Codes 5 to 9, which
// PositionRecordExtensionName knows, give the fallback here.
std::string_view BinNodePositionExtensionName(int code) {
    return NameOf(code, BinNodePositionExtensionNames, "<unknown bin node pos ext ref>");
}

// The one lookup whose fallback is an empty view, so a caller can detect an unknown unit with
// empty() and needn't compare texts. Code 0 gives "metre" and 21 gives the empty view. That view
// has no characters behind it, so its data pointer must not be passed on as a C string.
std::string_view StandardUOMName(int code) { return NameOf(code, StandardUOMNames, {}); }

} // namespace Domain
