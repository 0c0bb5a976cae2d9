/*
 * Provides what the manager's pages share: the choice of a database for lookups, the filter for
 * deprecated entities, a way to run operations that turns failures into text, and a database
 * selector with a picture. The pages hold the context by reference, so a change to its databases
 * or flags shows at their next call.
 */
#include "epsg_gui/manager/manager_page.h"

#include "epsg/manager/crs_manager.h"
#include "foundation/sqlite/sqlite.h"
#include "gui/base/named.h"
#include "gui/base/wait_cursor.h"

#include <QHBoxLayout>
#include <QLabel>

namespace Gui {

EPSG_DB *ManagerContext::GetLookupDB() const {
    return databases.working ? databases.working : databases.user ? databases.user : databases.reference;
}

EPSG::Filter ManagerContext::ListFilter(const EPSG::Filter &filter) const {
    return showDeprecated ? filter : EPSG::CombinedFilter(filter, EPSG::SimpleFilter(CannedFilter::NotDeprecated));
}

// Failure has two sources: an operation that returns false leaves its reason with the manager,
// while a database exception carries its own. Other exceptions pass through. On success
// `errorText` stays untouched. The wait cursor ends on return, before the caller shows a message.
bool ManagerContext::Try(const std::function<bool()> &operation, std::string &errorText) const {
    const TWaitCursor wait;
    try {
        if (operation()) {
            return true;
        }
        errorText = manager.GetErrorText();
    } catch (const DB::SQLiteException &error) {
        errorText = error.Reason.empty() ? error.what() : error.Reason;
    }
    return false;
}

int ManagerPage::LabelWidth() const { return fontMetrics().horizontalAdvance("Transformation parameters:") + 8; }

DatabaseGroup::DatabaseGroup(const char *name, const char *title, DatabaseSelector::Style style,
                             const DatabaseSet &databases)
    : QGroupBox(title), Selector(Named<DatabaseSelector>(name, style)), picture_(new QLabel) {
    auto *layout = new QHBoxLayout(this);
    layout->setSpacing(16);
    layout->addWidget(picture_);
    layout->addWidget(Selector, 0, Qt::AlignVCenter);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
    Selector->SetDatabases(databases);
    connect(Selector, &DatabaseSelector::Changed, this, &DatabaseGroup::ShowPicture);
    ShowPicture();
}

bool DatabaseGroup::SelectKind(EPSGDatabaseKind kind) {
    const bool isThere = Selector->SelectKind(kind);
    // Called directly, so the picture is right whether or not the selector signals a change made
    // from code.
    ShowPicture();
    return isThere;
}

void DatabaseGroup::ShowPicture() {
    picture_->setPixmap(DatabaseIcon(GetSelectedKind()).pixmap(48, GetSelectedDB() ? QIcon::Normal : QIcon::Disabled));
}

} // namespace Gui
