/*
 * Reports on the coordinate systems and operations that a file's header defines, taken from the
 * database `line`. CheckEPSG compares them with a reference database and returns exceptions,
 * SummariseGeodesy returns short numbered lines, and WriteGeodesyReport writes a document with all
 * their details, by way of WriteEntities and WriteDumpLine. These three accept a null `line`: the
 * check returns an exception, the summary is empty and the report says so in one sentence.
 */
#include "qc/processors/integrity/line_geodesy.h"

#include "epsg/database/epsg_db.h"
#include "epsg/epsg_paths.h"
#include "epsg/manager/epsg_integrity_checker.h"
#include "foundation/sqlite/sqlite.h"
#include "foundation/text/string_utils.h"
#include "reports/report_writer.h"

namespace Domain {

using namespace EPSG;

namespace {

/// Of "level,kind,field,value", where the value may have commas of its own.
void WriteDumpLine(App::ReportWriter &writer, const std::string &line) {
    constexpr int IndentPerLevel = 10, ValueColumn = 60;
    const std::vector<std::string> fields = Utils::SplitCommaList(line);
    // The value starts at the fourth field; with fewer than three, the range below would begin
    // past the end.
    if (fields.size() < 4) {
        return;
    }
    // A value with commas was split as well and is put together again: "1,CRS,Area,5,7" gives the
    // value "5,7", and its level 1 an indent of 10.
    const std::string value = Utils::JoinStrings({fields.begin() + 3, fields.end()}, ",");
    const std::string indent = Utils::PadText("", Utils::TextToIntDef(fields[0], 0) * IndentPerLevel);
    const std::string label = Utils::JoinStrings({fields[1], fields[2]}, " ", true);
    // The blank keeps a long label apart from its value.
    writer.WriteLine(Utils::PadText(indent + label + " ", ValueColumn) + std::string(Utils::Trim(value)));
}

template <class Kind> void WriteEntities(App::ReportWriter &writer, EPSG_DB &line, const std::string &word) {
    writer.WriteRule();
    writer.AddToContents(word + " Details", 1);
    writer.WriteHeading(1, word + " Details");
    std::vector<Kind *> entities;
    line.DAO<Kind>().Select(entities);
    for (const Kind *entity : entities) {
        // The first entity stays on the page of the heading.
        if (entity != entities.front()) {
            writer.NewPage(App::PageBreak::Always);
        }
        const std::string name = entity->GetNameWithCode(" ");
        writer.AddToContents(name, 2);
        writer.WriteHeading(2, word + ": " + name);
        writer.SetStyle("NormalFixed");
        for (const std::string &dumpLine : entity->GetDumpLines()) {
            WriteDumpLine(writer, dumpLine);
        }
    }
    writer.NewParagraph();
}

} // namespace

GeodesyFindings CheckEPSG(EPSG_DB *line, const std::string &databasesFolder) {
    if (!line) {
        return {"", {"Unable to perform EPSG check, line database not readable."}};
    }
    // Shared by the two ways to fail: the reference database doesn't open, or a query throws
    // later, during the check.
    const GeodesyFindings noReference = {"",
                                         {"Unable to perform reference EPSG check, reference database not readable."}};
    const auto reference = EPSG_DB::NewReferenceDB(ReferenceDbPath(databasesFolder), databasesFolder);
    if (reference->HasFailed()) {
        return noReference;
    }
    // What the checker has found up to an exception is dropped, so the result is either complete
    // or the one message.
    try {
        EPSG_IntegrityChecker checker(reference.get(), line);
        checker.CheckAll();
        return {reference->GetDBVersion().version, checker.GetFindings()};
    } catch (const DB::SQLiteException &) { // damaged further in
        return noReference;
    }
}

std::vector<std::string> SummariseGeodesy(EPSG_DB *line) {
    std::vector<std::string> lines;
    if (!line) {
        return lines;
    }
    const auto add = [&lines](const std::string &word, int number, const std::string &name) {
        lines.push_back(word + " " + std::to_string(number) + ": " + name);
    };
    std::vector<EPSG::EntitySummary> systems;
    line->DAO<CoordRefSys>().GetAllSummaries(systems);
    for (int number = 0; const EPSG::EntitySummary &crs : systems) {
        add("CRS", ++number, crs.GetDisplayName(" ") + " (" + crs.description + ")");
    }

    std::vector<CoordOp *> conversions;
    line->DAO<CoordOp>().Select(conversions, SimpleFilter(CannedFilter::Conversions));
    for (int number = 0; const CoordOp *operation : conversions) {
        // The number is the place in the selection and also counts the operations passed over
        // here: when the second of three is no conversion, the projections are numbered 1 and 3.
        if (++number; operation->IsConversion()) {
            add("Projection", number, operation->GetDisplayName(" "));
        }
    }

    std::vector<EPSG::EntitySummary> transformations;
    line->DAO<CoordOp>().GetSummaryList(transformations, SimpleFilter(CannedFilter::Transformations));
    // Declared outside the loop because the operations passed over above go on with the same
    // count: after 2 transformations, the first of them is number 3.
    int number = 0;
    for (const EPSG::EntitySummary &transformation : transformations) {
        add("Transformation", ++number, transformation.GetDisplayName(" "));
    }
    for (const CoordOp *operation : conversions) {
        if (!operation->IsConversion()) { // from three dimensions to two
            add("Transformation", ++number, operation->GetDisplayName(" "));
        }
    }
    return lines;
}

void WriteGeodesyReport(App::ReportWriter &writer, EPSG_DB *line, const std::string &lineName) {
    writer.EnableContents();
    writer.SetOrientation(App::Orientation::Landscape);
    writer.SetHeader("", "Geodesy Report - Line " + lineName);
    writer.BeginDocument();
    // Asked only after BeginDocument, so that a file without geodesy still gets a report.
    if (!line) {
        writer.WriteLine("The header of the file defines no geodesy that could be read.");
        return;
    }
    std::vector<Ellipsoid *> ellipsoids;
    line->DAO<Ellipsoid>().Select(ellipsoids);
    for (Ellipsoid *ellipsoid : ellipsoids) {
        ellipsoid->ComputeConstants(); // a header gives two of the three figures
    }
    WriteEntities<CoordRefSys>(writer, *line, "CRS");
    writer.NewPage(App::PageBreak::Always);
    WriteEntities<CoordOp>(writer, *line, "Transformation");
    writer.NewParagraph();
    writer.NewParagraph();
}

} // namespace Domain
