#pragma once

#include "foundation/ini/keyed_fields.h"
#include "project/parameter_set.h"

#include <string>
#include <vector>

/// The last settings of the tools that remember only a few.
namespace Domain {

struct PostplotProjectParms {
    std::string node_config_name;
    App::ParameterSet set;
    bool operator==(const PostplotProjectParms &) const = default;

    void Fields(auto &f) {
        f("node_config_name", node_config_name);
        f.ByHand(set, App::ReadFields<App::ParameterSet>, App::WriteFields<App::ParameterSet>);
    }
};

/// No tool uses these; files keep them.
struct SteeringSimulatorParms {
    std::string SssFilenameMod;
    bool SssDirectionSource = false;
    double SssDirection = 0;
    double SssAngle = 0;
    bool SssRotate = false;
    bool SssStraighten = false;
    bool SssParallel = false;
    bool operator==(const SteeringSimulatorParms &) const = default;

    void Fields(auto &f) {
        f("SssFilenameMod", SssFilenameMod);
        f("SssDirectionSource", SssDirectionSource);
        f("SssDirection", SssDirection, App::Keyed::Decimals(3));
        f("SssAngle", SssAngle, App::Keyed::Decimals(3));
        f("SssRotate", SssRotate);
        f("SssStraighten", SssStraighten);
        f("SssParallel", SssParallel);
    }
};

/// The split tool keeps its own parameters in ".spf" files.
struct SplitProjectParms {
    std::string SplitProjectFile; ///< used last
    std::vector<std::string> SplitRecentProjectFiles;
    bool operator==(const SplitProjectParms &) const = default;

    void Fields(auto &f) {
        f("SplitProjectFile", SplitProjectFile);
        f("SplitRecentProjectFiles", SplitRecentProjectFiles);
    }
};

struct MergeProjectParms {
    std::string MergeProjectName; ///< of the set that earlier versions begin with
    App::ParameterSet set;
    bool operator==(const MergeProjectParms &) const = default;

    void Fields(auto &f) {
        f("MergeProjectName", MergeProjectName);
        f.ByHand(set, App::ReadFields<App::ParameterSet>, App::WriteFields<App::ParameterSet>);
    }
};

struct IntersectParms {
    /// 1 vessel, 2 antenna, 3 echo sounder, 4 source, 5 firing source, 6 CMP, 9 float
    int intersect_rec_type = 1;
    int intersect_output_format = 0; ///< 0 text, 1 Omega
    bool intersect_include_sps_type = false;
    bool intersect_include_reverse = false;
    std::string intersect_output_file_path;
    bool operator==(const IntersectParms &) const = default;

    void Fields(auto &f) {
        f("intersect_rec_type", intersect_rec_type);
        f("intersect_output_format", intersect_output_format);
        f("intersect_include_sps_type", intersect_include_sps_type);
        f("intersect_include_reverse", intersect_include_reverse);
        f("intersect_output_file_path", intersect_output_file_path);
    }
};

} // namespace Domain
