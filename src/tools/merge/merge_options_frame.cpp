/*
 * Builds the two option boxes and moves values between their controls and a MergeOptions.
 * ShowOptions fills the controls and ReadControls takes them back. A change of a check box or an
 * edit, by the user or by ShowOptions, runs UpdateControls, which reads the controls into a
 * temporary MergeOptions, enables or hides the dependent ones and previews the resulting line
 * name. The preview goes through the same ModifiedLineName that names the output, applied to the
 * line last given to SetSampleLine.
 */
#include "tools/merge/merge_options_frame.h"

#include "foundation/text/string_utils.h"
#include "gui/base/control_values.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"
#include "tools/merge/merge_output.h"

#include <algorithm>

#include <QBoxLayout>
#include <QCheckBox>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QToolButton>

namespace Gui {

namespace {

QLineEdit *Edit(const char *name, int width) {
    auto *edit = Named<QLineEdit>(name);
    edit->setFixedWidth(width);
    return edit;
}

QLineEdit *IntegerEdit(const char *name) {
    QLineEdit *edit = Edit(name, 40);
    AcceptIntegers(edit);
    return edit;
}

QToolButton *BrowseButton(const char *name, const char *hint) {
    auto *button = Named<QToolButton>(name);
    button->setText("...");
    button->setToolTip(hint);
    return button;
}

// With `fills` false a stretch at the end keeps the controls together on the left. With true there
// is none, so a control without a fixed width, such as the output folder, takes the space that is
// left.
QWidget *Row(std::initializer_list<QWidget *> controls, bool fills = false) {
    auto *row = new QWidget;
    auto *layout = new QHBoxLayout(row);
    layout->setContentsMargins(0, 0, 0, 0);
    for (QWidget *control : controls) {
        layout->addWidget(control);
    }
    if (!fills) {
        layout->addStretch();
    }
    return row;
}

QWidget *Box(const char *caption, std::initializer_list<QWidget *> rows) {
    auto *box = new QGroupBox(caption);
    auto *layout = new QVBoxLayout(box);
    for (QWidget *row : rows) {
        layout->addWidget(row);
    }
    // The stretch keeps the rows at the top when the other box beside this one is taller.
    layout->addStretch();
    return box;
}

} // namespace

MergeOptionsFrame::MergeOptionsFrame() {
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(MakeMatchingBox());
    layout->addWidget(MakeOutputBox(), 1);
    // findChildren sees the controls only after the boxes have been added to the layout above,
    // which makes them descendants of this frame. A check box or edit added to either box later is
    // connected here without further code.
    for (QCheckBox *box : findChildren<QCheckBox *>()) {
        connect(box, &QCheckBox::toggled, this, [this] { UpdateControls(); });
    }
    for (QLineEdit *edit : findChildren<QLineEdit *>()) {
        connect(edit, &QLineEdit::textChanged, this, [this] { UpdateControls(); });
    }
    connect(SeletOutputFolder, &QToolButton::clicked, this, [this] {
        // The edit is read-only, so the user changes the folder through this dialog. When the
        // dialog returns false the old text stays.
        if (std::string folder; ShowSelectFolderDialog({"Select Folder", s(OutputFolder->text()), {}}, folder)) {
            OutputFolder->setText(q(folder));
        }
    });
    // This comes last because each changed control runs UpdateControls, which reads nearly all the
    // others; they must exist by then. The texts go from empty to the defaults, so the first
    // update happens here.
    ShowOptions({});
}

QWidget *MergeOptionsFrame::MakeMatchingBox() {
    MergeSelectedLines = Named<QCheckBox>("MergeSelectedLines", "Merge selected lines");
    Record = Edit("Record", 120);
    Record->setReadOnly(true);
    Record->setPlaceholderText("Press ... to choose");
    SelectRecord = BrowseButton("SelectRecord", "Choose the node whose positions give the tie points");
    SPIntervalTolerance = Edit("SPIntervalTolerance", 60);
    AcceptNumbers(SPIntervalTolerance);
    ParseLineName = Named<QCheckBox>("ParseLineName", "Parse line name");
    ParseLineName->setToolTip("Merge only lines whose names are equal in some columns");
    ParseLineNameCol = IntegerEdit("ParseLineNameCol");
    ParseLineNameLen = IntegerEdit("ParseLineNameLen");
    parseColumns_ =
        Row({new QLabel("Line name start pos: "), ParseLineNameCol, new QLabel("Length: "), ParseLineNameLen});
    // The row is hidden while names are not parsed. Keeping its size when hidden stops the rest of
    // the box from moving as the check box is switched.
    QSizePolicy keepsItsPlace = parseColumns_->sizePolicy();
    keepsItsPlace.setRetainSizeWhenHidden(true);
    parseColumns_->setSizePolicy(keepsItsPlace);
    return Box("Lines",
               {MergeSelectedLines, Row({new QLabel("Record:"), Record, SelectRecord}),
                Row({new QLabel("SP interval tolerance:"), SPIntervalTolerance}), ParseLineName, parseColumns_});
}

QWidget *MergeOptionsFrame::MakeOutputBox() {
    ModifyLineName = Named<QCheckBox>("ModifyLineName", "Modify line name");
    LineNameStartCol = IntegerEdit("LineNameStartCol");
    LineNameLen = IntegerEdit("LineNameLen");
    ApplyLineNamePrefix = Named<QCheckBox>("ApplyLineNamePrefix", "Prefix:");
    LineNamePrefix = Edit("LineNamePrefix", 90);
    ApplyLineNameSuffix = Named<QCheckBox>("ApplyLineNameSuffix", "Suffix:");
    LineNameSuffix = Edit("LineNameSuffix", 90);
    LineName = Named<QLabel>("LineName");
    OutputHeader = Named<QCheckBox>("OutputHeader", "Output header");
    OutputRecordIDs = Named<QCheckBox>("OutputRecordIDs", "Output record IDs");
    OutputSPIncrement = IntegerEdit("OutputSPIncrement");
    OutputFolder = Named<QLineEdit>("OutputFolder");
    OutputFolder->setReadOnly(true);
    OutputFolder->setPlaceholderText("Press ... to choose");
    SeletOutputFolder = BrowseButton("SeletOutputFolder", "Choose the output folder");
    return Box("Output", {Row({ModifyLineName, new QLabel("Line name start pos:"), LineNameStartCol,
                               new QLabel("Length:"), LineNameLen}),
                          Row({ApplyLineNamePrefix, LineNamePrefix, ApplyLineNameSuffix, LineNameSuffix}),
                          Row({new QLabel("Line name:"), LineName}),
                          Row({OutputHeader, OutputRecordIDs, new QLabel("SP increment:"), OutputSPIncrement}),
                          Row({new QLabel("Output folder:"), OutputFolder, SeletOutputFolder}, true)});
}

// The controls signal as they are set, so UpdateControls runs several times with some controls
// still holding old values. That does no harm, as it writes nothing back to `options`, and the
// last change leaves the right state.
void MergeOptionsFrame::ShowOptions(const Domain::MergeOptions &options) {
    MergeSelectedLines->setChecked(options.merge);
    SPIntervalTolerance->setText(q(Utils::FormatGeneral(options.spIntervalTolerance)));
    ParseLineName->setChecked(options.parseLineName);
    ParseLineNameCol->setText(QString::number(options.parseLineNameCol));
    ParseLineNameLen->setText(QString::number(options.parseLineNameLen));
    ModifyLineName->setChecked(options.modifyLineName);
    LineNameStartCol->setText(QString::number(options.lineNameStartCol));
    LineNameLen->setText(QString::number(options.lineNameLen));
    ApplyLineNamePrefix->setChecked(options.applyLineNamePrefix);
    LineNamePrefix->setText(q(options.lineNamePrefix));
    ApplyLineNameSuffix->setChecked(options.applyLineNameSuffix);
    LineNameSuffix->setText(q(options.lineNameSuffix));
    OutputHeader->setChecked(options.outputHeader);
    OutputRecordIDs->setChecked(options.outputRecordIds);
    OutputSPIncrement->setText(QString::number(options.outputSpIncrement));
    OutputFolder->setText(q(options.outputFolder));
}

// The numbers already in `options` are passed along as the defaults for the number fields, so the
// caller should hand in valid ones. UpdateControls hands in a fresh MergeOptions and so falls back
// on its initial values.
void MergeOptionsFrame::ReadControls(Domain::MergeOptions &options) const {
    options.merge = MergeSelectedLines->isChecked();
    options.spIntervalTolerance = ControlTextToFloatDef(SPIntervalTolerance, options.spIntervalTolerance);
    options.parseLineName = ParseLineName->isChecked();
    // Columns count from 1, so a typed 0 becomes 1. The length below is raised in the same way, so
    // that at least one column is compared.
    options.parseLineNameCol = std::max(ControlTextToIntDef(ParseLineNameCol, options.parseLineNameCol), 1);
    options.parseLineNameLen = std::max(ControlTextToIntDef(ParseLineNameLen, options.parseLineNameLen), 1);
    options.modifyLineName = ModifyLineName->isChecked();
    options.lineNameStartCol = ControlTextToIntDef(LineNameStartCol, options.lineNameStartCol);
    options.lineNameLen = ControlTextToIntDef(LineNameLen, options.lineNameLen);
    options.applyLineNamePrefix = ApplyLineNamePrefix->isChecked();
    options.lineNamePrefix = s(LineNamePrefix->text());
    options.applyLineNameSuffix = ApplyLineNameSuffix->isChecked();
    options.lineNameSuffix = s(LineNameSuffix->text());
    options.outputHeader = OutputHeader->isChecked();
    options.outputRecordIds = OutputRecordIDs->isChecked();
    // At least 1, since MergeOutput takes shot point numbers modulo this value and a 0 would
    // divide by zero.
    options.outputSpIncrement = std::max(ControlTextToIntDef(OutputSPIncrement, options.outputSpIncrement), 1);
    options.outputFolder = s(OutputFolder->text());
}

// Until the first call the name is empty and the format is None, so the preview shows just the
// prefix and suffix that are switched on.
void MergeOptionsFrame::SetSampleLine(const std::string &lineName, Domain::DataFormat format) {
    sampleName_ = lineName;
    sampleFormat_ = format;
    UpdateControls();
}

// Enabling, hiding and setting a label emit none of the signals connected in the constructor, so
// this does not call itself.
void MergeOptionsFrame::UpdateControls() {
    Domain::MergeOptions options;
    ReadControls(options);
    parseColumns_->setVisible(options.parseLineName);
    LineNameStartCol->setEnabled(options.modifyLineName);
    LineNameLen->setEnabled(options.modifyLineName);
    LineNamePrefix->setEnabled(options.applyLineNamePrefix);
    LineNameSuffix->setEnabled(options.applyLineNameSuffix);
    // A P1/90 name comes back filled up to 12 bytes; trimming drops that padding from the preview.
    LineName->setText(q(Domain::ModifiedLineName(options, sampleName_, sampleFormat_)).trimmed());
}

} // namespace Gui
