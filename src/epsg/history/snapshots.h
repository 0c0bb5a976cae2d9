#pragma once

#include <algorithm>
#include <iterator>
#include <stdexcept>
#include <string_view>

namespace Domain::EPSG {

/// The passage between two of the dataset's versions whose values are known; a change was made somewhere in between.
struct SnapshotStep {
    static constexpr std::string_view Snapshots[] = {
        "8.1",    "8.2",    "8.3",    "8.4",    "8.5",    "8.6",    "8.7",    "8.8",    "8.9",    "9.0",
        "9.1",    "9.2",    "9.3",    "9.4",    "9.5",    "9.6",    "9.7",    "9.8.2",  "9.8.3",  "9.8.6",
        "9.8.7",  "9.8.9",  "9.8.11", "9.8.12", "9.8.13", "9.8.15", "9.9.1",  "10.003", "10.011", "10.026",
        "10.047", "10.066", "10.081", "10.091", "11.002", "11.009", "11.029", "12.014", "12.047"};
    /// What has changed since isn't known.
    static constexpr std::string_view LastSnapshot = *std::rbegin(Snapshots);

    explicit constexpr SnapshotStep(std::string_view laterVersion)
        : index(std::find(std::begin(Snapshots) + 1, std::end(Snapshots), laterVersion) - std::begin(Snapshots)) {
        if (index == std::ssize(Snapshots)) {
            throw std::invalid_argument("no snapshot");
        }
    }
    std::string_view Earlier() const { return Snapshots[index - 1]; }
    std::string_view Later() const { return Snapshots[index]; }

    std::ptrdiff_t index;
};

} // namespace Domain::EPSG
