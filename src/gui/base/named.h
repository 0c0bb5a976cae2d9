#pragma once

#include <utility>

namespace Gui {

/// Makes a control whose object name is its name in the code: `OkButton = Named<QPushButton>("OkButton", "OK")`.
template <class Control, class... Arguments> Control *Named(const char *name, Arguments &&...arguments) {
    auto *control = new Control(std::forward<Arguments>(arguments)...);
    control->setObjectName(name);
    return control;
}

} // namespace Gui
