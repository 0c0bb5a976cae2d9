/*
 * Shortens a list of names for a message, dropping duplicates before it counts.
 */
#include "foundation/text/first_names.h"

#include "foundation/text/string_utils.h"

namespace Utils {

std::string FirstNames(std::vector<std::string> names) {
    constexpr std::size_t MostNames = 8;
    RemoveDuplicates(names);
    const std::size_t count = names.size();
    if (count > MostNames) {
        names.resize(MostNames);
        // Ten different names give eight and "and 2 more".
        names.push_back("and " + std::to_string(count - MostNames) + " more");
    }
    return JoinStrings(names, ", ");
}

} // namespace Utils
