#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include <QObject>

class QMenu;

namespace Gui {

/// A submenu of recently used files or projects, all but the one in use. The window loads the list with `SetFiles`,
/// calls `AddFile` for whatever it opens, and stores `GetFiles` in its settings. An entry is a name or the path of a
/// file, which the menu shows by its name, with the folder only where two have the same one.
class RecentMenuMediator : public QObject {
  public:
    class Observer {
      public:
        virtual ~Observer() = default;
        /// Opens the chosen entry; false leaves the menu as it was.
        virtual bool OnRecentItem(const std::string &entry) = 0;
    };

    /// Shows so many entries at most.
    RecentMenuMediator(QMenu *menu, Observer *observer, int maxEntries);

    /// None of them is in use yet.
    void SetFiles(std::vector<std::string> entries);
    std::vector<std::string> GetFiles() const { return entries_; }
    /// This is the one in use from now on; an empty text is ignored.
    void AddFile(const std::string &entry);

  private:
    void Rebuild();
    void OnItemClick(std::size_t index);

    QMenu *menu_;
    Observer *observer_;
    int maxEntries_;
    std::vector<std::string> entries_; ///< the latest first
    bool isFirstInUse_ = false;
};

} // namespace Gui
