/*
 * Builds the help text on format pictures from fixed blocks, as one string. The type of data picks
 * the blocks: first what each letter stands for, then the rules for fixed width and for delimited
 * files, each followed by examples. Every block ends with an empty line, so they can be joined
 * without separators. The same letter can mean different things for different types, so a changed
 * letter has to be changed in the examples of that type too.
 */
#include "gui/external_data/format_description.h"

namespace Gui {

namespace {

// Starts the part that all types of data share. An ignored character is how a picture steps over
// columns: in `pppp xxxxx` the space skips the gap between the two fields.
constexpr char OtherCharacters[] = "Any other character = do not import field\n\n"
                                   "File records must be terminated with cr/lf\n\n";

// Case tells letters apart: `M` is the month and `m` the minute. Without `M`, `d` counts from the
// start of the year, so 306 in 2001 is 2 November; with it, `d` is the day of that month.
constexpr char UsingTime[] = "USING TIME:\n"
                             "y = year\n"
                             "M = month (optional), if named must be at least 3 chars\n"
                             "d = day of year, or day of month if month is specified\n"
                             "h = hour                   m = minute\n"
                             "s = second                 x = data\n\n";

constexpr char UsingLineNumber[] = "USING LINE NUMBER:\n"
                                   "n = line name/number (max 12 characters)\n"
                                   "p = first SP number in line\n"
                                   "    (optional, FSP only, others to be blank or 0)\n\n";

// `x` is the data value here, as under time, while with coordinates it is the easting. The two
// meanings never meet in one text.
constexpr char UsingSP[] = "USING SP NUMBER:\n"
                           "p = shotpoint number       x = data\n\n";

// Two alternatives, grid or geographic. In the geographic one capitals belong to latitude and
// small letters to longitude, so `M` is minutes here and not the month.
constexpr char UsingCoordinates[] = "USING EN Coords:\n"
                                    "x = easting\n"
                                    "y = northing\n\n"
                                    "OR\n\n"
                                    "D = degrees latitude\n"
                                    "M = minutes latitude\n"
                                    "S = seconds latitude\n"
                                    "H = hemisphere latitude\n"
                                    "d = degrees longitude\n"
                                    "m = minutes longitude\n"
                                    "s = seconds longitude\n"
                                    "h = hemisphere longitude\n\n"
                                    "NOTE:\n"
                                    "      Geographic coordinates must be in the order:\n"
                                    "          deg, min, secs, hemisphere.\n"
                                    "      Degrees must be unsigned integer or signed\n"
                                    "      floating point.\n"
                                    "      Minutes, seconds and hemisphere are optional.\n\n";

constexpr char UsingLineName[] = "USING LINE NAME:\n"
                                 "n = line name\n\n";

constexpr char UsingPointNumber[] = "USING POINT NUMBER:\n"
                                    "p = point number\n\n";

constexpr char UsingDepths[] = "The following fields are mandatory:\n"
                               "X = easting\n"
                               "Y = northing\n"
                               "Z = depth (with or without tide - see below)\n\n"
                               "The following field group is optional if Z is\n"
                               "not reduced depth:\n"
                               "t = tidal reduction\n"
                               "y = year                   M = month (optional)\n"
                               "d = day of year, or day of month if month is specified\n"
                               "h = hour                   m = minute\n"
                               "s = second                 x = data\n\n";

constexpr char FixedWidth[] = "Fixed width:\n"
                              "Format characters must match exact file positions.\n\n";

// Spaces matter, as each letter stands under the column it reads. In the first example `hh` covers
// columns 10 and 11 and gets " 6", while the colon after it falls on a space of the picture and is
// skipped. The columns line up only in a font of fixed width.
constexpr char FixedTimeExamples[] = "  Time example using Julian day:\n"
                                     "  data:   2001 306  6:24:09.3 294.5\n"
                                     "  format: yyyy ddd hh mm ssss xxxxx\n\n"
                                     "  Time example using month and day:\n"
                                     "  data:   2001 12 31 6:24:09.3 294.5\n"
                                     "  format: yyyy MM dd hh mm ssss xxxxx\n\n"
                                     "  Time example using named month and day:\n"
                                     "  data:   2001 Aug 31 6:24:09.3 294.5\n"
                                     "  format: yyyy MMM dd hh mm ssss xxxxx\n\n";

// The second record has blanks above `ppppp`, which shows the optional SP number left out. The
// blanks are needed to keep the easting in columns 12 to 18.
constexpr char FixedLineExample[] = "  FSP example:\n"
                                    "  data:   1001   200 12345.6 34567.8\n"
                                    "          1001       22345.6 44567.8\n"
                                    "  format: nnnn ppppp xxxxxxx yyyyyyy\n\n";

constexpr char FixedSPExample[] = "  SP example:\n"
                                  "  data:   1001 294.5\n"
                                  "  format: pppp xxxxx\n\n";

// The position in the second example starts with 50 + 10/60 + 12.3/3600, about 50.1701 degrees
// north. The third has the sign within the seven columns of each field and needs no hemisphere.
constexpr char FixedCoordinateExamples[] = "  EN Coords example 1:\n"
                                           "  data:   12345.6 34567.8\n"
                                           "  format: xxxxxxx yyyyyyy\n\n"
                                           "  EN Coords example 2:\n"
                                           "  data:   50 10 12.3 N 003 23 45.6 E\n"
                                           "  format: DD MM SSSS H ddd mm ssss h\n\n"
                                           "  EN Coords example 3:\n"
                                           "  data:   -12.345 -56.789\n"
                                           "  format: DDDDDDD ddddddd\n\n";

// Fields may touch, as their widths alone part them: `dddhhmmss` splits 123123456 into day 123 and
// the time 12:34:56.
constexpr char FixedDepthExample[] = "  Reduced example:\n"
                                     "  data:   12345.6 34567.8 45.6 1.2 123123456\n"
                                     "  format: XXXXXXX YYYYYYY ZZZZ ttt dddhhmmss\n\n";

// A letter stands for a whole field here, however long its value is, so letters aren't repeated as
// they are for fixed width.
constexpr char Delimited[] = "Delimited:\n"
                             "only one character is used to represent a field,\n"
                             "field delimiter character(s) must be provided.\n"
                             "For the tab character use ^t\n\n";

constexpr char DelimitedTimeExamples[] = "  Time example using Julian day:\n"
                                         "  data:   2001,306,16,24,9.3,294.5\n"
                                         "  format: ydhmsx\n"
                                         "  field delimiter: ,\n\n"
                                         "  Time example using month and day:\n"
                                         "  data:   2001,12,31,24,9.3,294.5\n"
                                         "  format: yMdhmsx\n"
                                         "  field delimiter: ,\n\n"
                                         "  Time example using named month and day:\n"
                                         "  data:   2001,December,31,24,9.3,294.5\n"
                                         "  format: yMdhmsx\n"
                                         "  field delimiter: ,\n\n";

// Two delimiters in a row make an empty field, so the easting of the second record still belongs
// to the third letter though `p` has no value.
constexpr char DelimitedLineExample[] = "  FSP example:\n"
                                        "  data:   1001,200,12345.6,34567.8\n"
                                        "          1001,,22345.6,44567.8\n"
                                        "  format: npxy\n"
                                        "  field delimiter: ,\n\n";

constexpr char DelimitedSPExample[] = "  SP example:\n"
                                      "  data:   1001,294.5\n"
                                      "  format: px\n\n";

constexpr char DelimitedCoordinateExample[] = "  EN Coords example:\n"
                                              "  data:   1001,12345.6,34567.8\n"
                                              "  format: nxy\n"
                                              "  field delimiter: ,\n\n";

constexpr char DelimitedDepthExample[] = "  Reduced example:\n"
                                         "  data:   12345.6,34567.8,45.6,1.2,123,12,34,56\n"
                                         "  format: XYZtdhms\n\n";

} // namespace

std::string FormatDescription(const Domain::ExdatParms &parms) {
    // Two character arrays can't be joined with `+`, so one of the first two operands has to be a
    // `std::string`, here and in the cases below.
    const std::string fixedWidth = std::string(OtherCharacters) + FixedWidth;
    switch (parms.Type) {
    case Domain::ExdatType::TimeOrSP:
        return std::string(UsingTime) + "OR " + UsingSP + fixedWidth + FixedTimeExamples + FixedSPExample + Delimited +
               DelimitedTimeExamples + DelimitedSPExample;
    case Domain::ExdatType::Points:
        // The letters for names and numbers are explained only when the parameters allow them;
        // otherwise an empty string takes their place.
        return std::string(UsingCoordinates) + (parms.LineNamesAllowed ? UsingLineName : "") +
               (parms.PointNumbersAllowed ? UsingPointNumber : "") + fixedWidth + FixedCoordinateExamples + Delimited +
               DelimitedCoordinateExample;
    case Domain::ExdatType::Lines:
        return std::string(UsingLineNumber) + UsingCoordinates + fixedWidth + FixedLineExample +
               FixedCoordinateExamples + Delimited + DelimitedLineExample + DelimitedCoordinateExample;
    case Domain::ExdatType::Reduced:
        return UsingDepths + fixedWidth + FixedDepthExample + Delimited + DelimitedDepthExample;
    }
    // Reached only by a value outside the cases above, which still gets the general rules.
    return fixedWidth + Delimited;
}

} // namespace Gui
