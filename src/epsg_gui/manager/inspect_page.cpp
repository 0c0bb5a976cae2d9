/*
 * Shows a large button for each database kind, with a short text below it, and opens an inspector
 * on the database behind the clicked one. The buttons are built once and know only their kind; the
 * database itself is looked up in the shared context at the click. Refresh brings the enabled
 * state and the tooltips in line with the databases that are present.
 */
#include "epsg_gui/manager/inspect_page.h"

#include "epsg/database/epsg_db.h"
#include "epsg_gui/inspector/crs_inspector_form.h"
#include "gui/base/named.h"
#include "gui/base/text.h"

#include <QGridLayout>
#include <QLabel>
#include <QToolButton>

namespace Gui {

namespace {

std::string InspectorCaption(EPSG_DB &database) {
    return database.IsReference() ? "EPSG Database version " + database.GetDBVersion().version
           : database.IsUser()    ? "User Database"
                                  : "Working Database";
}

} // namespace

InspectPage::InspectPage(const ManagerContext &context) : ManagerPage(context) {
    constexpr std::pair<const char *, const char *> Buttons[] = {
        {"InspectRefDBButton", "The published dataset. It can't be changed."},
        {"InspectUserDBButton", "Your own definitions, kept for all projects."},
        {"InspectWorkingDBButton", "The definitions of the selected file. Changes last until another is selected."}};
    auto *layout = new QGridLayout(this);
    layout->setHorizontalSpacing(32);
    for (const EPSGDatabaseKind kind : DatabaseKinds) {
        const int index = static_cast<int>(kind);
        // The numeric value of the kind picks the text, the slot in `buttons_` and the grid
        // column, so the table above has to stay in the order of the enumeration.
        QToolButton *button = buttons_.at(index) = Named<QToolButton>(Buttons[index].first);
        button->setText(q(DatabaseCaption(kind)));
        button->setIcon(DatabaseIcon(kind));
        button->setIconSize({96, 96});
        button->setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
        button->setFixedSize(190, 160);
        connect(button, &QToolButton::clicked, this, [this, kind] {
            // Looked up again here because the set can change after the button was built; without
            // a database the click does nothing.
            if (EPSG_DB *database = context_.databases.Get(kind)) {
                Inspect(*database, InspectorCaption(*database));
            }
        });
        auto *text = new QLabel(Buttons[index].second);
        text->setWordWrap(true);
        text->setAlignment(Qt::AlignHCenter | Qt::AlignTop);
        text->setFixedWidth(button->width());
        layout->addWidget(button, 1, index + 1);
        layout->addWidget(text, 2, index + 1);
    }
    // The outer rows and columns hold no widgets and take up the spare space, which keeps the
    // buttons centred. Column 4 is the one after the buttons in columns 1 to 3, so a further kind
    // would have to move it.
    layout->setRowStretch(0, 1);
    layout->setRowStretch(3, 1);
    layout->setColumnStretch(0, 1);
    layout->setColumnStretch(4, 1);
}

void InspectPage::Refresh() {
    for (const EPSGDatabaseKind kind : DatabaseKinds) {
        const bool isThere = context_.databases.Get(kind);
        QToolButton *button = buttons_.at(static_cast<std::size_t>(kind));
        button->setEnabled(isThere);
        button->setToolTip(isThere ? "" : q(context_.databases.GetReasonMissing(kind)));
    }
}

void InspectPage::Inspect(EPSG_DB &database, const std::string &caption) {
    // Each call makes a new inspector, and the page keeps no pointer to it.
    auto *inspector = new TCRSInspectorForm(window(), database, caption);
    inspector->show();
    inspector->raise();
}

} // namespace Gui
