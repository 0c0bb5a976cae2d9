/*
 * Draws an image centred and at most as large as the widget, and translates widget positions back
 * into image pixels. Painting and translating both start from ImageRect, so they agree on where
 * the image is.
 */
#include "gui/controls/image_widget.h"

#include <algorithm>

#include <QPainter>

namespace Gui {

ImageWidget::ImageWidget(QWidget *parent) : QWidget(parent) {
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void ImageWidget::SetImage(const QImage &image) {
    image_ = image;
    updateGeometry();
    update();
}

QRect ImageWidget::ImageRect() const {
    if (image_.isNull()) {
        return {};
    }
    // In the units of the widget: an image with a pixel ratio of 2 counts half its pixels.
    QSize size = image_.deviceIndependentSize().toSize();
    if (size.width() > width() || size.height() > height()) {
        size.scale(this->size(), Qt::KeepAspectRatio);
    }
    QRect rect(QPoint(), size);
    rect.moveCenter(this->rect().center());
    return rect;
}

QPoint ImageWidget::ToImage(const QPoint &position) const {
    const QRect rect = ImageRect();
    // Also keeps the divisions below from dividing by zero.
    if (rect.isEmpty()) {
        return {-1, -1};
    }
    const QPoint inside = position - rect.topLeft();
    // An image 400 pixels wide and drawn 200 wide turns 50 into 100. Positions left of or above it
    // come out negative.
    return {qFloor(double(inside.x()) * image_.width() / rect.width()),
            qFloor(double(inside.y()) * image_.height() / rect.height())};
}

QSize ImageWidget::sizeHint() const { return image_.deviceIndependentSize().toSize(); }

void ImageWidget::paintEvent(QPaintEvent *) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(ImageRect(), image_);
}

} // namespace Gui
