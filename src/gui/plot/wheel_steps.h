#pragma once

namespace Gui {

/// Adds up the small turns that a touchpad sends, until they make whole steps of a wheel.
class WheelSteps {
  public:
    /// Takes `angleDelta().y()` of a wheel event; positive steps are away from the user.
    int Add(int angleDelta) {
        constexpr int Step = 120;
        if (angleDelta != 0 && (angleDelta < 0) != (rest_ < 0)) {
            rest_ = 0;
        }
        rest_ += angleDelta;
        const int steps = rest_ / Step;
        rest_ %= Step;
        return steps;
    }

  private:
    int rest_ = 0;
};

} // namespace Gui
