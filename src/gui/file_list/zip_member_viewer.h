#pragma once

#include "gui/frames/background_queue.h"

#include <memory>
#include <string>

#include <QObject>

class QTemporaryDir;

namespace Gui {

/// Shows members of zip archives in windows of their own. They can't be edited: a changed text would not find its way
/// back into the archive.
class ZipMemberViewer : public QObject {
  public:
    explicit ZipMemberViewer(QWidget *parent);

    /// Returns at once; the window opens when the member has been unpacked.
    void Show(const std::string &fullPathName);

  private:
    struct Copy {
        std::string fullPathName;
        std::shared_ptr<QTemporaryDir> folder; ///< goes with the last who needs the file
        std::string path;
        std::string error;
    };

    static Copy Unpack(const std::string &fullPathName);
    void ShowCopy(const Copy &copy);

    QWidget *parent_;
    BackgroundQueue<std::string, Copy> copies_;
};

} // namespace Gui
