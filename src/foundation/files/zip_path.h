#pragma once

#include <string>
#include <string_view>
#include <vector>

/// Files inside zip archives are named "archive.zip > member".
namespace App {

/// True only when what stands before ">" ends in ".zip": other names may hold a ">".
bool IsZipPath(std::string_view path);
bool IsZipFileName(std::string_view path);
std::string GetZipArchivePath(std::string_view path);
std::string GetZipMemberName(std::string_view path);
std::string MakeZipPath(std::string_view archive, std::string_view member);
/// File name of the archive, then " > " and the member; a plain path gives its file name.
std::string GetZipDisplayName(std::string_view path);
/// Members in archive order, without folders.
std::vector<std::string> GetZipEntryNames(const std::string &archive);
/// The zip path of every member; empty for a file that is no archive.
std::vector<std::string> ListZipMembers(const std::string &path);

} // namespace App
