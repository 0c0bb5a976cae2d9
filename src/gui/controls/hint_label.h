#pragma once

#include <string>

#include <QLabel>

namespace Gui {

/// A grey line below a field that says what its entry comes to, such as the whole path of an output. A long text
/// doesn't widen the window; the tool tip has all of it.
class HintLabel : public QLabel {
  public:
    HintLabel();
    void SetHint(const std::string &text);
};

} // namespace Gui
