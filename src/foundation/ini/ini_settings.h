#pragma once

#include "foundation/app_types.h"
#include "foundation/ini/ini_text.h"
#include "foundation/text/date_time.h"

#include <string>
#include <string_view>
#include <vector>

namespace App {

/// Where the application's own settings are.
std::string GetDefaultIniFileName();
std::string GetDefaultSettingsFolder();
std::string GetDefaultIniPath();

/// Reads and writes an ini file: application settings, projects, tool parameters. Changes are kept in memory and
/// written by `Save` or the destructor, and only when something changed. Comments, repeated sections and lines that
/// nobody reads stay as they are. Section and key names don't tell upper from lower case. Nothing raises: ask `IsOk`.
/// After a failed opening reads give the defaults, and nothing is ever written.
class IniSettings {
  public:
    /// An empty name means the application's settings file. A writable object creates a missing file at once, a
    /// read-only one writes only when `Save` is called. `minListLength` is the item count assumed for a list without
    /// one.
    explicit IniSettings(const std::string &fileName, bool readOnly = false, int minListLength = 100);
    /// The text of such a file, which is kept elsewhere. Only `SaveAs` writes it.
    explicit IniSettings(const std::vector<std::string> &lines);
    ~IniSettings();
    IniSettings(const IniSettings &) = delete;
    IniSettings &operator=(const IniSettings &) = delete;

    bool IsOk() const { return errorText_.empty(); }
    const std::string &ErrorText() const { return errorText_; }
    const std::string &FileName() const { return fileName_; }
    /// True only when the file on disk now holds everything. The destructor can't tell: call this where it matters.
    bool Save();
    /// The same to another file, which may replace one; its folder is made. The object stands for that file from then
    /// on.
    bool SaveAs(const std::string &fileName);
    std::vector<std::string> Lines() const { return text_.AllLines(); }

    bool SectionExists(std::string_view section) const;
    /// True for a list too.
    bool ValueExists(std::string_view section, std::string_view key) const;
    void EraseSection(std::string_view section);
    void EraseKey(std::string_view section, std::string_view key);

    /// The quoted form "<<text>>" keeps outer blanks. Line breaks in a value become blanks.
    void WriteString(std::string_view section, std::string_view key, std::string_view text, bool quoted = false);
    std::string ReadString(std::string_view section, std::string_view key, std::string_view defaultText = {},
                           bool quoted = false) const;
    /// Takes off "<<" and ">>" only when both are there; `quoted` above takes off each by itself.
    std::string ReadStringUnquoted(std::string_view section, std::string_view key,
                                   std::string_view defaultText = {}) const;
    /// What stands after "=" with its blanks, for the rare value that is made of blanks; false for a missing key.
    bool ReadRaw(std::string_view section, std::string_view key, std::string &text) const;

    void WriteInteger(std::string_view section, std::string_view key, int value);
    int ReadInteger(std::string_view section, std::string_view key, int defaultValue) const;
    void WriteBool(std::string_view section, std::string_view key, bool value);
    bool ReadBool(std::string_view section, std::string_view key, bool defaultValue) const;
    void WriteChar(std::string_view section, std::string_view key, char value);
    char ReadChar(std::string_view section, std::string_view key, char defaultValue) const;
    void WriteDouble(std::string_view section, std::string_view key, double value, int decimals);
    /// 0 for a value that is no number, the default for an empty or missing one.
    double ReadDouble(std::string_view section, std::string_view key, double defaultValue) const;
    void WriteColour(std::string_view section, std::string_view key, Colour value);
    Colour ReadColour(std::string_view section, std::string_view key, Colour defaultValue) const;
    void WriteDateTime(std::string_view section, std::string_view key, DateTime value);
    DateTime ReadDateTime(std::string_view section, std::string_view key, DateTime defaultValue) const;

    /// Lists: key + "_Count", then key + "_" + index from 0, or key + index without the underscore.
    void WriteStringList(std::string_view section, std::string_view key, const std::vector<std::string> &list,
                         bool withUnderscore = true);
    std::vector<std::string> ReadStringList(std::string_view section, std::string_view key,
                                            bool withUnderscore = true) const;
    void WriteIntList(std::string_view section, std::string_view key, const std::vector<int> &list);
    std::vector<int> ReadIntList(std::string_view section, std::string_view key) const;
    void WriteBoolList(std::string_view section, std::string_view key, const std::vector<bool> &list);
    std::vector<bool> ReadBoolList(std::string_view section, std::string_view key) const;

    void WriteWinParms(std::string_view section, std::string_view name, const WinParms &placement);
    WinParms ReadWinParms(std::string_view section, std::string_view name, const WinParms &defaults) const;
    bool WinParmsExist(std::string_view section, std::string_view name) const;
    void WriteGraphicsFiles(std::string_view section, std::string_view key,
                            const std::vector<GraphicsFileAttributes> &list);
    std::vector<GraphicsFileAttributes> ReadGraphicsFiles(std::string_view section, std::string_view key) const;

    static std::string ListCountKey(std::string_view key);
    /// A number of items, for lists with keys of their own: from 0 to what a file can hold, whatever it says.
    int ReadListCount(std::string_view section, std::string_view countKey, int defaultCount = 0) const;
    void EraseListKeys(std::string_view section, std::string_view key);

  private:
    void Open(const std::string &fileName);

    std::string fileName_;
    std::string path_; ///< the file as the system knows it; empty when opening failed
    std::string errorText_;
    IniText text_;
    bool readOnly_;
    bool hasMark_ = false; ///< the file begins with a UTF-8 mark
    bool changed_ = false;
    int minListLength_;
};

} // namespace App
