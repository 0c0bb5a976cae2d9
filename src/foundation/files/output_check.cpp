/*
 * Settles before a run under which names its outputs are written, and what stands against it.
 * Inputs are first reduced to identities, and each output is compared with these and with the
 * outputs taken before it. An output either adds a problem or is taken, under a numbered name if
 * need be, so the earlier of two equal ones keeps its name. When a file is about to be written,
 * `FindObstacle` asks the disk itself, not the listings of the check.
 */
#include "foundation/files/output_check.h"

#include "foundation/files/folder_lookup.h"
#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"

#include <algorithm>
#include <cerrno>
#include <climits>
#include <filesystem>
#include <set>
#include <stdexcept>
#include <system_error>

#include <sys/stat.h>

namespace App {

namespace {

// Keeps the order of the first mentions; three outputs without a name give one message.
void AddOnce(std::vector<std::string> &texts, const std::string &text) {
    if (std::ranges::find(texts, text) == texts.end()) {
        texts.push_back(text);
    }
}

class Checker {
  public:
    explicit Checker(const std::vector<std::string> &inputs) {
        for (const std::string &input : inputs) {
            try {
                // Letter case is ignored as `ExistingPath` does for files to read: "LINE.P190"
                // given as input still protects the "line.p190" that is really there.
                inputs_.insert(FileIdentity(GetZipArchivePath(input), true));
            } catch (const Utils::PathError &) {
                // Nothing can overwrite it; the reader will say that there is no such file.
            }
        }
    }

    OutputCheck check;

    void Add(const std::string &output) {
        try {
            const std::string problem = FindProblem(output);
            if (problem.empty()) {
                Take(output);
            } else {
                AddOnce(check.problems, problem);
            }
        } catch (const std::runtime_error &error) { // of `Utils` or of the file system
            AddOnce(check.problems, output + ": " + error.what());
        }
    }

  private:
    /// The same for all paths that lead to one file, which needn't exist.
    std::string FileIdentity(const std::string &path, bool ignoreCase = false) {
        const std::filesystem::path found = lookup_.Find(path, ignoreCase).path();
        struct stat file {};
        // `stat` follows links, so a link, its target and a second hard link all give the same
        // device and inode. A link that leads nowhere fails here and is known by its folder and
        // name.
        if (!found.empty() && ::stat(found.c_str(), &file) == 0) {
            return std::to_string(file.st_dev) + ':' + std::to_string(file.st_ino);
        }
        return lookup_.FolderOf(path).path / Utils::ExtractFileName(path);
    }

    std::string FindProblem(const std::string &output) {
        if (output.empty()) {
            return "Please specify an output file";
        }
        const std::string name = Utils::ExtractFileName(output);
        // A link to a folder counts as a folder here. The name is empty for a path such as "out/".
        if (name.empty() || lookup_.Find(output, false).is_directory()) {
            return "The output file currently specifies a directory, please add a file name.\n" + output;
        }
        if (name.size() > NAME_MAX) {
            // `Add` catches this and puts the path in front of the system's message.
            throw std::system_error(ENAMETOOLONG, std::generic_category());
        }
        // Here the letter case counts: where the disk tells them apart, "LINE.P190" may be written
        // beside the input "line.p190".
        if (inputs_.contains(FileIdentity(output))) {
            return "The output file is one of the input files, please change its name.\n" + output;
        }
        return lookup_.FolderOf(output).exists ? "" : "The folder of the output file doesn't exist.\n" + output;
    }

    void Take(const std::string &output) {
        std::string name = output;
        std::string identity = FileIdentity(name);
        for (int number = 2; inputs_.contains(identity) || outputs_.contains(identity); ++number) {
            // Each try starts from the name as given, so "line_2.txt" is followed by "line_3.txt"
            // and not by "line_2_3.txt". Numbered names must avoid the inputs as well, but a file
            // that merely exists doesn't make a number taken.
            name = Utils::InsertFileNameSuffix(output, '_' + std::to_string(number));
            identity = FileIdentity(name);
        }
        if (name != output) {
            check.notes.push_back("Another file of this run is written to " + output + ", this one to " + name);
        }
        if (!lookup_.Find(name, false).path().empty()) { // to the letter, as it is written
            check.existing.push_back(name);
        }
        outputs_.insert(identity);
        check.outputs.push_back(name);
    }

    Utils::FolderLookup lookup_;
    std::set<std::string> inputs_;
    std::set<std::string> outputs_;
};

} // namespace

std::string ResolveOutputPath(const std::string &output, const std::string &firstInput) {
    // The input is expanded before its folder is cut off; a bare "line.p190" would otherwise have
    // none.
    const std::string folder = Utils::ExtractFileDir(Utils::ExpandFullPath(GetZipArchivePath(firstInput)));
    return output.empty() ? output : Utils::CombinePath(folder, output);
}

OutputCheck CheckOutputs(const std::vector<std::string> &inputs, const std::vector<std::string> &outputs,
                         const std::string &folder) {
    Checker checker(inputs);
    for (const std::string &name : outputs) {
        // With a folder, "a/x.txt" and "b/x.txt" both become "x.txt" in it, and the second gets a
        // number. An empty name stays empty, so that it is reported and not taken for the folder.
        const std::string output =
            folder.empty() || name.empty() ? name : Utils::CombinePath(folder, Utils::ExtractFileName(name));
        checker.Add(inputs.empty() ? output : ResolveOutputPath(output, inputs.front()));
    }
    // Returning a member would copy it without the explicit move.
    return std::move(checker.check);
}

std::string OutputChoice::FindObstacle(const std::string &path) const {
    std::error_code missing;
    // Names are compared as texts, so the path must be spelled as the check gave it.
    // `symlink_status` doesn't follow links: one that leads nowhere is also in the way.
    if (!replaceable || replaceable->contains(path) ||
        !std::filesystem::exists(std::filesystem::symlink_status(Utils::NativePath(path), missing))) {
        return {};
    }
    return path + ": a file of this name has appeared since the outputs were checked, and is not replaced.";
}

} // namespace App
