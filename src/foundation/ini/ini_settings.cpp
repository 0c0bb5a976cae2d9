/*
 * Offers typed settings on top of an `IniText` in memory. Opening reads the file into it, the
 * readers look keys up and convert their text, and the writers turn values into text that passes
 * through `WriteString`. Changes raise `changed_`, by which `Save` and the destructor decide
 * whether the file has to be written. Lists, window placements and graphics files are spread over
 * several keys made from one name, so each writer and its reader must build the same keys. A
 * failure to open leaves `path_` empty, and `Save` then refuses.
 */
#include "foundation/ini/ini_settings.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/text/decimal_text.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"

#include <algorithm>
#include <stdexcept>

namespace App {

namespace {

constexpr std::string_view Utf8Mark = "\xEF\xBB\xBF";
// Written for a date that is none, so that `ReadDateTime` can tell this from a missing entry.
constexpr std::string_view NoDate = "1899-12-30T00:00:00.000Z";
// Limits how many items a count in the file can make the list loops try.
constexpr int LongestSparseList = 100000;

// "Files" and 3 give "Files_3", or "Files3" without the underscore.
std::string ItemKey(std::string_view key, int index, bool withUnderscore = true) {
    return std::string(key) + (withUnderscore ? "_" : "") + std::to_string(index);
}

std::string Key(std::string_view name, std::string_view ending) { return std::string(name).append(ending); }

} // namespace

std::string GetDefaultIniFileName() { return Utils::GetProgramBaseName() + ".ini"; }

std::string GetDefaultSettingsFolder() { return Utils::GetDataFolder(); }

std::string GetDefaultIniPath() { return Utils::CombinePath(GetDefaultSettingsFolder(), GetDefaultIniFileName()); }

IniSettings::IniSettings(const std::string &fileName, bool readOnly, int minListLength)
    : readOnly_(readOnly), minListLength_(minListLength) {
    try {
        Open(fileName.empty() ? GetDefaultIniPath() : fileName);
    } catch (const std::exception &failure) {
        // The object stays usable with its defaults, but `Save` can't replace a file that was
        // never read.
        path_.clear();
        errorText_ = failure.what();
    }
}

IniSettings::IniSettings(const std::vector<std::string> &lines)
    : readOnly_(true), minListLength_(0) {
    std::string text;
    for (const std::string &line : lines) {
        text.append(line) += '\n';
    }
    text_ = IniText(text);
}

IniSettings::~IniSettings() {
    if (!readOnly_ && changed_) {
        Save();
    }
}

void IniSettings::Open(const std::string &fileName) {
    // Set before the path is expanded, so that the given name remains if that throws.
    fileName_ = fileName;
    fileName_ = Utils::ExpandFullPath(fileName);
    path_ = Utils::ExistingPath(fileName_);
    if (std::string bytes; Utils::ReadWholeFile(path_, bytes)) {
        hasMark_ = bytes.starts_with(Utf8Mark);
        text_ = IniText(Utils::FileTextToUtf8(bytes));
        return;
    }
    // A file that exists but can't be read must not pass for an empty one, or a later `Save` would
    // overwrite its settings.
    if (Utils::FileExists(path_)) {
        throw std::runtime_error("cannot read " + fileName_);
    }
    const std::string folder = Utils::ExtractFileDir(path_);
    if (!folder.empty() && !Utils::ForceFolderExists(folder)) {
        throw std::runtime_error("cannot create folder " + folder);
    }
    // Makes the new file at once. `Save` writes although nothing has changed, because no file
    // exists yet. If it fails, `path_` stays and a later `Save` can try again.
    if (!readOnly_) {
        Save();
    }
}

bool IniSettings::Save() {
    if (path_.empty()) {
        return false;
    }
    if (!changed_ && Utils::FileExists(path_)) {
        return true;
    }
    std::string text = text_.Text();
    const auto isAscii = [](char c) { return static_cast<unsigned char>(c) < 0x80; };
    // A file that came with the mark keeps it. Another gets it as soon as its text goes beyond
    // ASCII, which reads the same in either encoding.
    if (hasMark_ || !std::all_of(text.begin(), text.end(), isAscii)) {
        text.insert(0, Utf8Mark);
    }
    errorText_.clear();
    // After a failure `changed_` stays true, so the next `Save` or the destructor tries again.
    changed_ = !SafeFile::WriteAll(path_, text, &errorText_);
    return !changed_;
}

bool IniSettings::SaveAs(const std::string &fileName) {
    // After a failed opening the text lacks the file's settings and must not be saved elsewhere.
    // An empty path alone is no obstacle: an object made from lines has none either.
    if (path_.empty() && !IsOk()) {
        return false;
    }
    try {
        fileName_ = Utils::ExpandFullPath(fileName);
        path_ = Utils::NativePath(fileName_);
    } catch (const std::exception &failure) {
        path_.clear();
        errorText_ = failure.what();
        return false;
    }
    Utils::ForceFolderExists(Utils::ExtractFileDir(path_));
    // Without this, `Save` would take an existing file at the new place for up to date and leave
    // its contents.
    changed_ = true;
    return Save();
}

bool IniSettings::SectionExists(std::string_view section) const { return text_.HasSection(section); }

bool IniSettings::ValueExists(std::string_view section, std::string_view key) const {
    // The second search finds lists: "Files" exists if "Files_0" does.
    return text_.Find(section, key) || text_.Find(section, ItemKey(key, 0));
}

// Results are added with `|=`, so a call that changes nothing can't hide an earlier change.
void IniSettings::EraseSection(std::string_view section) { changed_ |= text_.EraseSection(section); }

void IniSettings::EraseKey(std::string_view section, std::string_view key) { changed_ |= text_.EraseKey(section, key); }

void IniSettings::WriteString(std::string_view section, std::string_view key, std::string_view text, bool quoted) {
    // The marks protect blanks at the ends, which `ReadString` would trim: "<< a >>" read as
    // quoted gives " a " again.
    changed_ |= text_.Set(section, key, quoted ? "<<" + std::string(text) + ">>" : std::string(text));
}

std::string IniSettings::ReadString(std::string_view section, std::string_view key, std::string_view defaultText,
                                    bool quoted) const {
    const auto stored = text_.Find(section, key);
    // Only stored text is trimmed; a default keeps its blanks. When `quoted` is set, either mark
    // is taken off by itself, from a default too.
    std::string_view text = stored ? Utils::Trim(*stored) : defaultText;
    if (quoted && text.starts_with("<<")) {
        text.remove_prefix(2);
    }
    if (quoted && text.ends_with(">>")) {
        text.remove_suffix(2);
    }
    return std::string(text);
}

std::string IniSettings::ReadStringUnquoted(std::string_view section, std::string_view key,
                                            std::string_view defaultText) const {
    const std::string text = ReadString(section, key, defaultText);
    // Here the marks go only as a pair: "<<a>>" gives "a", while "<<a" stays as it is.
    const bool quoted = text.size() > 3 && text.starts_with("<<") && text.ends_with(">>");
    return quoted ? text.substr(2, text.size() - 4) : text;
}

bool IniSettings::ReadRaw(std::string_view section, std::string_view key, std::string &text) const {
    const auto stored = text_.Find(section, key);
    // `text` is left alone when the key is missing, so the caller may put a default there
    // beforehand. What is found isn't trimmed.
    if (stored) {
        text = *stored;
    }
    return stored.has_value();
}

void IniSettings::WriteInteger(std::string_view section, std::string_view key, int value) {
    WriteString(section, key, std::to_string(value));
}

int IniSettings::ReadInteger(std::string_view section, std::string_view key, int defaultValue) const {
    // A missing key and an empty value look alike here: both hand empty text to `TextToIntDef`.
    return Utils::TextToIntDef(ReadString(section, key), defaultValue);
}

void IniSettings::WriteBool(std::string_view section, std::string_view key, bool value) {
    WriteString(section, key, value ? "1" : "0");
}

bool IniSettings::ReadBool(std::string_view section, std::string_view key, bool defaultValue) const {
    // The default passes through as 0 or 1, and every stored number except 0 counts as true.
    return ReadInteger(section, key, defaultValue) != 0;
}

void IniSettings::WriteChar(std::string_view section, std::string_view key, char value) {
    // The character is one byte of the ANSI code page and may need several in UTF-8. `ReadChar`
    // converts the text back before it takes the first byte.
    WriteString(section, key, Utils::ToUtf8({&value, 1}));
}

char IniSettings::ReadChar(std::string_view section, std::string_view key, char defaultValue) const {
    const std::string text = Utils::ToAnsi(ReadString(section, key));
    return text.empty() ? defaultValue : text.front();
}

void IniSettings::WriteDouble(std::string_view section, std::string_view key, double value, int decimals) {
    WriteString(section, key, Utils::FormatFixed(value, decimals));
}

double IniSettings::ReadDouble(std::string_view section, std::string_view key, double defaultValue) const {
    const std::string text = ReadString(section, key);
    // The default is for a missing or empty entry; other text starts from 0, whatever
    // `ParseDecimal` makes of it.
    double value = text.empty() ? defaultValue : 0;
    Utils::ParseDecimal(text, value);
    return value;
}

void IniSettings::WriteColour(std::string_view section, std::string_view key, Colour value) {
    // Eight hexadecimal digits with zeros in front: 255 becomes "0x000000FF".
    WriteString(section, key, Utils::StrFormat("0x%08X", value));
}

Colour IniSettings::ReadColour(std::string_view section, std::string_view key, Colour defaultValue) const {
    const auto stored = text_.Find(section, key);
    // The default is for a missing key only; stored text that is no number falls back to 0.
    return stored ? static_cast<Colour>(Utils::TextToIntDef(*stored, 0)) : defaultValue;
}

void IniSettings::WriteDateTime(std::string_view section, std::string_view key, DateTime value) {
    WriteString(section, key, value.IsNone() ? std::string(NoDate) : value.ToIso());
}

DateTime IniSettings::ReadDateTime(std::string_view section, std::string_view key, DateTime defaultValue) const {
    const std::string text = ReadString(section, key);
    const DateTime value = DateTime::FromIso(text);
    // Text that gives no date yields the default, unless it is `NoDate`: then the absence was
    // stored on purpose and is returned.
    return value.IsNone() && text != NoDate ? defaultValue : value;
}

std::string IniSettings::ListCountKey(std::string_view key) { return Key(key, "_Count"); }

int IniSettings::ReadListCount(std::string_view section, std::string_view countKey, int defaultCount) const {
    // The count is mere text in the file and may be damaged. In a section of 50 keys, 2000000000
    // becomes 100000 and -5 becomes 0. A section with more keys than that raises the limit to
    // their number.
    const int limit = std::max(LongestSparseList, static_cast<int>(text_.KeyCount(section)));
    return std::clamp(ReadInteger(section, countKey, defaultCount), 0, limit);
}

void IniSettings::EraseListKeys(std::string_view section, std::string_view key) {
    // At least `minListLength_` items are erased, even where the count is missing or smaller.
    const int count = std::max(ReadListCount(section, ListCountKey(key)), minListLength_);
    for (int i = 0; i < count; ++i) {
        EraseKey(section, ItemKey(key, i));
    }
}

void IniSettings::WriteStringList(std::string_view section, std::string_view key, const std::vector<std::string> &list,
                                  bool withUnderscore) {
    // Writing moves the items to the end of the section, which alone is no reason to write the file.
    const int count = static_cast<int>(list.size());
    // The list counts as stored if the count and each item agree and no item follows up to
    // `minListLength_`. With a minimum of 10 and a list of 3, items 0 to 2 are compared and 3 to 9
    // must be absent. The first mismatch ends the loop.
    bool stored = text_.Holds(section, ListCountKey(key), std::to_string(count));
    for (int i = 0; stored && i < std::max(count, minListLength_); ++i) {
        stored = i < count ? text_.Holds(section, ItemKey(key, i, withUnderscore), list[i])
                           : !text_.Find(section, ItemKey(key, i));
    }
    if (stored) {
        return;
    }

    // Must come before the new count is written, since the old one tells how many items to erase.
    // Otherwise a list cut from 5 items to 3 would leave two behind.
    EraseListKeys(section, key);
    WriteInteger(section, ListCountKey(key), count);
    for (int i = 0; i < count; ++i) {
        WriteString(section, ItemKey(key, i, withUnderscore), list[i]);
    }
}

std::vector<std::string> IniSettings::ReadStringList(std::string_view section, std::string_view key,
                                                     bool withUnderscore) const {
    std::vector<std::string> list;
    // Without a count key, as many items as `minListLength_` are tried.
    const int count = ReadListCount(section, ListCountKey(key), minListLength_);
    for (int i = 0; i < count; ++i) {
        // Missing items are skipped and the later ones move up: of a count of 3 with item 1
        // missing, two texts remain. An index in the result needn't be that in the file.
        if (const auto item = text_.Find(section, ItemKey(key, i, withUnderscore))) {
            list.emplace_back(Utils::Trim(*item));
        }
    }
    return list;
}

void IniSettings::WriteIntList(std::string_view section, std::string_view key, const std::vector<int> &list) {
    std::vector<std::string> texts;
    for (const int value : list) {
        texts.push_back(std::to_string(value));
    }
    WriteStringList(section, key, texts);
}

std::vector<int> IniSettings::ReadIntList(std::string_view section, std::string_view key) const {
    std::vector<int> list;
    for (const std::string &text : ReadStringList(section, key)) {
        // Text that is no number becomes 0 instead of being dropped, so the values after it keep
        // their places.
        list.push_back(Utils::TextToIntDef(text, 0));
    }
    return list;
}

void IniSettings::WriteBoolList(std::string_view section, std::string_view key, const std::vector<bool> &list) {
    // Stored as 1 and 0, so the list shares the format of `WriteIntList`, and any number but 0
    // reads as true.
    WriteIntList(section, key, std::vector<int>(list.begin(), list.end()));
}

std::vector<bool> IniSettings::ReadBoolList(std::string_view section, std::string_view key) const {
    std::vector<bool> list;
    for (const int value : ReadIntList(section, key)) {
        list.push_back(value != 0);
    }
    return list;
}

void IniSettings::WriteWinParms(std::string_view section, std::string_view name, const WinParms &placement) {
    WriteInteger(section, Key(name, "_Top"), placement.top);
    WriteInteger(section, Key(name, "_Left"), placement.left);
    WriteInteger(section, Key(name, "_Height"), placement.height);
    WriteInteger(section, Key(name, "_Width"), placement.width);
    WriteInteger(section, Key(name, "_State"), placement.state);
    WriteBool(section, Key(name, "_Visible"), placement.visible);
}

WinParms IniSettings::ReadWinParms(std::string_view section, std::string_view name, const WinParms &defaults) const {
    // Each value has its own default, so a placement stored in part is filled up from `defaults`.
    return {.top = ReadInteger(section, Key(name, "_Top"), defaults.top),
            .left = ReadInteger(section, Key(name, "_Left"), defaults.left),
            .height = ReadInteger(section, Key(name, "_Height"), defaults.height),
            .width = ReadInteger(section, Key(name, "_Width"), defaults.width),
            .state = ReadInteger(section, Key(name, "_State"), defaults.state),
            .visible = ReadBool(section, Key(name, "_Visible"), defaults.visible)};
}

bool IniSettings::WinParmsExist(std::string_view section, std::string_view name) const {
    // One key is enough, because `WriteWinParms` writes all six together.
    return ValueExists(section, Key(name, "_Top"));
}

void IniSettings::WriteGraphicsFiles(std::string_view section, std::string_view key,
                                     const std::vector<GraphicsFileAttributes> &list) {
    WriteInteger(section, ListCountKey(key), static_cast<int>(list.size()));
    for (int i = 0; i < static_cast<int>(list.size()); ++i) {
        // Each file takes three keys, such as "Files_0_Filename", "Files_0_Plot" and
        // "Files_0_Colour".
        const std::string item = ItemKey(key, i);
        WriteString(section, item + "_Filename", list[i].fileName);
        WriteBool(section, item + "_Plot", list[i].plot);
        // Stored as a signed decimal number, not in the form of `WriteColour`; `ReadGraphicsFiles`
        // casts it back.
        WriteInteger(section, item + "_Colour", static_cast<int>(list[i].colour));
    }
}

std::vector<GraphicsFileAttributes> IniSettings::ReadGraphicsFiles(std::string_view section,
                                                                   std::string_view key) const {
    std::vector<GraphicsFileAttributes> list;
    const int count = ReadListCount(section, ListCountKey(key));
    for (int i = 0; i < count; ++i) {
        const std::string item = ItemKey(key, i);
        // An item without a file name still gets its entry, with an empty name, so the list is as
        // long as the count. The reference holds only until the next `emplace_back`, which may
        // move the entries.
        GraphicsFileAttributes &file = list.emplace_back(ReadString(section, item + "_Filename"));
        file.plot = ReadBool(section, item + "_Plot", false);
        file.colour = static_cast<Colour>(ReadInteger(section, item + "_Colour", 0));
    }
    return list;
}

} // namespace App
