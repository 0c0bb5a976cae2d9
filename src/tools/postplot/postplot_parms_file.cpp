/*
 * Turns the settings of the postplot tool and its node attributes into INI sections and back.
 * Lists of fields pair each key with its member and hand both to a functor, so reading and writing
 * go through the same lists. Tables and nodes use numbered names, counted from 0. Reading fills a
 * local record and hands it over only after the node count has been accepted, while writing
 * updates the settings it is given and removes table rows and node sections that no longer apply.
 */
#include "tools/postplot/postplot_parms_file.h"

#include "foundation/files/paths.h"
#include "foundation/ini/keyed_fields.h"
#include "foundation/text/number_text.h"

#include <array>
#include <utility>

namespace Domain {

namespace {

using App::Keyed::IfMissing;

constexpr App::Keyed::Decimals TenDecimals{10};

// "MapInfo" and 3 give "MapInfo_3"; applied again with column 1, "MapInfo_3_1".
std::string MakeIndexedName(std::string_view text, int number) {
    return std::string(text) + '_' + std::to_string(number);
}

// `f` is a reader or a writer and gets the member by reference, which is why even writing needs a
// record that isn't const. Renaming a key here cuts off the values in existing files.
void CRSFields(PostPlotParms &parms, auto f) {
    f("CrsCode", parms.CrsCode);
    f("CrsDBSource", parms.CrsDBSource);
    f("CrsName", parms.CrsName);
}

// Kept apart from the other fields because Read passes its own functor here, which takes the
// strings unquoted.
void TextFields(PostPlotParms &parms, auto f) {
    f("P1Dir", parms.P1Dir);
    f("DXF_File", parms.DXF_File);
    f("OutputFolder", parms.OutputFolder);
    f("OutputFileRootName", parms.OutputFileRootName);
}

void OptionFields(PostPlotParms &parms, auto f) {
    f("DataType", parms.DataType);
    f("LineLabelSize", parms.LineLabelSize);
    f("PointLabelDir", parms.PointLabelDir);
    f("AutoPointLabelDir", parms.AutoPointLabelDir);
    f("OutputSPNumber", parms.OutputSPNumber);
    f("OutputWD", parms.OutputWD);
    f("LMargin", parms.LMargin, TenDecimals);
    f("RMargin", parms.RMargin, TenDecimals);
    f("TMargin", parms.TMargin, TenDecimals);
    f("BMargin", parms.BMargin, TenDecimals);
    f("GridSpacing", parms.GridSpacing, TenDecimals);
    f("InfoPos", parms.InfoPos);
    f("AnnotatedPointScale", parms.AnnotatedPointScale, TenDecimals);
    f("Metric", parms.Metric);
    f("OutputMap", parms.OutputMap);
    f("NumRecs", parms.NumRecs);
    f("OutputGeographicGraticule", parms.OutputGeographicGraticule);
    f("OutputGridGraticule", parms.OutputGridGraticule);
    f("OutputBorder", parms.OutputBorder);
    f("OutputInfoBar", parms.OutputInfoBar);
    f("UseModulusInterval", parms.UseModulusInterval);
    f("OutputDXF", parms.OutputDXF);
    f("OutputShapeFilePointZ", parms.OutputShapeFilePointZ);
    f("OutputShapeFilePolylineM", parms.OutputShapeFilePolylineM);
    f("ShapeLinesInSeparateFiles", parms.ShapeLinesInSeparateFiles);
    f("ShapeRecordsInSeparateFiles", parms.ShapeRecordsInSeparateFiles);
    f("ShapefilePointSPInterval", parms.ShapefilePointSPInterval);
    f("ShapefilePointLabelInterval", parms.ShapefilePointLabelInterval);
    f("ShapefilePolylineSPInterval", parms.ShapefilePolylineSPInterval);
    f("ShapefilePolylineLabelInterval", parms.ShapefilePolylineLabelInterval);
    f("OutputKML", parms.OutputKML);
    f("KMLZipped", parms.KMLZipped);
    f("KMLLinesInSeparateFiles", parms.KMLLinesInSeparateFiles);
    f("KMLRecordsInSeparateFiles", parms.KMLRecordsInSeparateFiles);
    f("KMLShotPointInterval", parms.KMLShotPointInterval);
    f("KmlUseModulusInterval", parms.KmlUseModulusInterval);
    f("KmlLabelShowId", parms.KmlLabelShowId);
    f("KmlLabelShowSp", parms.KmlLabelShowSp);
    f("IncludeCRSInFileName", parms.IncludeCRSInFileName);
}

void NodeFields(NodePlotParm &node, auto f) {
    f("NodeName", node.NodeName);
    f("NodeType", node.NodeType, IfMissing(static_cast<NodeType>(1)));
    f("Symbol", node.Symbol);
    f("Colour", node.Colour, IfMissing(App::Colour{2}));
    f("SymbolSize", node.SymbolSize, TenDecimals);
    f("LabelSize", node.LabelSize, TenDecimals);
    f("LabelPos", node.LabelPos);
    f("LabelInt", node.LabelInt);
    f("Layer", node.Layer);
    f("CMPName", node.CMPName);
    f("UserLayer", node.UserLayer);
    f("UserLayerString", node.UserLayerString);
}

std::string NodeSection(int index) { return MakeIndexedName("NodePlotParmNumber", index); }

// The order of the cells is the column number in the file, so swapping two would swap the columns
// of stored tables. The pointers lead into `row` and last no longer than it does.
std::array<std::string *, 2> CellsOf(App::GeneralInfo &row) { return {&row.label, &row.value}; }
std::array<std::string *, 3> CellsOf(App::RevisionInfo &row) { return {&row.Date, &row.Modification, &row.Author}; }

template <class Row> std::vector<Row> ReadTable(const App::IniSettings &ini, const char *section) {
    std::vector<Row> rows(PostPlotParmsFile::TableRows);
    for (int row = 0; row < std::ssize(rows); ++row) {
        for (int column = 0; std::string * cell : CellsOf(rows[row])) {
            *cell = ini.ReadStringUnquoted(section, MakeIndexedName(MakeIndexedName(section, row), column++));
        }
    }
    // Blank rows go wherever they stand, so later ones move up: with only rows 0 and 2 filled, the
    // result has two rows, and the next Write numbers them 0 and 1.
    std::erase(rows, Row());
    return rows;
}

template <class Row> void WriteTable(App::IniSettings &ini, const char *section, std::vector<Row> &rows) {
    // Without this, rows of a longer table written before would stay behind the new ones and be
    // read again.
    ini.EraseSection(section);
    for (int row = 0; row < std::ssize(rows); ++row) {
        for (int column = 0; const std::string *cell : CellsOf(rows[row])) {
            ini.WriteString(section, MakeIndexedName(MakeIndexedName(section, row), column++), *cell);
        }
    }
}

} // namespace

std::string PostPlotParmsFile::Read(const App::IniSettings &ini, PostPlotParms &parms,
                                    std::vector<NodePlotParm> &nodes) {
    PostPlotParms read;
    CRSFields(read, App::Keyed::Reader(ini, "CRS"));
    TextFields(read, [&ini](const char *key, std::string &text) { text = ini.ReadStringUnquoted(MainSection, key); });
    OptionFields(read, App::Keyed::Reader(ini, MainSection));
    // Each node has a section of its own and so needs at least one line. A file of 200 lines that
    // claims 5000 nodes is refused before memory is taken for them. The comparison minds the sign,
    // so a count of -3 passes here and becomes 0 below.
    if (std::cmp_greater(read.NumRecs, ini.Lines().size())) {
        return "It can't hold the " + std::to_string(read.NumRecs) + " nodes that it claims to have.";
    }
    if (read.OutputFileRootName.empty()) {
        // An old set with "map.dxf" gets the root name "map". The old key is then cleared, so that
        // it can't bring that name back after a later Write with an empty root name.
        read.OutputFileRootName = Utils::RemoveFileExt(read.DXF_File);
    }
    read.DXF_File.clear();
    // Read a second time, as a floating-point number, so that a size stored with decimals is
    // understood too. What the first reading gave is the default.
    read.LineLabelSize = Utils::SaturatedToInt(ini.ReadDouble(MainSection, "LineLabelSize", read.LineLabelSize));
    read.MapInfo = ReadTable<App::GeneralInfo>(ini, "MapInfo");
    read.Revisions = ReadTable<App::RevisionInfo>(ini, "Revisions");
    read.NumRecs = std::max(read.NumRecs, 0);

    // The caller's nodes are touched only from here on, after the last return with an error.
    nodes.assign(read.NumRecs, {});
    for (int index = 0; index < read.NumRecs; ++index) {
        const std::string section = NodeSection(index);
        NodeFields(nodes[index], App::Keyed::Reader(ini, section));
        // The reader has filled the member directly, so the colour is passed through its setter as
        // well.
        nodes[index].SetColour(nodes[index].Colour);
    }
    parms = std::move(read);
    return {};
}

void PostPlotParmsFile::Write(App::IniSettings &ini, PostPlotParms parms, std::vector<NodePlotParm> nodes) {
    for (const char *note : {"ProjectFolder", "DatabaseFolder", "ProjectName"}) { // of earlier versions
        ini.EraseKey(MainSection, note);
    }
    // Must come before OptionFields, which stores the count; what the caller had in it doesn't
    // matter.
    parms.NumRecs = static_cast<int>(nodes.size());
    CRSFields(parms, App::Keyed::Writer(ini, "CRS"));
    TextFields(parms, App::Keyed::Writer(ini, MainSection));
    OptionFields(parms, App::Keyed::Writer(ini, MainSection));
    WriteTable(ini, "MapInfo", parms.MapInfo);
    WriteTable(ini, "Revisions", parms.Revisions);
    for (int index = 0; index < parms.NumRecs; ++index) {
        const std::string section = NodeSection(index);
        NodeFields(nodes[index], App::Keyed::Writer(ini, section));
    }
    // Sections are numbered without gaps, so the first missing one ends the search. After a change
    // from 5 nodes to 3, sections 3 and 4 are erased and the loop stops at 5.
    for (int index = parms.NumRecs; ini.SectionExists(NodeSection(index)); ++index) {
        ini.EraseSection(NodeSection(index));
    }
}

} // namespace Domain
