/*
 * Sorts the automatic work of a project by the answer stored for it, logs what is left undone, and
 * asks one question about whatever has no answer yet. The question is put off to the event loop,
 * so the caller goes on before the box appears. The answer is stored for each piece of work, and
 * the start callback runs if all of that succeeded, the answer was Yes and the window is still
 * there.
 */
#include "gui/frames/automatic_work_question.h"

#include "foundation/log/logger.h"
#include "foundation/text/string_utils.h"
#include "gui/base/message_boxes.h"
#include "gui/base/window_project.h"

#include <utility>

#include <QPointer>
#include <QTimer>
#include <QWidget>

namespace Gui {

namespace {

std::string DescribeAll(const std::vector<App::AutomaticWork> &work, const App::TarvomiProject &project) {
    std::vector<std::string> texts;
    for (const App::AutomaticWork each : work) {
        texts.push_back(App::Describe(each, project));
    }
    return Utils::JoinStrings(texts, "\n\n");
}

void LogUndone(App::Logger &logger, const App::TarvomiProject &project, const std::vector<App::AutomaticWork> &work,
               const char *reason) {
    if (!work.empty()) {
        logger.Warn(std::string("The project doesn't do this by itself, ") + reason);
        logger.Info(DescribeAll(work, project), 4);
    }
}

constexpr char Declined[] = "since you have declined it. Tick it again, or go through Edit Project, to change that:";

} // namespace

void AskAboutAutomaticWork(QWidget *window, const App::WindowProject &project, App::Logger &logger,
                           std::vector<App::AutomaticWork> work, std::function<void()> start) {
    std::vector<App::AutomaticWork> declined;
    // Three states count here: nullopt means not answered yet. Work that is off, or answered
    // either way, is removed; what stays is switched on and still unanswered. Work that is on but
    // was refused is kept aside for the log.
    std::erase_if(work, [&](App::AutomaticWork each) {
        const std::optional<bool> answer = App::IsAllowed(each, *project, project.GetFileName());
        const bool isOn = App::IsSwitchedOn(each, *project);
        if (isOn && answer == false) {
            declined.push_back(each);
        }
        return !isOn || answer;
    });
    LogUndone(logger, *project, declined, Declined);
    LogUndone(logger, *project, work, "until you have agreed:");
    if (work.empty()) {
        return;
    }
    // With the window as context the call is dropped if the window goes first, so the references
    // to project and logger still hold when it begins.
    QTimer::singleShot(0, window, [window = QPointer(window), &project, &logger, work, start = std::move(start)] {
        // Copied, because the window may be destroyed along with its project while the box is
        // open; the QPointer tells afterwards whether it was.
        const App::TarvomiProject asked = *project;
        const std::string projectFile = project.GetFileName();
        const App::MessageResult answer = ShowWarningBox(
            "May the project \"" + asked.main.ProjectName +
                "\" do this by itself? You haven't agreed to it on this computer yet.\n\n" + DescribeAll(work, asked),
            App::MessageButtons::YesNoCancel);
        if (answer != App::MessageResult::Yes && answer != App::MessageResult::No) {
            return; // the desktop may have closed it, with nobody there: he is asked next time
        }
        bool isStored = true;
        for (const App::AutomaticWork each : work) {
            // The call stands before the &&, so the remaining answers are still stored after one
            // has failed.
            isStored = App::SetAllowed(each, asked, projectFile, answer == App::MessageResult::Yes) && isStored;
        }
        if (!isStored) {
            ShowWarningBox("Your answer could not be stored in the settings, so the project still waits for it.");
        } else if (window && answer == App::MessageResult::Yes) {
            // Needs the window, as does the log below, whose logger goes with it.
            start();
        } else if (window) {
            LogUndone(logger, asked, work, Declined);
        }
    });
}

} // namespace Gui
