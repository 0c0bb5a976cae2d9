/*
 * Takes the mediator's new selection first and checks it afterwards: a worker reads the format,
 * and a file of another format has to be undone.
 */
#include "qc_gui/replay/browse_for_p1_file.h"

#include "gui/base/file_selection_mediator.h"
#include "gui/base/message_boxes.h"
#include "gui/frames/wait_for_worker.h"
#include "p1/files/p1_file.h"

namespace Gui {

bool BrowseForP1File(QWidget *window, FileSelectionMediator &mediator, bool assumeP190) {
    using Domain::DataFormat;
    if (std::string file, member; !mediator.Browse(file, member)) {
        return false;
    }
    const std::string path = mediator.GetFullPath();
    const DataFormat fallback = assumeP190 ? DataFormat::P190 : DataFormat::None;
    const auto format =
        WaitForValue(window, "Opening " + path, [=] { return Domain::GetP1FileFormat(path, fallback); });
    if (format && Domain::IsP1DataFormat(*format)) {
        return true;
    }
    // An empty `format` means that the wait brought no value. The selection goes back all the
    // same, but without a message.
    mediator.RevertSelection();
    if (format) {
        ShowInformationBox("Invalid format for file:\n\n" + path);
    }
    return false;
}

} // namespace Gui
