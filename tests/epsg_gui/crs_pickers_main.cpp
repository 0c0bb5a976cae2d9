/*
 * Takes the EPSG database out of a survey file's reader and shows it in a window with two tabs,
 * one for each picker, both set to the projected CRS of the file. main owns the database and the
 * form gets a raw pointer to it, so the database is declared first and outlives the form. The exit
 * code is 2 for wrong arguments, 1 for a file that cannot be read, and otherwise that of the event
 * loop.
 */
#include "epsg/entities/epsg_entities.h"
#include "epsg_gui/pickers/crs_selection_frame.h"
#include "epsg_gui/pickers/multi_crs_selection_frame.h"
#include "foundation/files/paths.h"
#include "gui/base/application.h"
#include "gui/base/forms.h"
#include "gui/base/message_boxes.h"
#include "gui/base/qt_ui_services.h"
#include "p1/reader/p1_reader.h"
#include "project/reader_parms.h"

#include <iostream>

#include <QCloseEvent>
#include <QPushButton>
#include <QTabWidget>
#include <QVBoxLayout>

// Both CRS pickers on the database of a survey file, to try them by hand:  crs_pickers FILE [DATABASES_FOLDER]

namespace {

using namespace Domain::EPSG;

// Any of the entities may be null, for instance where no shift is chosen, and is then listed as
// "none". Labels that begin with a line break start a new group.
std::string Describe(const Domain::MultiCRSSelectionEPSGParms &selection) {
    std::string text;
    const auto add = [&text](const std::string &label, const Entity *entity) {
        text += label + ": " + (entity ? entity->GetCodeAndName(" ") : "none") + "\n";
    };
    add("Input CRS", selection.InputCRS);
    add("Its base", selection.InputGeogCRS);
    add("To WGS 84", selection.InputWGS84Op);
    add("\nOutput CRS", selection.OutputCRS);
    add("Its base", selection.OutputGeogCRS);
    add("To WGS 84", selection.OutputWGS84Op);
    for (const CoordOp *operation : selection.Operations) {
        add("\nApplied", operation);
    }
    return text + "\nEPSG version: " + selection.ReferenceDBVersion.version;
}

class PickersForm : public QTabWidget {
  public:
    PickersForm(const std::string &databasesFolder, EPSG_DB *database, int crsCode)
        : picker_(new Gui::TCRSSelectionFrame(databasesFolder, &mediator_)) {
        picker_->Setup(database, 0, Domain::EPSGDatabaseKind::Working);
        picker_->SelectCRS(crsCode);
        AddPage("CRS Picker", {picker_});

        auto *multi = new Gui::TMultiCRSSelectionFrame({}, databasesFolder, nullptr);
        multi->SetDatabase(database);
        multi->SetInputCRS(crsCode);
        auto *button = new QPushButton("Get Selection");
        // The frame is the context of the connection, so the slot goes when the frame does. On
        // failure the message holds the reason and the selection is not used.
        connect(button, &QPushButton::clicked, multi, [multi] {
            Domain::MultiCRSSelectionEPSGParms selection;
            if (std::string message; multi->GetEPSGSelection(selection, message)) {
                Gui::ShowInformationBox(Describe(selection));
            } else {
                Gui::ShowWarningBox(message);
            }
        });
        AddPage("Multi-CRS Picker", {multi, button});
        resize(940, 620);
    }

  protected:
    void closeEvent(QCloseEvent *event) override {
        // The order matters: the picker's own edits are settled first, and if that is refused, no
        // other window is closed.
        event->setAccepted(picker_->IsUnchanged() && Gui::CloseOwnedForms(this));
    }

  private:
    void AddPage(const char *caption, std::initializer_list<QWidget *> controls) {
        auto *layout = new QVBoxLayout(widget(addTab(new QWidget, caption)));
        for (QWidget *control : controls) {
            layout->addWidget(control);
        }
    }

    // Must stay ahead of picker_, whose initialiser takes its address.
    Gui::CRSManagerMediator mediator_{this};
    Gui::TCRSSelectionFrame *picker_;
};

} // namespace

int main(int argc, char **argv) {
    Gui::Application application(argc, argv);
    const Gui::QtUiServices services;
    if (argc < 2 || argc > 3 || argv[1][0] == '-') {
        std::cerr << "Usage: crs_pickers FILE [DATABASES_FOLDER]\n";
        return 2;
    }
    const Domain::P1ReaderParms parms = {.DatabasesFolder = argc > 2 ? argv[2] : Utils::GetDefaultDatabasesFolder()};
    const auto reader = Domain::OpenP1Reader(parms, argv[1]);
    if (!reader || reader->Failed()) {
        std::cerr << (reader ? reader->ErrorText() : std::string(argv[1]) + " is no survey file") << '\n';
        return 1;
    }
    // The database leaves the reader here, but the reader must live on for the next line, which
    // asks it for the CRS code.
    const std::shared_ptr<EPSG_DB> database = reader->ReleaseEPSGDB();
    PickersForm form(parms.DatabasesFolder, database.get(), reader->GetProjectedCRSCode());
    form.show();
    return Gui::Application::exec();
}
