/*
 * Gathers what is needed to show trends and acceptance tests, in three steps whose order matters.
 * The first reads the trends and notes which types lack a default set of tests, the second saves
 * those sets from the plots just read, and the third reads the tests, so that new sets are already
 * included. Each reading step has its own QCParmsReading, and the first one ends before anything
 * is written.
 */
#include "qc/acceptance/taste_content.h"

#include "project/qc_type_table.h"
#include "qc/acceptance/acceptance_test_parms.h"
#include "qc/acceptance/taste_config.h"
#include "qc/acceptance/taste_names.h"

namespace Domain {

namespace {

/// Returns the error text. A set that merely can't be read must not be replaced.
std::string MakeDefaultSet(AcceptanceTestParms &parms, QCType type, const std::vector<std::string> &plots) {
    QCProcessPlotStatTestSet set(type);
    set.name = DefaultTasteSet;
    for (const std::string &plot : plots) {
        set.AddItem(plot);
    }
    // Saved first, so that the current name isn't set to a set that failed to save. A current name
    // that exists already is kept.
    const bool isSaved = parms.SaveStatTestSet(set) &&
                         (!parms.ReadCurrentSetName(type).empty() || parms.SetCurrentSetName(type, DefaultTasteSet));
    return isSaved ? std::string() : parms.LastError();
}

} // namespace

TasteContent ReadTasteContent(const std::string &qcParmsDbPath, const std::string &gridUnits,
                              const std::map<QCType, std::string> &configNames) {
    TasteContent content;
    AcceptanceTestParms parms(qcParmsDbPath, gridUnits);
    std::vector<QCType> typesWithoutSet;
    {
        const QCParmsReading reading(qcParmsDbPath);
        TasteConfig config(qcParmsDbPath);
        for (const QCTypeInfo &info : QCTypes) {
            if (info.trendWord) {
                TrendContent &trend = content.trends[info.type];
                trend.setName = config.ReadCurrentTrendConfigSetName(info.type);
                // The fallback is just a name; isStored tells whether a set is behind it.
                trend.setName = trend.setName.empty() ? DefaultTasteSet : trend.setName;
                trend.isStored = config.ReadTrendConfigItems(info.type, trend.setName, trend.items);
                const auto name = configNames.find(info.type);
                trend.plots =
                    ReadPlotNames(info.type, qcParmsDbPath, name == configNames.end() ? std::string() : name->second);
            }
            // LastError is asked after the lookup, because a false from StatTestSetExists can also
            // mean that reading failed.
            if (info.testsWord && !parms.StatTestSetExists(info.type, DefaultTasteSet) && parms.LastError().empty()) {
                typesWithoutSet.push_back(info.type);
            }
        }
    }
    // Stops at the first failure and keeps its text; types not reached still lack their set and
    // are found again by the next call.
    for (auto type = typesWithoutSet.begin(); type != typesWithoutSet.end() && content.error.empty(); ++type) {
        content.error = MakeDefaultSet(parms, *type, content.trends[*type].plots);
    }
    const QCParmsReading reading(qcParmsDbPath);
    for (const QCTypeInfo &info : QCTypes) {
        if (info.testsWord) {
            TestsContent &tests = content.tests[info.type];
            tests.setName = parms.ReadCurrentSetName(info.type);
            tests.setName = tests.setName.empty() ? DefaultTasteSet : tests.setName;
            // Given its type before the read, so that a failed read still leaves a set of the
            // right type.
            tests.set = QCProcessPlotStatTestSet(info.type);
            tests.isStored = parms.ReadStatTestSet(info.type, tests.setName, tests.set);
            tests.error = parms.LastError();
        }
    }
    return content;
}

} // namespace Domain
