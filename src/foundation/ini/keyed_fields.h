#pragma once

#include "foundation/ini/ini_settings.h"

#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

/// A parameter record lists its keys and members once, and this list loads, saves and copies it:
///
///     struct ExtractParms {
///         bool outputP1 = true;
///         double tolerance = 0.5;
///         std::vector<Mapping> mappings;
///
///         void Fields(auto &f) {
///             f("output_p1", outputP1);
///             f("tolerance", tolerance, App::Keyed::Decimals(3));
///             f.Records("num_mappings", mappings);
///         }
///     };
///
/// Read into a fresh record: each member is its own default. Enums are stored as their numbers; a member that is itself
/// a record with `Fields` is listed with `member.Fields(f)`. `Fields` names the same members on every call.
///
/// What else `f` can do:
/// - `f("State", state, App::Keyed::IfMissing(7))`: a missing key gives this value instead of the member's own.
/// - `f.Records("num_mappings", mappings, "_", 1)`: a list of records. The first key holds their count, the others are
///   the record's keys with its number: "name_1", "type_1", "name_2" ... Without the last arguments "name0" ...
/// - `f.ByHand(member, read, write)`: for any other form. The functions get the settings, the section and the member;
///   `read` finds the member at its default.
namespace App {

namespace Keyed {

/// For a double (6 without it), or for an integer that files hold as a double.
struct Decimals {
    explicit constexpr Decimals(int n) : count(n) {}
    int count;
};
template <class T> struct IfMissing {
    explicit IfMissing(T v) : value(std::move(v)) {}
    T value;
};
struct QuotedTag {};
struct DelimiterTag {};
struct QuotedDelimiterTag {};
struct ColourTag {};
struct NoUnderscoreTag {};
inline constexpr QuotedTag Quoted;                   ///< text as "<<text>>", which keeps outer blanks
inline constexpr DelimiterTag Delimiter;             ///< a tab as "^t", quoted only where blanks would get lost
inline constexpr QuotedDelimiterTag QuotedDelimiter; ///< the same, always quoted
inline constexpr ColourTag AsColour;                 ///< "0x%08X"
inline constexpr NoUnderscoreTag NoUnderscore;       ///< list items as key + index
inline constexpr Decimals DefaultDecimals{6};

/// The `f` that reads.
class Reader {
  public:
    /// `keyEnding` follows every key.
    Reader(const IniSettings &settings, std::string_view section, std::string keyEnding = {})
        : settings_(settings), section_(section), keyEnding_(std::move(keyEnding)) {}

    void operator()(std::string_view key, bool &member) const;
    void operator()(std::string_view key, char &member) const;
    void operator()(std::string_view key, int &member) const;
    void operator()(std::string_view key, int &member, Decimals) const;
    void operator()(std::string_view key, unsigned &member) const;
    void operator()(std::string_view key, Colour &member, ColourTag) const;
    void operator()(std::string_view key, double &member, Decimals = DefaultDecimals) const;
    void operator()(std::string_view key, std::string &member) const;
    void operator()(std::string_view key, std::string &member, QuotedTag) const;
    void operator()(std::string_view key, std::string &member, DelimiterTag) const;
    void operator()(std::string_view key, std::string &member, QuotedDelimiterTag) const;
    void operator()(std::string_view key, DateTime &member) const;
    void operator()(std::string_view key, WinParms &member) const;
    void operator()(std::string_view key, std::vector<std::string> &member) const;
    void operator()(std::string_view key, std::vector<std::string> &member, NoUnderscoreTag) const;
    void operator()(std::string_view key, std::vector<int> &member) const;
    void operator()(std::string_view key, std::vector<bool> &member) const;
    void operator()(std::string_view key, std::vector<GraphicsFileAttributes> &member) const;

    template <class Enum>
    requires std::is_enum_v<Enum>
    void operator()(std::string_view key, Enum &member) const {
        int number = static_cast<int>(member);
        (*this)(key, number);
        member = static_cast<Enum>(number);
    }
    template <class T, class Default, class... Form>
    void operator()(std::string_view key, T &member, const IfMissing<Default> &missing, Form... form) const {
        member = missing.value;
        (*this)(key, member, form...);
    }
    template <class Record>
    void Records(std::string_view countKey, std::vector<Record> &list, std::string_view separator = {},
                 int first = 0) const {
        list.clear();
        const int count = settings_.ReadListCount(section_, Key(countKey));
        for (int i = 0; i < count; ++i) {
            Reader item(settings_, section_, Key(separator) + std::to_string(first + i));
            list.emplace_back().Fields(item);
        }
    }
    template <class T, class Read, class Write> void ByHand(T &member, Read read, Write) const {
        read(settings_, section_, member);
    }

  private:
    std::string Key(std::string_view key) const { return std::string(key) + keyEnding_; }

