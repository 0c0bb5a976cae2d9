#pragma once

#include "foundation/text/column_line.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// Writing DXF drawings. Colours are indexes (`DXFColourTable`). An entity with an empty layer or a negative colour
/// takes that of the writer's defaults.
namespace App {

class SafeFile;

struct DXF_Vertex {
    double x = 0;
    double y = 0;
    double z = 0;
};

struct DXF_Defaults {
    std::string layer;
    int colour = -1;
    std::string textStyle; ///< empty, "STANDARD" or "INFO"
};

struct DXF_Point {
    std::string layer;
    int colour = -1;
    double x = 0;
    double y = 0;
    double z = 0;
    double thickness = 0;
};

struct DXF_Circle {
    std::string layer;
    int colour = -1;
    double x = 0;
    double y = 0;
    double z = 0;
    double radius = 0;
    double thickness = 0;
};

struct DXF_Text {
    enum Horizontal { Left = 0, Centre = 1, Right = 2 };
    enum Vertical { Bottom = 1, Middle = 2, Top = 3 };

    std::string layer;
    int colour = -1;
    std::string text;
    int height = 0;
    double rotation = 0; ///< degrees counter-clockwise
    Vertical vertical = Middle;
    Horizontal horizontal = Left;
    double x = 0;
    double y = 0;
};

struct DXF_Polyline {
    enum Flags { Open = 0, Closed = 1 };

    std::string layer;
    int colour = -1;
    std::vector<DXF_Vertex> vertices;
    double startWidth = 0;
    double endWidth = 0;
    int flags = Open;
};

/// Writes an ASCII DXF drawing in one pass. The file appears with `Close`, and only when it is complete.
///
///     DXFFileWriter writer;
///     if (writer.Open(path, {}, {})) {
///         writer.SetDefaults(...), writer.WriteCircle(...) ...
///         writer.UpdateViewport(lowerLeft, upperRight);
///     }
///     if (!writer.Close()) ... writer.ErrorText()
///
/// Any text may be handed over: it is written in Windows-1252 with blanks for control characters, and in the name of a
/// layer "_" stands for what CAD programs refuse there. After a failure all calls are harmless.
class DXFFileWriter {
  public:
    DXFFileWriter();
    ~DXFFileWriter();

    /// A name without extension gets ".dxf". The corners are those of the first view.
    bool Open(const std::string &fileName, const DXF_Vertex &lowerLeft, const DXF_Vertex &upperRight);
    /// Until the first call: layer "STANDARD", colour 7.
    void SetDefaults(const DXF_Defaults &defaults);
    /// One without vertices is left out. Its vertices are written in the default colour.
    void WritePolyline(const DXF_Polyline &polyline);
    void WriteText(const DXF_Text &text);
    void WritePoint(const DXF_Point &point);
    void WriteCircle(const DXF_Circle &circle);
    /// What a CAD program shows when it opens the drawing.
    void UpdateViewport(const DXF_Vertex &lowerLeft, const DXF_Vertex &upperRight);
    bool Close();

    /// `CutBackTo` takes back the entities that were written since `Position` was asked.
    std::int64_t Position() const;
    void CutBackTo(std::int64_t position);

    bool IsOk() const;
    /// The path and the reason.
    std::string ErrorText() const;

  private:
    void BeginEntity(std::string_view kind, const std::string &layer);
    void WriteColour(int colour);
    void WritePosition(double x, double y, double z);
    void WriteViewport(const DXF_Vertex &lowerLeft, const DXF_Vertex &upperRight);
    void WriteGroupInt(int code, std::int64_t value);
    void WriteGroupReal(int code, double value);
    void WriteGroupText(int code, std::string_view text);
    void WriteHandle();
    void WriteFixedGroups(std::string_view groups);
    void Flush();

    std::unique_ptr<SafeFile> file_;
    Utils::ColumnLine groups_; ///< on their way to the file; empty between two calls
    std::int64_t nextHandle_ = 1;
    std::int64_t viewportPosition_ = 0;
    DXF_Defaults defaults_{"STANDARD", 7, {}};
};

} // namespace App
