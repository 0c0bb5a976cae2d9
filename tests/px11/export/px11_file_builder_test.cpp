/*
 * Tests how the builder adds units, reference systems, transformations and summaries to a header,
 * and how it picks their numbers. Built ties together a parsed header and a builder working on it;
 * a test calls the builder and then reads the outcome as exported text through Fields(). Numbers
 * already in the header matter, so several tests start from prepared lines. The order of calls
 * matters as well: the dataset version and the known CRS numbers have to be set before the records
 * that depend on them are added.
 */
#include "epsg/entities/epsg_entities.h"
#include "px11/entities/entities_hc.h"
#include "px11/export/px11_file_builder.h"
#include "tests/epsg/sample_projected_crs.h"
#include "tests/px11/checked_header.h"
#include "tests/px11/exported_header.h"

using namespace Domain;
using namespace Domain::Px11;
using enum Px11Revision;

namespace {

using Texts = std::vector<std::string>;

// A unit without a base names its own code as the base code. The base is kept as a pointer, so it
// must outlive the unit made here.
EPSG::UOM Unit(int code, const char *name, EPSG::UOMType type, EPSG::UOM *base = nullptr, double b = 0, double c = 0) {
    EPSG::UOM unit;
    unit.GetRow() = {code, name, type, base ? base->code : code, b, c};
    unit.targetUOM = base;
    return unit;
}

struct Built {
    explicit Built(std::string_view lines = {}, Px11Revision version = Version11)
        : revision(version), input(lines, version), builder(input.header, version, "") {}

    // Without identifier and description.
    Texts Fields(const std::string &identifier) const {
        Texts lines = ExportedLines(input.header, revision, identifier);
        for (std::string &line : lines) {
            // The description starts at position 9, so the first comma from there on ends it;
            // "HC,1,3,0,...,1,4326" leaves "1,4326".
            line.erase(0, line.find(',', 9) + 1);
        }
        return lines;
    }

    Px11Revision revision;
    // Has to stay declared between the other two: members are initialised in this order, the input
    // needs its version, and the builder is given the header held here.
    CheckedHeader input;
    Px11FileBuilder builder;
};

} // namespace

TEST(Px11FileRefManager, CountsOnFromTheLargestNumber) {
    // Unit numbers go on at 5 although the largest is 2, because 1 to 4 are kept for certain
    // standard units. For CRSs neither the order nor the missing number matters, and 7 leads to 8.
    // The transformation already holds the largest int, where adding one would overflow, so 1 is
    // expected.
    const CheckedHeader input("HC,1,1,0,,2\nHC,1,3,0,,7\nHC,1,3,0,,2\nHC,1,3,0,,\nHC,1,7,0,,2147483647");
    const Px11FileRefManager numbers(input.header);
    EXPECT_EQ(numbers.NextUOMNumber(), 5);
    EXPECT_EQ(numbers.NextCRSNumber(), 8);
    EXPECT_EQ(numbers.NextTransformationNumber(), 1);
}

