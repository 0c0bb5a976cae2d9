#pragma once

#include "p1/files/p1_file_details.h"
#include "project/qc_type.h"

#include <string>
#include <vector>

#include <QDialog>

namespace Gui {

class VirtualList;

/// Lets the user pick among the lines that have QC results. A worker reads the list. The three calls answer false when
/// nothing was picked.
class TQCDBLineListDialog : public QDialog {
  public:
    using Lines = std::vector<Domain::P1FileDetails>;
    struct Options {
        std::string databaseFolder;
        Domain::QCType type = Domain::QCType::None; ///< `None` for lines of any type, which can't be deleted
        bool multiSelect = true;
        bool allowDelete = false; ///< the results of that type, at once and without a question
        bool showAzimuth = false;
    };

    static bool SelectLine(QWidget *owner, const std::string &databaseFolder, Domain::QCType type,
                           Domain::P1FileDetails &line, bool allowDelete);
    /// Cancel leaves `lines` as they are.
    static bool SelectLines(QWidget *owner, const std::string &databaseFolder, Domain::QCType type, Lines &lines,
                            bool allowDelete, bool showAzimuth);
    static bool SelectProcessedLines(QWidget *owner, const std::string &databaseFolder, Lines &lines,
                                     bool includeCompare);

    TQCDBLineListDialog(QWidget *owner, Options options, Lines lines);

    /// In the order of the rows.
    Lines GetSelectedLines() const;

    VirtualList *LineList;
    QAction *PopupMenuSelectAll;
    QAction *PopupMenuDelete;

  private:
    static bool Select(QWidget *owner, const Options &options, bool includeCompare, Lines &lines);
    std::string CellText(int row, int column) const;
    void LineListColumnClick(int column);
    void SortLines(int column, bool descending);
    void DeleteSelectedLines();

    const Options options_;
    Lines lines_;
    bool wasAscending_[4] = {true}; ///< by column, at its last click
    int sortColumn_ = 0;
    bool descending_ = false;
};

} // namespace Gui
