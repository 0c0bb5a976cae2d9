#pragma once

#include "epsg_gui/manager/entity_chooser.h"

namespace Gui {

/// "Copy Data": one entity with all that it refers to, into the user or the working database. A CRS goes without its
/// transformations, which a line of their own offers.
class CopyPage : public ManagerPage {
  public:
    explicit CopyPage(const ManagerContext &context);

    void Refresh() override;
    void FollowChange(const EPSG_DB &database, const DatabaseWatcher::Change &change) override;

    DatabaseGroup *From;
    DatabaseGroup *To;
    EntityChooser *Items;
    QLabel *CopyTransformationsLabel;
    TEPSG_EntitySelectionFrame *Transformations;
    QPushButton *CopyTransformationButton;

  private:
    void KeepApart(const DatabaseGroup *chosen, DatabaseGroup *other);
    void LoadTransformations();
    void Copy(const TEPSG_EntitySelectionFrame *row);
};

} // namespace Gui