TEST(Px11FileBuilder, AddsEachUnitOnceBehindItsBase) {
    EPSG::UOM radian = Unit(9101, "radian", EPSG::UOMType::Angle, nullptr, 1, 1);
    EPSG::UOM degree = Unit(9102, "degree", EPSG::UOMType::Angle, &radian, 3.14159265358979, 180);
    const EPSG::UOM packed = Unit(9110, "sexagesimal DMS", EPSG::UOMType::Angle, &degree);
    const EPSG::UOM point = Unit(2000001, "point", EPSG::UOMType::Angle, &radian, 3.14159265358979, 16);
    Built built;
    // The second turn must return the same numbers and add nothing, which the six records below
    // confirm.
    for (int turn = 0; turn < 2; ++turn) {
        // Asking for this unit first adds its whole chain of bases: radian as 2 and degree as 3,
        // their reserved numbers, and then the unit itself as 5, the first number that is not
        // reserved.
        EXPECT_EQ(built.builder.GetUnitNumber(&packed), 5);
        EXPECT_EQ(built.builder.GetUnitNumber(&point), 6);
        EXPECT_EQ(built.builder.GetStandardUnitNumber(StandardUOM::Degree), 3);
        // The second is missing too and takes 7 as the base, which leaves 8 for the millisecond.
        EXPECT_EQ(built.builder.GetStandardUnitNumber(StandardUOM::Millisecond), 8);
    }
    EXPECT_EQ(built.builder.GetUnitNumber(nullptr), NullInteger);
    // The valid values run from 0 to 20; the first one beyond them yields 0 instead of a record.
    EXPECT_EQ(built.builder.GetStandardUnitNumber(StandardUOM(21)), 0);
    EXPECT_EQ(built.Fields("HC,1,1,0"),
              (Texts{"2,radian,angle,2,,,,,,radian,9101,EPSG,12.047,9101",
                     "3,degree,angle,2,2,0.0,3.14159265358979,180.0,0.0,degree,9102,EPSG,12.047,9102",
                     "5,sexagesimal DMS,angle,29,3,0.0,1.0,1.0,0.0,sexagesimal DMS,9110,EPSG,12.047,9110",
                     "6,point,angle,2,2,0.0,3.14159265358979,16.0,0.0,point,,N/A,USER,N/A",
                     "7,second,time,2,,,,,,second,1040,EPSG,12.047,s",
                     "8,millisecond,time,2,7,0.0,0.001,1.0,0.0,millisecond,,POSC UOM Dictionary,2.2,ms"}));
}

TEST(Px11FileBuilder, StandardUnitsPassTheChecksOfTheirRecords) {
    Built built;
    for (int unit = 20; unit >= 0; --unit) {
        built.builder.GetStandardUnitNumber(StandardUOM(unit));
    }
    const Texts lines = ExportedLines(built.input.header, Version11);
    // One identification line and one record per unit: a base that came in with another unit is
    // not added again when its own turn comes.
    EXPECT_EQ(lines.size(), 1U + 21);
    // Reading the exported text back subjects the built records to the same checks as a file from
    // elsewhere.
    EXPECT_EQ(CheckedHeader(Utils::JoinStrings(lines, "\n")).Findings(), Texts());
}

// A unit in the header is recognised by what it is, not by its number. "meter" with the symbol m
// passes for the metre at 1, and unity is found at 8. A foot or a second at 1 does not pass, nor
// does a degree at 3 written in format 24, so the wanted unit is added as 5.
TEST(Px11FileBuilder, TakesAReservedNumberOnlyWhereItIsThatUnit) {
    const struct {
        const char *units;
        StandardUOM wanted;
        int number;
    } cases[] = {
        {"HC,1,1,0,,1,meter,Length,2,,,,,,m,,POSC,2.2,m", StandardUOM::Metre, 1},
        {"HC,1,1,0,,1,foot,length,2,6,0,0.3048,1,0,ft,9002,EPSG,9.8,9002", StandardUOM::Metre, 5},
        {"HC,1,1,0,,1,foot,length,2,6,0,0.3048,1,0,ft,,POSC,2.2,ft", StandardUOM::Metre, 5},
        {"HC,1,1,0,,1,second,time,2,,,,,,s,,POSC,2.2,s", StandardUOM::Metre, 5},
        {"HC,1,1,0,,8,unity,scale,2,,,,,,1,9201,EPSG,9.8,9201", StandardUOM::Unity, 8},
        {"HC,1,1,0,,3,degree,angle,24,2,0,3.14159265358979,180,0,DMSH,9102,EPSG,9.8,9102", StandardUOM::Degree, 5},
    };
    for (const auto &[units, wanted, number] : cases) {
        EXPECT_EQ(Built(units).builder.GetStandardUnitNumber(wanted), number) << units;
    }
}

