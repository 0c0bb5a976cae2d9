#pragma once

#include <functional>
#include <string>
#include <vector>

class QWidget;

/// The questions that the frames for trends and for acceptance tests both ask about their named sets.
namespace Gui {

/// Empty after Cancel.
std::string ChooseName(QWidget *owner, const std::string &caption, const std::string &prompt,
                       const std::vector<std::string> &names);
/// Trimmed; empty after Cancel.
std::string EnterName(QWidget *owner, const std::string &caption, const std::string &prompt, const std::string &name);
/// "`what` not saved": true after No, and after Yes when `save` succeeds.
bool OfferToSave(const std::string &what, const std::function<bool()> &save);
bool MayReplaceSet(const std::string &what, const std::string &name);
/// Always false. The reason may be empty.
bool WarnOfFailure(const std::string &text, const std::string &reason);

} // namespace Gui
