#pragma once

#include "epsg/manager/epsg_tree_walker.h"
#include "epsg_gui/model/database_watcher.h"

#include <vector>

#include <QPointer>
#include <QTimer>
#include <QWidget>

class QLabel;
class QPlainTextEdit;
class QPushButton;
class QStackedWidget;
class QTreeWidget;
class QTreeWidgetItem;

namespace Gui {

class DBForm;

/// A CRS as a tree of its parts, with the editor of the selected part beside it. Leaving an edited row asks about its
/// changes. Going to another CRS doesn't: that editor waits, with its changes, until its row is shown again or the
/// owner asks `CanClose`.
class TCRSInspectorFrame : public QWidget {
    Q_OBJECT

  public:
    explicit TCRSInspectorFrame(EPSG_DB &database, QWidget *parent = nullptr);

    /// With the CRS's own row selected; a code that the database lacks empties the frame.
    void ShowCRS(int code, bool keepExpansion = false);
    int GetCRSCode() const { return crsCode_; }
    /// In the order of the tree.
    const std::vector<EPSG::TreeNode> &GetRows() const { return rows_; }
    /// As the user does it: after the question about unsaved changes, which may keep the present row.
    void SelectNode(int row);
    /// Null for the row "Transformations".
    DBForm *GetShownEditor() const;

    /// Asks about each editor that has changes; false when the user cancels or a save fails.
    bool CanClose();
    bool HasSavedEdits() const { return hasSavedEdits_; }
    /// Null once it has closed.
    EPSG_DB *GetDatabase() const { return database_.Get(); }

    QTreeWidget *CRSTree;
    QLabel *EntityTypeLabel;
    QLabel *EntityName;
    QPushButton *SaveButton;
    QPlainTextEdit *DetailsText;

  signals:
    /// An edit has been saved.
    void InspectorChanged();

  private:
    void LayOut();
    void BuildTree(bool keepExpansion);
    void Rebuild();
    int FindRow(const EPSG::TreeNode &node, int likelyRow) const;
    void FollowSelection();
    void MarkShownRow();
    void ShowNode(int row);
    void ShowTransformationList(int row);
    DBForm *EditorOf(const EPSG::TreeNode &node);

    DatabaseWatcher database_;
    int crsCode_ = 0;
    int shownRow_ = -1;
    bool hasSavedEdits_ = false;
    bool isQuiet_ = false; ///< the program changes the tree's selection, not the user
    std::vector<EPSG::TreeNode> rows_;
    std::vector<QTreeWidgetItem *> items_; ///< one for each row
    std::vector<QPointer<DBForm>> editors_;
    QStackedWidget *detailsPanel_;
    QTimer rebuildTimer_; ///< several notices in a row make one rebuild
};

} // namespace Gui
