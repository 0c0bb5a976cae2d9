#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include <QObject>

class QMenu;

namespace Gui {

/// A submenu of recently used files or projects. The first entry of the list is the one in use and not shown. The
/// window loads the list with `SetFiles`, calls `AddFile` for whatever it opens, and stores `GetFiles` in its settings.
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

    void SetFiles(std::vector<std::string> entries);
    std::vector<std::string> GetFiles() const { return entries_; }
    /// To the front; an empty text is ignored.
    void AddFile(const std::string &entry);

  private:
    void Rebuild();
    void OnItemClick(std::size_t index);

    QMenu *menu_;
    Observer *observer_;
    int maxEntries_;
    std::vector<std::string> entries_;
};

} // namespace Gui
