#include "epsg_gui/lists/database_selector.h"

#include "epsg/database/epsg_db.h"
#include "gui/base/icons.h"
#include "gui/base/named.h"
#include "gui/base/text.h"

#include <utility>

#include <QBoxLayout>
#include <QButtonGroup>
#include <QLabel>
#include <QRadioButton>

namespace Gui {

namespace {

constexpr int ColumnWidth = 26;

QBoxLayout *MakeColumns(QWidget *widget) {
    auto *layout = new QHBoxLayout(widget);
    layout->setContentsMargins(4, 0, 0, 0);
    layout->setSpacing(0);
    widget->setFixedWidth(4 + static_cast<int>(DatabaseKinds.size()) * ColumnWidth);
    return layout;
}

} // namespace

QIcon DatabaseIcon(EPSGDatabaseKind kind) {
    constexpr const char *Names[] = {"db_reference", "db_user", "db_working"};
    return Icon(Names[static_cast<int>(kind)]);
}

QWidget *MakeDatabaseLegend(const char *name) {
    auto *legend = Named<QWidget>(name);
    QBoxLayout *layout = MakeColumns(legend);
    for (const EPSGDatabaseKind kind : DatabaseKinds) {
        auto *picture = new QLabel;
        picture->setPixmap(DatabaseIcon(kind).pixmap(16));
        picture->setToolTip(q(DatabaseCaption(kind)));
        layout->addWidget(picture);
    }
    legend->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    return legend;
}

DatabaseSelector::DatabaseSelector(Style style, QWidget *parent)
    : QWidget(parent), style_(style), buttons_(new QButtonGroup(this)) {
    QBoxLayout *layout = style == Style::Compact ? MakeColumns(this) : new QVBoxLayout(this);
    if (style != Style::Compact) {
        layout->setContentsMargins({});
    }
    for (const EPSGDatabaseKind kind : DatabaseKinds) {
        auto *button = new QRadioButton(style == Style::Compact ? "" : q(DatabaseCaption(kind)));
        button->setAccessibleName(q(DatabaseCaption(kind)));
        buttons_->addButton(button, static_cast<int>(kind));
        layout->addWidget(button, 1);
        databases_[static_cast<std::size_t>(kind)].OnClosed = [button] { button->setEnabled(false); };
    }
    if (style == Style::Target) {
        GetButton(EPSGDatabaseKind::Reference)->hide();
    }
    SetDatabases({});
    connect(buttons_, &QButtonGroup::idClicked, this, [this](int id) {
        if (std::exchange(selected_, id) != id) {
            emit Changed();
        }
    });
}

void DatabaseSelector::SetDatabases(const DatabaseSet &databases) {
    selected_ = -1;
    buttons_->setExclusive(false);
    for (QAbstractButton *button : buttons_->buttons()) {
        button->setChecked(false);
    }
    buttons_->setExclusive(true);
    for (const EPSGDatabaseKind kind : DatabaseKinds) {
        EPSG_DB *database = databases.Get(kind);
        const bool isProtected = database && style_ == Style::Target && !database->IsWritable();
        DatabaseWatcher &watcher = databases_[static_cast<std::size_t>(kind)];
        watcher.Watch(isProtected ? nullptr : database);
        GetButton(kind)->setEnabled(watcher.Get());
        GetButton(kind)->setToolTip(q(watcher       ? DatabaseCaption(kind)
                                      : isProtected ? database->GetFilePath() + " is write-protected."
                                                    : databases.GetReasonMissing(kind)));
        SelectKind(kind);
    }
}

void DatabaseSelector::Add(EPSG_DB &database) {
    const EPSGDatabaseKind kind = database.GetKind();
    databases_[static_cast<std::size_t>(kind)].Watch(&database);
    GetButton(kind)->setEnabled(true);
    GetButton(kind)->setToolTip(q(DatabaseCaption(kind)));
}

bool DatabaseSelector::SelectKind(EPSGDatabaseKind kind) {
    const auto index = static_cast<std::size_t>(kind);
    if (index >= databases_.size() || !databases_[index]) {
        return false;
    }
    selected_ = static_cast<int>(kind);
    GetButton(kind)->setChecked(true);
    return true;
}

EPSG_DB *DatabaseSelector::GetSelectedDB() const {
    return selected_ < 0 ? nullptr : databases_[static_cast<std::size_t>(selected_)].Get();
}

EPSGDatabaseKind DatabaseSelector::GetSelectedKind() const {
    return selected_ < 0 ? EPSGDatabaseKind::Working : static_cast<EPSGDatabaseKind>(selected_);
}

QRadioButton *DatabaseSelector::GetButton(EPSGDatabaseKind kind) const {
    return static_cast<QRadioButton *>(buttons_->button(static_cast<int>(kind)));
}

} // namespace Gui
