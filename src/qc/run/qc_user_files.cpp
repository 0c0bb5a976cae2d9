/*
 * Works out which files a run writes under names chosen by the user, and checks these names
 * against the run's inputs and each other. Both constructors first collect the entries and then
 * have them checked, which settles each entry's final path or its problem. `Find` looks entries up
 * by check and extension, so it also returns those with a problem, and the caller has to look at
 * that field.
 */
#include "qc/run/qc_user_files.h"

#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "project/qc_type_table.h"

#include <algorithm>

namespace Domain {

QCUserFiles::QCUserFiles(QCParms parms, const std::vector<std::string> &inputs) {
    for (const QCTypeInfo &info : QCTypes) {
        const QCCheckOptions options = info.options ? info.options(parms) : QCCheckOptions();
        // The pointer to the name is tested first, as a check without an output file has to be
        // skipped before the other options are read.
        if (!options.outputFile || !*options.run || *options.autoName || options.outputFile->empty()) {
            continue;
        }
        const std::string &name = *options.outputFile;
        const auto addBeside = [&](const char *extension) {
            files_.push_back({info.type, extension, Utils::ChangeFileExt(name, extension), {}});
        };
        // This entry keeps the user's name as it is, while the ones beside it change the
        // extension: line.csv with all report formats also gives line.txt, line.pdf and line.html.
        files_.push_back({info.type, options.outputIsReport ? "txt" : "csv", name, {}});
        if (!options.outputIsReport && info.reports != QCReportFormats::None) {
            addBeside("txt");
        }
        if (info.reports == QCReportFormats::TextPdfAndHtml) {
            addBeside("pdf");
            addBeside("html");
        }
    }
    CheckFiles(inputs);
}

QCUserFiles::QCUserFiles(const QCCompareParms &parms, const std::vector<std::string> &inputs) {
    if (!parms.autoCsvFile && !parms.csvFile.empty()) {
        files_.push_back({QCType::Compare, "csv", parms.csvFile, {}});
    }
    CheckFiles(inputs);
}

void QCUserFiles::CheckFiles(std::vector<std::string> inputs) {
    std::erase(inputs, "");
    std::vector<std::string> problems;
    std::vector<File *> sound;
    std::vector<std::string> names;
    for (File &file : files_) {
        // Each file is first checked alone, so that a problem can be pinned to it and doesn't
        // affect the others; its path then stays as entered.
        if (App::OutputCheck alone = App::CheckOutputs(inputs, {file.path}); !alone.problems.empty()) {
            file.problem = alone.problems.front();
            problems.push_back(file.problem);
        } else {
            sound.push_back(&file);
            names.push_back(file.path);
        }
    }
    if (!names.empty()) {
        check_ = App::CheckOutputs(inputs, names); // two checks may have been given one name
    }
    // `sound` and `names` were filled in step, so output i belongs to file i. The pointers hold
    // because `files_` no longer grows.
    for (std::size_t i = 0; i < sound.size(); ++i) {
        sound[i]->path = check_.outputs[i];
    }
    check_.problems = std::move(problems);
}

const QCUserFiles::File *QCUserFiles::Find(QCType check, std::string_view extension) const {
    const auto file = std::ranges::find_if(
        files_, [&](const File &each) { return each.check == check && each.extension == extension; });
    return file != files_.end() ? &*file : nullptr;
}

} // namespace Domain
