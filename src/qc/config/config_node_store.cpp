/*
 * Stores and loads named node sets and sets of node pairs for one QC type, with one group of
 * templates that serves both kinds. The public methods settle the kind of set and hand over to a
 * template, which wraps its database work in a lambda and gives it to Try. Table calls go through
 * Checked, which turns an error recorded by the table into an exception, so the rest of the lambda
 * is skipped. A plain false from the lambda means that the work found no match or refused, and
 * lastError_ is shared by all calls on the same object.
 */
#include "qc/config/config_node_store.h"

#include "foundation/text/string_utils.h"
#include "qc/store/qc_parms_access.h"
#include "qc/store/qc_parms_db.h"

#include <algorithm>
#include <utility>

namespace Domain {

namespace {

using DB::OpenMode;
using DB::QCParmsDB;

/// What the two kinds of sets differ in.
template <class Set> struct Tables;
// Another kind of set needs a specialization with the same three functions; the templates below
// also expect it to have id, name and qc_type, and its members to have set_id and sort_order.
template <> struct Tables<ConfigNodeSet> {
    static auto &Sets(QCParmsDB &database) { return *database.configNodeSetDao; }
    static auto &Members(QCParmsDB &database) { return *database.configNodeDao; }
    static auto &MembersOf(ConfigNodeSet &set) { return set.nodes; }
};
template <> struct Tables<ConfigNodeMappingSet> {
    static auto &Sets(QCParmsDB &database) { return *database.configNodeMappingSetDao; }
    static auto &Members(QCParmsDB &database) { return *database.configNodeMappingDao; }
    static auto &MembersOf(ConfigNodeMappingSet &set) { return set.mappings; }
};

/// Passes the result on; raises when it was an error.
bool Checked(bool result, const DB::DaoBase &table) {
    // A false result by itself is no error, since it may just mean that no row matched. Only the
    // table's error text decides whether to throw.
    if (!table.LastError().empty()) {
        throw DB::SQLiteException(table.LastError());
    }
    return result;
}

// Replaces a set and writes its members. It deletes before it inserts, so it has to run inside a
// read-write Try, and it changes the ids and order in the set it is given.
template <class Set> void Store(QCParmsDB &database, QCType qcType, Set &set) {
    auto &sets = Tables<Set>::Sets(database);
    auto &members = Tables<Set>::Members(database);
    // The old set is found by QC type and name, not by id, so a set with id 0 or an outdated id
    // still replaces its namesake. A set renamed in memory leaves the one stored under the former
    // name in place.
    Checked(sets.DeleteWhere(DB::ConfigSetFilter(qcType, set.name)), sets);
    set.qc_type = qcType;
    // The insert has to come before the steps below, which use set.id as the id of the new row.
    Checked(sets.Insert(set, true), sets);
    // Some old files hold nodes whose set is gone, and which had this id.
    Checked(members.DeleteWhere(DB::ConfigSetIdFilter(set.id)), members);
    int position = 0;
    // The place in the list decides the order, whatever sort_order held before: three members get
    // 0, 1 and 2.
    for (auto &member : Tables<Set>::MembersOf(set)) {
        member.set_id = set.id;
        member.sort_order = position++;
    }
    Checked(members.InsertAll(Tables<Set>::MembersOf(set)), members);
}

// Needs a set whose id has been read from the database already, because the members are looked up
// by that id.
template <class Set> void ReadMembers(QCParmsDB &database, Set &set) {
    auto &members = Tables<Set>::Members(database);
    Checked(members.ReadAll(Tables<Set>::MembersOf(set), DB::ConfigSetIdFilter(set.id)), members);
}

// Reads the sets without their members. That is enough for ReadNames, while LoadMappingSets fills
// in the members with ReadMembers.
template <class Set> std::vector<Set> ReadSets(QCParmsDB &database, QCType qcType) {
    std::vector<Set> sets;
    auto &table = Tables<Set>::Sets(database);
    Checked(table.ReadAll(sets, DB::QCTypeFilter(qcType)), table);
    return sets;
}

} // namespace

ConfigNodeDBManager::ConfigNodeDBManager(QCType qcType, std::string databasePath)
    : qcType_(qcType), databasePath_(std::move(databasePath)) {}

// Every database access of this class passes through here with the same lastError_. A method that
// makes a second call must first copy the text if it still needs it, as EnsureDefault does.
bool ConfigNodeDBManager::Try(OpenMode mode, const std::function<bool(QCParmsDB &)> &work) {
    return WorkOnQCParms(databasePath_, mode, lastError_, work);
}

template <class Set> bool ConfigNodeDBManager::Create(const std::string &name) {
    return Try(OpenMode::ReadWrite, [&](QCParmsDB &database) {
        auto &sets = Tables<Set>::Sets(database);
        // Without this check Store would replace the existing set of that name by an empty one.
        if (Checked(sets.ExistsWhere(DB::ConfigSetFilter(qcType_, name)), sets)) {
            // Returning false throws nothing, so the reason has to be written here.
            lastError_ = "There is a configuration \"" + name + "\" already.";
            return false;
        }
        Set set;
        set.name = name;
        Store(database, qcType_, set);
        return true;
    });
}

template <class Set> bool ConfigNodeDBManager::Save(Set &set) {
    // Store changes ids and order as it goes. The work is done on a copy, so after a failure at
    // any step the caller's set still has its old values.
    Set stored = set;
    const bool isSaved = Try(OpenMode::ReadWrite, [&](QCParmsDB &database) {
        Store(database, qcType_, stored);
        return true;
    });
    if (isSaved) {
        set = std::move(stored);
    }
    return isSaved;
}

template <class Set> bool ConfigNodeDBManager::Read(const std::string &name, Set &set) {
    Set stored;
    const bool isRead = Try(OpenMode::ReadOnly, [&](QCParmsDB &database) {
        auto &sets = Tables<Set>::Sets(database);
        // An unknown name ends here with false and no error text of its own, whereas a failed read
        // throws in Checked. Either way the caller's set stays untouched.
        if (!Checked(sets.ReadOne(stored, DB::ConfigSetFilter(qcType_, name)), sets)) {
            return false;
        }
        ReadMembers(database, stored);
        return true;
    });
    if (isRead) {
        set = std::move(stored);
    }
    return isRead;
}

template <class Set> bool ConfigNodeDBManager::Delete(const std::string &name) {
    return Try(OpenMode::ReadWrite, [&](QCParmsDB &database) {
        auto &sets = Tables<Set>::Sets(database);
        return Checked(sets.DeleteWhere(DB::ConfigSetFilter(qcType_, name)), sets);
    });
}

// False stands for an absent name and for a failed read alike; lastError_ tells them apart.
template <class Set> bool ConfigNodeDBManager::Exists(const std::string &name) {
    return Try(OpenMode::ReadOnly, [&](QCParmsDB &database) {
        auto &sets = Tables<Set>::Sets(database);
        return Checked(sets.ExistsWhere(DB::ConfigSetFilter(qcType_, name)), sets);
    });
}

template <class Set> std::vector<std::string> ConfigNodeDBManager::ReadNames() {
    std::vector<std::string> names;
    // The result of Try is dropped, so an empty list can also come from a failed read. Callers
    // that must know have to look at lastError_.
    Try(OpenMode::ReadOnly, [&](QCParmsDB &database) {
        for (Set &set : ReadSets<Set>(database, qcType_)) {
            names.push_back(std::move(set.name));
        }
        return true;
    });
    return names;
}

// With only "my set" stored, a call without always returns true and makes nothing, while a call
// with always adds the default set beside it.
template <class Set> bool ConfigNodeDBManager::EnsureDefault(bool always) {
    const std::string defaultName = Utils::LowerCase(ProcessTypeName(qcType_)) + " config";
    const std::vector<std::string> names = ReadNames<Set>();
    const bool isThere = always ? std::find(names.begin(), names.end(), defaultName) != names.end() : !names.empty();
    // After a failed read an empty list proves nothing, so the error is passed on instead of
    // creating a set.
    if (isThere || !lastError_.empty()) {
        return isThere;
    }
    if (Create<Set>(defaultName)) {
        return true;
    }
    // Exists runs through Try with the same lastError_, so the reason why Create failed is kept
    // aside and put back if the default set is still not there.
    std::string reason = lastError_;
    if (Exists<Set>(defaultName)) { // another window that opens at the same time may be the quicker one
        return true;
    }
    lastError_ = std::move(reason);
    return false;
}

// The templates are defined in this source file, so other files reach them through these plain
// methods. Where only a name is passed the kind of set must be spelled out; Save and Read deduce
// it from their argument.
bool ConfigNodeDBManager::CreateConfigNodeSet(const std::string &name) { return Create<ConfigNodeSet>(name); }
bool ConfigNodeDBManager::SaveConfigNodeSet(ConfigNodeSet &set) { return Save(set); }
bool ConfigNodeDBManager::ReadConfigNodeSet(const std::string &name, ConfigNodeSet &set) { return Read(name, set); }
bool ConfigNodeDBManager::DeleteConfigNodeSet(const std::string &name) { return Delete<ConfigNodeSet>(name); }
bool ConfigNodeDBManager::ConfigNodeSetExists(const std::string &name) { return Exists<ConfigNodeSet>(name); }
std::vector<std::string> ConfigNodeDBManager::ReadConfigNodeSetNames() { return ReadNames<ConfigNodeSet>(); }
bool ConfigNodeDBManager::EnsureDefaultConfigNodeSet(bool always) { return EnsureDefault<ConfigNodeSet>(always); }

bool ConfigNodeDBManager::CreateConfigNodeMappingSet(const std::string &name) {
    return Create<ConfigNodeMappingSet>(name);
}
bool ConfigNodeDBManager::SaveConfigNodeMappingSet(ConfigNodeMappingSet &set) { return Save(set); }
bool ConfigNodeDBManager::ReadConfigNodeMappingSet(const std::string &name, ConfigNodeMappingSet &set) {
    return Read(name, set);
}
bool ConfigNodeDBManager::DeleteConfigNodeMappingSet(const std::string &name) {
    return Delete<ConfigNodeMappingSet>(name);
}
bool ConfigNodeDBManager::ConfigNodeMappingSetExists(const std::string &name) {
    return Exists<ConfigNodeMappingSet>(name);
}
std::vector<std::string> ConfigNodeDBManager::ReadConfigNodeMappingSetNames() {
    return ReadNames<ConfigNodeMappingSet>();
}
bool ConfigNodeDBManager::EnsureDefaultConfigNodeMappingSet(bool always) {
    return EnsureDefault<ConfigNodeMappingSet>(always);
}

bool ConfigNodeDBManager::SaveConfigNodeMappingSets(std::vector<ConfigNodeMappingSet> &sets) {
    std::vector<ConfigNodeMappingSet> stored = sets;
    const bool isSaved = Try(OpenMode::ReadWrite, [&](QCParmsDB &database) {
        auto &table = *database.configNodeMappingSetDao;
        // Clearing the whole QC type first removes stored sets that are not in the list. Should
        // two sets in the list share a name, the later one replaces the earlier in the database.
        Checked(table.DeleteWhere(DB::QCTypeFilter(qcType_)), table);
        for (ConfigNodeMappingSet &set : stored) {
            Store(database, qcType_, set);
        }
        return true;
    });
    if (isSaved) {
        sets = std::move(stored);
    }
    return isSaved;
}

bool ConfigNodeDBManager::LoadMappingSets(std::vector<ConfigNodeMappingSet> &sets) {
    return Try(OpenMode::ReadOnly, [&](QCParmsDB &database) {
        auto stored = ReadSets<ConfigNodeMappingSet>(database, qcType_);
        for (ConfigNodeMappingSet &set : stored) {
            ReadMembers(database, set);
        }
        // The list is handed over only after the members of every set have been read, so an
        // exception before this point leaves the caller's list alone. With nothing stored it
        // becomes empty.
        sets = std::move(stored);
        return true;
    });
}

bool ConfigNodeDBManager::DeleteConfigNodeMappingSets() {
    // With an empty list the save comes down to its first step, the delete for the QC type.
    std::vector<ConfigNodeMappingSet> none;
    return SaveConfigNodeMappingSets(none);
}

bool ConfigNodeDBManager::SaveCurrentMappingSetName(const std::string &name) {
    return SaveCurrentSetName(name, QCParmsSetMode::NodePairs);
}

std::string ConfigNodeDBManager::ReadCurrentMappingSetName() { return ReadCurrentSetName(QCParmsSetMode::NodePairs); }

bool ConfigNodeDBManager::SaveCurrentSetName(const std::string &name, QCParmsSetMode mode) {
    return Try(OpenMode::ReadWrite, [&](QCParmsDB &database) {
        auto &table = *database.currentSetDao;
        // Removing the former entry first keeps one current name for each mode and QC type. The
        // name is not compared with the stored sets, so it may name a set that doesn't exist.
        Checked(table.DeleteWhere(DB::QCParmsCurrentSetFilter(mode, qcType_)), table);
        QCParmsCurrentSet current{0, mode, qcType_, name};
        return Checked(table.Insert(current), table);
    });
}

std::string ConfigNodeDBManager::ReadCurrentSetName(QCParmsSetMode mode) {
    QCParmsCurrentSet current;
    Try(OpenMode::ReadOnly, [&](QCParmsDB &database) {
        auto &table = *database.currentSetDao;
        return Checked(table.ReadOne(current, DB::QCParmsCurrentSetFilter(mode, qcType_)), table);
    });
    // Without a matching row this is the name of a fresh record. A failed read can look the same,
    // and then only lastError_ shows the difference.
    return current.set_name;
}

} // namespace Domain
