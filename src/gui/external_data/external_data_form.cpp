/*
 * Wraps the frame with the input fields in a dialog with OK and Cancel. The frame does the work:
 * it holds the values, judges them when OK is pressed, and is told of each move and resize.
 */
#include "gui/external_data/external_data_form.h"

#include "gui/base/forms.h"
#include "gui/base/ok_cancel.h"
#include "gui/base/text.h"
#include "gui/external_data/external_data_frame.h"

#include <QPushButton>
#include <QVBoxLayout>

TExternalDataForm::TExternalDataForm(QWidget *owner, const std::string &defaultFolder, const Domain::ExdatParms &parms,
                                     const std::string &caption)
    : QDialog(owner), Frame(new TExternalDataFrame(this, defaultFolder, parms)) {
    setObjectName("ExternalDataForm");
    setWindowTitle(q(caption));
    auto *column = new QVBoxLayout(this);
    column->addWidget(Frame, 1);
    column->addWidget(Gui::MakeOkCancel(this));
    resize(684, 611);
    Gui::CentreFormOver(this, owner, 0, 0);
    Frame->BrowseButton->setFocus();
}

Domain::ExdatParms TExternalDataForm::GetExdatParms() const { return Frame->GetExdatParms(); }

void TExternalDataForm::accept() {
    if (Frame->Validate()) {
        QDialog::accept();
    }
}

// The description is a window of its own and doesn't travel with the dialog, so it is placed anew
// here and in resizeEvent.
void TExternalDataForm::moveEvent(QMoveEvent *event) {
    QDialog::moveEvent(event);
    Frame->PlaceDescriptionWindow();
}

void TExternalDataForm::resizeEvent(QResizeEvent *event) {
    QDialog::resizeEvent(event);
    Frame->PlaceDescriptionWindow();
}
