/*
 * Lets the user edit how a data file is read, and shows the effect on its first lines. ShowParms
 * fills the controls from given_, and GetExdatParms reads them back into a copy of it, so that a
 * value without a control passes through unchanged. A new file name reloads the preview and
 * decides which options are visible. Changes to the format, the delimiter or the start record move
 * the highlight to the data that the cursor in the format describes. The format's description
 * stands in a separate window beside the form.
 */
#include "gui/external_data/external_data_frame.h"

#include "external_data/external_data_format.h"
#include "foundation/app_constants.h"
#include "foundation/app_types.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "gui/base/control_values.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/forms.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"
#include "gui/external_data/data_preview.h"
#include "gui/external_data/format_description.h"

#include <algorithm>
#include <utility>

#include <QCheckBox>
#include <QFormLayout>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QStyle>

using Domain::ExdatParms;
using Domain::ExdatType;
using Gui::Named;

namespace {

constexpr int DescriptionWidth = 480;

QLabel *LabelFor(QWidget *control, const char *name, const char *text) {
    auto *label = Named<QLabel>(name, text);
    label->setBuddy(control);
    return label;
}

/// Pixels from the left edge to the first character.
int TextIndentOf(const QLineEdit *edit) {
    constexpr int InnerMargin = 2; // of every style
    return edit->style()->pixelMetric(QStyle::PM_DefaultFrameWidth, nullptr, edit) + InnerMargin;
}

} // namespace

TExternalDataFrame::TExternalDataFrame(QWidget *form, std::string defaultFolder, const ExdatParms &parms)
    : QWidget(form), DataFile(Named<QLineEdit>("DataFile")), BrowseButton(Named<QPushButton>("BrowseButton", "Browse")),
      ShapefileOptionsGroupBox(Named<QGroupBox>("ShapefileOptionsGroupBox", "Shapefile Options")),
      DBFieldNameForLineName(Named<QLineEdit>("DBFieldNameForLineName")),
      DBFieldNameForFSP(Named<QLineEdit>("DBFieldNameForFSP")),
      DBFieldNameForLSP(Named<QLineEdit>("DBFieldNameForLSP")), DBFieldNameForSP(Named<QLineEdit>("DBFieldNameForSP")),
      PolylineEndpointsOnly(Named<QCheckBox>("PolylineEndpointsOnly", "Import polyline endpoints only")),
      OptionsPanel(Named<QWidget>("OptionsPanel")), DataPreview(Named<Gui::DataPreviewEdit>("DataPreview")),
      Format(Named<QLineEdit>("Format")),
      FormatTypeFixedWidth(Named<QRadioButton>("FormatTypeFixedWidth", "Fixed width")),
      FormatTypeDelimited(Named<QRadioButton>("FormatTypeDelimited", "Delimited")),
      Delimiter(Named<QLineEdit>("Delimiter")),
      ColonAsDelimiter(Named<QCheckBox>("ColonAsDelimiter", "Treat colon as delimiter")),
      StartRecord(Named<QLineEdit>("StartRecord")),
      FormatDescriptionButton(Named<QPushButton>("FormatDescriptionButton", "Format Description")),
      DescriptionWindow(new TLogView(form, defaultFolder)), form_(form), defaultFolder_(std::move(defaultFolder)),
      given_(parms) {
    setObjectName("ExternalDataFrame");
    Arrange();
    SetUpDescription();
    ShowParms();
    ShowFile();
    EnableDelimiter();
    // Connected last, or filling the controls would run the slots while other fields are still
    // unset. That is why ShowFile and EnableDelimiter are called directly above.
    Connect();
}

void TExternalDataFrame::ArrangeShapefileOptions() {
    auto *rows = new QFormLayout(ShapefileOptionsGroupBox);
    // All rows are built, but label and edit show only for their own type. The type has no control
    // here, so this is settled once; a type other than Lines and Points leaves just the checkbox.
    const auto addRow = [&](const char *label, QLineEdit *edit, ExdatType type) {
        rows->addRow(label, edit);
        Gui::SetControlsVisible({rows->labelForField(edit), edit}, given_.Type == type);
    };
    addRow("DB field name for line name: ", DBFieldNameForLineName, ExdatType::Lines);
    addRow("DB field name for first SP:", DBFieldNameForFSP, ExdatType::Lines);
    addRow("DB field name for last SP:", DBFieldNameForLSP, ExdatType::Lines);
    addRow("DB field name for last SP:", DBFieldNameForSP, ExdatType::Points);
    rows->addRow(PolylineEndpointsOnly);
}

