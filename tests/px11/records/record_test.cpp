/*
 * Follows records from a line of text to their entities, checks, header and back to text. The
 * factory recognises the type of the line for a given version and makes the record; the record
 * splits and decodes its fields, keeps a status and an error report, and hands out entities by
 * type. RunChecks and RegisterDefinitions work with reference data that is shared by the records
 * of a file, so their results depend on what ran before. The rest covers the recognition of lines,
 * the listing of errors and the writing of lines that must read back unchanged.
 */
#include "px11/checks/ref_data.h"
#include "px11/checks/variant_data.h"
#include "px11/entities/entities_hc.h"
#include "px11/entities/entities_p1.h"
#include "px11/records/record_errors.h"
#include "px11/records/record_factory.h"

#include <algorithm>
#include <random>

#include <gtest/gtest.h>

using namespace Domain;
using namespace Domain::Px11;

namespace {

using Texts = std::vector<std::string>;

const std::string CRSLine =
    "HC,1,3,0,CRS Number/EPSG Code/Name/Source,1,32631,WGS 84 / UTM zone 31N,9.8,2020:01:01,EPSG,";
// Exactly 27 fields, the least that an R1 line may have. The tests add groups behind it or cut its
// last comma to get 26.
const std::string FirstReceiver = "R1,0,L1001P1001,L1001,1001,1001,1,2024:05:01:01:02:03.123456,11,S01,1,1,505281.4,"
                                  "6706623.9,8.1,60.49571610,3.09612838,,,,,,,,,,";

// The caller owns the record, and entities are reached through it, so it has to outlive any
// reference to them.
std::unique_ptr<PxRecord> Read(const std::string &line, Px11Revision revision = Px11Revision::Version11) {
    return PxRecordFactory(revision).CreateRecord(line, 1);
}

} // namespace

TEST(PxRecord, FillsTheEntityOfItsType) {
    const auto record = PxRecordFactory().CreateRecord(CRSLine, 7);
    EXPECT_EQ(record->ErrorReport(), Texts());
    const auto *entities = record->EntitiesOf<HC_CoordinateReferenceSystemImplicitIdentification>();
    ASSERT_TRUE(entities && entities->size() == 1);
    const auto &crs = entities->front();
    EXPECT_EQ(crs.CRSNumber, 1);
    EXPECT_EQ(crs.GetRefNumber(), 32631);
    EXPECT_EQ(crs.CRSName, "WGS 84 / UTM zone 31N");
    EXPECT_EQ(crs.EPSGDatabaseDate, App::DateTime::Encode(2020, 1, 1));
    EXPECT_EQ(&crs.RecordLine.Text(), &record->Line().Text()); // shared, not copied
    EXPECT_EQ(crs.LineNumber, 7);
    // Another type gives a null pointer, not an empty list, so callers must test before they use
    // it.
    EXPECT_EQ(record->EntitiesOf<P1_PositionRecord>(), nullptr);

    EXPECT_EQ(record->DefinedCRSNumber(), 1);
    // crs refers to the entity inside the record, so it shows the name that is set through the
    // record.
    record->SetCRS(1, crs.CRSName);
    EXPECT_EQ(crs.ContextCRSName, crs.CRSName);
}

TEST(PxRecord, HasAnEntityPerReceiver) {
    const std::string line = FirstReceiver + ",2,505281.5,6706611.4,8.2,1,2,3,4,5;6,7";
    const auto record = Read(line);
    EXPECT_EQ(record->ErrorReport(), Texts());
    const auto *receivers = record->EntitiesOf<P1_ReceiverPositionRecord>();
    ASSERT_TRUE(receivers && receivers->size() == 2);
    EXPECT_EQ(receivers->front().CoordinateB2.GetText(), "3.09612838");
    const auto &second = receivers->back();
    EXPECT_EQ(second.ObjectShortName, "S01");
    EXPECT_EQ(second.ReceiverGroupNumber.GetText(), "2");
    EXPECT_EQ(second.CoordinateA3.GetText(), "8.2");
    EXPECT_FALSE(second.CoordinateB1.IsSet());
    EXPECT_EQ(second.ErrorEllipseVerticalAxis.GetText(), "4");
    EXPECT_EQ(second.AdditionalQualityMeasures.values.size(), 2u);
    EXPECT_EQ(second.AdditionalDataFields.ToText(), "7");

    // With false as third argument the record is read only in part: the coordinates are there, but
    // the error ellipse is left unset although the line has it.
    const auto quick = PxRecordFactory().CreateRecord(line, 1, false);
    const auto &quickSecond = quick->EntitiesOf<P1_ReceiverPositionRecord>()->back();
    EXPECT_EQ(quickSecond.CoordinateA3.GetText(), "8.2");
    EXPECT_FALSE(quickSecond.ErrorEllipseVerticalAxis.IsSet());
}

