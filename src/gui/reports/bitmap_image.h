#pragma once

#include "reports/bitmap.h"

#include <QImage>

/// Between the pictures of reports and those of Qt; every pixel stays.
namespace Gui {

App::Bitmap ToBitmap(const QImage &image);
QImage ToQImage(const App::Bitmap &bitmap);

} // namespace Gui