void TExternalDataFrame::ArrangeTextOptions() {
    // The picture must have the font of the preview, or its characters would drift away from the
    // columns above.
    Format->setFont(DataPreview->font());
    Format->setMaxLength(255);
    Delimiter->setMaxLength(8);
    Delimiter->setFixedWidth(70);
    Gui::AcceptIntegers(StartRecord);
    StartRecord->setFixedWidth(70);
    FormatDescriptionButton->setCheckable(true);
    // In a dialog, buttons are otherwise candidates for the Enter key, which is meant for OK.
    FormatDescriptionButton->setAutoDefault(false);

    // Each character of the picture stands under the column that it describes.
    const int indent = DataPreview->TextIndent() - TextIndentOf(Format);
    QLabel *formatLabel = LabelFor(Format, "FormatLabel", "Format:");
    // The label is as wide as the box has to be moved. If the text starts at 65 in the preview and
    // at 4 inside the box, the label gets 61, and 61 + 4 is 65 again. This holds only without
    // spacing between the two.
    formatLabel->setFixedWidth(indent);
    auto *picture = new QHBoxLayout;
    picture->setSpacing(0);
    picture->addWidget(formatLabel);
    picture->addWidget(Format);

    auto *options = new QGridLayout;
    options->setContentsMargins(indent, 4, 0, 0);
    options->setHorizontalSpacing(12);
    options->addWidget(FormatTypeFixedWidth, 0, 0);
    options->addWidget(FormatTypeDelimited, 1, 0);
    options->addWidget(LabelFor(Delimiter, "DelimiterLabel", "Field delimiter:"), 1, 1);
    options->addWidget(Delimiter, 1, 2);
    options->addWidget(ColonAsDelimiter, 1, 3);
    options->addWidget(LabelFor(StartRecord, "StartRecordLabel", "Start at record:"), 2, 1);
    options->addWidget(StartRecord, 2, 2);
    options->addWidget(FormatDescriptionButton, 2, 3, Qt::AlignRight);
    options->setColumnStretch(3, 1);

    auto *column = new QVBoxLayout(OptionsPanel);
    column->setContentsMargins({});
    column->addWidget(LabelFor(DataPreview, "DataPreviewLabel", "Data:"));
    column->addWidget(DataPreview, 1);
    column->addLayout(picture);
    column->addLayout(options);
}

void TExternalDataFrame::Arrange() {
    BrowseButton->setAutoDefault(false);
    auto *file = new QHBoxLayout;
    file->addWidget(LabelFor(DataFile, "DataFileLabel", "File:"));
    file->addWidget(DataFile);
    file->addWidget(BrowseButton);
    ArrangeShapefileOptions();
    ArrangeTextOptions();
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->addLayout(file);
    column->addWidget(ShapefileOptionsGroupBox);
    column->addWidget(OptionsPanel, 1);
    // Takes the free height when OptionsPanel is hidden, so that the file row stays at the top.
    column->addStretch();
}

void TExternalDataFrame::SetUpDescription() {
    // Closing the window is reported to OnLogViewClosed, which keeps the button in step.
    DescriptionWindow->AddObserver(this);
    // The pointer is used as long as the frame lives, at each move of the form too, so closing
    // must not free the window.
    DescriptionWindow->SetFreeOnClose(false);
    DescriptionWindow->setWindowTitle("Format Description");
    // The focus stays in the form, where the user is typing while reading the description.
    DescriptionWindow->setAttribute(Qt::WA_ShowWithoutActivating);
    DescriptionWindow->resize(DescriptionWidth, form_->height());
    DescriptionWindow->AddLine(Gui::FormatDescription(given_));
    DescriptionWindow->ScrollToTop();
    DescriptionWindow->SetReadOnly(true);
}