TEST(PxRecord, TrimsBlanksOfItsFields) {
    // The blanks around the description mustn't make it differ from the expected text, a code of
    // blanks only counts as not given, and the carriage return goes with the blanks at the end.
    const auto record = Read("HC,1,4,0,  CRS Number/EPSG Code/Type/Name ,1,   ,1,Projected, WGS 84 \r");
    EXPECT_EQ(record->ErrorReport(), Texts());
    const auto &crs = record->EntitiesOf<HC_CoordinateReferenceSystemDetails_ExplicitDefinition>()->front();
    EXPECT_EQ(crs.EPSGCRSCode, NullInteger);
    EXPECT_EQ(crs.CRSName, "WGS 84");
}

TEST(PxRecord, ReadsFieldsOfAnyLength) {
    const std::string name(100'000, 'x');
    const auto record = Read("HC,1,4,0,CRS Number/EPSG Code/Type/Name,1,,1," + name + "," + name);
    EXPECT_EQ(record->ErrorReport(), Texts());
    EXPECT_EQ(record->EntitiesOf<HC_CoordinateReferenceSystemDetails_ExplicitDefinition>()->front().CRSName, name);
}

TEST(PxRecord, ReportsWhatIsWrongWithALine) {
    // Without its last comma the line has 26 fields, one too few.
    const std::string receiver = FirstReceiver.substr(0, FirstReceiver.size() - 1);
    // A line with repeated fields fits only with 27 + n * 10 fields, so 29 is too few rather than
    // too many: the second receiver has begun but isn't complete. Several invalid fields are all
    // reported, in their order. An unexpected description is reported too, but leaves the status
    // Ok.
    const struct {
        std::string line;
        RecordStatus status;
        Texts report;
    } cases[] = {
        {"What is this?", RecordStatus::UnknownRecord, {"unknown record or end of file"}},
        {"", RecordStatus::UnknownRecord, {"unknown record or end of file"}},
        {receiver,
         RecordStatus::TooFewFields,
         {"record contains too few fields - found 26, should be 27 (plus n*10 repeated fields)"}},
        {FirstReceiver + ",2,505281.5",
         RecordStatus::TooFewFields,
         {"record contains too few fields - found 29, should be 27 (plus n*10 repeated fields)"}},
        {CRSLine + ",x", RecordStatus::TooManyFields, {"record contains too many fields - found 13, should be 12"}},
        {"HC,1,4,0,CRS Number/EPSG Code/Type/Name,one,,1,Projec:ted,WGS 84",
         RecordStatus::InvalidFields,
         {"Field 6: \"CRS Number\", type Integer -- invalid data \"one\"",
          "Field 9: \"CRS Type\", type Text -- found reserved character(';' or ':')"}},
        {"HC,1,4,0,CRS,1,,1,Projected,WGS 84",
         RecordStatus::Ok,
         {"Field 5 \"Description\": expected \"CRS Number/EPSG Code/Type/Name\" but found \"CRS\""}},
    };
    for (const auto &[line, status, report] : cases) {
        const auto record = Read(line);
        EXPECT_EQ(record->Status(), status);
        // Anything but Ok leaves the record undecoded, so a report that isn't empty doesn't by
        // itself mean that decoding failed.
        EXPECT_EQ(record->IsDecoded(), status == RecordStatus::Ok);
        EXPECT_EQ(record->ErrorReport(), report);
    }
}

TEST(PxRecord, ReportsBlankMandatoryFieldsOnRequest) {
    PxRecordsRefData refData(1);
    PxRecordsVariantData variantData;
    const auto record = Read("HC,1,3,0,CRS Number/EPSG Code/Name/Source,1,,,,,,");
    // With false the blank name is accepted, but the run still enters CRS 1 in the reference data.
    record->RunChecks(refData, variantData, false);
    EXPECT_EQ(record->ErrorReport(), Texts());
    // The second run meets the CRS 1 of the first, hence the message that it is already defined.
    // The blank name is reported only because of the true.
    record->RunChecks(refData, variantData, true);
    EXPECT_EQ(record->ErrorReport(),
              Texts({"Reference CRSREF value 1 already defined", "Mandatory field 8 \"CRS Name\" is blank"}));
}

TEST(PxRecord, CopiesHeaderRecordsIntoTheHeader) {
    Px11Header header;
    // The record is gone at the end of the statement, so the header has to hold on to the entity
    // by itself.
    Read(CRSLine)->CopyToHeader(header);
    Read(FirstReceiver)->CopyToHeader(header);
    EXPECT_EQ(header.All<HC_CoordinateReferenceSystemImplicitIdentification>().size(), 1u);
    EXPECT_TRUE(header.All<P1_ReceiverPositionRecord>().empty());
}

TEST(PxRecord, SurvivesDamagedLines) {
    // A fixed seed gives the same lines on each run with the same library, so a failure can be
    // repeated.
    std::mt19937 random(11);
    // Gives an index from 0 to count - 1. The count must not be 0, as count - 1 would wrap around
    // to the largest value.
    const auto pick = [&](std::size_t count) {
        return std::uniform_int_distribution<std::size_t>(0, count - 1)(random);
    };
    const std::string_view texts[] = {"",
                                      "1",
                                      "-7",
                                      "2.5",
                                      "S01",
                                      "1&2",
                                      "1;2&3;Depth;1",
                                      "12 30 S",
                                      "x:y",
                                      "\xB0",
                                      "\\u00B0",
                                      "2024:05:01",
                                      "2024:05:01:01:02:03.5",
                                      "99999999999999999999",
                                      "-2147483648",
                                      "nan"};
    for (int round = 0; round < 20; ++round) {
        for (const int revision : {0, 1, 2}) {
            // Shared by the 163 lines of one pass and new for the next, so that random definitions
            // can clash with earlier ones.
            PxRecordsRefData refData(1);
            PxRecordsVariantData variantData;
            Px11Header header;
            for (int type = 1; type <= 163; ++type) {
                std::string line(RecordTypeIdentifier(RecordType(type)));
                // Between 0 and 59 random fields, which makes lines both too short and too long
                // for their type.
                for (std::size_t i = pick(60); i > 0; --i) {
                    line += ',' + std::string(texts[pick(std::size(texts))]);
                }
                // Cuts up to three characters, possibly from the identifier itself. The minimum
                // keeps the size from going below zero: "P1" cut by 3 becomes empty.
                line.resize(line.size() - std::min(line.size(), pick(4)));
                const auto record = PxRecordFactory(Px11Revision(revision)).CreateRecord(line, type, pick(2) == 0);
                record->RunChecks(refData, variantData, true);
                record->RegisterDefinitions(refData, variantData);
                record->CopyToHeader(header);
                // The only demand on a damaged line, apart from getting through: a record of
                // unknown type must have said so.
                EXPECT_FALSE(record->ErrorReport().empty() && record->Type() == RecordType::Unknown);
            }
        }
    }
    // These are 3000001 fields. Less the first 27 they leave 2999974, which is no multiple of 10,
    // so the last group is incomplete and the line has too few fields.
    const auto commas = Read("R1" + std::string(3'000'000, ','));
    EXPECT_EQ(commas->Status(), RecordStatus::TooFewFields);
}

TEST(PxRecordErrors, ListTheirTexts) {
    HC_GeodeticDatumDetails datum;
    datum.RecordLine = std::string("HC,1,4,4");
    datum.LineNumber = 12;
    PxRecordErrors errors(datum);
    EXPECT_EQ(errors.entityType, RecordType::HC_1_4_4);
    EXPECT_EQ(errors.recordLine, "HC,1,4,4");
    // An error without a number counts as one and is listed without the remark on how often it
    // occurs.
    errors.errors = {{"once"}, {"often", 3}};
    EXPECT_EQ(ListErrorTexts(errors, "  "), Texts({"  once", "  often (occurs 3 times)"}));
}

TEST(PxRecordFactory, RecognisesLinesByTheirIdentifier) {
    using enum RecordType;
    // The start of the line decides, and what follows isn't looked at: "P1x" is P1. The separators
    // may differ, but not the case of the letters. Versions 1.0 and 1.1 take the CC lines here for
    // one type, while in 2.0 only CC,0,0,0 has a type of its own and the others fall back to CC.
    const struct {
        const char *line;
        RecordType types[3]; // in versions 1.0, 1.1 and 2.0
    } cases[] = {
        {"IOGP,IOGP P1", {IOGP, IOGP, IOGP}},
        {"OGP,OGP P1", {OGP, OGP, OGP}},
        {"CC,0,0,0,text", {CC_1_0_0, CC_1_0_0, CC_0_0_0}},
        {"CC,1,0,0,text", {CC_1_0_0, CC_1_0_0, CC}},
        {"CC,1,3,0,text", {CC_1_0_0, CC_1_0_0, CC}},
        {"C1,1,3,0,text", {Unknown, Unknown, C1}},
        {"HC,1,3,1", {Unknown, Unknown, HC_1_3_1}},
        {"HC,2,1,3", {Unknown, HC_2_1_3, HC_2_1_3}},
        {"HC 1 3 0", {HC_1_3_0, HC_1_3_0, HC_1_3_0}},
        {"HC,1,3", {Unknown, Unknown, Unknown}},
        {"hc,1,3,0", {Unknown, Unknown, Unknown}},
        {"T2,1,1,2", {T2_1_1_2, T2_1_1_2, Unknown}},
        {"T2,1,1,3", {Unknown, Unknown, T2_1_1_3}},
        {"N1,0,1", {N1_0, N1_0, N1_0}},
        {"N1,6,1", {Unknown, Unknown, N1_6}},
        {"N1,9,1", {Unknown, Unknown, Unknown}},
        {"X1,1,5", {X1_1, X1_1, X1_1}},
        {"P1,0,L1", {P1, P1, P1}},
        {"P1x", {P1, P1, P1}},
        {"P", {Unknown, Unknown, Unknown}},
        {"", {Unknown, Unknown, Unknown}},
    };
    for (const auto &[line, types] : cases) {
        for (const int revision : {0, 1, 2}) {
            EXPECT_EQ(RecordTypeOfLine(line, Px11Revision(revision)), types[revision]) << line << " in " << revision;
        }
    }
}

TEST(PxRecordFactory, RecognisesEveryTypeInItsRevisions) {
    // The upper bound has to follow the last record type, here as in the test with damaged lines;
    // types beyond it would go untested.
    for (int i = 6; i <= 163; ++i) { // the comments before have rules of their own
        const auto type = RecordType(i);
        for (const int revision : {0, 1, 2}) {
            const bool exists = ExistsInRevision(type, Px11Revision(revision));
            EXPECT_EQ(RecordTypeOfLine(RecordTypeIdentifier(type), Px11Revision(revision)),
                      exists ? type : RecordType::Unknown);
        }
    }
}

TEST(FieldWriter, WritesLinesThatReadBack) {
    const std::string lines[] = {
        "HC,1,4,0,CRS Number/EPSG Code/Type/Name                    ,1,32631,1,Projected,WGS 84\\u003A UTM",
        "HC,1,3,0,CRS Number/EPSG Code/Name/Source                  ,1,,WGS 84,9.8,2020:01:01,EPSG,",
        FirstReceiver + ",2,505281.5,6706611.4,8.2,1,2,3,4,5;6,7",
    };
    // Tries the types one after another, as EntitiesOf gives null for those that the record
    // doesn't have. The last isn't tested, so a line of a fourth type needs a branch of its own
    // before it.
    const auto rewrite = [](PxRecord &record) {
        if (auto *details = record.EntitiesOf<HC_CoordinateReferenceSystemDetails_ExplicitDefinition>()) {
            return WriteLine(*details, Px11Revision::Version11);
        }
        if (auto *crs = record.EntitiesOf<HC_CoordinateReferenceSystemImplicitIdentification>()) {
            return WriteLine(*crs, Px11Revision::Version11);
        }
        // The whole list goes into one line, the second receiver as a repeated group behind the
        // first.
        return WriteLine(*record.EntitiesOf<P1_ReceiverPositionRecord>(), Px11Revision::Version11);
    };
    for (const std::string &line : lines) {
        EXPECT_EQ(rewrite(*Read(line)), line);
    }
}
