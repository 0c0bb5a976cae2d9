/*
 * Builds two rows that name a transformation's source and target CRS and let the user link them,
 * in opposite ways, to the input and output CRS. The combo boxes hold the state: the owner shows
 * an operation, then reads or sets the source's link, and signals carry a change over to the other
 * box.
 */
#include "epsg_gui/pickers/transformation_link_panel.h"

#include "epsg/entities/epsg_entities.h"
#include "epsg_gui/pickers/entity_selection_frame.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/controls/tag_combo.h"

#include <QBoxLayout>
#include <QLabel>

namespace Gui {

TransformationLinkPanel::TransformationLinkPanel(int labelWidth)
    : SourceCRSPanel(Named<QLabel>("SourceCRSPanel")), SourceCRSLink(Named<TagCombo>("SourceCRSLink")),
      TargetCRSPanel(Named<QLabel>("TargetCRSPanel")), TargetCRSLink(Named<TagCombo>("TargetCRSLink")) {
    setObjectName("TransformationLinkPanel");
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    const auto addRow = [&](const char *label, QLabel *end, TagCombo *link, TagCombo *other) {
        end->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
        end->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
        end->setMargin(2);
        link->SetItems({"Input CRS", "Output CRS"});
        link->DisableWheel();
        // Index 0 here makes 1 on the other side, and 1 makes 0. The two boxes drive one another,
        // but the echo asks for an index that is already set, so QComboBox emits no further signal
        // and the exchange ends.
        connect(link, &QComboBox::currentIndexChanged, other, [other](int index) { other->SetItemIndex(1 - index); });
        QWidget *row = MakeLabelledRow(label, labelWidth, end);
        row->layout()->addWidget(new QLabel("  Link to:"));
        row->layout()->addWidget(link);
        layout->addWidget(row);
    };
    addRow("Source CRS:", SourceCRSPanel, SourceCRSLink, TargetCRSLink);
    addRow("Target CRS:", TargetCRSPanel, TargetCRSLink, SourceCRSLink);
    SetSourceLinksToOutput(false);
}

// Either CRS pointer may be null; the code is then shown without a name.
void TransformationLinkPanel::ShowEnds(const EPSG::CoordOp &operation) {
    const auto text = [](int code, const EPSG::CoordRefSys *crs) {
        return q(std::to_string(code) + "  " + (crs ? crs->name : ""));
    };
    SourceCRSPanel->setText(text(operation.sourceCRSCode, operation.sourceCRS));
    TargetCRSPanel->setText(text(operation.targetCRSCode, operation.targetCRS));
}

bool TransformationLinkPanel::SourceLinksToOutput() const { return SourceCRSLink->GetItemIndex() == 1; }

void TransformationLinkPanel::SetSourceLinksToOutput(bool toOutput) { SourceCRSLink->SetItemIndex(toOutput ? 1 : 0); }

} // namespace Gui
