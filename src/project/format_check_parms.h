#pragma once

namespace Domain {

enum class FormatCheckLevel { None = 0, Header = 1, HeaderAndFirstShot = 2, Full = 3 };

/// How strictly a reader checks the format of its file.
struct FormatCheckParms {
    FormatCheckLevel level = FormatCheckLevel::None;
    bool strict = true;
    bool allowHighResolution = false;
    /// Unit codes of the file's header, which the P1/90 reader fills in; 1 is metres, or degrees, minutes and seconds.
    int gridUnitCode = 1;
    int heightUnitCode = 1;
    int angleUnitCode = 1;
    bool operator==(const FormatCheckParms &) const = default;
};

using P1FormatCheckParms = FormatCheckParms;

} // namespace Domain
