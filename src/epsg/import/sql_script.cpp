#include "epsg/import/sql_script.h"

#include "foundation/files/zip_path.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"

#include <algorithm>
#include <stdexcept>

namespace Domain::EPSG {

namespace {

constexpr std::size_t BlockSize = 1024 * 1024;

/// What begins an entry of a "create table" that is no column.
constexpr std::string_view TableConstraints[] = {"constraint", "primary", "unique", "foreign", "check"};

bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_'; }

char Unescaped(char c) {
    switch (c) {
    case 'n':
        return '\n';
    case 'r':
        return '\r';
    case 't':
        return '\t';
    default:
        return c;
    }
}

} // namespace

SqlScript::SqlScript(const std::string &path) : path_(path), file_(App::CreateStreamFilter(path)) {
    if (!file_ || !file_->IsOpen()) {
        throw std::runtime_error("cannot open " + path + (file_ ? ": " + file_->ErrorText() : ""));
    }
    Advance();
}

bool SqlScript::Next(Statement &statement) {
    while (token_.kind != Kind::End) {
        statement = {};
        if (Accept("create") && Accept("table")) {
            ReadColumnDefinitions(statement);
            return true;
        }
        if (Accept("insert")) {
            ReadInsert(statement);
            return true;
        }
        SkipStatement();
    }
    return false;
}

bool SqlScript::Token::Is(std::string_view word) const {
    return (kind == Kind::Word || kind == Kind::Symbol) && Utils::SameText(text, word);
}

char SqlScript::Peek(std::size_t ahead) {
    if (at_ + ahead >= block_.size()) {
        block_.erase(0, at_);
        blockStart_ += static_cast<std::int64_t>(at_);
        at_ = 0;
        const std::size_t kept = block_.size();
        const std::int64_t from = blockStart_ + static_cast<std::int64_t>(kept);
        const std::int64_t count = std::min<std::int64_t>(BlockSize, file_->Size() - from);
        if (count > 0) {
            block_.resize(kept + static_cast<std::size_t>(count));
            if (file_->Read(from, block_.data() + kept, count) != count) {
                throw std::runtime_error("cannot read " + path_ + ": " + file_->ErrorText());
            }
        }
    }
    if (at_ + ahead >= block_.size()) {
        return '\0';
    }
    if (block_[at_ + ahead] == '\0') {
        Fail("a NUL byte: the file is damaged, or is no text in UTF-8");
    }
    return block_[at_ + ahead];
}

char SqlScript::Take() {
    const char c = Peek();
    if (at_ < block_.size()) {
        ++at_;
        line_ += c == '\n';
    }
    return c;
}

void SqlScript::SkipBlanks() {
    while (true) {
        const char c = Peek();
        if (c == '-' && Peek(1) == '-') {
            while (Peek() != '\n' && Peek() != '\0') {
                Take();
            }
        } else if (c == '/' && Peek(1) == '*') {
            while (Peek() != '\0' && !(Peek() == '*' && Peek(1) == '/')) {
                Take();
            }
            Take();
            Take();
        } else if (c != '\0' && static_cast<unsigned char>(c) <= ' ') {
            Take();
        } else if (c == '\xEF' && Peek(1) == '\xBB' && Peek(2) == '\xBF') { // mark of UTF-8
            at_ += 3;
        } else {
            return;
        }
    }
}

SqlScript::Token SqlScript::ReadToken() {
    SkipBlanks();
    const char c = Peek();
    if (c == '\0') {
        return {};
    }
    if (c == '\'') {
        return {Kind::Text, ReadQuoted('\'', false)};
    }
    if ((c == 'E' || c == 'e') && Peek(1) == '\'') {
        Take();
        return {Kind::Text, ReadQuoted('\'', true)};
    }
    if (c == '"') {
        return {Kind::Word, ReadQuoted('"', false)};
    }
    const bool isNumber =
        Utils::IsDigit(c) || ((c == '-' || c == '+' || c == '.') && (Utils::IsDigit(Peek(1)) || Peek(1) == '.'));
    Token token{isNumber || IsLetter(c) ? Kind::Word : Kind::Symbol, std::string(1, Take())};
    while (token.kind == Kind::Word) {
        const char next = Peek();
        const bool isExponentSign =
            isNumber && (next == '-' || next == '+') && (token.text.back() == 'e' || token.text.back() == 'E');
        if (!IsLetter(next) && !Utils::IsDigit(next) && next != '.' && !isExponentSign) {
            break;
        }
        token.text += Take();
    }
    return token;
}

/// A doubled quote stands for one.
std::string SqlScript::ReadQuoted(char quote, bool hasEscapes) {
    std::string text;
    Take();
    while (true) {
        const char c = Take();
        if (c == '\0') {
            Fail("the file ends within a text");
        }
        if (hasEscapes && c == '\\') {
            text += Unescaped(Take());
        } else if (c != quote) {
            text += c;
        } else if (Peek() == quote) {
            text += Take();
        } else {
            return Utils::ToUtf8(text);
        }
    }
}

bool SqlScript::Accept(std::string_view expected) {
    const bool matches = token_.Is(expected);
    if (matches) {
        Advance();
    }
    return matches;
}

void SqlScript::Expect(std::string_view expected) {
    if (!Accept(expected)) {
        Fail("expected \"" + std::string(expected) + "\" before \"" + token_.text + "\"");
    }
}

void SqlScript::SkipStatement() {
    while (token_.kind != Kind::End && !token_.Is(";")) {
        Advance();
    }
    Accept(";");
}

std::string SqlScript::ReadTableName() {
    std::string name = Utils::LowerCase(token_.text);
    Advance();
    return name.substr(name.rfind('.') + 1);
}

void SqlScript::ReadColumnDefinitions(Statement &statement) {
    if (Accept("if")) {
        Expect("not");
        Expect("exists");
    }
    statement.table = ReadTableName();
    Expect("(");
    int depth = 1;
    bool atStart = true;
    while (depth > 0 && token_.kind != Kind::End) {
        if (atStart && std::none_of(std::begin(TableConstraints), std::end(TableConstraints),
                                    [this](std::string_view word) { return token_.Is(word); })) {
            statement.columns.push_back(Utils::LowerCase(token_.text));
        }
        depth += token_.Is("(") - token_.Is(")");
        atStart = depth == 1 && token_.Is(",");
        Advance();
    }
    SkipStatement();
}

void SqlScript::ReadInsert(Statement &statement) {
    Expect("into");
    statement.table = ReadTableName();
    if (Accept("(")) {
        do {
            statement.columns.push_back(Utils::LowerCase(token_.text));
            Advance();
        } while (Accept(","));
        Expect(")");
    }
    Expect("values");
    do {
        Expect("(");
        Row row;
        do {
            row.push_back(ReadValue());
        } while (Accept(","));
        Expect(")");
        statement.rows.push_back(std::move(row));
    } while (Accept(","));
    Expect(";");
}

std::optional<std::string> SqlScript::ReadValue() {
    if (Accept("null")) {
        return std::nullopt;
    }
    std::string value = ReadPart();
    while (Accept("|")) {
        Expect("|");
        value += ReadPart();
    }
    return value;
}

/// Long texts may be put together: 'first line' || chr(10) || 'second line'.
std::string SqlScript::ReadPart() {
    if (token_.kind != Kind::Word && token_.kind != Kind::Text) {
        Fail("expected a value before \"" + token_.text + "\"");
    }
    if (Accept("chr")) {
        Expect("(");
        const int code = Utils::TextToIntDef(token_.text, ' ');
        Advance();
        Expect(")");
        return std::string(1, static_cast<char>(code));
    }
    std::string value = token_.Is("true") ? "1" : token_.Is("false") ? "0" : token_.text;
    Advance();
    return value;
}

void SqlScript::Fail(const std::string &problem) const {
    throw std::runtime_error(App::GetZipDisplayName(path_) + ", line " + std::to_string(line_) + ": " + problem);
}

} // namespace Domain::EPSG
