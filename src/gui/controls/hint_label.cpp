/*
 * Shows a grey text that the layout doesn't widen for, repeated in the tool tip.
 */
#include "gui/controls/hint_label.h"

#include "gui/base/text.h"

namespace Gui {

HintLabel::HintLabel() {
    setForegroundRole(QPalette::PlaceholderText);
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
}

void HintLabel::SetHint(const std::string &text) {
    setText(q(text));
    setToolTip(q(text));
}

} // namespace Gui
