#include "epsg_gui/records/world_map.h"

#include "graphics/shapefiles/shape_file_reader.h"

#include <algorithm>
#include <cmath>

#include <QPainter>
#include <QtMath>

namespace Gui {

namespace {

constexpr char InstalledCoastlines[] = "/usr/share/cartopy/data/shapefiles/gshhs/c/GSHHS_c_L1.shp";
constexpr double MetresPerPixel = 40'000'000 / WorldMapSize.width();
constexpr QPoint Centre(WorldMapSize.width() / 2, WorldMapSize.height() / 2);

/// Pixels from the centre.
QPointF Project(double longitude, double latitude, double latitudeLimit) {
    constexpr double SemiMajorAxis = 6378137;           // of WGS 84
    constexpr double Eccentricity = 0.0818191908426215; // of WGS 84
    const double phi = qDegreesToRadians(std::clamp(latitude, -latitudeLimit, latitudeLimit));
    const double isometric = std::asinh(std::tan(phi)) - Eccentricity * std::atanh(Eccentricity * std::sin(phi));
    return QPointF(qDegreesToRadians(std::clamp(longitude, -360.0, 360.0)), -isometric) * SemiMajorAxis /
           MetresPerPixel;
}

QImage DrawBackground() {
    QImage image(WorldMapSize, QImage::Format_RGB32);
    image.fill(QColor(222, 236, 247));
    QPainter painter(&image);
    painter.translate(Centre);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QColor(130, 135, 120), 0.6));
    painter.setBrush(QColor(244, 240, 222));
    App::Shapefiles::ShapeFileReader coastlines(InstalledCoastlines);
    coastlines.Read(); // without them there is only sea
    for (const auto &polygon : coastlines.Polygons) {
        for (std::size_t part = 0; part < polygon.parts.size(); ++part) {
            QPolygonF ring;
            for (const auto &point : polygon.Part(part)) {
                ring << Project(point.x, point.y, 85);
            }
            painter.drawPolygon(ring);
        }
    }
    painter.setRenderHint(QPainter::Antialiasing, false);
    painter.setPen(QColor(60, 80, 110, 45));
    for (int degrees = -180; degrees <= 180; degrees += 15) {
        painter.drawLine(Project(degrees, -85, 85), Project(degrees, 85, 85));
        if (std::abs(degrees) < 90) {
            painter.drawLine(Project(-180, degrees, 85), Project(180, degrees, 85));
        }
    }
    return image;
}

QPoint CornerAt(double longitude, double latitude) {
    const QPointF offset = Project(longitude, latitude, 80);
    return Centre + QPoint(static_cast<int>(offset.x()), static_cast<int>(offset.y()));
}

} // namespace

QImage DrawWorldMap(const std::optional<MapBounds> &box) {
    static const QImage background = DrawBackground();
    QImage image = background;
    if (!box) {
        return image;
    }
    const QPoint topLeft = CornerAt(box->west, box->north);
    QPoint bottomRight = CornerAt(box->east, box->south);
    const QPoint size = bottomRight - topLeft;
    bottomRight += QPoint(size.x() < 2 ? 2 : 0, size.y() < 2 ? 2 : 0);
    QPainter painter(&image);
    painter.setPen(Qt::red);
    const auto draw = [&](int left, int right) {
        painter.drawRect(left, topLeft.y(), right - left - 1, bottomRight.y() - topLeft.y() - 1);
    };
    if (box->west <= box->east) {
        draw(topLeft.x(), bottomRight.x());
    } else {
        draw(0, bottomRight.x());
        draw(topLeft.x(), WorldMapSize.width());
    }
    return image;
}

} // namespace Gui
