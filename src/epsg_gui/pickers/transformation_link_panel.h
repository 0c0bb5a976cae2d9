#pragma once

#include <QWidget>

class QLabel;

namespace Domain::EPSG {
class CoordOp;
}

namespace Gui {

class TagCombo;

/// Shows the two ends of a transformation that touches neither chosen CRS, and asks which stands for which.
class TransformationLinkPanel : public QWidget {
  public:
    explicit TransformationLinkPanel(int labelWidth);

    void ShowEnds(const Domain::EPSG::CoordOp &operation);
    bool SourceLinksToOutput() const;
    void SetSourceLinksToOutput(bool toOutput);

    QLabel *SourceCRSPanel;
    TagCombo *SourceCRSLink; ///< "Input CRS" or "Output CRS"
    QLabel *TargetCRSPanel;
    TagCombo *TargetCRSLink; ///< always the one that isn't chosen in `SourceCRSLink`
};

} // namespace Gui
