#pragma once

#include "qc/store/qc_records.h"

#include <string>
#include <vector>

#include <QDialog>

class QPushButton;

/// The two dialogs that narrow down what a results plot shows.
namespace Gui {

class StringGrid;
class VirtualList;

class TQCSelectPlotSeriesForm : public QDialog {
  public:
    /// The exclusive series, if one is named, can only be plotted alone. Series without a flag are ticked.
    TQCSelectPlotSeriesForm(QWidget *owner, const std::string &exclusiveSeries, std::vector<bool> plotFlags,
                            const std::vector<std::string> &seriesNames);

    const std::vector<bool> &GetPlotFlags() const { return flags_; }
    void accept() override;

    StringGrid *SeriesGrid;
    QPushButton *AllButton;
    QPushButton *NoneButton;

  private:
    void Tick(int series, bool ticked);
    void TickAll(bool ticked);
    void ShowFlags();

    std::vector<bool> flags_;
    int exclusive_ = -1;
};

/// All receivers are selected at first.
class TQCSelectReceiversForm : public QDialog {
  public:
    TQCSelectReceiversForm(QWidget *owner, std::vector<Domain::QCProcessPlotResultDetails> details,
                           const std::string &receiverCaption);

    /// A flag for each of the details.
    std::vector<bool> GetSelection() const;

    VirtualList *RxList;
    QPushButton *SelectAllButton;
    QPushButton *SelectFailuresButton;
    QPushButton *SelectNoneButton;

  private:
    std::string CellText(int row, int column) const;
    void SelectFailures();

    std::vector<Domain::QCProcessPlotResultDetails> details_;
};

} // namespace Gui
