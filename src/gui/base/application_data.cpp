#include "gui/base/application_data.h"

#include <utility>

namespace App {

int ApplicationData::BeginBackgroundProcess(std::function<void()> cancel) {
    BeginProcess();
    backgroundProcesses_.emplace_back(++lastBackgroundProcess_, std::move(cancel));
    return lastBackgroundProcess_;
}

void ApplicationData::EndBackgroundProcess(int process) {
    if (std::erase_if(backgroundProcesses_, [process](const auto &known) { return known.first == process; }) > 0)
        EndProcess();
}

void ApplicationData::CancelBackgroundProcesses() {
    // A copy, since a run may end within the call.
    for (const auto &process : std::vector(backgroundProcesses_))
        process.second();
}

} // namespace App
