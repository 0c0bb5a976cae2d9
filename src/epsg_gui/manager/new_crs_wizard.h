#pragma once

#include "epsg_gui/manager/wizard_page.h"

class QCheckBox;

namespace Gui {

class ParameterGrid;
class TagCombo;

/// "Create CRS": a name, a kind and its parts, for a projected CRS maybe a new projection. `CRSManager` checks them.
class NewCRSWizard : public WizardPage {
  public:
    explicit NewCRSWizard(const ManagerContext &context);

    void Refresh() override;
    EPSG::CRSOptions GetCRSOptions() const;

    TagCombo *CRSType; ///< its tags are `CRSKind`s
    TEPSG_EntitySelectionFrame *HCompoundCRS;
    TEPSG_EntitySelectionFrame *VCompoundCRS;
    TEPSG_EntitySelectionFrame *GeodeticDatum;
    TEPSG_EntitySelectionFrame *VerticalDatum;
    TEPSG_EntitySelectionFrame *EngineeringDatum;
    TEPSG_EntitySelectionFrame *BaseGeographicCRS;
    TEPSG_EntitySelectionFrame *Projection;
    QCheckBox *NewProjection;
    TEPSG_EntitySelectionFrame *CoordinateSystem; ///< of the target database, as the method
    QLineEdit *CRSProjectionName;
    TEPSG_EntitySelectionFrame *CRSProjectionMethod;
    ParameterGrid *CRSProjectionMethodParameters;
    GeneralInfoPanel *ProjectionInfo;
    GeneralInfoPanel *CRSInfo;

  private:
    /// A line of the first step: for which kinds it is shown, what it lists, and where its choice goes.
    struct Part {
        TEPSG_EntitySelectionFrame *row;
        std::vector<EPSG::CRSKind> kinds;
        CannedFilter filter;
        EPSG::EntitySource EPSG::CRSOptions::*option;
    };

    void AddDetailsStep();
    void AddProjectionSteps();
    EPSG::CRSKind GetKind() const;
    bool HasPart(const Part &part) const;
    void ResetControls() override;
    bool UsesStep(int step) const override;
    bool Save(EPSG_DB &target) override;

    std::vector<Part> parts_;
    QWidget *legend_;
};

} // namespace Gui
