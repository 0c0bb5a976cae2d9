#pragma once

#include "epsg_gui/model/database_watcher.h"
#include "epsg_gui/model/entity_search.h"

#include <string>
#include <string_view>

#include <QDialog>

class QCheckBox;
class QLabel;
class QLineEdit;
class QListWidget;
class QPushButton;

namespace Gui {

class EntityList;

/// Each shows the dialog over the window of `caller` and gives the chosen code. 0 means that the caller changes
/// nothing: the user has cancelled, there is no database, or it has closed meanwhile.
int SearchCRS(QWidget *caller, std::string_view caption, EPSG::CRSSearchKind kind, EPSG_DB *database,
              bool showDeprecated);
int SearchCoordOp(QWidget *caller, std::string_view caption, EPSG::CoordOpSearchKind kind, EPSG_DB *database,
                  bool showDeprecated);
int SearchCoordOpInList(QWidget *caller, std::string_view caption, EPSG::CoordOpSearchKind kind,
                        const EntitySummaries &candidates, EPSG_DB *database);

/// Finds one CRS or operation. The list follows every change at once; OK adds the choice to the recently used.
class TEntitySearchDialog : public QDialog {
    Q_OBJECT

  public:
    TEntitySearchDialog(QWidget *owner, std::string_view caption, EntitySearch search);

    int SelectedCode = 0;     ///< after OK
    std::string SelectedName; ///< after OK

    QListWidget *SelectionList;
    QCheckBox *FilterByExtent;
    QWidget *ExtentPanel;
    QLineEdit *ExtentFilter;
    Gui::EntityList *ExtentList;
    QLineEdit *EntityFilter;
    Gui::EntityList *EntityList;
    QLabel *NothingRecentLabel; ///< points to "ALL"
    QPushButton *DetailsBtn;

    void accept() override;
    void done(int result) override;

  protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

  private:
    void LayOut();
    void UpdateExtentList();
    void UpdateEntityList();
    void ShowDetails();

    EntitySearch search_;
    DatabaseWatcher database_;
};

} // namespace Gui
