#pragma once

#include <string>
#include <string_view>

#include <QObject>

class QAction;
class QMenu;

namespace Gui {

/// Fills a Help menu: the documents that come with the program, which it opens itself, and entries for the observer.
class HelpMenuMediator : public QObject {
  public:
    class Observer {
      public:
        virtual ~Observer() = default;
        virtual void OnOnlineServices() = 0;
        virtual void OnAbout() = 0;
        virtual void OnCheckForUpdates() = 0;
    };

    struct Options {
        bool showOnlineServices = false;
        bool showManual = true;
        bool showCrsManual = false;
        bool showMultiplotManual = false;
    };

    /// Manual and release notes are files whose names begin with the prefix: "Manual/PREFIX_Manual.pdf" and
    /// "PREFIX_Release.pdf" in the program folder. Entries whose file isn't there are disabled. Removes what the menu
    /// holds.
    HelpMenuMediator(std::string_view prefix, QMenu *menu, Observer *observer, const Options &options);

    QAction *OnlineServicesItem = nullptr; ///< null when it isn't shown
    QAction *CheckForUpdatesItem = nullptr;
    QAction *AboutItem = nullptr;

  private:
    void AddDocument(const char *caption, const std::string &path);

    QMenu *menu_;
};

} // namespace Gui
