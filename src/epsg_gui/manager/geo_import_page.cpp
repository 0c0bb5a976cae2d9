/*
 * Lets the user pick a geodetic parameter file, edit the names read from it and import it into a
 * chosen database. A path arrives through the file dialog or by typing, and both ways end in
 * ReadNames, which also remembers the path it read. Import takes the path and the names from the
 * controls as they stand at that moment, so edits made after reading are what the manager
 * receives. Reading needs a lookup database, while importing needs only the selected target.
 */
#include "epsg_gui/manager/geo_import_page.h"

#include "epsg/manager/crs_manager.h"
#include "epsg_gui/lists/detail_buttons.h"
#include "epsg_gui/pickers/entity_selection_frame.h"
#include "gui/base/control_values.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "project/project_paths.h"

#include <QLineEdit>
#include <QPushButton>
#include <QToolButton>
#include <QVBoxLayout>

namespace Gui {

GeoImportPage::GeoImportPage(const ManagerContext &context)
    : ManagerPage(context),
      To(new DatabaseGroup("ImportGeoDB", "Import To:", DatabaseSelector::Style::Target, context.databases)),
      ImportGeoPath(Named<QLineEdit>("ImportGeoPath")),
      ImportGeoOpenFileButton(MakeDetailsButton("ImportGeoOpenFileButton")),
      GeographicCRSName(Named<QLineEdit>("GeographicCRSName")), ProjectedCRSName(Named<QLineEdit>("ProjectedCRSName")),
      TransformationName(Named<QLineEdit>("TransformationName")), EllipsoidName(Named<QLineEdit>("EllipsoidName")),
      ImportGeoImportButton(Named<QPushButton>("ImportGeoImportButton", "Import")) {
    ImportGeoOpenFileButton->setToolTip("Choose the file");
    QWidget *pathRow = MakeLabelledRow("Geo File:", 0, ImportGeoPath);
    pathRow->layout()->addWidget(ImportGeoOpenFileButton);

    auto *items = new QGroupBox("Items To Import");
    auto *names = new QVBoxLayout(items);
    names->addWidget(MakeLabelledRow("Geographic CRS Name:", LabelWidth(), GeographicCRSName));
    names->addWidget(MakeLabelledRow("Projected CRS Name:", LabelWidth(), ProjectedCRSName));
    names->addWidget(MakeLabelledRow("Transformation Name:", LabelWidth(), TransformationName));
    names->addWidget(MakeLabelledRow("Ellipsoid Name:", LabelWidth(), EllipsoidName));
    names->addWidget(ImportGeoImportButton, 0, Qt::AlignRight);

    auto *layout = new QVBoxLayout(this);
    layout->addWidget(To);
    layout->addWidget(pathRow);
    layout->addWidget(items);
    layout->addStretch(1);

    connect(ImportGeoOpenFileButton, &QToolButton::clicked, this, &GeoImportPage::ChooseFile);
    connect(ImportGeoImportButton, &QPushButton::clicked, this, &GeoImportPage::Import);
    // Else a typed path would be imported under the names of the file before.
    connect(ImportGeoPath, &QLineEdit::editingFinished, this, [this] {
        // The signal also fires when the field merely loses focus or Return is pressed. Comparing
        // with the path read last keeps names the user has edited from being overwritten: tabbing
        // through an unchanged path does nothing, while a changed one fills the names again.
        if (context_.GetLookupDB() && ControlTextTrimmed(ImportGeoPath) != namedPath_) {
            ReadNames();
        }
    });
}

void GeoImportPage::ChooseFile() {
    std::string path = ControlTextTrimmed(ImportGeoPath);
    const FileDialogParms parms = {.Title = "Import Geo File",
                                   .DefaultFolder = App::GetProjectsFolder(),
                                   .Filter = "Geodetic parameter files|*.geo|All files|*.*|"};
    // The database is asked for after the dialog has closed, because the window may have finished
    // meanwhile and left the context without databases. Swapping the two conditions would test the
    // state from before the question.
    if (!ShowOpenFileDialog(parms, path) || !context_.GetLookupDB()) {
        return;
    }
    // Setting the text from code doesn't emit editingFinished, so the names have to be read
    // explicitly below.
    ImportGeoPath->setText(q(path));
    if (!ReadNames()) {
        ShowWarningBox("Unable to read file:\n\n" + path);
    }
}

bool GeoImportPage::ReadNames() {
    // Remembered even when reading fails, so that leaving the field again doesn't repeat the
    // attempt for the same path. As `names` starts out fresh on each call, the names of an earlier
    // file can't stay in the fields either.
    namedPath_ = ControlTextTrimmed(ImportGeoPath);
    Domain::GeodeticNames names;
    const bool isRead = context_.manager.ReadGeoFileSummary(namedPath_, names);
    GeographicCRSName->setText(q(names.geographicCRS));
    ProjectedCRSName->setText(q(names.projectedCRS));
    TransformationName->setText(q(names.transformation));
    EllipsoidName->setText(q(names.ellipsoid));
    return isRead;
}

void GeoImportPage::Import() {
    EPSG_DB *target = To->GetSelectedDB();
    if (!target) {
        ShowWarningBox("No database found, please check the database settings");
        return;
    }
    const std::string path = ControlTextTrimmed(ImportGeoPath);
    Domain::GeodeticNames names;
    names.geographicCRS = ControlTextTrimmed(GeographicCRSName);
    names.projectedCRS = ControlTextTrimmed(ProjectedCRSName);
    names.transformation = ControlTextTrimmed(TransformationName);
    names.ellipsoid = ControlTextTrimmed(EllipsoidName);
    std::string errorText;
    if (context_.Try([&] { return context_.manager.ImportGeoFile(*target, path, names); }, errorText)) {
        ShowInformationBox("Geo file successfully imported\n\n" + path);
    } else {
        // The reason may begin with the path, which the message already shows. With path "a.geo",
        // the reason "a.geo: no datum" is cut to "no datum"; a reason without that prefix is shown
        // whole.
        const std::string repeated = path + ": ";
        ShowErrorBox("Unable to import geo file\n\n" + path + "\n\n" +
                     errorText.substr(errorText.starts_with(repeated) ? repeated.size() : 0));
    }
}

} // namespace Gui
