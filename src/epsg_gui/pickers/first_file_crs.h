#pragma once

#include <functional>
#include <memory>
#include <string>

class QWidget;

namespace Domain {
struct P1ReaderParms;
namespace EPSG {
class EPSG_DB;
}
} // namespace Domain

namespace Gui {

/// Keeps the geodetics of a window's first listed file, as the working database of its CRS picker.
class FirstFileCRS {
  public:
    /// Hands the picker its new database, null without a file, and the code of the projected CRS, 0 without one.
    using Take = std::function<void(Domain::EPSG::EPSG_DB *database, int code)>;

    /// Whenever the list has changed; the path is empty for an empty list. Nothing happens while it stays the same, or
    /// when the file can't be read. A worker opens the file.
    void Update(QWidget *window, const Domain::P1ReaderParms &parms, const std::string &path, const Take &take);

  private:
    std::string path_;
    std::shared_ptr<Domain::EPSG::EPSG_DB> database_;
};

} // namespace Gui
