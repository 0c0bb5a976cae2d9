#pragma once

#include "foundation/files/folder_lookup.h"
#include "p1/files/p1_file_details.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Domain {

/// QC's databases lie with a survey and move with it, so that their folder tells where its files are. What the folders
/// of then and now end with is the survey's own; of what lay below the rest of the old one, the top, all has moved
/// along when that is out of reach. Else the folders below it have, each as a whole, of which one file is at its new
/// place: a copy may still be under way.
class SurveyMove {
  public:
    /// The databases' folders.
    SurveyMove(const std::string &then, const std::string &now);

    /// Where the file would be if it had moved along; empty for one that lay elsewhere. Asks no disk.
    std::string NewPlaceOf(const std::string &path) const;
    /// Looks whether the file is at its new place, unless its folder is known to have moved.
    void Look(const std::string &path);
    /// Where the file is now, once all have been looked for that may tell. A path may name a member of an archive.
    std::string Follow(const std::string &path) const;

  private:
    std::string BelowTop(const std::string &path) const;

    std::string oldTop_; ///< both end with "/"
    std::string newTop_;
    std::optional<bool> isTopGone_;
    std::map<std::string, bool> hasMoved_; ///< by the first folder below the top
    Utils::FolderLookup lookup_;
};

/// Where databases have been that don't note it, as those of older programs. The folder above them is that of the P1
/// files by default: they have always been in the present one when any file was listed below it, or is still at its
/// place. Else those tell that are below it now. Empty when too few are.
std::string FindFormerFolder(const std::vector<P1FileDetails> &files, const std::string &now);

/// Where files are now that results name which were written in another folder.
struct SurveyPlaces {
    std::vector<std::string> folders;  ///< of the databases, one after the other up to the present one
    std::map<std::string, int> rowIds; ///< in "qc.db", by full path name

    /// At each move the file may have gone along or not. Most files have a row, which tells: the first, where several
    /// places have one. The others are at the last place that has them. Without a folder, which older programs don't
    /// note, results count as written in the first one.
    std::string PlaceNow(const std::string &path, const std::string &then) const;
};

} // namespace Domain