    const IniSettings &settings_;
    std::string_view section_;
    std::string keyEnding_;
};

/// The `f` that writes.
class Writer {
  public:
    Writer(IniSettings &settings, std::string_view section, std::string keyEnding = {})
        : settings_(settings), section_(section), keyEnding_(std::move(keyEnding)) {}

    void operator()(std::string_view key, bool member) const;
    void operator()(std::string_view key, char member) const;
    void operator()(std::string_view key, int member) const;
    void operator()(std::string_view key, int member, Decimals decimals) const;
    void operator()(std::string_view key, unsigned member) const;
    void operator()(std::string_view key, Colour member, ColourTag) const;
    void operator()(std::string_view key, double member, Decimals decimals = DefaultDecimals) const;
    void operator()(std::string_view key, const std::string &member) const;
    void operator()(std::string_view key, const std::string &member, QuotedTag) const;
    void operator()(std::string_view key, const std::string &member, DelimiterTag) const;
    void operator()(std::string_view key, const std::string &member, QuotedDelimiterTag) const;
    void operator()(std::string_view key, DateTime member) const;
    void operator()(std::string_view key, const WinParms &member) const;
    void operator()(std::string_view key, const std::vector<std::string> &member) const;
    void operator()(std::string_view key, const std::vector<std::string> &member, NoUnderscoreTag) const;
    void operator()(std::string_view key, const std::vector<int> &member) const;
    void operator()(std::string_view key, const std::vector<bool> &member) const;
    void operator()(std::string_view key, const std::vector<GraphicsFileAttributes> &member) const;

    template <class Enum>
    requires std::is_enum_v<Enum>
    void operator()(std::string_view key, Enum member) const { (*this)(key, static_cast<int>(member)); }
    template <class T, class Default, class... Form>
    void operator()(std::string_view key, const T &member, const IfMissing<Default> &, Form... form) const {
        (*this)(key, member, form...);
    }
    template <class Record>
    void Records(std::string_view countKey, std::vector<Record> &list, std::string_view separator = {},
                 int first = 0) const {
        (*this)(countKey, static_cast<int>(list.size()));
        for (std::size_t i = 0; i < list.size(); ++i) {
            Writer item(settings_, section_, Key(separator) + std::to_string(first + static_cast<int>(i)));
            list[i].Fields(item);
        }
    }
    template <class T, class Read, class Write> void ByHand(const T &member, Read, Write write) const {
        write(settings_, section_, member);
    }

  private:
    std::string Key(std::string_view key) const { return std::string(key) + keyEnding_; }

    IniSettings &settings_;
    std::string_view section_;
    std::string keyEnding_;
};

/// Visits each member with `visit(member)`, whatever its form.
template <class Visit> class MemberVisitor {
  public:
    explicit MemberVisitor(Visit visit) : visit_(std::move(visit)) {}
    template <class T, class... Form> void operator()(std::string_view, T &member, const Form &...) { visit_(member); }
    template <class T, class... Form> void Records(std::string_view, T &list, const Form &...) { visit_(list); }
    template <class T, class Read, class Write> void ByHand(T &member, Read, Write) { visit_(member); }

  private:
    Visit visit_;
};

template <class Record> std::vector<const void *> ListMembers(const Record &record) {
    std::vector<const void *> members;
    MemberVisitor collect([&](auto &member) { members.push_back(&member); });
    const_cast<Record &>(record).Fields(collect);
    return members;
}

} // namespace Keyed

template <class Record> void ReadFields(const IniSettings &settings, std::string_view section, Record &record) {
    Keyed::Reader reader(settings, section);
    record.Fields(reader);
}

template <class Record> void WriteFields(IniSettings &settings, std::string_view section, const Record &record) {
    Keyed::Writer writer(settings, section);
    const_cast<Record &>(record).Fields(writer); // one list serves reading and writing, so it can't be const
}

/// Copies the members that have a key; the others keep their values.
template <class Record> void TakeOverFields(Record &to, const Record &from) {
    const std::vector<const void *> sources = Keyed::ListMembers(from);
    auto source = sources.begin();
    Keyed::MemberVisitor copy([&]<class T>(T &member) { member = *static_cast<const T *>(*source++); });
    to.Fields(copy);
}

/// Copies only what has changed since `before`, when others may have changed the rest of `to`.
template <class Record> void TakeOverChanges(Record &to, const Record &from, const Record &before) {
    const std::vector<const void *> sources = Keyed::ListMembers(from);
    const std::vector<const void *> old = Keyed::ListMembers(before);
    std::size_t index = 0;
    Keyed::MemberVisitor copy([&]<class T>(T &member) {
        const T &source = *static_cast<const T *>(sources[index]);
        if (source != *static_cast<const T *>(old[index++])) {
            member = source;
        }
    });
    to.Fields(copy);
}

} // namespace App
