#pragma once

#include "foundation/log/logger.h"
#include "foundation/process/threaded_process_thread.h"
#include "gui/base/window_placement.h"
#include "gui/base/window_project.h"
#include "gui/frames/background_queue.h"
#include "project/qc_preplot_import_parms.h"
#include "qc/preplot/qc_preplot_import_process.h"

#include <span>

#include <QDialog>

class QLabel;
class QLineEdit;
class QPushButton;
class TLogViewFrame;

namespace Gui {

class TSeqParmsFrame;
class VirtualList;

/// Imports sail lines into the project's preplot, lists them, and clears them. It doesn't close while it imports or
/// clears.
class TQCPreplotForm : public QDialog, private App::ThreadedProcessClient {
  public:
    TQCPreplotForm(QWidget *owner, App::ApplicationData *appData, App::WindowProject project,
                   std::vector<std::string> lineNames = {});
    ~TQCPreplotForm() override;

    /// Also while it only reads the list.
    bool IsBusy() const { return import_ || queue_.IsBusy(); }
    void done(int result) override;

    QLineEdit *PreplotFilePath;
    QPushButton *SelectPreplotFilePathButton;
    QLineEdit *ShotIncrement;
    QLineEdit *ShotIntervalDistance;
    TSeqParmsFrame *LineNumberFrame;
    QPushButton *ImportPreplotButton;
    QPushButton *ClearPreplotDatabaseButton;
    VirtualList *LineList;
    TLogViewFrame *LogFrame;
    QPushButton *CloseButton;

  private:
    struct Request {
        std::string databaseFolder;
        bool clearFirst = false;
        int newLines = 0; ///< that were just imported
    };
    struct Listing {
        std::vector<Domain::QCPreplotLine> lines;
        std::optional<bool> cleared; ///< none when that wasn't asked for
        std::string error;
        int newLines = 0;
    };
    using Queue = BackgroundQueue<Request, Listing>;

    static void Work(const Request &request, Queue::Worker &worker);
    void LayOut();
    void ShowParameters();
    Domain::QCPreplotImportParms GetParameters() const;
    void SaveParameters();
    void RefreshLineList(bool clearFirst = false, int newLines = 0);
    void ShowListing(Listing &listing);
    void SelectPreplotFilePathButtonClick();
    void StartImport();
    void Import(Domain::KnownPreplotLines known);
    void ImportFinished();
    void WarnOfStrangeNumbers(std::span<const Domain::QCPreplotLine> newLines);
    void OnThreadStateChanged(App::ThreadState state) override;
    void OnThreadProgress(const App::ProcessProgress &) override {}

    App::ApplicationData *const appData_;
    App::WindowProject project_;
    WinParmsMediator placement_{this, "QCPreplot"};
    const std::vector<std::string> lineNames_; ///< of the lines to be checked
    std::vector<Domain::QCPreplotLine> lines_;
    std::unique_ptr<App::Logger> logger_;
    Queue queue_;
    int clearsUnderWay_ = 0;
    Domain::QCPreplotImportParms importParms_;
    int processNumber_ = 0; ///< in the application data
    bool cancelled_ = false;
    std::unique_ptr<App::ThreadedProcessThread> import_; ///< while it runs; ends before the logger
};

} // namespace Gui