void TExternalDataFrame::ShowParms() {
    DataFile->setText(q(given_.DataFilePath));
    Format->setText(q(given_.Format));
    // setText leaves the cursor at the end. At 0 the picture shows its beginning, and the first
    // highlight falls on its first column.
    Format->setCursorPosition(0);
    (given_.Delimited ? FormatTypeDelimited : FormatTypeFixedWidth)->setChecked(true);
    // A tab can't be seen or easily typed in the field, so it is written as ^t, and GetExdatParms
    // turns it back. An empty delimiter is shown as a comma and so also comes back as one.
    Delimiter->setText(given_.Delimiter.empty() ? "," : q(Utils::ReplaceText(given_.Delimiter, "\t", "^t")));
    Gui::SetControlTextInt(StartRecord, given_.StartRecord);
    ColonAsDelimiter->setChecked(given_.ColonAsDelimiter);
    PolylineEndpointsOnly->setChecked(given_.PolylineEndpointsOnly);
    DBFieldNameForLineName->setText(q(given_.SHPDBLineNameField));
    DBFieldNameForFSP->setText(q(given_.SHPDBFSPField));
    DBFieldNameForLSP->setText(q(given_.SHPDBLSPField));
    DBFieldNameForSP->setText(q(given_.SHPDBSPField));
}

ExdatParms TExternalDataFrame::GetExdatParms() const {
    ExdatParms parms = given_;
    // An empty name stays empty and is not expanded into a path.
    parms.DataFilePath = DataFile->text().isEmpty() ? "" : Utils::ExpandFullPath(s(DataFile->text()));
    parms.Format = s(Format->text());
    parms.Delimited = FormatTypeDelimited->isChecked();
    parms.Delimiter = Utils::ReplaceText(s(Delimiter->text()), "^t", "\t");
    // A text that is no number leaves the given record in place; Validate checks the numbers
    // beforehand.
    parms.StartRecord = Gui::ControlTextToIntDef(StartRecord, parms.StartRecord);
    parms.ColonAsDelimiter = ColonAsDelimiter->isChecked();
    parms.PolylineEndpointsOnly = PolylineEndpointsOnly->isChecked();
    parms.SHPDBLineNameField = s(DBFieldNameForLineName->text());
    parms.SHPDBFSPField = s(DBFieldNameForFSP->text());
    parms.SHPDBLSPField = s(DBFieldNameForLSP->text());
    parms.SHPDBSPField = s(DBFieldNameForSP->text());
    return parms;
}

void TExternalDataFrame::Connect() {
    using Self = TExternalDataFrame;
    connect(BrowseButton, &QPushButton::clicked, this, &Self::Browse);
    connect(DataFile, &QLineEdit::textChanged, this, &Self::ShowFile);
    connect(Format, &QLineEdit::textChanged, this, &Self::HighlightField);
    // Text, cursor and selection can each change without the others, and each of them decides what
    // is marked.
    connect(Format, &QLineEdit::cursorPositionChanged, this, &Self::HighlightField);
    connect(Format, &QLineEdit::selectionChanged, this, &Self::HighlightField);
    connect(Delimiter, &QLineEdit::textChanged, this, &Self::HighlightField);
    connect(ColonAsDelimiter, &QCheckBox::toggled, this, &Self::HighlightField);
    // The two radio buttons exclude each other, so the signal of one tells of both.
    connect(FormatTypeDelimited, &QRadioButton::toggled, this, &Self::EnableDelimiter);
    connect(FormatTypeDelimited, &QRadioButton::toggled, this, &Self::HighlightField);
    connect(StartRecord, &QLineEdit::textChanged, this, &Self::ShowStartRecord);
    connect(FormatDescriptionButton, &QPushButton::toggled, this, &Self::ShowDescription);
}

bool TExternalDataFrame::Validate() const {
    // Comes first because GetExdatParms would quietly replace an unreadable number, and the format
    // would be judged with a value that the user didn't enter.
    if (!Gui::HasAllNumbers(this)) {
        return false;
    }
    const Domain::ExternalDataFormat format(GetExdatParms());
    if (format.HasErrors()) {
        Gui::ShowErrorBox(format.GetErrorText() + "\nSee format description for details.");
    }
    return !format.HasErrors();
}

