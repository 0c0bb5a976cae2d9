/*
 * Runs the import of the EPSG dataset from the command line. The arguments are reduced to a folder
 * and at most one source, which go to ReferenceImport. The path of the finished database goes to
 * the standard output and errors go to stderr, so a calling script can read the path alone.
 */
#include "epsg/import/reference_import.h"
#include "foundation/files/paths.h"

#include <cstdio>
#include <exception>
#include <string>
#include <string_view>
#include <vector>

namespace {

constexpr char Usage[] =
    R"(Builds the database of the EPSG dataset, from which Tarvomi takes its coordinate reference systems.

    epsg_import [-d FOLDER] [SOURCE]

SOURCE  the publisher's PostgreSQL scripts, a zip archive or a folder: the full dataset.
        Without it the smaller dataset that Debian's package proj-data has installed.
FOLDER  the databases folder, by default that of the program.
)";

int Run(const std::string &folder, const std::string &source) {
    Domain::EPSG::ReferenceImport import(folder, source);
    import.RunToEnd();
    // Failures that the import has collected end with code 1, like the exceptions that main
    // catches; wrong arguments give 2.
    if (import.HasErrors()) {
        std::fputs(import.GetErrorText().c_str(), stderr);
        return 1;
    }
    std::printf("%s\n", import.GetTargetPath().c_str());
    return 0;
}

} // namespace

int main(int argc, char *argv[]) {
    std::vector<std::string> arguments(argv + 1, argv + argc);
    std::string folder = Utils::GetDefaultDatabasesFolder();
    if (arguments.size() >= 2 && arguments[0] == "-d") {
        folder = arguments[1];
        arguments.erase(arguments.begin(), arguments.begin() + 2);
    }
    // This also catches "-d" without a folder, since the branch above needs two arguments.
    if (arguments.size() > 1 || (arguments.size() == 1 && arguments[0].starts_with("-"))) {
        std::fputs(Usage, stderr);
        return 2;
    }
    try {
        return Run(folder, arguments.empty() ? std::string() : arguments[0]);
    } catch (const std::exception &error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
