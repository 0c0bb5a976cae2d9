#pragma once

#include "epsg_gui/model/epsg_names.h"

#include <functional>
#include <memory>
#include <optional>

namespace Gui {

/// How a window holds a database that may change or close under it: `Get` is null from the moment it closes.
///     database_.OnChanged = [this](const DatabaseWatcher::Change &change) { if (change.Touches(type)) Refill(); };
///     database_.OnClosed = [this] { close(); };
///     database_.Watch(database);
class DatabaseWatcher {
  public:
    struct Change {
        std::optional<EntityType> type; ///< none when anything may have changed
        bool Touches(EntityType other) const { return !type || *type == other; }
    };

    explicit DatabaseWatcher(EPSG_DB *database = nullptr);
    ~DatabaseWatcher();
    DatabaseWatcher(const DatabaseWatcher &) = delete;
    DatabaseWatcher &operator=(const DatabaseWatcher &) = delete;

    /// Lets go of the former one. A database that failed to open counts as none.
    void Watch(EPSG_DB *database);
    EPSG_DB *Get() const { return database_; }
    EPSG_DB *operator->() const { return database_; }
    explicit operator bool() const { return database_ != nullptr; }

    /// Either may be empty, and may destroy the watcher.
    std::function<void(const Change &)> OnChanged;
    std::function<void()> OnClosed;

  private:
    class Observer;

    std::unique_ptr<Observer> observer_;
    EPSG_DB *database_ = nullptr;
};

} // namespace Gui
