#pragma once

#include "project/qc_compare_parms.h"
#include "qc_gui/results/results_grid_mediator.h"

#include <array>
#include <string>

#include <QWidget>

class QCheckBox;
class QLabel;
class QLineEdit;
class QPushButton;
class QTabWidget;
class QToolButton;
class TLogViewFrame;

namespace Domain {
struct P1FileDetails;
struct QCPageResults;
} // namespace Domain

/// The pieces of the compare window.
namespace Gui {

class NodeConfigManagementFrameObserver;
class TNodeConfigManagementFrame;
class TP1ListFrame;

/// One of the two lists, below its folder.
class CompareFilesPanel : public QWidget {
  public:
    /// The number is 1 or 2. Takes the list over.
    CompareFilesPanel(int number, TP1ListFrame *list);

    QLineEdit *Folder;
    QToolButton *AddButton;
};

class CompareOptionsPanel : public QWidget {
  public:
    explicit CompareOptionsPanel(NodeConfigManagementFrameObserver *observer);

    /// Of the parameters only its own; the window lists the configurations.
    void Load(const Domain::QCCompareParms &parms);
    void Store(Domain::QCCompareParms &parms) const;

    TNodeConfigManagementFrame *Configs;
    QLineEdit *FSP;
    QLineEdit *LSP;
    QCheckBox *RunAccTests;
    QPushButton *AccTestsSetupButton;

  private:
    void CSVFileClick();
    void UpdateControls();

    QLineEdit *CSVFile;
    QToolButton *CSVFileButton;
    QCheckBox *AutoCSVFile;
    QCheckBox *ParseLineName;
    QLineEdit *ParseLineNameStartCol;
    QLineEdit *ParseLineNameLen;
    QWidget *lineNameColumns_;
};

/// The pages "Results" and "Acceptance Tests", which it adds to the window's.
class CompareResultsPages {
  public:
    explicit CompareResultsPages(QTabWidget *pages);

    /// Empty pages under that text.
    void Clear(const std::string &heading);
    void Show(const Domain::P1FileDetails &line, Domain::QCPageResults results);
    /// Of file 1 and file 2, since they were compared.
    void ShowChanges(const std::array<bool, 2> &haveChanged);
    void SetReportVisible(bool visible);
    void ShowSummaryPage();

  private:
    void CopySelection();

    QTabWidget *pages_;
    QLabel *ResultsHeading;
    QTableView *Results;
    TLogViewFrame *StatTestsReport;
    QCResultsGridMediator summary_;
};

} // namespace Gui
