#pragma once

#include <string>

#include <QLabel>

namespace Gui {

/// A yellow band for what the user should know while working in a window. It takes no room until it has a text.
class WarningLabel : public QLabel {
  public:
    WarningLabel();

    /// On a line of its own. An empty text changes nothing.
    void Add(const std::string &warning);
};

} // namespace Gui
