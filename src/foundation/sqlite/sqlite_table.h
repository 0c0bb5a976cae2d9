#pragma once

#include "foundation/sqlite/sqlite.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <iterator>
#include <span>
#include <string_view>
#include <type_traits>
#include <utility>

/// A table is described once, as data; the description creates, reads, writes and extends it:
///
///     constexpr Column<Node> NodeColumns[] = {
///         Col<&Node::id>("id").RowId(),
///         Col<&Node::setId>("set_id").References("node_set(id)"),
///         Col<&Node::name>("name").With("not null"),
///         Col<&Node::offset, &Offset::x>("offset_x"),    // a member of a member
///         Col<&Node::statuses, 2>("status_depth"),       // an element of an array
///         Col<&Node::checked>("checked").DateOnly(),
///         Col<&Node::depth>("depth").Since(7, "0"),      // added by version 7 of the schema
///     };
///     constexpr Table<Node> NodeTable{"node", NodeColumns, "unique (set_id, name)"};
///
/// Columns stand in the order of the file, since older programs read them by position.
namespace DB {

struct ColumnInfo {
    std::string_view name;
    std::string_view type = {}; ///< "integer", "real" or "text" as the member has it, unless `Type` says otherwise
    std::string_view constraints = {};
    std::string_view references = {};  ///< "node(id)"
    std::string_view alias = {};       ///< the column's name in other versions of the file
    std::string_view initial = "null"; ///< SQL literal: the value in rows of files that lack the column
    int since = 0;                     ///< schema version that added the column; what a file has is told by its names
    bool isRowId = false;
    bool isKey = false;
};

template <class T> struct Column : ColumnInfo {
    void (*bind)(SQLiteQuery &query, const T &record) = nullptr;
    void (*read)(const SQLiteResult &row, int column, T &record) = nullptr;
    void (*takeRowId)(T &record, std::int64_t id) = nullptr;
};

template <class T> struct Table {
    std::string_view name;
    std::span<const Column<T>> columns;
    std::string_view constraints = {}; ///< of the whole table: "primary key (a, b)"
};

/// A select over several tables; its columns are named "node.name". The filter's clause follows the text.
///
///     constexpr Join<NodePos> NodePosJoin{"node_pos inner join node on node_pos.node_id = node.id", NodePosColumns};
template <class T> struct Join {
    std::string_view from;
    std::span<const Column<T>> columns;
};

namespace Detail {

template <auto Part, class Record> constexpr auto &MemberOf(Record &record) {
    if constexpr (std::is_member_object_pointer_v<decltype(Part)>) {
        return record.*Part;
    } else {
        return record[static_cast<std::size_t>(Part)];
    }
}

template <auto First, auto... Rest, class Record> constexpr auto &Follow(Record &record) {
    if constexpr (sizeof...(Rest) == 0) {
        return MemberOf<First>(record);
    } else {
        return Follow<Rest...>(MemberOf<First>(record));
    }
}

template <auto... Path> struct MemberAccess {
    template <class T> static const auto &Get(const T &record) { return Follow<Path...>(record); }
    template <class T, class Value> static void Set(T &record, Value &&value) {
        Follow<Path...>(record) = std::forward<Value>(value);
    }
};

template <class Getter, class Setter> struct ComputedAccess {
    template <class T> static auto Get(const T &record) { return Getter{}(record); }
    template <class T, class Value> static void Set(T &record, Value &&value) {
        Setter{}(record, std::forward<Value>(value));
    }
};

/// The type that a query binds and a result reads for a member.
template <class Value> constexpr auto StoredForm() {
    if constexpr (std::is_same_v<Value, bool> || std::is_same_v<Value, App::DateTime>) {
        return Value();
    } else if constexpr (std::is_integral_v<Value> || std::is_enum_v<Value>) {
        return std::int64_t();
    } else if constexpr (std::is_floating_point_v<Value>) {
        return double();
    } else {
        return std::string();
    }
}
template <class Value> using Stored = decltype(StoredForm<Value>());

template <class Value> constexpr std::string_view SqlType() {
    if constexpr (std::is_floating_point_v<Value>) {
        return "real";
    } else {
        return std::is_integral_v<Value> || std::is_enum_v<Value> ? "integer" : "text";
    }
}

/// What `Col` and `Computed` return: becomes the column of any record that has the member, derived ones too.
template <class Access, bool IsDateOnly = false> struct ColumnMaker {
    ColumnInfo info;

    constexpr ColumnMaker Type(std::string_view sqlType) const { return Set(&ColumnInfo::type, sqlType); }
    constexpr ColumnMaker With(std::string_view text) const { return Set(&ColumnInfo::constraints, text); }
    /// Follows changes and deletions of the row it points to.
    constexpr ColumnMaker References(std::string_view target) const { return Set(&ColumnInfo::references, target); }
    constexpr ColumnMaker Alias(std::string_view otherName) const { return Set(&ColumnInfo::alias, otherName); }
    /// The integer primary key that SQLite assigns.
    constexpr ColumnMaker RowId() const { return Set(&ColumnInfo::isRowId, true).With("primary key autoincrement"); }
    /// Part of the key by which `Update` finds its row; without one that is the row id.
    constexpr ColumnMaker Key() const { return Set(&ColumnInfo::isKey, true); }
    constexpr ColumnMaker Since(int version, std::string_view initialValue) const {
        return Set(&ColumnInfo::since, version).Set(&ColumnInfo::initial, initialValue);
    }
    /// Stores "yyyy-mm-dd".
    constexpr ColumnMaker<Access, true> DateOnly() const { return {info}; }

    template <class T> constexpr operator Column<T>() const {
        using Value = std::remove_cvref_t<decltype(Access::Get(std::declval<const T &>()))>;
        Column<T> column{info};
        if (column.type.empty()) {
            column.type = SqlType<Value>();
        }
        column.bind = [](SQLiteQuery &query, const T &record) {
            if constexpr (IsDateOnly) {
                query.BindDate(Access::Get(record));
            } else if constexpr (std::is_enum_v<Value> || std::is_arithmetic_v<Value>) {
                query.Bind(static_cast<Stored<Value>>(Access::Get(record)));
            } else {
                query.Bind(Access::Get(record));
            }
        };
        column.read = [](const SQLiteResult &row, int index, T &record) {
            if constexpr (IsDateOnly) {
                Access::Set(record, row.GetDate(index));
            } else {
                Stored<Value> value;
                row.Get(index, value);
                Access::Set(record, static_cast<Value>(std::move(value)));
            }
        };
        if constexpr (std::is_integral_v<Value>) {
            column.takeRowId = [](T &record, std::int64_t id) { Access::Set(record, static_cast<Value>(id)); };
        }
        return column;
    }

  private:
    template <class Value> constexpr ColumnMaker Set(Value ColumnInfo::*member, Value value) const {
        ColumnMaker changed = *this;
        changed.info.*member = value;
        return changed;
    }
};

} // namespace Detail

/// A column over a member, a member of a member, or an element of an array. Enums are stored as their numbers.
template <auto... Path> constexpr Detail::ColumnMaker<Detail::MemberAccess<Path...>> Col(std::string_view name) {
    return {{.name = name}};
}

/// A column whose value the record computes and takes apart again:
///
///     Computed("plot_series", [](const Point &p) { return p.plot * 100 + p.series; },
///              [](Point &p, int stored) { p.plot = stored / 100, p.series = stored % 100; })
template <class Getter, class Setter>
constexpr Detail::ColumnMaker<Detail::ComputedAccess<Getter, Setter>> Computed(std::string_view name, Getter, Setter) {
    return {{.name = name}};
}

/// One list out of several, for columns that many tables share:
///
///     constexpr auto AxisColumns = ConcatColumns<Axis>({Col<&Axis::code>("code").Key()}, MetaDataColumns<Axis>);
template <class T, std::size_t... Sizes>
constexpr std::array<Column<T>, (Sizes + ...)> ConcatColumns(const Column<T> (&...lists)[Sizes]) {
    std::array<Column<T>, (Sizes + ...)> all;
    auto end = all.begin();
    ((end = std::copy(std::begin(lists), std::end(lists), end)), ...);
    return all;
}

} // namespace DB
