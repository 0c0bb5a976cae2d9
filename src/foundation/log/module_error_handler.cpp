/*
 * Gathers texts in two lists, errors and warnings, and gives them out as lists or as joined text;
 * a free function reads the message of the exception in flight. Lists are taken by value and their
 * strings moved on, so a caller that hands over a temporary copies no text. Merging goes through
 * the same append functions.
 */
#include "foundation/log/module_error_handler.h"

#include <exception>
#include <iterator>

namespace App {

namespace {

void Append(std::vector<std::string> &list, std::vector<std::string> texts) {
    list.insert(list.end(), std::make_move_iterator(texts.begin()), std::make_move_iterator(texts.end()));
}

std::string JoinLines(const std::vector<std::string> &texts) {
    std::string joined;
    for (const std::string &text : texts) {
        joined += text;
        joined += '\n';
    }
    return joined;
}

} // namespace

void ModuleErrorHandler::AppendErrors(std::vector<std::string> texts) { Append(errors_, std::move(texts)); }

void ModuleErrorHandler::AppendWarnings(std::vector<std::string> texts) { Append(warnings_, std::move(texts)); }

std::string ModuleErrorHandler::GetErrorText() const { return JoinLines(errors_); }

std::string ModuleErrorHandler::GetWarningText() const { return JoinLines(warnings_); }

std::vector<std::string> ModuleErrorHandler::GetAllMessages() const {
    std::vector<std::string> messages = errors_;
    messages.insert(messages.end(), warnings_.begin(), warnings_.end());
    return messages;
}

std::string ModuleErrorHandler::GetAllText() const { return GetErrorText() + '\n' + GetWarningText(); }

void ModuleErrorHandler::Clear() {
    ClearErrors();
    ClearWarnings();
}

void ModuleErrorHandler::Merge(ModuleErrorHandler &other, bool clearOther) {
    // Cleared before appending, so that merging into itself loses nothing.
    std::vector<std::string> errors = other.errors_;
    std::vector<std::string> warnings = other.warnings_;
    // With `clearOther` false, a handler merged into itself holds its messages twice: two errors
    // become four.
    if (clearOther) {
        other.Clear();
    }
    AppendErrors(std::move(errors));
    AppendWarnings(std::move(warnings));
}

std::string CurrentExceptionText() {
    std::string text;
    try {
        // Rethrows the exception being handled, so that the clauses below can tell its type. With
        // none in flight, a bare `throw` ends the program.
        throw;
    } catch (const std::exception &error) {
        text = error.what();
    } catch (const std::string &error) {
        text = error;
    } catch (const char *error) {
        text = error;
    } catch (...) {
    }
    // Serves both an exception of some other type and one whose message is empty.
    return text.empty() ? "Unexpected error" : text;
}

} // namespace App
