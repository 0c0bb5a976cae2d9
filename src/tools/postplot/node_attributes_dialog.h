#pragma once

#include "tools/postplot/node_plot_parm.h"

#include <set>

#include <QDialog>

class QCheckBox;
class QFormLayout;
class QLabel;
class QLineEdit;

namespace Gui {

class ColourButton;
class TagCombo;

/// In the colour of the palette's text.
QIcon SymbolIcon(Domain::PlotSymbol symbol);

enum class ReceiverCMPMode { Receiver = 0, CMP = 1, Neither = 2 };

/// Sets how nodes are drawn on the DXF map. It shows one of them, in grey; only what the user touches is applied, so
/// that twenty nodes can get one colour and keep all else.
class TPostPlotOptionsForm : public QDialog {
  public:
    TPostPlotOptionsForm(QWidget *owner, ReceiverCMPMode mode, const Domain::NodePlotParm &record);

    void ApplyTo(Domain::NodePlotParm &record) const;
    void accept() override;

    TagCombo *SymbolComboBox;
    ColourButton *ColourSelect;
    QLineEdit *SymbolSizeEdit;
    QLineEdit *LabelSizeEdit;
    TagCombo *LabelPositionComboBox;
    QLineEdit *LabelIntervalEdit;
    TagCombo *ReceiverCMPEdit;
    QCheckBox *NodeLayerCheckBox;
    QCheckBox *LineLayerCheckBox;
    QCheckBox *UserLayerCheckBox;
    QLabel *UserLayerLabel;
    QLineEdit *UserLayerEdit; ///< touched, it stands for all of the layers

  protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

  private:
    void Arrange();
    void ShowRecord(ReceiverCMPMode mode, const Domain::NodePlotParm &record);
    void Touch(QWidget *control);
    void UpdateLayerControls();

    QFormLayout *form_;
    std::set<const QWidget *> touched_;
};

} // namespace Gui
