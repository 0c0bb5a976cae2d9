/*
 * Asks for a file's format in a modal dialog. Each radio button has its `DataFormat` as its id in
 * the button group, so the answer is the id of the checked button, turned back into the
 * enumeration. The widgets live as long as the dialog, so the caller can read both answers after
 * it has closed.
 */
#include "gui/file_list/format_selection_dialog.h"

#include "gui/base/named.h"
#include "gui/base/ok_cancel.h"
#include "gui/base/text.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QGroupBox>
#include <QLabel>
#include <QRadioButton>
#include <QVBoxLayout>

using Domain::DataFormat;
using Gui::Named;

TFormatSelectionDialog::TFormatSelectionDialog(QWidget *owner, const std::string &file)
    : QDialog(owner), FileFormatSelection(new QButtonGroup(this)),
      UseForAll(Named<QCheckBox>("UseForAll", "Use this format as the default for the rest of this session")) {
    setObjectName("FormatSelectionDialog");
    setWindowTitle("File Format Selection");

    auto *fileLabel = Named<QLabel>("FileLabel", q(file));
    fileLabel->setTextInteractionFlags(Qt::TextSelectableByMouse);
    fileLabel->setWordWrap(true);
    fileLabel->setIndent(fileLabel->fontMetrics().horizontalAdvance("xx"));

    auto *formats = new QGroupBox("File Format");
    auto *formatRows = new QVBoxLayout(formats);
    for (const DataFormat format : {DataFormat::P111, DataFormat::P190, DataFormat::SPS21, DataFormat::SPS10}) {
        auto *button = new QRadioButton(q(Domain::FileFormatName(format, false, true)));
        // One button is checked from the start, and the exclusive group keeps it so;
        // `checkedButton` below and `checkedId` later rely on it.
        button->setChecked(format == DataFormat::P190);
        // Without an explicit id the group would hand out negative ones of its own.
        FileFormatSelection->addButton(button, static_cast<int>(format));
        formatRows->addWidget(button);
    }

    auto *column = new QVBoxLayout(this);
    column->addWidget(new QLabel("Tarvomi was unable to determine the file format for the file:"));
    column->addWidget(fileLabel);
    column->addSpacing(8);
    column->addWidget(new QLabel("Please select the format from the options below."));
    column->addWidget(formats);
    column->addWidget(UseForAll);
    column->addStretch();
    column->addWidget(Gui::MakeOkCancel(this));
    FileFormatSelection->checkedButton()->setFocus();
}

DataFormat TFormatSelectionDialog::GetSelectedFormat() const {
    return static_cast<DataFormat>(FileFormatSelection->checkedId());
}

bool TFormatSelectionDialog::GetUseForAll() const { return UseForAll->isChecked(); }
