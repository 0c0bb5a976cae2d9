/*
 * Shows the integrity errors of one record in a dialog and lets the user copy the record again
 * from the reference database. The text is composed once, in the constructor. The record is kept
 * as type and code and looked up anew for each use, so that no pointer outlives a change of the
 * database. The same condition enables the reload button and is tested again at the click.
 */
#include "epsg_gui/records/integrity_check_details_form.h"

#include "epsg/database/epsg_db.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"

#include <QGridLayout>
#include <QPlainTextEdit>
#include <QPushButton>

namespace Gui {

namespace {

/// A CRS is marked for the errors of its parts too, and has none of its own then.
QStringList ErrorLines(const EPSG::Entity &entity) {
    QStringList lines;
    for (const std::string &error : entity.GetErrors()) {
        lines << q(error);
    }
    if (lines.empty()) {
        // Reached only if the entity lists no errors itself. A line then begins with the display
        // name of the part, followed by a colon and the error.
        std::vector<EPSG::IntegrityError> parts;
        entity.CollectIntegrityErrors(parts, 0);
        for (const EPSG::IntegrityError &part : parts) {
            for (const std::string &error : part.errors) {
                lines << q(part.summary.GetDisplayName(" ") + ": " + error);
            }
        }
        // Equal lines are kept once, for instance when one part is reported by two routes.
        lines.removeDuplicates();
    }
    return lines;
}

} // namespace

TIntegrityCheckDetailsForm::TIntegrityCheckDetailsForm(QWidget *owner, EPSG_DB &database, EntityType type, int code)
    : QDialog(owner), DetailsMemo(Named<QPlainTextEdit>("DetailsMemo")),
      ReloadButton(Named<QPushButton>("ReloadButton", "Reload From EPSG Reference Database")), database_(&database),
      type_(type), code_(code) {
    setObjectName("IntegrityCheckDetailsForm");
    // The dialog is freed by closing, so whoever opens it must not delete it or keep a plain
    // pointer to it.
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle(q("Integrity errors for " + std::string(EPSG::EntityTypeName(type)) + " " + std::to_string(code)));
    resize(780, 294);
    auto *closeButton = Named<QPushButton>("CloseButton", "&Close");
    auto *layout = new QGridLayout(this);
    layout->addWidget(DetailsMemo, 0, 0, 1, 2);
    layout->addWidget(ReloadButton, 1, 0, Qt::AlignLeft);
    layout->addWidget(closeButton, 1, 1, Qt::AlignRight);
    closeButton->setDefault(true);
    DetailsMemo->setReadOnly(true);
    if (const EPSG::Entity *entity = GetEntity()) {
        DetailsMemo->setPlainText(ErrorLines(*entity).join('\n'));
    }
    // GetEntity can give null, in which case the memo stays empty and CanReload is false.
    ReloadButton->setEnabled(CanReload());

    connect(closeButton, &QPushButton::clicked, this, &QWidget::close);
    connect(ReloadButton, &QPushButton::clicked, this, &TIntegrityCheckDetailsForm::Reload);
    // Closing the database closes the dialog too, which deletes it through the attribute set
    // above.
    database_.OnClosed = [this] { close(); };
}

EPSG::Entity *TIntegrityCheckDetailsForm::GetEntity() const {
    return database_ ? database_->GetDAO(type_)->GetEntity(code_) : nullptr;
}

// The entity test comes first because the checker is asked through it. It also proves that
// database_ is set, which the last operand dereferences.
bool TIntegrityCheckDetailsForm::CanReload() const {
    const EPSG::Entity *entity = GetEntity();
    return entity && entity->GetIntegrityChecker() && EPSG::IsEpsgCode(code_) && database_->IsWritable();
}

void TIntegrityCheckDetailsForm::Reload() {
    if (CanReload()) {
        // CanReload has just found the entity, so this lookup needs no null test of its own.
        GetEntity()->ReloadFromReference();
        database_->NotifyChanged(type_); // the check ran after the notices of the copy
    }
    // Looked up again after the reload instead of reusing an earlier pointer. The button goes off
    // whatever the outcome, so a window offers one attempt.
    const EPSG::Entity *entity = GetEntity();
    ReloadButton->setEnabled(false);
    if (entity && entity->GetIntegrityStatus() != EPSG::IntegrityStatus::MatchesReference) {
        ShowWarningBox("The record could not be reloaded. Copy the CRS or transformation that uses it from the EPSG DB "
                       "again, in the CRS Manager.");
    }
}

} // namespace Gui
