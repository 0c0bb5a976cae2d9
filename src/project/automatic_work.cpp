/*
 * Turns a piece of automatic work into a list of facts and looks up or stores this user's Yes or
 * No to exactly those facts. FactsOf builds the list for IsAllowed and SetAllowed alike, so an
 * answer is found again only while folders or addresses and the project file stay the same. The
 * answers live in the user's settings, through HasAgreed and RememberAgreement. Describe words the
 * question, while AllowAll and KeepAllowed store a Yes without asking.
 */
#include "project/automatic_work.h"

#include "foundation/files/real_path.h"
#include "foundation/text/string_utils.h"
#include "project/agreements.h"

#include <algorithm>
#include <vector>

namespace App {

namespace {

// New work needs a place here, or AllowAll and KeepAllowed pass it over, and a key at its code's
// index in both tables below.
constexpr AutomaticWork AllWork[] = {AutomaticWork::QC, AutomaticWork::Compare, AutomaticWork::StatusMail};
/// Both by the codes of the work.
constexpr const char *YesKeys[] = {"automatic_qc", "automatic_compare", "status_mail"};
constexpr const char *NoKeys[] = {"no_automatic_qc", "no_automatic_compare", "no_status_mail"};

std::vector<std::string> ResultFolders(const ProjectPaths &paths) {
    return {Utils::RealPath(paths.DatabaseFolder), Utils::RealPath(paths.OutputFolder),
            Utils::RealPath(paths.ReportFolder)};
}

// The order is part of the stored entry, so moving or adding a fact voids earlier answers.
// Recipients count as raw text: "a,b" and "a;b" are different facts, though Describe lists them
// alike.
std::vector<std::string> FactsOf(AutomaticWork work, const TarvomiProject &project, const std::string &projectFile) {
    std::vector<std::string> facts =
        work == AutomaticWork::StatusMail ? std::vector{project.cloudQC.recipients} : ResultFolders(project.main.Paths);
    if (work == AutomaticWork::QC) { // which also turns decimated files there into full ones
        facts.push_back(Utils::RealPath(project.GetProjectFolder()));
    }
    facts.push_back(Utils::RealPath(projectFile));
    return facts;
}

/// Each on a line of its own.
std::string List(std::vector<std::string> items) {
    // Equal items must be neighbours for `unique`: "b", "", "b" is sorted to "", "b", "b", cut to
    // "", "b", and ends as "b".
    std::ranges::sort(items);
    items.erase(std::ranges::unique(items).begin(), items.end());
    std::erase(items, "");
    return "\n    " + Utils::JoinStrings(items, "\n    ");
}

} // namespace

bool IsSwitchedOn(AutomaticWork work, const TarvomiProject &project) {
    const Domain::HalvoParms &cloud = project.cloudQC;
    return work == AutomaticWork::QC        ? project.qc.autoProcessNew
           : work == AutomaticWork::Compare ? project.compare.autoProcessNew
                                            : cloud.apply && cloud.sendStatusReport;
}

std::optional<bool> IsAllowed(AutomaticWork work, const TarvomiProject &project, const std::string &projectFile) {
    const std::vector<std::string> facts = FactsOf(work, project, projectFile);
    const auto key = static_cast<std::size_t>(work);
    // Yes is looked up first: answers are added and none is removed here, so a later Yes has to
    // outweigh an older No.
    return HasAgreed(YesKeys[key], facts)  ? std::optional(true)
           : HasAgreed(NoKeys[key], facts) ? std::optional(false)
                                           : std::nullopt;
}

bool SetAllowed(AutomaticWork work, const TarvomiProject &project, const std::string &projectFile, bool allowed) {
    const auto key = static_cast<std::size_t>(work);
    return RememberAgreement(allowed ? YesKeys[key] : NoKeys[key], FactsOf(work, project, projectFile));
}

std::string Describe(AutomaticWork work, const TarvomiProject &project) {
    const std::string results = "\nand replace older results in" + List(ResultFolders(project.main.Paths));
    switch (work) {
    case AutomaticWork::QC:
        return "Check each new file in" + List({Utils::RealPath(project.GetProjectFolder())}) + results;
    case AutomaticWork::Compare: {
        const auto watched = [&project](std::string folder) { // as the window takes it
            project.ResolveExistingFolder(folder);
            return List({Utils::RealPath(folder)});
        };
        return "Compare each new file in" + watched(project.compare.defaultFolder1) + "\nwith those in" +
               watched(project.compare.defaultFolder2) + results;
    }
    case AutomaticWork::StatusMail:
        break;
    }
    return "Mail a report every day, from your account, to" +
           List(Utils::SplitString(Utils::ReplaceText(project.cloudQC.recipients, ",", ";"), ';', true));
}

void AllowAll(const TarvomiProject &project, const std::string &projectFile) {
    for (const AutomaticWork work : AllWork) {
        // Work that is off gets no answer, so if it is switched on later the question is still
        // open.
        if (IsSwitchedOn(work, project)) {
            SetAllowed(work, project, projectFile, true);
        }
    }
}

void KeepAllowed(const TarvomiProject &before, const std::string &fileBefore, const TarvomiProject &project,
                 const std::string &projectFile) {
    for (const AutomaticWork work : AllWork) {
        // Looks up the old facts but stores the new ones. A No or a missing answer isn't carried
        // over.
        if (IsSwitchedOn(work, project) && IsAllowed(work, before, fileBefore).value_or(false)) {
            SetAllowed(work, project, projectFile, true);
        }
    }
}

} // namespace App
