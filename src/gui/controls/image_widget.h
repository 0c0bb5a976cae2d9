#pragma once

#include <QImage>
#include <QWidget>

namespace Gui {

/// Shows an image in the middle of its area, made smaller to fit when it is larger, never distorted.
class ImageWidget : public QWidget {
    Q_OBJECT

  public:
    explicit ImageWidget(QWidget *parent = nullptr);

    void SetImage(const QImage &image);
    const QImage &GetImage() const { return image_; }
    /// Where the image is drawn; empty without one.
    QRect ImageRect() const;
    /// The pixel of the image below a point of the widget; it may lie outside of the image.
    QPoint ToImage(const QPoint &position) const;

    QSize sizeHint() const override;

  protected:
    void paintEvent(QPaintEvent *event) override;

  private:
    QImage image_;
};

} // namespace Gui
