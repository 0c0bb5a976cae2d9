/*
 * Unpacks zip members in the background and opens each copy in a read-only log view. `Show` queues
 * a name, `Unpack` turns it into a `Copy` holding either a usable path or an error text, and the
 * queue's result callback hands that to `ShowCopy`. The temporary folder is shared by reference
 * count from `Unpack` to the view.
 */
#include "gui/file_list/zip_member_viewer.h"

#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "foundation/streams/stream_source.h"
#include "gui/base/message_boxes.h"
#include "gui/base/text.h"
#include "gui/controls/status_panels.h"
#include "gui/log/log_view.h"

#include <vector>

#include <QTemporaryDir>
#include <QTimer>
#include <QWidget>

namespace Gui {

ZipMemberViewer::ZipMemberViewer(QWidget *parent)
    : QObject(parent), parent_(parent),
      copies_([](const std::string &fullPathName, auto &worker) { worker.Send(Unpack(fullPathName)); },
              [this](const std::vector<Copy> &copies) {
                  for (const Copy &copy : copies) {
                      // Waits for the event loop, so that no window or error box opens from within
                      // the queue's callback. The lambda keeps its own `Copy`, and with it the
                      // folder.
                      QTimer::singleShot(0, this, [this, copy] { ShowCopy(copy); });
                  }
                  // With several members queued, the busy cursor stays until the queue has no more
                  // work.
                  if (!copies_.IsBusy()) {
                      parent_->unsetCursor();
                  }
              }) {}

void ZipMemberViewer::Show(const std::string &fullPathName) {
    copies_.Add({fullPathName});
    parent_->setCursor(Qt::BusyCursor);
}

ZipMemberViewer::Copy ZipMemberViewer::Unpack(const std::string &fullPathName) {
    Copy copy{fullPathName, std::make_shared<QTemporaryDir>(), {}, {}};
    if (!copy.folder->isValid()) {
        copy.error = "Cannot make a temporary folder: " + s(copy.folder->errorString());
        return copy;
    }
    // Its own name, so that Save As proposes it.
    const std::string name = Utils::ExtractFileName(App::GetZipMemberName(fullPathName));
    copy.path = Utils::CombinePath(s(copy.folder->path()), Utils::MakeValidFileName(name, "_"));
    const auto source = App::CreateStreamSource(fullPathName);
    // The order matters: nothing is saved from a source that didn't open, and `Failed` is asked
    // once the saving is over.
    if (!source->IsOpen() || !source->SaveAs(copy.path) || source->Failed()) {
        copy.error = "Cannot open file: " + fullPathName + "\n" + source->ErrorText();
    }
    return copy;
}

void ZipMemberViewer::ShowCopy(const Copy &copy) {
    if (!copy.error.empty()) {
        ShowErrorBox(copy.error);
        return;
    }
    auto *view = new TLogView(parent_->window());
    // The empty lambda exists for its capture: it holds the folder until the view is destroyed.
    // Without it the folder would be deleted along with the last `Copy`.
    connect(view, &QObject::destroyed, [folder = copy.folder] {}); // a large file is read as the user scrolls
    view->SetReadOnly(true);
    if (view->LoadFile(copy.path) != TextFile::Outcome::Loaded) {
        delete view;
        return;
    }
    view->setWindowTitle(q(Utils::ExtractFileName(copy.path)));
    view->StatusBar->SetPanelText(1, "Read-only: part of a zip archive");
    view->show();
}

} // namespace Gui
