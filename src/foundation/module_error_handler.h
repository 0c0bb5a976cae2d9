#pragma once

#include <string>
#include <vector>

namespace App {

/// Collects problems in the user's data as texts while the work goes on; the owner shows them at the end.
class ModuleErrorHandler {
  public:
    void AddError(std::string text) { errors_.push_back(std::move(text)); }
    void AppendErrors(const std::vector<std::string> &texts);
    bool HasErrors() const { return !errors_.empty(); }
    const std::vector<std::string> &GetErrors() const { return errors_; }
    /// Every error followed by a line feed.
    std::string GetErrorText() const;
    void ClearErrors() { errors_.clear(); }

    void AddWarning(std::string text) { warnings_.push_back(std::move(text)); }
    void AppendWarnings(const std::vector<std::string> &texts);
    bool HasWarnings() const { return !warnings_.empty(); }
    const std::vector<std::string> &GetWarnings() const { return warnings_; }
    std::string GetWarningText() const;
    void ClearWarnings() { warnings_.clear(); }

    bool HasErrorsOrWarnings() const { return HasErrors() || HasWarnings(); }
    std::vector<std::string> GetAllMessages() const;
    /// Errors, an empty line's feed, warnings.
    std::string GetAllText() const;
    void Clear();
    void Merge(ModuleErrorHandler &other, bool clearOther);

  private:
    std::vector<std::string> errors_;
    std::vector<std::string> warnings_;
};

} // namespace App
