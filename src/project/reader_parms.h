#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Domain {

/// The options that every reader of survey files gets.
struct P1ReaderParms {
    std::string DatabasesFolder;
    int NumShotsForNodeSearch = 10; ///< shots that are looked at to establish the set of nodes
    bool AllowShortLines = false;
    bool AllowWaypointsAfterHeader = false;
    bool operator==(const P1ReaderParms &) const = default;
};

/// "P" means "Prime".
struct P1LineTypeMapping {
    std::string Type;
    std::string Name;
    bool operator==(const P1LineTypeMapping &) const = default;

    void Fields(auto &f) {
        f("line_type_mapping_type", Type);
        f("line_type_mapping_name", Name);
    }
};

/// Turns the line-type code cut from a line name into the name of the line type; the first match wins.
struct P1LineTypeMappings {
    std::vector<P1LineTypeMapping> mappings;

    void Add(std::string type, std::string name) { mappings.push_back({std::move(type), std::move(name)}); }
    /// The code itself when it isn't listed.
    std::string GetLineTypeName(std::string_view type) const;
    void Clear() { mappings.clear(); }
    bool operator==(const P1LineTypeMappings &) const = default;

    void Fields(auto &f) { f.Records("num_line_type_mappings", mappings); }
};

} // namespace Domain
