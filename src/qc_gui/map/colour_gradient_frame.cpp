/*
 * Paints the band by hand along the top of the widget and leaves the text to three child labels,
 * both fed from the options given to `SetOptions`.
 */
#include "qc_gui/map/colour_gradient_frame.h"

#include "gui/base/control_values.h"
#include "gui/base/drawing.h"
#include "gui/base/named.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPainter>

namespace Gui {

namespace {

constexpr int BandHeight = 14;

} // namespace

TColourGradientFrame::TColourGradientFrame(QWidget *parent)
    : QWidget(parent), FromLabel(Named<QLabel>("FromLabel")), Caption(Named<QLabel>("Caption")),
      ToLabel(Named<QLabel>("ToLabel")) {
    Caption->setAlignment(Qt::AlignCenter);
    auto *row = new QHBoxLayout(this);
    // The top margin of 14 + 1 = 15 pixels keeps the labels clear of the painted band.
    row->setContentsMargins(0, BandHeight + 1, 0, 0);
    row->addWidget(FromLabel);
    row->addWidget(Caption, 1);
    row->addWidget(ToLabel);
}

void TColourGradientFrame::SetOptions(ColourGradientFrameOptions options) {
    options_ = std::move(options);
    SetControlText(Caption, options_.caption);
    SetControlTextFloat(FromLabel, options_.fromValue);
    SetControlTextFloat(ToLabel, options_.toValue);
    // The band is drawn from `options_` in `paintEvent`, so new colours need a repaint; setting
    // the labels doesn't ask for one here.
    update();
}

void TColourGradientFrame::paintEvent(QPaintEvent *) {
    QLinearGradient gradient(0, 0, width(), 0);
    gradient.setColorAt(0, ToQColor(options_.startColour));
    gradient.setColorAt(1, ToQColor(options_.endColour));
    QPainter(this).fillRect(0, 0, width(), BandHeight, gradient);
}

} // namespace Gui
