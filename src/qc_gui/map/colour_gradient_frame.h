#pragma once

#include "foundation/app_types.h"

#include <string>

#include <QWidget>

class QLabel;

namespace Gui {

struct ColourGradientFrameOptions {
    std::string caption;
    App::Colour startColour = App::Colours::Red;
    App::Colour endColour = App::Colours::Blue;
    double fromValue = 1;
    double toValue = 10;
};

/// A colour scale: a band from one colour to another, and below it the value at each end and a caption.
class TColourGradientFrame : public QWidget {
  public:
    explicit TColourGradientFrame(QWidget *parent = nullptr);

    void SetOptions(ColourGradientFrameOptions options);

    QLabel *FromLabel;
    QLabel *Caption;
    QLabel *ToLabel;

  protected:
    void paintEvent(QPaintEvent *event) override;

  private:
    ColourGradientFrameOptions options_;
};

} // namespace Gui
