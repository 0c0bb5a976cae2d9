#pragma once

#include "foundation/app_types.h"
#include "foundation/date_time.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace App {

std::string GetDefaultIniFileName();
std::string GetDefaultSettingsFolder();
std::string GetDefaultIniPath();

/// Reads and writes an ini file: application settings, projects, tool parameters. Changes are kept in memory and written
/// by `Save` or the destructor, and only when something changed. Comments, repeated sections and lines that nobody reads
/// stay as they are. Section and key names don't tell upper from lower case.
class IniSettings {
  public:
    /// An empty name means the application's settings file. A writable object creates a missing file at once.
    /// `minListLength` is the item count assumed for a list without a count.
    explicit IniSettings(const std::string &fileName, bool readOnly = false, int minListLength = 100);
    ~IniSettings();
    IniSettings(const IniSettings &) = delete;
    IniSettings &operator=(const IniSettings &) = delete;

    bool IsOk() const;
    const std::string &ErrorText() const;
    const std::string &FileName() const;
    /// True only when the file on disk now holds everything.
    bool Save();

    bool SectionExists(std::string_view section) const;
    bool ValueExists(std::string_view section, std::string_view key) const;
    void EraseSection(std::string_view section);
    void EraseKey(std::string_view section, std::string_view key);

    /// The quoted form "<<text>>" keeps outer blanks. Line breaks in a value become blanks.
    void WriteString(std::string_view section, std::string_view key, std::string_view text, bool quoted = false);
    std::string ReadString(std::string_view section, std::string_view key, std::string_view defaultText = {},
                           bool quoted = false) const;
    /// Takes off "<<" and ">>" only when both are there.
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
    void EraseListKeys(std::string_view section, std::string_view key);

  private:
    class File;
    std::unique_ptr<File> file_;
};

} // namespace App
