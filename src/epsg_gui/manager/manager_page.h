#pragma once

#include "epsg_gui/lists/database_selector.h"

#include <array>
#include <functional>
#include <string>

#include <QGroupBox>

class QLabel;

namespace Domain::EPSG {
class CRSManager;
}

namespace Gui {

/// What the pages of the CRS manager window share.
struct ManagerContext {
    EPSG::CRSManager &manager;
    DatabaseSet databases; ///< all null once the window is done: a page asks again after each question to the user
    bool showDeprecated = false;

    /// The working database, else the user's, else the reference.
    EPSG_DB *GetLookupDB() const;
    /// Without the deprecated ones, unless they are shown.
    EPSG::Filter ListFilter(const EPSG::Filter &filter = {}) const;
    EPSG::Filter ListFilter(CannedFilter filter) const { return ListFilter(EPSG::SimpleFilter(filter)); }
    /// Runs an operation of the manager. False when that fails or the database raises; `errorText` says why.
    bool Try(const std::function<bool()> &operation, std::string &errorText) const;
};

/// A page of the CRS manager window.
class ManagerPage : public QWidget {
  public:
    /// Reads all lists anew.
    virtual void Refresh() {}
    virtual void FollowChange(const EPSG_DB &, const DatabaseWatcher::Change &) { Refresh(); }

  protected:
    explicit ManagerPage(const ManagerContext &context) : context_(context) {}
    /// Of the labels that stand in front of the controls.
    int LabelWidth() const;

    const ManagerContext &context_;
};

/// The databases under a title such as "Copy From:", with the picture of the chosen one.
class DatabaseGroup : public QGroupBox {
  public:
    DatabaseGroup(const char *name, const char *title, DatabaseSelector::Style style, const DatabaseSet &databases);

    /// As `DatabaseSelector`'s.
    bool SelectKind(EPSGDatabaseKind kind);
    EPSG_DB *GetSelectedDB() const { return Selector->GetSelectedDB(); }
    EPSGDatabaseKind GetSelectedKind() const { return Selector->GetSelectedKind(); }

    DatabaseSelector *Selector;

  private:
    void ShowPicture();

    QLabel *picture_;
};

} // namespace Gui
