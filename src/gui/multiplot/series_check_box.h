#pragma once

#include "foundation/app_types.h"

#include <QCheckBox>

namespace Gui {

/// The tick, colour and name of a series. Only the box itself toggles: a press on the name is another command.
class MultiplotSeriesCheckBox : public QCheckBox {
    Q_OBJECT

  public:
    MultiplotSeriesCheckBox(const std::string &caption, int index);

    const int series_index;
    bool checked_state = false; ///< the tick at the last click on any box, whatever plot they show by now

    void SetColour(App::Colour colour);

  signals:
    void CaptionPressed();

  protected:
    bool hitButton(const QPoint &position) const override;
    void mousePressEvent(QMouseEvent *event) override;
};

/// A square of the colour, with an outline.
QIcon ColourSwatch(App::Colour colour);
/// For buttons and menu entries, which take "&" for the mark of a key.
QString LiteralCaption(const std::string &text);

} // namespace Gui
