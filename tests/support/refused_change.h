#pragma once

#include <mutex>
#include <string>
#include <vector>

#include <sqlite3.h>

// While one lives, databases that this program opens refuse a change, as a full disk may do halfway:
//     const RefusedChange refused("insert on preplot_point when new.sp = 5", "no room");
class RefusedChange {
  public:
    explicit RefusedChange(const std::string &change, const std::string &reason = "full")
        : sql_("create temp trigger refused_" + std::to_string(++made_) + " before " + change +
               " begin select raise(fail, '" + reason + "'); end") {
        const std::lock_guard lock(mutex_);
        all_.push_back(sql_);
        sqlite3_auto_extension(reinterpret_cast<void (*)()>(Refuse));
    }
    ~RefusedChange() {
        const std::lock_guard lock(mutex_);
        std::erase(all_, sql_);
    }
    RefusedChange(const RefusedChange &) = delete;
    RefusedChange &operator=(const RefusedChange &) = delete;

  private:
    // SQLite calls it for every new connection. Databases without that table stay as they are.
    static int Refuse(sqlite3 *connection, char **, const void *) {
        const std::lock_guard lock(mutex_);
        sqlite3_exec(connection, "pragma temp_store = memory", nullptr, nullptr, nullptr); // a change would drop them
        for (const std::string &sql : all_) {
            sqlite3_exec(connection, sql.c_str(), nullptr, nullptr, nullptr);
        }
        sqlite3_exec(connection, "select 1", nullptr, nullptr,
                     nullptr); // an error would keep the database from opening
        return SQLITE_OK;
    }

    static inline std::mutex mutex_;
    static inline int made_ = 0;
    static inline std::vector<std::string> all_;
    const std::string sql_;
};
