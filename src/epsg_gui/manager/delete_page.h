#pragma once

#include "epsg_gui/manager/entity_chooser.h"

namespace Gui {

/// "Delete Data": one entity that nothing uses, and on request the parts that only it has used.
class DeletePage : public ManagerPage {
  public:
    explicit DeletePage(const ManagerContext &context);

    void Refresh() override;
    void FollowChange(const EPSG_DB &database, const DatabaseWatcher::Change &change) override;

    DatabaseGroup *From;
    EntityChooser *Items;

  private:
    void Delete();
};

} // namespace Gui
