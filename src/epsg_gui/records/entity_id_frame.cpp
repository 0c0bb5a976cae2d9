/*
 * Shows a record's code, integrity state and deprecation in one row. Refresh fills the row and
 * remembers type and code, which the report button reads when it is clicked to open the error
 * details.
 */
#include "epsg_gui/records/entity_id_frame.h"

#include "epsg_gui/lists/entity_list_model.h"
#include "epsg_gui/records/integrity_check_details_form.h"
#include "gui/base/forms.h"
#include "gui/base/named.h"
#include "gui/controls/tag_combo.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>

namespace Gui {

TEntityIDFrame::TEntityIDFrame(EPSG_DB &database)
    : EPSGCode(Named<QLabel>("EPSGCode")), IntegrityStatus(Named<QLabel>("IntegrityStatus")),
      ReportIntegrityErrors(Named<QPushButton>("ReportIntegrityErrors", "Report")),
      Deprecated(Named<YesNoCombo>("Deprecated")), database_(&database), deprecatedLabel_(new QLabel("Deprecated:")) {
    EPSGCode->setTextInteractionFlags(Qt::TextSelectableByMouse);
    ReportIntegrityErrors->setToolTip("Integrity error details");
    // In a dialog an auto-default button could be pressed by Enter in another field.
    ReportIntegrityErrors->setAutoDefault(false);
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(EPSGCode);
    layout->addWidget(IntegrityStatus);
    layout->addWidget(ReportIntegrityErrors);
    layout->addStretch(1);
    layout->addWidget(deprecatedLabel_);
    layout->addWidget(Deprecated);

    // Type and code are read at the click, so the report is about the record last given to
    // Refresh.
    connect(ReportIntegrityErrors, &QPushButton::clicked, this, [this] {
        if (database_) {
            auto *form = new TIntegrityCheckDetailsForm(this, *database_.Get(), type_, code_);
            // Turns a point inside this frame into an offset from the window: with the window at
            // (300, 200) and the point at (340, 290) on screen, the offset is (40, 90).
            const QPoint corner = mapToGlobal(QPoint(20, 20)) - window()->pos();
            PlaceFormRelativeTo(form, window(), corner.x(), corner.y());
            form->show();
        }
    });
}

void TEntityIDFrame::Refresh(const EPSG::Entity &entity) {
    type_ = entity.GetEntityType();
    code_ = entity.GetCode();
    EPSGCode->setNum(code_);
    const EPSG::IntegrityStatus status = entity.GetIntegrityStatus();
    const bool hasErrors = status == EPSG::IntegrityStatus::HasErrors;
    // Any other status shows neither icon nor button; the tooltip set below then stays unseen with
    // its hidden label.
    const bool hasPicture = hasErrors || status == EPSG::IntegrityStatus::MatchesReference;
    IntegrityStatus->setPixmap(hasPicture ? IntegrityIcon(status).pixmap(20) : QPixmap());
    IntegrityStatus->setToolTip(hasErrors ? "Has integrity errors" : "Matches the EPSG database");
    IntegrityStatus->setVisible(hasPicture);
    ReportIntegrityErrors->setVisible(hasErrors);
    // Starts from a default palette, so the red of a deprecated record doesn't stay when the next
    // one isn't deprecated.
    QPalette colours;
    if (entity.metaData.deprecated) {
        colours.setColor(QPalette::WindowText, Qt::red);
    }
    deprecatedLabel_->setPalette(colours);
}

void TEntityIDFrame::HideDeprecated() {
    deprecatedLabel_->hide();
    Deprecated->hide();
}

} // namespace Gui
