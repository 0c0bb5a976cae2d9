/*
 * Provides the group box in which a page lets the user pick an entity type and then an entity,
 * with a button to act on it. The page connects the signals itself and calls Load whenever
 * database, type or filter may have changed.
 */
#include "epsg_gui/manager/entity_chooser.h"

#include "epsg_gui/pickers/entity_selection_frame.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/controls/tag_combo.h"

#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

namespace Gui {

EntityChooser::EntityChooser(const std::string &verb, std::initializer_list<EntityType> types,
                             const ManagerContext &context)
    : QGroupBox(q("Items To " + verb)), TypeList(Named<TagCombo>((verb + "EntityTypeList").c_str())),
      EntityRow(new TEPSG_EntitySelectionFrame(verb + "EntityList", EntityType::CoordRefSys, "", 0)), verb_(verb),
      context_(context) {
    for (const EntityType type : types) {
        TypeList->AddItem(EPSG::EntityTypeName(type), static_cast<int>(type));
    }
    TypeList->SelectByTag(static_cast<int>(EntityType::CoordRefSys), 0);
    TypeList->DisableWheel();
    EntityRow->SetCRSSearch("Select Coordinate Reference System to " + verb, EPSG::CRSSearchKind::Any);
    EntityRow->SetCoordOpSearch("Select Coordinate Operation to " + verb, EPSG::CoordOpSearchKind::Any);
    // The layout must exist before AddRow is called, which appends to it. CopyPage adds its
    // transformation row the same way.
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(TypeList, 0, Qt::AlignLeft);
    Button = AddRow(EntityRow, verb + "EntityButton");
}

QPushButton *EntityChooser::AddRow(TEPSG_EntitySelectionFrame *row, const std::string &buttonName) {
    auto *button = Named<QPushButton>(buttonName.c_str(), q(verb_));
    row->HideDatabases(false);
    row->EntityLabel->setFixedWidth(0);
    row->layout()->addWidget(button);
    layout()->addWidget(row);
    return button;
}

// The tags are the enum values stored by the constructor, so the cast back is exact.
EntityType EntityChooser::GetType() const { return static_cast<EntityType>(TypeList->GetSelectedTag()); }

void EntityChooser::Load(EPSG_DB *database) {
    EntityRow->SearchShowsDeprecated = context_.showDeprecated;
    EntityRow->Load(database, GetType(),
                    GetType() == EntityType::CoordOpMethod ? EPSG::SimpleFilter(CannedFilter::SupportedMethods)
                                                           : context_.ListFilter());
    // Preselects the first entry. With an empty list the selected code is 0, which disables the
    // button.
    EntityRow->SelectCode(EntityRow->Entity->GetCode(0));
    Button->setEnabled(EntityRow->GetSelectedCode() != 0);
}

} // namespace Gui
