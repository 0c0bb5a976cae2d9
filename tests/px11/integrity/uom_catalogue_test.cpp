/*
 * Tests a catalogue that reads unit dictionaries from XML files below a folder and tells whether a
 * text is a unit in one or the other of them. Small dictionaries are written to a temporary folder
 * before the catalogue is made and asked. The answer is true, false, or nothing if that dictionary
 * couldn't be read.
 */
#include "px11/integrity/uom_catalogue.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

using Domain::UomCatalogue;

namespace {

// The id of a unit counts, not its annotation or name, so APm is known and A/m isn't. The id of
// DocumentInformation must not count either.
constexpr std::string_view Posc = R"(<?xml version="1.0" encoding="ISO-8859-1"?>
<UnitOfMeasureDictionary xmlns="urn:units"><DocumentInformation id="about"/><UnitsDefinition>
  <UnitOfMeasure id="m"><Name>metre</Name></UnitOfMeasure>
  <UnitOfMeasure annotation="A/m" id="APm"/>
  <UnitOfMeasure id="ftUS"/>
</UnitsDefinition></UnitOfMeasureDictionary>)";

// Here the symbol counts. The character reference in the second one stands for a slash, and k must
// not be found because it belongs to a prefix, not to a unit.
constexpr std::string_view Energistics = R"(<u:uomDictionary xmlns:u="urn:units"><u:unitSet>
  <u:unit><u:symbol>m</u:symbol><u:name>metre</u:name></u:unit>
  <u:unit><u:symbol>0.001 bbl&#47;ft3</u:symbol></u:unit>
  <u:unit><u:symbol>ft[US]</u:symbol></u:unit>
</u:unitSet><u:prefixSet><u:prefix><u:symbol>k</u:symbol></u:prefix></u:prefixSet></u:uomDictionary>)";

} // namespace

TEST(UomCatalogue, KnowsEachDictionaryByItsRootAndComparesExactly) {
    const TempFolder folder;
    // Neither the file name nor the case of the extension matters. The file with another root is
    // passed over without an error.
    folder.Write("units/first.XML", Energistics);
    folder.Write("units/second.xml", Posc);
    folder.Write("units/other.xml", "<notes/>");
    UomCatalogue catalogue(folder.Path());
    const struct {
        const char *text;
        bool isPosc, isEnergistics;
    } cases[] = {{"m", true, true},       {"APm", true, false},    {"A/m", false, false},
                 {"ftUS", true, false},   {"ft[US]", false, true}, {"0.001 bbl/ft3", false, true},
                 {"M", false, false},     {"m ", false, false},    {"k", false, false},
                 {"metre", false, false}, {"about", false, false}, {"", false, false}};
    for (const auto &[text, isPosc, isEnergistics] : cases) {
        EXPECT_EQ(catalogue.IsPoscUomId(text), isPosc) << text;
        EXPECT_EQ(catalogue.IsEnergisticsUomSymbol(text), isEnergistics) << text;
    }
    EXPECT_TRUE(catalogue.GetErrors().empty());
}

TEST(UomCatalogue, HasNoAnswerFromAMissingOrBrokenFile) {
    const TempFolder folder;
    UomCatalogue without(folder.Path());
    // A missing file is no error, yet the answer is nullopt and not false.
    EXPECT_EQ(without.IsPoscUomId("m"), std::nullopt);
    EXPECT_TRUE(without.GetErrors().empty());

    // Thirty characters less take away the root's end tag of 26 and 4 of the tag before it, so the
    // units are all still there but the XML is broken. Size 0 gives an empty file.
    for (const std::size_t size : {Posc.size() - 30, std::size_t(0)}) {
        const std::string path = folder.Write("Units/posc.xml", Posc.substr(0, size));
        UomCatalogue cut(folder.Path());
        EXPECT_EQ(cut.IsPoscUomId("m"), std::nullopt);
        EXPECT_EQ(cut.IsEnergisticsUomSymbol("m"), std::nullopt);
        ASSERT_EQ(cut.GetErrors().size(), 1U);
        EXPECT_NE(cut.GetErrors()[0].find(path), std::string::npos);
    }
}
