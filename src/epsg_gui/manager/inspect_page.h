#pragma once

#include "epsg_gui/manager/manager_page.h"

class QToolButton;

namespace Gui {

/// "View Databases": a large button for each database, which opens an inspector on it.
class InspectPage : public ManagerPage {
  public:
    explicit InspectPage(const ManagerContext &context);

    void Refresh() override;

  private:
    void Inspect(EPSG_DB &database, const std::string &caption);

    std::array<QToolButton *, DatabaseKinds.size()> buttons_;
};

} // namespace Gui
