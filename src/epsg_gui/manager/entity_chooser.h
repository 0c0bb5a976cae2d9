#pragma once

#include "epsg_gui/manager/manager_page.h"

#include <initializer_list>
#include <string>

class QPushButton;

namespace Gui {

class TagCombo;
class TEPSG_EntitySelectionFrame;

/// The group in which the user says what to copy or to delete: a kind of entity, one of its entities, and the button
/// that does it. `verb` is "Copy" or "Delete".
class EntityChooser : public QGroupBox {
  public:
    EntityChooser(const std::string &verb, std::initializer_list<EntityType> types, const ManagerContext &context);

    EntityType GetType() const;
    /// Lists the entities of the chosen kind and takes the first.
    void Load(EPSG_DB *database);
    /// A line below, with a button like the first one's.
    QPushButton *AddRow(TEPSG_EntitySelectionFrame *row, const std::string &buttonName);

    TagCombo *TypeList;
    TEPSG_EntitySelectionFrame *EntityRow;
    QPushButton *Button;

  private:
    std::string verb_;
    const ManagerContext &context_;
};

} // namespace Gui
