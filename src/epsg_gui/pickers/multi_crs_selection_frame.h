#pragma once

#include "epsg/multi_crs_selection.h"
#include "epsg/projections/projection.h"
#include "epsg_gui/manager/crs_manager_mediator.h"
#include "epsg_gui/model/database_watcher.h"
#include "epsg_gui/pickers/multi_crs_selection_parms.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

#include <QTimer>
#include <QWidget>

class QCheckBox;
class QGroupBox;
class QLineEdit;
class QPushButton;
class QRadioButton;

namespace App {
class Logger;
}

namespace Gui {

struct MultiCRSChoice;
class TEPSG_EntitySelectionFrame;
class TransformationLinkPanel;

/// Chooses an input and an output CRS and the datum step between them, each from any of the three databases.
///
///     picker = new TMultiCRSSelectionFrame({}, settings.DatabasesFolder, logger);
///     picker->SetParms(stored);
///     picker->SetDatabase(database);                     // whenever the first file changes, with the next;
///     picker->SetInputCRS(filesOwnCode);                 // `ClearDatabase` when there is none
///     stored = picker->GetParms();                       // before a run
///     if (!picker->GetEPSGSelection(selection, message)) ShowWarningBox(message);
class TMultiCRSSelectionFrame : public QWidget, private EPSG::CRSManagerObserver {
    Q_OBJECT

  public:
    /// The logger may be null.
    TMultiCRSSelectionFrame(MultiCRSSelectionGuiConfig config, std::string databasesFolder, App::Logger *logger,
                            QWidget *parent = nullptr);
    ~TMultiCRSSelectionFrame() override;

    void SetParms(const MultiCRSSelectionFrameParms &parms);
    /// Codes of a database that isn't open come back as they last stood.
    MultiCRSSelectionFrameParms GetParms();
    /// The working database stays the owner's and may close at any time. The choice stays too, except a user code of
    /// the former one under which the new one has another name.
    void SetDatabase(EPSG_DB *working);
    void ClearDatabase() { SetDatabase(nullptr); }
    /// By its code in the working database.
    void SetInputCRS(int code);
    /// False, with a message for the user and the selection untouched, when something is missing or can't be run. Where
    /// the lines lie, in the input CRS, decides which shifts to WGS 84 suit them.
    bool GetEPSGSelection(Domain::MultiCRSSelectionEPSGParms &selection, std::string &message,
                          std::vector<Domain::EPSG::GridPoint> lineEnds = {});

    QPushButton *EditButton;
    QPushButton *CancelButton;
    QPushButton *CRSManagerButton;
    TEPSG_EntitySelectionFrame *InputCRS;
    QLineEdit *InputCRSId; ///< the short name
    TEPSG_EntitySelectionFrame *OutputCRS;
    QLineEdit *OutputCRSId;
    QCheckBox *ApplyWGS84Transformation;
    QGroupBox *TransformationGroupBox;
    QRadioButton *ShowMatchingTransformations;
    QRadioButton *ShowAllTransformations;
    TEPSG_EntitySelectionFrame *Transformation;
    TEPSG_EntitySelectionFrame *InputLeg;
    TEPSG_EntitySelectionFrame *OutputLeg;
    TransformationLinkPanel *LinkPanel;
    QPushButton *NewTransformationButton;

  signals:
    /// A short name was typed, or "Save" pressed.
    void MultiCRSSelectionChanged(bool saved);

  private:
    /// One of the five lines, and its place in the parms.
    struct Row {
        TEPSG_EntitySelectionFrame *picker;
        int MultiCRSSelectionFrameParms::*code;
        int MultiCRSSelectionFrameParms::*source;
        std::string MultiCRSSelectionFrameParms::*name;
        bool isWaiting = false; ///< for its database: the line shows nothing, and the parms count
        std::string loss = {};  ///< what became of the choice, where it had to be dropped; to be told
    };

    void LayOut();
    void Connect();
    DatabaseSet GetDatabases() const;
    MultiCRSChoice GetChoice() const;
    void ReadChoice();
    void LoadChoice();
    void LoadRow(Row &row);
    /// Why the choice can't be taken over: its code is gone, or means something else now. Empty when it can.
    std::string DescribeLoss(const Row &row) const;
    void TellLosses();
    void LogCRSs() const;
    void RefreshTransformations();
    void UpdateControls();
    void EditButtonClick();
    void CopyChoiceToWorking();
    void OnCRSCreated(EPSGDatabaseKind, int) override {}
    void OnTransformationCreated(EPSGDatabaseKind database, int code) override;

    MultiCRSSelectionGuiConfig config_;
    std::string databasesFolder_;
    App::Logger *logger_;
    MultiCRSSelectionFrameParms parms_;
    MultiCRSSelectionFrameParms savedParms_; ///< for Cancel
    std::array<Row, 5> rows_;
    std::array<QWidget *, 2> legends_;
    bool editing_;
    bool loading_ = false;
    bool wantsNewTransformation_ = false;
    std::shared_ptr<SharedDatabases> databases_;
    CRSManagerMediator mediator_;
    DatabaseWatcher user_;
    DatabaseWatcher working_;
    QTimer lockTimer_; ///< runs while another program has locked the User DB
};

} // namespace Gui
