#pragma once

#include "foundation/streams/stream_filter.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Domain::EPSG {

/// Reads the tables and rows out of a script that fills a database: "create table" and "insert into ... values". Other
/// statements are skipped. Raises `std::runtime_error` for what it can't understand.
class SqlScript {
  public:
    using Row = std::vector<std::optional<std::string>>; ///< none for NULL

    struct Statement {
        std::string table;                ///< in lower case, without a schema
        std::vector<std::string> columns; ///< as the statement names them; an insert may leave them out
        std::vector<Row> rows;            ///< none for a "create table"
    };

    explicit SqlScript(const std::string &path);

    /// The next of these statements, false at the end.
    bool Next(Statement &statement);
    std::int64_t Position() const { return blockStart_ + static_cast<std::int64_t>(at_); }

  private:
    enum class Kind { End, Word, Text, Symbol };
    struct Token {
        Kind kind = Kind::End;
        std::string text;
        bool Is(std::string_view word) const; ///< a word without regard to case, or a symbol
    };

    /// The character that comes `ahead` after the next, 0 at the end.
    char Peek(std::size_t ahead = 0);
    char Take();
    void SkipBlanks();
    Token ReadToken();
    std::string ReadQuoted(char quote, bool hasEscapes);
    void Advance() { token_ = ReadToken(); }
    bool Accept(std::string_view expected);
    void Expect(std::string_view expected);
    void SkipStatement();

    std::string ReadTableName();
    void ReadColumnDefinitions(Statement &statement);
    void ReadInsert(Statement &statement);
    std::optional<std::string> ReadValue();
    std::string ReadPart();
    [[noreturn]] void Fail(const std::string &problem) const;

    std::string path_;
    std::unique_ptr<App::IStreamFilter> file_;
    std::string block_;
    std::int64_t blockStart_ = 0;
    std::size_t at_ = 0;
    int line_ = 1;
    Token token_;
};

} // namespace Domain::EPSG
