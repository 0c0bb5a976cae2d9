#pragma once

#include "epsg_gui/manager/manager_page.h"

class QLineEdit;
class QPushButton;
class QToolButton;

namespace Gui {

/// "Import Geo File": the definitions of a geodetic parameter file, under names that the user may change first.
class GeoImportPage : public ManagerPage {
  public:
    explicit GeoImportPage(const ManagerContext &context);

    DatabaseGroup *To;
    QLineEdit *ImportGeoPath;
    QToolButton *ImportGeoOpenFileButton;
    QLineEdit *GeographicCRSName;
    QLineEdit *ProjectedCRSName;
    QLineEdit *TransformationName;
    QLineEdit *EllipsoidName;
    QPushButton *ImportGeoImportButton;

  private:
    void ChooseFile();
    bool ReadNames();
    void Import();

    std::string namedPath_; ///< the file whose names were shown last
};

} // namespace Gui