void TExternalDataFrame::Browse() {
    using namespace App::Filter;
    std::string path = s(DataFile->text());
    if (Gui::ShowOpenFileDialog(
            {.Title = "Open", .DefaultFolder = defaultFolder_, .Filter = std::string(All) + Csv + Text + Shapefile},
            path)) {
        // Raises textChanged, and with it ShowFile; nothing else is needed to load the new file.
        DataFile->setText(q(path));
    }
}

// Runs at each keystroke in the name, so a name typed halfway simply gives an empty preview.
// Drawings have no text options, and the empty path clears what the previous file left in the
// preview.
void TExternalDataFrame::ShowFile() {
    const std::string path = s(DataFile->text());
    const bool isDrawing = App::IsDXFFileName(path) || App::IsShapefileName(path);
    ShapefileOptionsGroupBox->setVisible(App::IsShapefileName(path));
    OptionsPanel->setVisible(!isDrawing);
    DataPreview->LoadFile(isDrawing ? "" : path);
}

void TExternalDataFrame::EnableDelimiter() {
    Gui::SetControlsEnabled({Delimiter, ColonAsDelimiter}, FormatTypeDelimited->isChecked());
}

void TExternalDataFrame::HighlightField() {
    // Records count from 1 and rows from 0: record 3 is row 2. An empty field or 0 gives -1, a row
    // that doesn't exist, and nothing is marked.
    const int row = std::max(Gui::ControlTextToIntDef(StartRecord, 0), 0) - 1;
    // Without a selection the character at the cursor counts, with a width of 1. For fixed width,
    // these columns of the picture are already the columns of the data.
    int column = Format->hasSelectedText() ? Format->selectionStart() : Format->cursorPosition();
    int width = std::max(Format->selectionLength(), 1);
    if (FormatTypeDelimited->isChecked()) {
        int first = 0;
        int last = 0;
        // With a delimiter, columns of the picture don't match columns of the data. They are first
        // turned into the range of fields they touch, and then into the place of these fields in
        // the actual line, which overwrites column and width.
        Utils::FieldRangeOfColumns(s(Format->text()), column, width, first, last);
        Utils::FieldSpanInLine(s(DataPreview->Line(row)), s(Delimiter->text()), ColonAsDelimiter->isChecked(), first,
                               last, column, width);
    }
    // Keeps at least one character marked, even if the field found has no width.
    DataPreview->Highlight(row, column, std::max(width, 1));
}

void TExternalDataFrame::ShowStartRecord() {
    // Here an empty field or 0 means the top row, unlike in HighlightField. The scrolling comes
    // first, and Highlight then keeps the top line that it finds.
    DataPreview->ScrollToRow(std::max(Gui::ControlTextToIntDef(StartRecord, 0), 1) - 1);
    HighlightField();
}

// The constructor neither scrolls nor marks anything. This waits until the frame is shown, when
// the preview has its size and can scroll to the record.
void TExternalDataFrame::showEvent(QShowEvent *event) {
    QWidget::showEvent(event);
    ShowStartRecord();
}

void TExternalDataFrame::ShowDescription(bool show) {
    if (show) { // the form moves left until both have room
        // The room for form and description side by side: a form of 700 and a window of 480 need
        // 1180 pixels.
        const QSize both(form_->frameSize().width() + DescriptionWindow->width(), form_->height());
        form_->move(Gui::FitIntoWorkArea(form_, {form_->pos(), both}).topLeft());
        // Called here as well, since a form that already has the room doesn't move and gets no
        // moveEvent.
        PlaceDescriptionWindow();
    }
    DescriptionWindow->setVisible(show);
}

// Puts the window against the right edge of the form's frame and gives it the form's height. Its
// width is kept, so one that the user has chosen survives.
void TExternalDataFrame::PlaceDescriptionWindow() {
    DescriptionWindow->resize(DescriptionWindow->width(), form_->height());
    DescriptionWindow->PlaceAt(form_->y(), form_->x() + form_->frameSize().width());
}

// Releasing the button raises toggled and so runs ShowDescription(false). Without it the button
// would stay pressed, and the next click would hide a closed window instead of opening it.
void TExternalDataFrame::OnLogViewClosed() { FormatDescriptionButton->setChecked(false); }
