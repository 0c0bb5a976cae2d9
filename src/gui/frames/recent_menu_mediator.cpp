/*
 * Keeps the list of recent entries and builds the menu anew from it after each change. SetFiles
 * and AddFile alter the list and end in Rebuild, which makes an action for each entry shown. A
 * click comes back by index to OnItemClick, which asks the observer and then puts the entry in
 * front.
 */
#include "gui/frames/recent_menu_mediator.h"

#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "gui/base/text.h"

#include <algorithm>
#include <utility>

#include <QMenu>

namespace Gui {

namespace {

// An entry without a folder is a plain name and is shown whole, even with a dot in it.
std::string NameOf(const std::string &entry) {
    return Utils::ExtractFileDir(entry).empty() ? entry : Utils::ExtractFileStem(entry);
}

} // namespace

RecentMenuMediator::RecentMenuMediator(QMenu *menu, Observer *observer, int maxEntries)
    : menu_(menu), observer_(observer), maxEntries_(maxEntries) {
    menu_->setToolTipsVisible(true);
}

void RecentMenuMediator::SetFiles(std::vector<std::string> entries) {
    entries_ = std::move(entries);
    isFirstInUse_ = false;
    Rebuild();
}

void RecentMenuMediator::AddFile(const std::string &entry) {
    if (entry.empty()) {
        return;
    }
    entries_.insert(entries_.begin(), entry);
    isFirstInUse_ = true;
    Rebuild();
}

void RecentMenuMediator::Rebuild() {
    Utils::RemoveDuplicates(entries_);
    // One more than the menu shows, for the entry in use: with a maximum of 5, six are kept and
    // indexes 1 to 5 shown.
    entries_.resize(std::min(entries_.size(), static_cast<std::size_t>(maxEntries_) + 1));
    for (QAction *item : menu_->actions()) {
        menu_->removeAction(item);
        item->deleteLater(); // it may be the one whose click led here
    }
    for (std::size_t i = isFirstInUse_ ? 1 : 0; i < entries_.size() && menu_->actions().size() < maxEntries_; ++i) {
        const std::string name = NameOf(entries_[i]);
        // Counts over the hidden entries too, so a file also gets its folder when its namesake is
        // the one in use.
        const bool isUnique = std::ranges::count(entries_, name, NameOf) == 1;
        const std::string caption = isUnique ? name : name + " (" + Utils::ExtractFileDir(entries_[i]) + ")";
        // Qt takes a single & as the mark of a shortcut key.
        QAction *item = menu_->addAction(q(caption).replace('&', "&&"));
        item->setToolTip(q(entries_[i]));
        // The index stays right because each change of the list replaces the actions.
        connect(item, &QAction::triggered, this, [this, i] { OnItemClick(i); });
    }
    menu_->menuAction()->setEnabled(!menu_->isEmpty());
}

void RecentMenuMediator::OnItemClick(std::size_t index) {
    // A copy, as the observer may call AddFile or SetFiles and so move the list's elements.
    const std::string entry = entries_.at(index);
    // The entry is in front already if the observer has added it itself.
    if (observer_->OnRecentItem(entry) && (entries_.empty() || entries_.front() != entry)) {
        AddFile(entry);
    }
}

} // namespace Gui
