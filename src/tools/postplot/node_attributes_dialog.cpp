/*
 * Lets the user change the look of several nodes at once by applying only the controls that were
 * touched. The constructor lays out the controls, fills them from one record in grey and then
 * starts to watch them. Focus, wheel and clicks all end in `Touch`, which notes the control and
 * takes the grey away. `accept` checks the touched numbers, after which the caller runs `ApplyTo`
 * on each record that is to change.
 */
#include "tools/postplot/node_attributes_dialog.h"

#include "gui/base/control_values.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/ok_cancel.h"
#include "gui/base/text.h"
#include "gui/controls/colour_button.h"
#include "gui/controls/tag_combo.h"

#include <QApplication>
#include <QCheckBox>
#include <QDialogButtonBox>
#include <QFocusEvent>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QPushButton>

using Domain::PlotLayer;
using Domain::PlotSymbol;

namespace Gui {

// Draws in a window of 16 units around the origin on 64 pixels, so one unit is 4 pixels and the
// shapes can be given symmetrically about 0.
QIcon SymbolIcon(PlotSymbol symbol) {
    QPixmap picture(64, 64);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setWindow(-8, -8, 16, 16);
    painter.setPen(QPen(QApplication::palette().text(), 1.3));
    switch (symbol) {
    case PlotSymbol::Circle:
        painter.drawEllipse(QPoint(), 5, 5);
        break;
    case PlotSymbol::Square:
        painter.drawRect(-5, -5, 10, 10);
        break;
    case PlotSymbol::Triangle:
        // The y axis points down, so (0, -5) is the tip at the top.
        painter.drawPolygon(QPolygon({{0, -5}, {6, 5}, {-6, 5}}));
        break;
    case PlotSymbol::Cross:
        // A cross is the plus turned by 45 degrees, so it has to fall through to the lines below.
        painter.rotate(45);
        [[fallthrough]];
    case PlotSymbol::Plus:
        painter.drawLine(-6, 0, 6, 0);
        painter.drawLine(0, -6, 0, 6);
        break;
    case PlotSymbol::Point:
        // Filled, unlike the other shapes, since an outline this small would look like a ring.
        painter.setBrush(painter.pen().brush());
        painter.drawEllipse(QPoint(), 1, 1);
        break;
    }
    // The painter has to let go of the pixmap before the icon takes it over.
    painter.end();
    return picture;
}

TPostPlotOptionsForm::TPostPlotOptionsForm(QWidget *owner, ReceiverCMPMode mode, const Domain::NodePlotParm &record)
    : QDialog(owner), SymbolComboBox(Named<TagCombo>("SymbolComboBox")),
      ColourSelect(Named<ColourButton>("ColourSelect", record.Colour)),
      SymbolSizeEdit(Named<QLineEdit>("SymbolSizeEdit")), LabelSizeEdit(Named<QLineEdit>("LabelSizeEdit")),
      LabelPositionComboBox(Named<TagCombo>("LabelPositionComboBox")),
      LabelIntervalEdit(Named<QLineEdit>("LabelIntervalEdit")), ReceiverCMPEdit(Named<TagCombo>("ReceiverCMPEdit")),
      NodeLayerCheckBox(Named<QCheckBox>("NodeLayerCheckBox", "Node")),
      LineLayerCheckBox(Named<QCheckBox>("LineLayerCheckBox", "Line")),
      UserLayerCheckBox(Named<QCheckBox>("UserLayerCheckBox", "Specify")),
      UserLayerLabel(Named<QLabel>("UserLayerLabel", "Layer Name:")), UserLayerEdit(Named<QLineEdit>("UserLayerEdit")),
      form_(new QFormLayout) {
    setWindowTitle("Selected Record Attributes");
    Arrange();
    ShowRecord(mode, record);

    QPalette untouched;
    // Line edits draw with the first role, closed combo boxes with the second.
    for (const QPalette::ColorRole role : {QPalette::Text, QPalette::ButtonText}) {
        untouched.setColor(role, palette().placeholderText().color());
    }
    for (QWidget *control :
         std::initializer_list<QWidget *>{SymbolComboBox, SymbolSizeEdit, LabelSizeEdit, LabelPositionComboBox,
                                          LabelIntervalEdit, ReceiverCMPEdit, UserLayerEdit}) {
        control->setPalette(untouched);
        control->installEventFilter(this);
    }
    // Pressing is enough, so the colour on show can be given to all nodes without choosing another
    // one.
    connect(ColourSelect, &ColourButton::pressed, this, [this] { Touch(ColourSelect); });
    connect(ColourSelect, &ColourButton::ColourSelected, this, [this] { Touch(ColourSelect); });
    for (const QCheckBox *box : {NodeLayerCheckBox, LineLayerCheckBox, UserLayerCheckBox}) {
        // `clicked` comes only from the user, not from `setChecked`, so `UpdateLayerControls` can
        // tick a box without calling itself again.
        connect(box, &QCheckBox::clicked, this, [this] { UpdateLayerControls(); });
    }
    // Otherwise the first control would get the focus as the dialog opens, and `eventFilter` would
    // count it as touched.
    findChild<QDialogButtonBox *>()->button(QDialogButtonBox::Ok)->setFocus();
}

void TPostPlotOptionsForm::Arrange() {
    auto *layout = new QVBoxLayout(this);
    // The dialog follows its contents, which grow and shrink as the row for the layer name comes
    // and goes.
    layout->setSizeConstraint(QLayout::SetFixedSize);
    layout->addLayout(form_);
    form_->setLabelAlignment(Qt::AlignRight);
    form_->addRow("Symbol:", SymbolComboBox);
    form_->addRow("Colour:", ColourSelect);
    form_->addRow("Size:", SymbolSizeEdit);
    form_->addRow("Label Size:", LabelSizeEdit);
    form_->addRow("Label Position:", LabelPositionComboBox);
    form_->addRow("Label Interval:", LabelIntervalEdit);
    form_->addRow("Receiver/CMP:", ReceiverCMPEdit);
    for (QLineEdit *edit : {SymbolSizeEdit, LabelSizeEdit, LabelIntervalEdit}) {
        AcceptIntegers(edit);
    }
    for (QWidget *size : {SymbolSizeEdit, LabelSizeEdit}) {
        size->setToolTip("In whole metres on the ground");
    }

    auto *layers = Named<QGroupBox>("LayerGroupBox", "Layer");
    layout->addWidget(layers);
    auto *grid = new QGridLayout(layers);
    grid->addWidget(NodeLayerCheckBox, 0, 0);
    grid->addWidget(LineLayerCheckBox, 0, 1);
    grid->addWidget(UserLayerCheckBox, 0, 2);
    grid->addWidget(UserLayerLabel, 1, 0);
    grid->addWidget(UserLayerEdit, 1, 1, 1, 2);
    layout->addWidget(new QLabel("Settings in grey stay as each node has them."));
    layout->addWidget(MakeOkCancel(this));
}

void TPostPlotOptionsForm::ShowRecord(ReceiverCMPMode mode, const Domain::NodePlotParm &record) {
    // The code is both tag and row, as `setItemIcon` needs the row. This relies on the values
    // running from 0 without gaps and on `Point` being the last.
    for (int code = 0; code <= static_cast<int>(PlotSymbol::Point); ++code) {
        SymbolComboBox->AddItem(SymbolName(static_cast<PlotSymbol>(code)), code);
        SymbolComboBox->setItemIcon(code, SymbolIcon(static_cast<PlotSymbol>(code)));
    }
    // Relies in the same way on `Right` being the last position.
    for (int code = 0; code <= static_cast<int>(Domain::LabelPosition::Right); ++code) {
        LabelPositionComboBox->AddItem(LabelPositionName(static_cast<Domain::LabelPosition>(code)), code);
    }
    for (const int code : {0, 1}) {
        ReceiverCMPEdit->AddItem(Domain::ReceiverCMPName(code), code);
    }
    SymbolComboBox->SelectByTag(static_cast<int>(record.Symbol), -1);
    SetControlTextFloat(SymbolSizeEdit, record.SymbolSize);
    SetControlTextFloat(LabelSizeEdit, record.LabelSize);
    LabelPositionComboBox->SelectByTag(static_cast<int>(record.LabelPos), -1);
    SetControlTextInt(LabelIntervalEdit, record.LabelInt);
    ReceiverCMPEdit->SelectByTag(static_cast<int>(mode), -1);
    // `Neither` has no entry in this list, which offers only the codes 0 and 1.
    form_->setRowVisible(ReceiverCMPEdit, mode != ReceiverCMPMode::Neither);
    // `Both` ticks both boxes and `Neither` leaves both empty.
    NodeLayerCheckBox->setChecked(record.Layer == PlotLayer::Node || record.Layer == PlotLayer::Both);
    LineLayerCheckBox->setChecked(record.Layer == PlotLayer::Line || record.Layer == PlotLayer::Both);
    UserLayerCheckBox->setChecked(record.UserLayer);
    UserLayerEdit->setText(q(record.GetUserLayerName()));
    SetControlsVisible({UserLayerLabel, UserLayerEdit}, record.UserLayer);
}

bool TPostPlotOptionsForm::eventFilter(QObject *watched, QEvent *event) {
    // The wheel changes a list without giving it the focus.
    if (event->type() == QEvent::FocusIn || (event->type() == QEvent::Wheel && qobject_cast<QComboBox *>(watched))) {
        // The cast holds because the filter is installed on widgets only. Moving through the
        // fields with the Tab key touches them too.
        Touch(static_cast<QWidget *>(watched));
    }
    // The event still has to reach the control, which would otherwise neither take the focus nor
    // scroll.
    return false;
}

void TPostPlotOptionsForm::Touch(QWidget *control) {
    touched_.insert(control);
    // An empty palette removes the control's own grey, so it takes its colours from the dialog
    // again.
    control->setPalette({});
}

// Runs after each click on a layer box. At least one box stays ticked: if the user clears Line
// while Specify is off, Node is ticked again.
void TPostPlotOptionsForm::UpdateLayerControls() {
    Touch(UserLayerEdit);
    if (!LineLayerCheckBox->isChecked() && !UserLayerCheckBox->isChecked()) {
        NodeLayerCheckBox->setChecked(true);
    }
    SetControlsVisible({UserLayerLabel, UserLayerEdit}, UserLayerCheckBox->isChecked());
}

void TPostPlotOptionsForm::accept() {
    for (QLineEdit *edit : {SymbolSizeEdit, LabelSizeEdit, LabelIntervalEdit}) {
        // Untouched fields aren't checked, as they are never applied; the size they show may be a
        // fraction. The default of -1 makes unreadable text fail like a negative number, while 0
        // passes.
        if (touched_.contains(edit) && ControlTextToIntDef(edit, -1) < 0) {
            // Takes the name from the row's label without its colon, so "Label Size:" gives "Label
            // Size".
            const QString name = static_cast<QLabel *>(form_->labelForField(edit))->text().chopped(1);
            ShowErrorBox("\"" + s(name) + "\" must be a whole number of 0 or more.");
            edit->selectAll();
            // Leaves without `QDialog::accept`, so the dialog stays open at the field in question.
            return edit->setFocus();
        }
    }
    QDialog::accept();
}

// Changes nothing in the dialog, so it can be run on one record after another with the same
// result.
void TPostPlotOptionsForm::ApplyTo(Domain::NodePlotParm &record) const {
    const auto applyChoice = [this]<class Code>(const TagCombo *combo, Code &code) {
        // A negative tag stands for no choice and leaves the record's own value.
        if (touched_.contains(combo) && combo->GetSelectedTag() >= 0) {
            code = static_cast<Code>(combo->GetSelectedTag());
        }
    };
    // The number is a double for the two sizes and an int for the interval, hence `auto`.
    const auto applyNumber = [this](const QLineEdit *edit, auto &number) {
        if (touched_.contains(edit)) {
            number = ControlTextToIntDef(edit, 0);
        }
    };
    applyChoice(SymbolComboBox, record.Symbol);
    applyChoice(LabelPositionComboBox, record.LabelPos);
    applyNumber(SymbolSizeEdit, record.SymbolSize);
    applyNumber(LabelSizeEdit, record.LabelSize);
    applyNumber(LabelIntervalEdit, record.LabelInt);
    if (touched_.contains(ColourSelect)) {
        // Not by plain assignment, because the DXF colour has to change along with it.
        record.SetColour(ColourSelect->GetColour());
    }
    if (touched_.contains(ReceiverCMPEdit)) {
        // In a mixed selection, choosing CMP turns the receivers into CMPs, leaves existing CMPs
        // as they are and doesn't touch a source or a vessel.
        ReceiverCMPEdit->GetSelectedTag() == static_cast<int>(ReceiverCMPMode::CMP) ? record.ConvertToCMP()
                                                                                    : record.ConvertToReceiver();
    }
    if (touched_.contains(UserLayerEdit)) {
        const bool byLine = LineLayerCheckBox->isChecked();
        // Two ticks make four cases: both give `Both`, one gives `Node` or `Line`, none gives
        // `Neither`, where only the user's layer can remain.
        record.Layer = NodeLayerCheckBox->isChecked() ? (byLine ? PlotLayer::Both : PlotLayer::Node)
                                                      : (byLine ? PlotLayer::Line : PlotLayer::Neither);
        record.UserLayer = UserLayerCheckBox->isChecked();
        // The name goes when the layer is switched off. A leftover would make the record differ
        // from a default one, which is how `NodePlotListFrame::GetAttributes` picks what to
        // return.
        record.UserLayerString = record.UserLayer ? ControlTextTrimmed(UserLayerEdit) : std::string();
    }
}

} // namespace Gui
