#pragma once

#include <optional>

/// What a header has to give for an operation method of the EPSG dataset, whichever database is installed.
namespace Domain {

/// None for a method that isn't listed.
std::optional<int> MethodParameterCount(int methodCode);
/// Its parameters are names of files.
bool IsParameterFileMethod(int methodCode);

} // namespace Domain
