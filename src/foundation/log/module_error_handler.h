#pragma once

#include <string>
#include <utility>
#include <vector>

namespace App {

/// Collects problems in the user's data as texts while the work goes on; the owner shows them at the end.
class ModuleErrorHandler {
  public:
    void AddError(std::string text) { errors_.push_back(std::move(text)); }
    void AppendErrors(std::vector<std::string> texts);
    bool HasErrors() const { return !errors_.empty(); }
    const std::vector<std::string> &GetErrors() const { return errors_; }
    /// Every error followed by a line feed.
    std::string GetErrorText() const;
    void ClearErrors() { errors_.clear(); }

    void AddWarning(std::string text) { warnings_.push_back(std::move(text)); }
    void AppendWarnings(std::vector<std::string> texts);
    bool HasWarnings() const { return !warnings_.empty(); }
    const std::vector<std::string> &GetWarnings() const { return warnings_; }
    std::string GetWarningText() const;
    void ClearWarnings() { warnings_.clear(); }

    bool HasErrorsOrWarnings() const { return HasErrors() || HasWarnings(); }
    /// Errors, then warnings.
    std::vector<std::string> GetAllMessages() const;
    /// The error text, one more line feed, the warning text.
    std::string GetAllText() const;
    void Clear();
    /// Appends the other's messages.
    void Merge(ModuleErrorHandler &other, bool clearOther);

  private:
    std::vector<std::string> errors_;
    std::vector<std::string> warnings_;
};

/// The message of the exception that is being handled, whatever its type; never empty. Call it in a `catch (...)`.
std::string CurrentExceptionText();

} // namespace App