TEST(Px11FileBuilder, CitesTheDatasetOnlyForItsCodes) {
    Built built;
    // The version is taken out of free text; in the next call 9.8.9 has to be preferred to the
    // year 2012. The date is not in the text and is supplied by the builder.
    built.builder.AddCRSIdentification(1, 4326, "A", 2, " epsg 9.8.9");
    built.builder.AddCRSIdentification(2, 4326, "B", 2, "EPSG Dataset 2012 (9.8.9)");
    built.builder.AddCRSIdentification(3, 4326, "C", 2, "USER");
    // Applies to records added from here on; the first three keep what they cite. From now on the
    // code decides and not the source text: 32999 is cited despite "USER", while 63266405 loses
    // its code despite "EPSG".
    built.builder.SetEPSGDatabaseVersion({"10.076", App::DateTime::Encode(2022, 8, 31), "EPSG"});
    built.builder.AddCRSIdentification(4, 32999, "D", 2, "USER");
    built.builder.AddCRSIdentification(5, 63266405, "E", 2, "EPSG");
    // The name is joined from both parts, "A + E", and the record of the vertical part refers to
    // number 5 without a code, as that one has none.
    built.builder.AddCompoundCRS(6, 1, 5);
    EXPECT_EQ(built.Fields("HC,1,3,0"),
              (Texts{"1,4326,A,9.8.9,2020:03:30,EPSG,", "2,4326,B,9.8.9,2020:03:30,EPSG,", "3,4326,C,,,,",
                     "4,32999,D,10.076,2022:08:31,EPSG,", "5,,E,,,,", "6,,A + E,,,,"}));
    EXPECT_EQ(built.Fields("HC,1,4,2"), Texts{"6,5,,E"});
}

TEST(Px11FileBuilder, FindsTheDatumOfADepthAtItsBase) {
    EPSG::UOM metre = Unit(9001, "metre", EPSG::UOMType::Length);
    EPSG::CoordAxis axis;
    axis.uom = &metre;
    EPSG::CoordSys system;
    system.axis1 = &axis;
    EPSG::Datum datum;
    datum.code = 5100;
    datum.name = "Mean Sea Level";
    EPSG::CoordRefSys height, depth, depthInFeet;
    height.datum = &datum;
    depth.baseCRS = &height;
    depthInFeet.baseCRS = &depth;
    Built built("HC,1,3,0,,3");
    // Without a coordinate system there is no axis to take a unit from, so the call returns 0. It
    // uses up no number either: the next call gets 4, right behind the 3 in the header.
    EXPECT_EQ(built.builder.AddVerticalCRS(&depthInFeet), 0);
    depthInFeet.coordSys = &system;
    EXPECT_EQ(built.builder.AddVerticalCRS(&depthInFeet), 4);
    // Only the height carries a datum, so it is found two steps down the chain of base CRSs.
    EXPECT_EQ(built.Fields("HC,1,4,7"), Texts{"4,5100,Mean Sea Level"});
}

TEST(Px11FileBuilder, GivesAUnitToParametersThatHaveNone) {
    EPSG::CoordRefSys ed50, wgs84;
    ed50.code = 4230;
    wgs84.code = 4326;
    EPSG::CoordOpMethod method;
    method.code = 9620;
    EPSG::CoordOp operation;
    operation.sourceCRS = &ed50;
    operation.targetCRS = &wgs84;
    operation.method = &method;
    for (const auto &[code, value] : {std::pair(8659, 1588), std::pair(8605, -87)}) {
        EPSG::CoordOpParmVal &parameter = operation.parmValues.emplace_back();
        parameter.code = code;
        parameter.value = value;
    }
    Built built("HC,1,3,0,,1,4230,ED50\nHC,1,3,0,,2,4326,WGS 84");
    // Makes the numbers 1 and 2 in the header known for the codes 4230 and 4326, so that the
    // transformation can refer to these CRSs; it has to run first.
    built.builder.RegisterHeaderCRSNumbers();
    EXPECT_EQ(built.builder.AddTransformation(operation), "");
    EXPECT_EQ(built.Fields("HC,1,8,4"), (Texts{"1,8659,1588.0,4,unity,0", "1,8605,-87.0,,,0"}))
        << "the code of an operation, and a translation whose unit nobody knows";
}

