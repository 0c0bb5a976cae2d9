#include "tools/postplot/postplot_parms_file.h"

#include "foundation/files/paths.h"
#include "foundation/ini/keyed_fields.h"
#include "foundation/ini/parameter_file.h"
#include "foundation/text/number_text.h"
#include "project/project_paths.h"

#include <array>
#include <filesystem>
#include <utility>

namespace Domain {

namespace {

using App::Keyed::IfMissing;

constexpr App::Keyed::Decimals TenDecimals{10};

std::string MakeIndexedName(std::string_view text, int number) {
    return std::string(text) + '_' + std::to_string(number);
}

void CRSFields(PostPlotParms &parms, auto f) {
    f("CrsCode", parms.CrsCode);
    f("CrsDBSource", parms.CrsDBSource);
    f("CrsName", parms.CrsName);
}

void TextFields(PostPlotParms &parms, auto f) {
    f("P1Dir", parms.P1Dir);
    f("DXF_File", parms.DXF_File);
    f("ProjectFolder", parms.ProjectFolder);
    f("DatabaseFolder", parms.DatabaseFolder);
    f("ProjectName", parms.ProjectName);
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

std::array<std::string *, 2> CellsOf(App::GeneralInfo &row) { return {&row.label, &row.value}; }
std::array<std::string *, 3> CellsOf(App::RevisionInfo &row) { return {&row.Date, &row.Modification, &row.Author}; }

template <class Row> std::vector<Row> ReadTable(const App::IniSettings &ini, const char *section) {
    std::vector<Row> rows(PostPlotParmsFile::TableRows);
    for (int row = 0; row < std::ssize(rows); ++row) {
        for (int column = 0; std::string * cell : CellsOf(rows[row])) {
            *cell = ini.ReadStringUnquoted(section, MakeIndexedName(MakeIndexedName(section, row), column++));
        }
    }
    std::erase(rows, Row());
    return rows;
}

template <class Row> void WriteTable(App::IniSettings &ini, const char *section, std::vector<Row> &rows) {
    ini.EraseSection(section);
    for (int row = 0; row < std::ssize(rows); ++row) {
        for (int column = 0; const std::string *cell : CellsOf(rows[row])) {
            ini.WriteString(section, MakeIndexedName(MakeIndexedName(section, row), column++), *cell);
        }
    }
}

} // namespace

bool PostPlotParmsFile::Read(PostPlotParms &parms, std::vector<NodePlotParm> &nodes) {
    if (!App::IsParameterFile(path_, MainSection, &error_)) {
        return false;
    }
    const App::IniSettings ini(path_, true);
    if (error_ = ini.ErrorText(); !ini.IsOk()) {
        return false;
    }
    PostPlotParms read;
    CRSFields(read, App::Keyed::Reader(ini, "CRS"));
    TextFields(read, [&ini](const char *key, std::string &text) { text = ini.ReadStringUnquoted(MainSection, key); });
    OptionFields(read, App::Keyed::Reader(ini, MainSection));
    std::error_code unknownSize;
    if (std::cmp_greater(read.NumRecs, std::filesystem::file_size(ini.FileName(), unknownSize))) {
        error_ = "The file can't hold the " + std::to_string(read.NumRecs) + " nodes that it claims to have.";
        return false;
    }
    if (read.OutputFileRootName.empty()) {
        read.OutputFileRootName = Utils::RemoveFileExt(read.DXF_File);
    }
    read.DXF_File.clear();
    // Older sets name the project's own folder, too.
    App::ProjectPaths project;
    project.SetLocal(read.ProjectFolder);
    if (read.DatabaseFolder.empty() && read.OutputFolder == project.OutputFolder) {
        read.OutputFolder.clear();
    }
    read.LineLabelSize = Utils::SaturatedToInt(ini.ReadDouble(MainSection, "LineLabelSize", read.LineLabelSize));
    read.MapInfo = ReadTable<App::GeneralInfo>(ini, "MapInfo");
    read.Revisions = ReadTable<App::RevisionInfo>(ini, "Revisions");
    read.NumRecs = std::max(read.NumRecs, 0);

    nodes.assign(read.NumRecs, {});
    for (int index = 0; index < read.NumRecs; ++index) {
        const std::string section = NodeSection(index);
        NodeFields(nodes[index], App::Keyed::Reader(ini, section));
        nodes[index].SetColour(nodes[index].Colour);
    }
    parms = std::move(read);
    return true;
}

bool PostPlotParmsFile::Write(PostPlotParms parms, std::vector<NodePlotParm> nodes) {
    if (path_.empty()) { // which to `IniSettings` means the application's settings
        error_ = "The parameter set has no name.";
        return false;
    }
    if (Utils::FileExists(path_) && !App::IsParameterFile(path_, MainSection, &error_)) {
        return false;
    }
    App::IniSettings ini(path_, true);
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
    const bool isSaved = ini.Save();
    error_ = ini.ErrorText();
    return isSaved;
}

} // namespace Domain
