#pragma once

#include "foundation/app_types.h"

#include <functional>
#include <optional>

#include <QToolButton>

namespace Gui {

/// Shows a colour. A click opens a choice of common colours, with the default colour, if there is one, and the colour
/// dialog for any other.
class ColourButton : public QToolButton {
    Q_OBJECT

  public:
    explicit ColourButton(App::Colour colour = App::Colours::Black, QWidget *parent = nullptr);

    App::Colour GetColour() const { return colour_; }
    /// Emits nothing.
    void SetColour(App::Colour colour);
    void SetDefaultColour(App::Colour colour) { defaultColour_ = colour; }

    /// Asks for any other colour, beginning with the present one; false when cancelled. The colour dialog unless set.
    std::function<bool(App::Colour &)> ChooseOtherColour;

    QSize sizeHint() const override;

  signals:
    /// The user has chosen, be it the same colour as before.
    void ColourSelected(App::Colour colour);

  protected:
    void paintEvent(QPaintEvent *event) override;

  private:
    void OpenPalette();
    void Select(App::Colour colour);

    App::Colour colour_;
    std::optional<App::Colour> defaultColour_;
};

} // namespace Gui