TEST(Px11FileBuilder, NamesParametersAsTheCitedVersionDoes) {
    for (const auto &[version, name] : {std::pair("10.076", "Azimuth of initial line"), // renamed in 11.029
                                        {"11.031", "Azimuth at projection centre"}}) {
        Samples::ProjectedCRS oblique(Samples::Everest1967, 9815, {{8813, 53}});
        EPSG::CoordOpParm &parameter = oblique.method.parameters.emplace_back();
        parameter.code = 8813;
        // The name in the database is the newer one in both turns; for 10.076 the builder has to
        // replace it with the older name.
        parameter.name = "Azimuth at projection centre";
        Built built;
        built.builder.SetEPSGDatabaseVersion({version, {}, "EPSG"});
        EXPECT_EQ(built.builder.AddProjectedCRS(1, 2, &oblique.crs), 1);
        // Fields() would cut off the description, which is the very field tested here, so the
        // whole lines are fetched and the padding is trimmed.
        const Texts records = ExportedLines(built.input.header, built.revision, "HC,1,5,2");
        EXPECT_EQ(Utils::Trim(Utils::SplitString(records.at(0), ',').at(4)), name);
    }
}

TEST(Px11FileBuilder, CountsLastAndKeepsTheUnitOfOffsets) {
    const std::string records = "HC,1,0,0,,9,9,9,9\nHC,1,3,0,,1\nHC,1,5,0,,1\nHC,1,7,0,,1\nHC,2,3,0,A\nHC,2,3,0,B\n";
    Built plain(records);
    plain.builder.RebuildSummaryRecords(true);
    // A second run must neither add another summary nor change the counts.
    plain.builder.RebuildSummaryRecords(true);
    // The stale nines are replaced. The one unit counted is the metre that the offsets needed and
    // that was added on the way, so counting has to come last.
    EXPECT_EQ(plain.Fields("HC,1,0,0"), Texts{"1,0,1,1"});
    EXPECT_EQ(plain.Fields("HC,2,0,0"), Texts{"0,0,2,1,metre"});

    Built inFeet(records + "HC,2,0,0,,9,9,9,5,foot", Version20);
    inFeet.builder.RebuildSummaryRecords(true);
    // The unit of offsets, number 5, is kept and no metre is added, hence 0 units. The last count
    // is 2 where version 1.1 gave 1 for the same records, as the projection is counted along with
    // the transformation.
    EXPECT_EQ(inFeet.Fields("HC,1,0,0"), Texts{"0,0,1,2"});
    EXPECT_EQ(inFeet.Fields("HC,2,0,0"), Texts{"0,0,2,5,foot"});
    // Passing false removes the summary that the call before had written.
    inFeet.builder.RebuildSummaryRecords(false);
    EXPECT_EQ(inFeet.Fields("HC,2,0,0"), Texts());
}

TEST(Px11FileBuilder, KeepsSeparatorsInItsTextsFromShiftingFields) {
    Built built;
    built.builder.AddFileProcessingDetails("At 14:05, twice");
    built.builder.AddFileContentsAttribute("Original File", 2, Variant("a,b.p111", VariantDataType::None), NullInteger,
                                           "");
    // A plain comma in "a,b.p111" would split the name in two and push the fields behind it one
    // place on.
    EXPECT_EQ(built.Fields("H1"), (Texts{"At 14\\u003A05\\u002C twice", "2,a\\u002Cb.p111,,"}));
}
