/*
 * Tells whether one value can have become another through known changes of wording. IsRenamed
 * picks the rows of the column whose steps touch the span between the two versions, lines them up
 * in the direction of travel, and lets Apply carry a growing set of candidates through them. As it
 * isn't known which records a row touched, a candidate stays in the set beside its changed form.
 * The answer is whether the target turns up there.
 */
#include "epsg/history/renames.h"

#include "epsg/history/snapshots.h"
#include "foundation/text/string_utils.h"

#include <set>
#include <string>

namespace Domain::EPSG {

namespace {

using Column = HistoryColumn;

// One change of wording, made in the passage that ends with `step`. A step that isn't a snapshot,
// or is the first one, makes the constructor throw, and as the table is constexpr, that stops the
// build.
struct Rename {
    Column column;
    SnapshotStep step;
    // For names a piece of the text, replaced wherever it stands; for ParameterValue the whole
    // number.
    std::string_view earlier;
    std::string_view later;
};

/// Operations are named after CRSs, so both share their renames.
constexpr Column Name = Column::CRSName;

// Those of one column stand in the order of their steps.
constexpr Rename Renames[] = {
    {Name, "8.2", "Ukraine 2000", "UCS-2000"},
    {Name, "8.3", "(ft US)", "(ftUS)"},
    {Name, "8.3", "Mexican Datum of 1993", "Mexico ITRF92"},
    {Name, "8.5", "Oregon Lambert (ft)", "Oregon GIC Lambert (ft)"},
    {Name, "8.5", "Oregon Lambert", "Oregon LCC (m)"},
    {Name, "9.3", "Baltic height", "Baltic 1957 height"},
    {Name, "9.3", "Baltic height", "Baltic 1977 height"},
    {Name, "9.3", "Baltic depth", "Baltic 1957 depth"},
    {Name, "9.3", "Baltic depth", "Baltic 1977 depth"},
    {Name, "9.5", "D48 / GK to D96 / TM", "D48/GK to D96/TM"},
    {Name, "9.8.2", "Camacupa", "Camacupa 1948"},
    {Name, "9.8.6", "[enter here name of (I = J+90°) bin grid]", "enter here name of I=J+90 bin grid"},
    {Name, "9.8.9", "UTM zone 31 +", "UTM zone 31N +"},
    {Name, "9.8.9", "UTM zone 32 +", "UTM zone 32N +"},
    {Name, "9.8.9", "UTM zone 33 +", "UTM zone 33N +"},
    {Name, "9.8.9", "UTM zone 34 +", "UTM zone 34N +"},
    {Name, "9.8.9", "UTM zone 35 +", "UTM zone 35N +"},
    {Name, "9.8.9", "UTM zone 36 +", "UTM zone 36N +"},
    {Name, "9.8.15", "SIRGAS-Chile", "SIRGAS-Chile 2002"},
    {Name, "10.011", "SHMG2015 +  SHVD2015", "SHMG2015 + SHVD2015"},
    {Name, "10.026", "OSGB 1936", "OSGB36"},
    {Name, "10.047", "RGF93", "RGF93 v1"},
    {Name, "10.047", "RGF93", "RGF93 v2"},
    {Name, "10.047", "Belge 1950", "BD50"},
    {Name, "10.047", "Belge 1972", "BD72"},
    {Name, "10.047", "Luxembourg 1930", "LUREF"},
    {Name, "10.047", "CHTRF95", "CHTRS95"},
    {Name, "11.002", "Korea 2000", "KGD2002"},
    {Name, "11.002", "(meters)", "(meter)"},
    {Name, "11.002", "(metres)", "(metre)"},
    {Name, "11.002", "(US survey feet)", "(US survey foot)"},
    {Name, "11.002", "(International feet)", "(international foot)"},
    {Name, "11.002", "(Clarke's feet)", "(Clarke's foot)"},
    {Name, "11.002", "(feet)", "(foot)"},
    {Name, "11.002", "(chains)", "(chain)"},
    {Name, "11.002", "Coastal Grid", "Coastal Grid 2020"},
    {Name, "11.029", "ETRS89", "EUREF-FIN"},
    {Name, "12.047", "ETRS89", "ETRS89-NOR [EUREF89]"},
    {Name, "12.047", "ETRS89", "ETRS89-GBR [OSNet v2009]"},
    {Name, "12.047", "RGF93 v1", "ETRS89-FRA [RGF93 v1]"},
    {Name, "12.047", "RGF93 v2", "ETRS89-FRA [RGF93 v2]"},
    {Name, "12.047", "LKS-92", "ETRS89-LVA [LKS-92]"},
    {Name, "12.047", "IRENET95", "ETRS89-IRE [ETRF2000]"},
    {Name, "12.047", "Slovenia 1996", "ETRS89-SVN [D96]"},
    {Name, "12.047", "SWEREF99 TM", "ETRS89-SWE [SWEREF 99 TM]"},
    {Name, "12.047", "SWEREF99", "ETRS89-SWE [SWEREF 99]"},
    {Name, "12.047", "SWEREF99", "SWEREF 99"},
    {Name, "12.047", "Qornoq 1927", "Qoornoq 1927"},
    {Name, "12.047", "CR-SIRGAS", "CR-SIRGAS epoch 2014.59"},
    {Name, "12.047", "Greenland zone 1 east", "Greenland zone 1"},
    {Name, "12.047", "Greenland zone 8 east", "Greenland zone 8"},

    {Column::DatumName, "10.011", "Greenland  Vertical Reference 2000", "Greenland Vertical Reference 2000"},

    {Column::MethodName, "8.5", "Molodensky-Badekas (geocentric", "Molodensky-Badekas (CF geocentric"},
    {Column::MethodName, "8.5", "Molodensky-Badekas (geog3D", "Molodensky-Badekas (CF geog3D"},
    {Column::MethodName, "8.5", "Molodensky-Badekas (geog2D", "Molodensky-Badekas (CF geog2D"},
    {Column::MethodName, "9.8.6", "VERTCON", "Vertical Offset by Grid Interpolation (VERTCON)"},
    {Column::MethodName, "10.011", "translations  (geog3D", "translations (geog3D"},
    {Column::MethodName, "12.047", "Point motion (geocentric Cartesian)",
     "Point motion (geocen domain) using XYZ velocities"},

    {Column::ParameterName, "8.6", "Geod. tfm.", "Coord. op."},
    {Column::ParameterName, "9.2", "Time reference", "Parameter reference epoch"},
    {Column::ParameterName, "9.6", "coordinate reference system", "CRS"},
    {Column::ParameterName, "10.003", "Coord. op. name for", "EPSG name for Coord. Op. for"},

    {Column::ParameterValue, "8.3", "38.81973", "36.5964"},
    {Column::ParameterValue, "8.3", "582", "360"},
    {Column::ParameterValue, "8.9", "370.396", "370.936"},
    {Column::ParameterValue, "9.0", "674.4", "674.374"},
    {Column::ParameterValue, "9.0", "15.1", "15.056"},
    {Column::ParameterValue, "9.0", "405.3", "405.346"},
    {Column::ParameterValue, "9.3", "30.1717303", "30.171730311"},
    {Column::ParameterValue, "10.003", "4167", "4258"},
    {Column::ParameterValue, "10.047", "1.00017216658401", "1.000172166584"},
    {Column::ParameterValue, "10.047", "1.00017432259949", "1.0001743225995"},
    {Column::ParameterValue, "10.047", "4171", "9777"},
    {Column::ParameterValue, "10.091", "0.37", "0.36891"},
    {Column::ParameterValue, "11.002", "0.37", "0.36891"},
    {Column::ParameterValue, "11.002", "-1.9092", "-1.90921"},
    {Column::ParameterValue, "11.029", "10312", "10310"},
    {Column::ParameterValue, "12.047", "4258", "6706"},
    {Column::ParameterValue, "12.047", "4258", "10875"},
    {Column::ParameterValue, "12.047", "4258", "11009"},
    {Column::ParameterValue, "12.047", "4258", "11037"},
    {Column::ParameterValue, "12.047", "4258", "11057"},
    {Column::ParameterValue, "12.047", "4258", "11070"},
    {Column::ParameterValue, "12.047", "4258", "11076"},
    {Column::ParameterValue, "12.047", "4258", "11108"},
    {Column::ParameterValue, "12.047", "4258", "11134"},
    {Column::ParameterValue, "12.047", "4258", "11215"},
    {Column::ParameterValue, "12.047", "9067", "11163"},

    {Column::ParameterFile, "9.7", "XMAS_C_V1.gsb", "GDA94_GDA2020_conformal_christmas_island.gsb"},
    {Column::ParameterFile, "9.8.2", "QUE27-83.gsb", "NA27NA83.GSB"},
    {Column::ParameterFile, "10.047", "RAF18.tac", "RAF18.mnt"},
    {Column::ParameterFile, "10.047", "prvi.eht.trn.20160901.b01.b", "prvi.eht.trn.20160901.b"},
    {Column::ParameterFile, "11.029", "NAD83v60VG.gvb", "NAD83v6VG.gvb"},
    {Column::ParameterFile, "12.014", "_WGS84_TideFree.gz", "_WGS84_TideFree"},
};

/// Of texts in lower case. Wherever the wording stands without cutting a number in two.
std::string Apply(Column column, std::string text, const std::string &wording, const std::string &replacement) {
    // With the row from "582" to "360", the values "1582" and "582.5" stay as they are.
    if (column == Column::ParameterValue) {
        return text == wording ? replacement : text;
    }
    // True when digits stand on both sides of the place. The bounds are checked first, since the
    // place may be the very start or end of the text.
    const auto cutsNumber = [&text](std::size_t place) {
        return place > 0 && place < text.size() && Utils::IsDigit(text[place - 1]) && Utils::IsDigit(text[place]);
    };
    for (std::size_t place = text.find(wording); place != std::string::npos; place = text.find(wording, place)) {
        // Keeps "rgf93" from matching in "rgf931". The search then goes on just one character
        // further, since a good match may begin within the rejected one.
        if (cutsNumber(place) || cutsNumber(place + wording.size())) {
            ++place;
        } else {
            text.replace(place, wording.size(), replacement);
            // Goes on behind the replacement, which may hold the wording itself: "rgf93" becomes
            // "rgf93 v1", and a search from its start would find "rgf93" again without end.
            place += replacement.size();
        }
    }
    return text;
}

} // namespace

bool IsRenamed(Column column, std::string_view from, const FullVersion &fromVersion, std::string_view to,
               const FullVersion &toVersion) {
    // The table has no rows under OperationName, so without this no operation would match.
    column = column == Column::OperationName ? Name : column;
    // Tells which way the rows are read. From a newer version to an older one, `later` is looked
    // for and `earlier` put in its place.
    const bool forwards = fromVersion < toVersion;
    const auto &[older, newer] = std::minmax(fromVersion, toVersion);
    std::vector<const Rename *> between;
    for (const Rename &rename : Renames) {
        // A step counts when it overlaps the span, even if a version falls inside it. The passage
        // from 10.011 to 10.026 counts between 10.015 and 10.020, as the change may lie there, but
        // not between 10.026 and 10.047, when it was over. Equal versions have nothing between
        // them.
        if (rename.column == column && older != newer && FullVersion(rename.step.Later()) > older &&
            FullVersion(rename.step.Earlier()) < newer) {
            // Going back, each row is put in front, so that the latest change is undone first.
            // "etrs89-fra [rgf93 v1]" has to become "rgf93 v1" by the row of 12.047 before that of
            // 10.047 can make it "rgf93".
            between.insert(forwards ? between.end() : between.begin(), &rename);
        }
    }
    // Far more than a name of the dataset leads to; a header may make up one that holds every wording.
    constexpr std::size_t MostValues = 1000;
    std::set<std::string> values = {Utils::LowerCase(from)};
    for (const Rename *rename : between) {
        const std::string wording = Utils::LowerCase(forwards ? rename->earlier : rename->later);
        const std::string replacement = Utils::LowerCase(forwards ? rename->later : rename->earlier);
        // Walks a copy, as the loop adds to the set. Walking the set itself could meet the new
        // values and apply the same row to them again, making "rgf93 v1 v1" of "rgf93 v1".
        for (const std::string &value : std::vector(values.begin(), values.end())) {
            // One row can at most double the set, so ten that match could give 1024 values. At the
            // limit no more are added, and a target that only later ones would reach isn't found.
            if (values.size() < MostValues) {
                values.insert(Apply(column, value, wording, replacement));
            }
        }
    }
    // The value that it starts from is no rename: the history may know better.
    return !Utils::SameText(from, to) && values.contains(Utils::LowerCase(to));
}

} // namespace Domain::EPSG
