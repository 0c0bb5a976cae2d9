/*
 * Keeps the files of a list in two structures: `files_` owns them in row order, and `byName_`
 * finds them by full path name through plain pointers. Each change of the rows has to keep both in
 * step. The objects sit on the heap, so sorting and growing move only their owners and the
 * pointers stay good. `Put` checks a file against what the tool takes before it touches either.
 */
#include "gui/file_list/p1_file_list.h"

#include <algorithm>
#include <unordered_set>

using Domain::DataFormat;
using Domain::P1FileDetails;

namespace Gui {

namespace {

/// Of the files whose year is known. The median: a single file with a false year doesn't move it far.
App::DateTime MiddleTime(const std::vector<std::unique_ptr<P1FileDetails>> &files) {
    std::vector<App::DateTime> times;
    for (const auto &file : files) {
        if (file->firstTime.GetYear() > 0) {
            times.push_back(file->firstTime.GetDate({}));
        }
    }
    if (times.empty()) {
        return App::DateTime::Encode(2000, 7, 1); // the days of all files then lie in one year
    }
    // For an even count this is the later of the two middle times. With 1970, 2019 and 2020 the
    // index is 1 and the result 2019.
    const auto middle = times.begin() + std::ssize(times) / 2;
    std::ranges::nth_element(times, middle);
    return *middle;
}

} // namespace

int P1FileList::Find(const std::string &fullPathName) const {
    const auto found = byName_.find(fullPathName);
    if (found == byName_.end()) {
        return -1;
    }
    // The map holds no row numbers, as sorting would make them stale. The row is searched by
    // address, which takes time in proportion to the list.
    const auto row = std::find_if(files_.begin(), files_.end(),
                                  [file = found->second](const auto &listed) { return listed.get() == file; });
    return static_cast<int>(row - files_.begin());
}

std::string P1FileList::Put(const P1FileDetails &file) {
    // Must come before the map is touched: `byName_[...]` adds a null entry, which a refused file
    // would leave behind.
    std::string reason = ReasonAgainst(file);
    if (!reason.empty()) {
        return reason;
    }
    P1FileDetails *&listed = byName_[file.GetFullPathName()];
    // A listed file is overwritten in place and so keeps its row and its address.
    if (listed) {
        *listed = file;
    } else {
        files_.push_back(std::make_unique<P1FileDetails>(file));
        listed = files_.back().get();
    }
    return {};
}

std::string P1FileList::ReasonAgainst(const P1FileDetails &file) const {
    if (parms_.ShowQCStatus && (file.IsChecksumFailed() || file.IsSuperseded())) {
        return {}; // one that was never opened has no format
    }
    const bool accepted = file.dataFormat == DataFormat::P111   ? parms_.AcceptP111
                          : file.dataFormat == DataFormat::P190 ? parms_.AcceptP190
                          : file.dataFormat == DataFormat::P294 ? parms_.AcceptP294
                                                                : parms_.AcceptSPS && IsSPSFormat(file.dataFormat);
    if (!accepted) {
        return "file format " + Domain::FileFormatName(file.dataFormat, false, true) + " not supported in this module";
    }
    if (parms_.SameFormatOnly && !files_.empty() && file.dataFormat != files_.front()->dataFormat) {
        return "all files must have the same format as the first one, currently " +
               Domain::FileFormatName(files_.front()->dataFormat, false, true);
    }
    return {};
}

void P1FileList::Sort(const P1FileDetailsSorter &sorter) {
    const auto &isBefore = InfoOf(sorter.column).isBefore;
    const App::DateTime middle = MiddleTime(files_);
    // Descending swaps the arguments instead of reversing the rows, so equal rows keep their order
    // in both directions.
    std::ranges::stable_sort(files_, [&](const auto &a, const auto &b) {
        return sorter.descending ? isBefore(*b, *a, middle) : isBefore(*a, *b, middle);
    });
}

bool P1FileList::Replace(const P1FileDetails &file) {
    const auto found = byName_.find(file.GetFullPathName());
    if (found == byName_.end()) {
        return false;
    }
    *found->second = file;
    return true;
}

void P1FileList::Remove(const std::vector<P1FileDetails> &files) {
    std::unordered_set<const P1FileDetails *> removed;
    for (const P1FileDetails &file : files) {
        const auto found = byName_.find(file.GetFullPathName());
        if (found == byName_.end()) {
            continue;
        }
        // `files_` still owns the object, so the address stays good until the rows go in one pass
        // below. A file named twice isn't found the second time.
        removed.insert(found->second);
        byName_.erase(found);
    }
    std::erase_if(files_, [&removed](const auto &file) { return removed.count(file.get()) > 0; });
}

void P1FileList::Clear() {
    byName_.clear();
    files_.clear();
}

} // namespace Gui
