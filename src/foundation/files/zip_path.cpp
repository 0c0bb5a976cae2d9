/*
 * Takes names of the form "archive.zip > member" apart and puts them together, and lists an
 * archive's members under such names. The functions that take a name apart rely on
 * `FindSeparator`, so they agree on where the archive ends.
 */
#include "foundation/files/zip_path.h"

#include "foundation/files/paths.h"
#include "foundation/streams/zip_archive.h"
#include "foundation/text/string_utils.h"

namespace App {

namespace {

/// The ">" between archive and member; npos when the path is none of a member.
std::size_t FindSeparator(std::string_view path) {
    // The first ">" that follows a ".zip" name counts. In "a>b.zip > c>d" the first has only "a"
    // before it, so the second separates, and the member is "c>d".
    auto separator = path.find('>');
    while (separator != path.npos && !IsZipFileName(Utils::Trim(path.substr(0, separator)))) {
        separator = path.find('>', separator + 1);
    }
    return separator;
}

} // namespace

bool IsZipPath(std::string_view path) { return FindSeparator(path) != path.npos; }

bool IsZipFileName(std::string_view path) { return Utils::SameText(Utils::ExtractFileExtNoDot(path), "zip"); }

std::string GetZipArchivePath(std::string_view path) {
    const auto separator = FindSeparator(path);
    return std::string(separator == path.npos ? path : Utils::Trim(path.substr(0, separator)));
}

std::string GetZipMemberName(std::string_view path) {
    const auto separator = FindSeparator(path);
    // A plain path comes back whole here, just as from `GetZipArchivePath`; `IsZipPath` tells the
    // cases apart.
    return std::string(separator == path.npos ? path : Utils::Trim(path.substr(separator + 1)));
}

std::string MakeZipPath(std::string_view archive, std::string_view member) {
    std::string path(archive);
    // Without a member the archive's name stands alone; without an archive the result is empty.
    if (!archive.empty() && !member.empty()) {
        path.append(" > ").append(member);
    }
    return path;
}

std::string GetZipDisplayName(std::string_view path) {
    auto name = Utils::ExtractFileName(GetZipArchivePath(path));
    return IsZipPath(path) ? MakeZipPath(name, GetZipMemberName(path)) : name;
}

std::vector<std::string> GetZipEntryNames(const std::string &archive) {
    std::vector<std::string> names;
    ZipArchive zip(archive);
    for (ZipMember member; zip.Next(member);) {
        if (!member.isFolder) {
            names.push_back(member.name);
        }
    }
    return names;
}

std::vector<std::string> ListZipMembers(const std::string &path) {
    std::vector<std::string> members;
    // Tested by name, so other files aren't opened.
    if (IsZipFileName(path)) {
        for (const auto &name : GetZipEntryNames(path)) {
            members.push_back(MakeZipPath(path, name));
        }
    }
    return members;
}

} // namespace App
