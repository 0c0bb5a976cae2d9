#include "gui/frames/recent_menu_mediator.h"

#include "foundation/text/string_utils.h"
#include "gui/base/text.h"

#include <algorithm>
#include <utility>

#include <QMenu>

namespace Gui {

RecentMenuMediator::RecentMenuMediator(QMenu *menu, Observer *observer, int maxEntries)
    : menu_(menu), observer_(observer), maxEntries_(maxEntries) {}

void RecentMenuMediator::SetFiles(std::vector<std::string> entries) {
    entries_ = std::move(entries);
    Rebuild();
}

void RecentMenuMediator::AddFile(const std::string &entry) {
    if (entry.empty()) {
        return;
    }
    entries_.insert(entries_.begin(), entry);
    Rebuild();
}

void RecentMenuMediator::Rebuild() {
    Utils::RemoveDuplicates(entries_);
    entries_.resize(std::min(entries_.size(), static_cast<std::size_t>(maxEntries_) + 1));
    for (QAction *item : menu_->actions()) {
        menu_->removeAction(item);
        item->deleteLater(); // it may be the one whose click led here
    }
    menu_->menuAction()->setEnabled(entries_.size() > 1);
    for (std::size_t i = 1; i < entries_.size(); ++i) {
        QAction *item = menu_->addAction(q(entries_[i]).replace('&', "&&"));
        connect(item, &QAction::triggered, this, [this, i] { OnItemClick(i); });
    }
}

void RecentMenuMediator::OnItemClick(std::size_t index) {
    const std::string entry = entries_.at(index);
    if (observer_->OnRecentItem(entry) && (entries_.empty() || entries_.front() != entry)) {
        AddFile(entry);
    }
}

} // namespace Gui
