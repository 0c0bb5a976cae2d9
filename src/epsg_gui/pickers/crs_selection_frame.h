#pragma once

#include "epsg_gui/model/database_watcher.h"

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <string_view>

#include <QWidget>

class QLabel;
class QPushButton;

namespace Domain::EPSG {
class CoordRefSys;
class CRSManager;
class EPSG_ModuleData;
} // namespace Domain::EPSG

namespace Gui {

class CRSManagerMediator;
class EntityCombo;
class SharedDatabases;
class TCRSInspectorFrame;

/// Chooses one CRS of a file's working database; the CRS manager brings others there.
///
///     picker = new TCRSSelectionFrame(settings.DatabasesFolder, &mediator_);
///     picker->Setup(database, parms.crsCode, parms.crsSource, parms.crsName); // again whenever the first file changes
///     if (picker->GetSelectedCRSCode() == 0) picker->SelectCRS(filesOwnCode);
///     ... GetSelectedCRS(), GetModuleData() ...
///     parms.crsCode = picker->GetSelectedCRSCode();
///     parms.crsSource = picker->GetSelectedCRSSource();
///     parms.crsName = picker->GetSelectedCRSName();
class TCRSSelectionFrame : public QWidget {
    Q_OBJECT

  public:
    /// The pickers of a window share its mediator. Without one there is no CRS manager to open.
    TCRSSelectionFrame(std::string databasesFolder, CRSManagerMediator *mediator, QWidget *parent = nullptr);
    ~TCRSSelectionFrame() override;

    /// These four before `Setup`.
    void HideCRSManagerButton();
    void HideInspector();
    void SetCaptionAndCRSFilter(std::string_view caption, CannedFilter filter);
    void SetHint(std::string_view hint);

    /// Lists the working database, which stays the owner's and may close at any time. A code above 0 is brought there
    /// from its source and chosen; the user is warned when it isn't found, or is a user code with another name now. An
    /// empty name isn't compared.
    void Setup(EPSG_DB *working, int code, EPSGDatabaseKind source, const std::string &name = {});
    /// By its code in the working database; 0 chooses the first entry.
    void SelectCRS(int code);
    void RefreshSelection();

    /// Of the working database; null for none.
    EPSG::CoordRefSys *GetSelectedCRS() const;
    /// What to store and give to `Setup` another time: where the CRS came from or was saved to. Code 0 for none.
    int GetSelectedCRSCode() const { return GetStored().code; }
    EPSGDatabaseKind GetSelectedCRSSource() const { return GetStored().source; }
    std::string GetSelectedCRSName() const;
    /// With the chosen CRS loaded, where that is a projected one. Null without a working database.
    EPSG::EPSG_ModuleData *GetModuleData() const { return module_.get(); }

    /// The copy is what gets stored from now on. False, and the user has been told, when it couldn't be made.
    bool SaveCRSToUserDB();
    /// For the owner's closing: false when the user, asked about unsaved edits, cancels.
    bool IsUnchanged();
    /// Whether an edit has been saved in the inspector, which lasts no longer than the working database.
    bool IsCRSEdited() const;

    QLabel *SelectCRSLabel;
    EntityCombo *CRSList;
    QPushButton *CRSManagerButton;
    QWidget *CRSFramePanel; ///< of the inspector

  signals:
    void CRSSelectionChanged();
    void CRSEdited();

  private:
    struct Stored {
        int code = 0;
        EPSGDatabaseKind source = EPSGDatabaseKind::Working;
    };

    EPSG::CoordRefSys *Find(Stored crs) const;

    Stored GetStored() const;
    int BringIntoWorking(int code, EPSGDatabaseKind source);
    void FillList();
    void LoadModule();
    void FollowDatabase(const DatabaseWatcher::Change &change);
    void LetGoOfDatabase();
    void ShowInspector();

    std::string databasesFolder_;
    std::unique_ptr<CRSManagerMediator> ownMediator_;
    CRSManagerMediator *mediator_;
    CannedFilter filter_ = CannedFilter::ProjectedCRS;
    bool showsInspector_ = true;
    TCRSInspectorFrame *inspector_ = nullptr;
    std::shared_ptr<SharedDatabases> databases_;
    std::unique_ptr<EPSG::EPSG_ModuleData> module_;
    std::set<std::uint64_t> savedCopies_; ///< identities of what `SaveCRSToUserDB` has written
    Stored storedAtClosing_;              ///< of the working database
    std::string nameAtClosing_;           ///< of the working database
    DatabaseWatcher working_;
};

} // namespace Gui
