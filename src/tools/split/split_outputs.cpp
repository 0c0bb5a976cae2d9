/*
 * Writes the inside and the outside file of a split and brings them out together. The constructor
 * opens them, Write and WriteLine send text to the sides asked for, and Commit hands both to a
 * FileGroup. In a run that only reports, the file pointers stay null, so writing does nothing and
 * Commit returns at once.
 */
#include "tools/split/split_outputs.h"

#include "foundation/files/file_group.h"
#include "foundation/files/safe_file.h"

#include <stdexcept>

namespace Domain {

SplitOutputs::SplitOutputs(std::string insidePath, std::string outsidePath, bool reportOnly,
                           const App::OutputChoice &choice)
    : paths_{std::move(insidePath), std::move(outsidePath)} {
    for (std::size_t i = 0; i < files_.size() && !reportOnly; ++i) {
        if (const std::string obstacle = choice.FindObstacle(paths_[i]); !obstacle.empty()) {
            throw std::runtime_error(obstacle);
        }
        files_[i] = std::make_unique<App::SafeFile>(paths_[i]);
        if (!files_[i]->IsOk()) {
            throw std::runtime_error("Cannot open " + files_[i]->ErrorText());
        }
    }
}

// Stands here because unique_ptr needs the whole SafeFile to delete it, and the header only
// declares that class.
SplitOutputs::~SplitOutputs() = default;

void SplitOutputs::Write(Sides sides, std::string_view lines) {
    for (std::size_t i = 0; i < files_.size(); ++i) {
        if (files_[i] && Includes(sides, EachSide[i]) && !files_[i]->Write(lines)) {
            throw std::runtime_error(files_[i]->ErrorText());
        }
    }
}

void SplitOutputs::WriteLine(Sides sides, std::string_view line) {
    Write(sides, line);
    Write(sides, "\r\n");
}

void SplitOutputs::Commit() {
    const auto &[inside, outside] = files_;
    if (!inside) {
        return;
    }
    App::FileGroup group;
    if (!group.Add({inside.get(), outside.get()})) {
        // If the inside file is still in order, the error is taken from the outside one.
        throw std::runtime_error((inside->IsOk() ? outside : inside)->ErrorText());
    }
    if (const std::vector<std::string> errors = group.Commit(); !errors.empty()) {
        throw std::runtime_error(errors.front());
    }
}

} // namespace Domain
