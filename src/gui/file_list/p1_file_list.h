#pragma once

#include "gui/file_list/p1_list_columns.h"
#include "gui/file_list/p1_list_frame_parms.h"
#include "p1/files/p1_file_details.h"

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace Gui {

/// The order of the rows.
struct P1FileDetailsSorter {
    P1ListColumn column = P1ListColumn::File;
    bool descending = false;
};

/// The files behind a list, each once, in the order shown. Knows which files its tool takes.
class P1FileList {
  public:
    explicit P1FileList(const P1ListFrameParms &parms) : parms_(parms) {}

    int Count() const { return static_cast<int>(files_.size()); }
    /// The reference stays good until the file is removed, wherever its row goes.
    const Domain::P1FileDetails &At(int row) const { return *files_.at(static_cast<std::size_t>(row)); }
    /// -1 when it isn't listed. Zip members are named "archive.zip > member".
    int Find(const std::string &fullPathName) const;

    /// Replaces the same file or adds a row at the end. Returns why the tool doesn't take the file; empty when it does.
    std::string Put(const Domain::P1FileDetails &file);
    /// False when the file isn't listed.
    bool Replace(const Domain::P1FileDetails &file);
    /// Rows that compare equal keep their order.
    void Sort(const P1FileDetailsSorter &sorter);
    /// Those that aren't listed are skipped.
    void Remove(const std::vector<Domain::P1FileDetails> &files);
    void Clear();

  private:
    std::string ReasonAgainst(const Domain::P1FileDetails &file) const;

    const P1ListFrameParms parms_;
    std::vector<std::unique_ptr<Domain::P1FileDetails>> files_;
    std::unordered_map<std::string, Domain::P1FileDetails *> byName_; ///< by full path name
};

} // namespace Gui
