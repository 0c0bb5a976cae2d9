/*
 * Builds the two sheets of options for a split by polygon and moves values between their controls
 * and SplitFilesParms. Each constructor creates the controls, names them and lays them out;
 * ShowParms then fills them from the parms, and GetParms writes them back. Neither frame keeps a
 * copy of the parms, so the controls alone hold the values in between. GetParms leaves the other
 * fields of the parms as they are, the path of the polygon file among them. The Browse buttons of
 * the two sides are answered here, while the other buttons get no handler in this code.
 */
#include "tools/split/split_options_frame.h"

#include "gui/base/control_values.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"
#include "tools/split/split_files_parms.h"

#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

using Domain::NodeType;

namespace Gui {

namespace {

// The order is that of the list on the screen and may change freely: the constructor stores each
// type as item data, and ShowParms and GetParms go by that data, not by the index.
constexpr std::pair<const char *, NodeType> P1Records[] = {
    {"Vessel", NodeType::Vessel},   {"Firing Source", NodeType::FiringSource},
    {"Source", NodeType::Source},   {"CMP", NodeType::CMP},
    {"Antenna", NodeType::Antenna}, {"Echosounder", NodeType::Echo},
    {"Float", NodeType::Float},     {"Receiver", NodeType::Receiver}};

// The control must have its object name already, as the label's name is made from it: "PolyFile"
// gives "PolyFileLabel". The label has no parent until a layout takes it.
QLabel *LabelOf(QWidget *control, const char *text) {
    auto *label = new QLabel(text);
    label->setObjectName(control->objectName() + "Label");
    label->setBuddy(control);
    return label;
}

/// The side is "Inside" or "Outside".
QGroupBox *MakeSideBox(const std::string &side, QLineEdit *folder, QLineEdit *modifier) {
    // The side goes into the object names as well: "Inside" gives "InsidePanel" and
    // "BrowseInsideFolderBtn".
    auto *box = Named<QGroupBox>((side + "Panel").c_str(), q(side + " Polygon"));
    auto *browse = Named<QPushButton>(("Browse" + side + "FolderBtn").c_str(), "Browse");
    folder->setMaxLength(255);
    folder->setPlaceholderText("that of each input file");
    folder->setToolTip("A folder without a whole path lies below that of the first input file.");
    modifier->setMaxLength(255);
    auto *grid = new QGridLayout(box);
    grid->addWidget(LabelOf(folder, "Folder"), 0, 0);
    grid->addWidget(folder, 0, 1);
    grid->addWidget(browse, 0, 2);
    grid->addWidget(LabelOf(modifier, "Filename Modifier"), 1, 0);
    grid->addWidget(modifier, 1, 1);
    // The lambda outlives this call, so it holds its own copy of the side. With the folder field
    // as context, the connection ends when the field is destroyed, and the captured pointer isn't
    // used after that. If the dialog returns false, the field keeps its text.
    QObject::connect(browse, &QPushButton::clicked, folder, [side, folder] {
        if (std::string path; ShowSelectFolderDialog({side + " Polygon Folder", s(folder->text()), {}}, path)) {
            folder->setText(q(path));
        }
    });
    return box;
}

} // namespace

SplitOptionsFrame::SplitOptionsFrame()
    : PolyFile(Named<QLineEdit>("PolyFile")), BrowsePolyFileBtn(Named<QPushButton>("BrowsePolyFileBtn", "Browse")),
      InsideFolder(Named<QLineEdit>("InsideFolder")), InsideName(Named<QLineEdit>("InsideName")),
      OutsideFolder(Named<QLineEdit>("OutsideFolder")), OutsideName(Named<QLineEdit>("OutsideName")),
      P1Rec(Named<QComboBox>("P1Rec")), P2Pos(Named<QComboBox>("P2Pos")) {
    PolyFile->setReadOnly(true);
    // Tab passes over the field, but a click still gives it the focus, so that the path can be
    // selected and copied.
    PolyFile->setFocusPolicy(Qt::ClickFocus);
    PolyFile->setPlaceholderText("Press Browse to choose the file and describe its format");
    // The field takes the background colour of a window, which marks it as one that can't be typed
    // in. The change is made on a copy of the palette and has no effect until that is set.
    QPalette grey = PolyFile->palette();
    grey.setColor(QPalette::Base, grey.color(QPalette::Window));
    PolyFile->setPalette(grey);
    for (const auto &[name, type] : P1Records) {
        P1Rec->addItem(name, static_cast<int>(type));
    }
    // GetParms casts the index to P2Position, so the items must stand in the order of the enum's
    // values.
    P2Pos->addItems({"Vessel", "Source"});

    // The order of adding is that of the Tab key.
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins({});
    // The row joins the column before it is filled, so that widgets get this frame as their parent
    // one by one, as they are added.
    const auto addRow = [column] {
        auto *row = new QHBoxLayout;
        column->addLayout(row);
        return row;
    };
    QHBoxLayout *polygon = addRow();
    polygon->addWidget(LabelOf(PolyFile, "Polygon File:"));
    polygon->addWidget(PolyFile, 1);
    polygon->addWidget(BrowsePolyFileBtn);
    QHBoxLayout *sides = addRow();
    sides->addWidget(MakeSideBox("Inside", InsideFolder, InsideName));
    sides->addWidget(MakeSideBox("Outside", OutsideFolder, OutsideName));
    QHBoxLayout *positions = addRow();
    positions->addWidget(LabelOf(P1Rec, "Use P1 Record:"));
    positions->addWidget(P1Rec);
    positions->addSpacing(24);
    positions->addWidget(LabelOf(P2Pos, "Use P2 Position:"));
    positions->addWidget(P2Pos);
    positions->addStretch();
}

void SplitOptionsFrame::ShowParms(const Domain::SplitFilesParms &parms) {
    PolyFile->setText(q(parms.PolyfileParms.DataFilePath));
    InsideFolder->setText(q(parms.InsideFolder));
    // An empty modifier is shown as the name of its side, and GetParms then reads that as if it
    // had been typed: an empty InsideName comes back as "Inside".
    InsideName->setText(parms.InsideName.empty() ? "Inside" : q(parms.InsideName));
    OutsideFolder->setText(q(parms.OutsideFolder));
    OutsideName->setText(parms.OutsideName.empty() ? "Outside" : q(parms.OutsideName));
    // The type has to be one of P1Records: for another one findData gives -1, which leaves the box
    // without a choice.
    P1Rec->setCurrentIndex(P1Rec->findData(static_cast<int>(parms.P1RecType)));
    // The comparison gives the index: 1, "Source", when it holds, and 0, "Vessel", for anything
    // else.
    P2Pos->setCurrentIndex(parms.P2Pos == Domain::P2Position::Source);
}

// An emptied modifier goes back as empty text, since only ShowParms fills in the names of the
// sides.
void SplitOptionsFrame::GetParms(Domain::SplitFilesParms &parms) const {
    parms.InsideFolder = s(InsideFolder->text());
    parms.InsideName = s(InsideName->text());
    parms.OutsideFolder = s(OutsideFolder->text());
    parms.OutsideName = s(OutsideName->text());
    parms.P1RecType = static_cast<NodeType>(P1Rec->currentData().toInt());
    parms.P2Pos = static_cast<Domain::P2Position>(P2Pos->currentIndex());
}

SplitReportFrame::SplitReportFrame()
    : ReportOnly(Named<QCheckBox>("ReportOnly", "Generate report only (no data output)")),
      ReportIn(Named<QCheckBox>("ReportIn", "Report SP ranges falling inside polygon")),
      ReportOut(Named<QCheckBox>("ReportOut", "Report SP ranges falling outside polygon")),
      LinenameStart(Named<QLineEdit>("LinenameStart")), LinenameLen(Named<QLineEdit>("LinenameLen")),
      SequenceStart(Named<QLineEdit>("SequenceStart")), SequenceLen(Named<QLineEdit>("SequenceLen")),
      ReportFile(Named<QLineEdit>("ReportFile")),
      BrowseReportFileBtn(Named<QPushButton>("BrowseReportFileBtn", "Browse")),
      OpenOutputFolder(Named<QPushButton>("OpenOutputFolder", "Open Folder")) {
    setObjectName("ReportSheet");
    ReportFile->setPlaceholderText("none: the ranges stand in the log alone");
    for (QLineEdit *number : {LinenameStart, LinenameLen, SequenceStart, SequenceLen}) {
        number->setFixedWidth(60);
        AcceptIntegers(number);
    }

    auto *parsing = Named<QGroupBox>("LineNameParsingGroupBox", "P1 Line Name Parsing");
    auto *grid = new QGridLayout(parsing);
    // Both rows share the grid's columns: label and start in 0 and 1, label and length in 3 and 4.
    // Column 2 is left as a gap, and column 5 takes the spare width.
    const auto addColumns = [grid](int row, const char *text, QLineEdit *start, QLineEdit *length) {
        grid->addWidget(LabelOf(start, text), row, 0);
        grid->addWidget(start, row, 1);
        grid->addWidget(LabelOf(length, "Length:"), row, 3);
        grid->addWidget(length, row, 4);
    };
    addColumns(0, "Line name start col:", LinenameStart, LinenameLen);
    addColumns(1, "Sequence start col:", SequenceStart, SequenceLen);
    grid->addWidget(Named<QLabel>("Label3", "Note: column 1 of line name is column 2 in file"), 2, 0, 1, 6);
    grid->setColumnMinimumWidth(2, 12);
    grid->setColumnStretch(5, 1);

    auto *column = new QVBoxLayout(this);
    for (QCheckBox *box : {ReportOnly, ReportIn, ReportOut}) {
        column->addWidget(box);
    }
    column->addSpacing(8);
    column->addWidget(parsing);
    column->addSpacing(8);
    auto *file = new QHBoxLayout;
    column->addLayout(file);
    file->addWidget(LabelOf(ReportFile, "Report File:"));
    file->addWidget(ReportFile, 1);
    file->addWidget(BrowseReportFileBtn);
    file->addWidget(OpenOutputFolder);
    column->addStretch();
}

void SplitReportFrame::ShowParms(const Domain::SplitFilesParms &parms) {
    ReportOnly->setChecked(parms.ReportOnly);
    ReportIn->setChecked(parms.ReportIn);
    ReportOut->setChecked(parms.ReportOut);
    SetControlTextInt(LinenameStart, parms.LinenameStart);
    SetControlTextInt(LinenameLen, parms.LinenameLen);
    SetControlTextInt(SequenceStart, parms.SequenceStart);
    SetControlTextInt(SequenceLen, parms.SequenceLen);
    ReportFile->setText(q(parms.ReportFile));
}

void SplitReportFrame::GetParms(Domain::SplitFilesParms &parms) const {
    parms.ReportOnly = ReportOnly->isChecked();
    parms.ReportIn = ReportIn->isChecked();
    parms.ReportOut = ReportOut->isChecked();
    // The present value is passed along as the fallback for a text that gives no number, so the
    // caller should hand in parms that are already filled.
    parms.LinenameStart = ControlTextToIntDef(LinenameStart, parms.LinenameStart);
    parms.LinenameLen = ControlTextToIntDef(LinenameLen, parms.LinenameLen);
    parms.SequenceStart = ControlTextToIntDef(SequenceStart, parms.SequenceStart);
    parms.SequenceLen = ControlTextToIntDef(SequenceLen, parms.SequenceLen);
    parms.ReportFile = s(ReportFile->text());
}

} // namespace Gui
