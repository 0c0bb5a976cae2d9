/*
 * Keeps an observer registered with at most one database and passes its events on to the two
 * callbacks. `Watch` moves the registration, and the destructor ends it.
 */
#include "epsg_gui/model/database_watcher.h"

#include "epsg/database/epsg_db.h"

namespace Gui {

class DatabaseWatcher::Observer final : public EPSG::EPSG_DB_Observer {
  public:
    explicit Observer(DatabaseWatcher &watcher) : watcher_(watcher) {}

    void OnEntityTypeChanged(EntityType type) override { Tell({type}); }
    void OnAllChanged() override { Tell({}); }
    void OnClosing() override {
        // Let go first, so that `Get` is null when the callback runs.
        watcher_.Watch(nullptr);
        if (const auto onClosed = watcher_.OnClosed) {
            onClosed();
        }
    }

  private:
    void Tell(const Change &change) const {
        // Called through a copy, as the callback may destroy the watcher and with it the original.
        if (const auto onChanged = watcher_.OnChanged) {
            onChanged(change);
        }
    }

    DatabaseWatcher &watcher_;
};

DatabaseWatcher::DatabaseWatcher(EPSG_DB *database) : observer_(std::make_unique<Observer>(*this)) { Watch(database); }

DatabaseWatcher::~DatabaseWatcher() { Watch(nullptr); }

void DatabaseWatcher::Watch(EPSG_DB *database) {
    // Keeps the observer from being registered twice.
    if (database == database_) {
        return;
    }
    if (database_) {
        database_->RemoveObserver(*observer_);
    }
    database_ = database && !database->HasFailed() ? database : nullptr;
    if (database_) {
        database_->AddObserver(*observer_);
    }
}

} // namespace Gui
