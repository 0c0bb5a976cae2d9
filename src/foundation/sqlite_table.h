#pragma once

#include "foundation/sqlite.h"

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

/// A table is described once, as data; the description creates, reads, writes and extends it:
///
///     constexpr Column<Node> NodeColumns[] = {
///         Col<&Node::id>("id").RowId(),
///         Col<&Node::name>("name").With("not null"),
///         Col<&Node::offset, &Offset::x>("offset_x"),                 // a member of a member
///         Col<&Node::depth>("depth").Since(7, "0"),                   // added by version 7 of the schema
///     };
///     constexpr Table<Node> NodeTable{"node", NodeColumns, "unique (name)"};
namespace DB {

template <class T> struct Column {
    std::string_view name;
    std::string_view type; ///< "integer", "real" or "text" unless `Type` said otherwise
    std::string_view constraints = {};
    std::string_view alias = {};   ///< the column's name in older files
    std::string_view initial = {}; ///< SQL literal that rows of older files get
    int since = 0;                 ///< schema version that added the column
    bool isRowId = false;
    bool isKey = false;
    void (*bind)(SQLiteQuery &query, const T &record) = nullptr;
    void (*read)(const SQLiteResult &row, int column, T &record) = nullptr;

    constexpr Column Type(std::string_view sqlType) const { return Changed(&Column::type, sqlType); }
    constexpr Column With(std::string_view text) const { return Changed(&Column::constraints, text); }
    constexpr Column Alias(std::string_view oldName) const { return Changed(&Column::alias, oldName); }
    /// The integer primary key that SQLite assigns.
    constexpr Column RowId() const {
        return Changed(&Column::isRowId, true).Changed(&Column::isKey, true).With("primary key");
    }
    /// Part of the key by which `Update` finds its row.
    constexpr Column Key() const { return Changed(&Column::isKey, true); }
    constexpr Column Since(int version, std::string_view initialValue) const {
        return Changed(&Column::since, version).Changed(&Column::initial, initialValue);
    }

  private:
    template <class Member, class Value> constexpr Column Changed(Member member, Value value) const {
        Column copy = *this;
        copy.*member = value;
        return copy;
    }
};

template <class T> struct Table {
    std::string_view name;
    std::span<const Column<T>> columns;
    std::string_view constraints = {}; ///< of the whole table: "primary key (a, b)", foreign keys
};

namespace Detail {

template <class Pointer> struct MemberOf;
template <class Record, class Value> struct MemberOf<Value Record::*> {
    using RecordType = Record;
    using ValueType = Value;
};

template <auto First, auto... Rest, class Record> constexpr auto &Follow(Record &record) {
    if constexpr (sizeof...(Rest) == 0) {
        return record.*First;
    } else {
        return Follow<Rest...>(record.*First);
    }
}

template <class Value> constexpr std::string_view SqlType() {
    if constexpr (std::is_floating_point_v<Value>) {
        return "real";
    } else if constexpr (std::is_integral_v<Value> || std::is_enum_v<Value>) {
        return "integer";
    } else {
        return "text";
    }
}

} // namespace Detail

/// A column over a member, or over a member of a member. Enums are stored as their numbers.
template <auto First, auto... Rest> constexpr auto Col(std::string_view name) {
    using Record = typename Detail::MemberOf<decltype(First)>::RecordType;
    using Value = std::remove_cvref_t<decltype(Detail::Follow<First, Rest...>(std::declval<Record &>()))>;
    Column<Record> column;
    column.name = name;
    column.type = Detail::SqlType<Value>();
    column.bind = [](SQLiteQuery &query, const Record &record) {
        const auto &value = Detail::Follow<First, Rest...>(record);
        if constexpr (std::is_enum_v<Value>) {
            query.Bind(static_cast<int>(value));
        } else {
            query.Bind(value);
        }
    };
    column.read = [](const SQLiteResult &row, int index, Record &record) {
        auto &value = Detail::Follow<First, Rest...>(record);
        if constexpr (std::is_enum_v<Value>) {
            value = static_cast<Value>(row.GetInt(index));
        } else {
            row.Get(index, value);
        }
    };
    return column;
}

} // namespace DB
