#pragma once

#include "epsg_gui/manager/wizard_page.h"

class QRadioButton;
class QToolButton;

namespace Gui {

class EntityCombo;
class ParameterGrid;
struct Picked;

/// "Create Transformation": between two CRSs of the target database, by a method with its values or by a chain of its
/// operations. `CRSManager` checks them.
class NewTransformationWizard : public WizardPage {
  public:
    explicit NewTransformationWizard(const ManagerContext &context);

    void Refresh() override;
    EPSG::TransformationOptions GetTransformationOptions() const;
    /// Chooses the CRSs that a transformation is wanted for. A working database gets those that it lacks.
    void SetEnds(const Picked &source, const Picked &target);

    QRadioButton *TransformationTypeTrans;
    QRadioButton *TransformationTypeConcat;
    TEPSG_EntitySelectionFrame *SourceCRS;
    TEPSG_EntitySelectionFrame *TargetCRS;
    TEPSG_EntitySelectionFrame *Method;
    QWidget *TransformationStepPanel;
    EntityCombo *TransformationStep;
    QToolButton *TransformationAddStepBtn;
    QToolButton *TransformationDeleteStepBtn;
    QToolButton *TransformationStepBtn;
    ParameterGrid *Parameters;
    GeneralInfoPanel *Info;

  private:
    void AddDetailsStep();
    bool IsConcatenated() const;
    void ReloadSteps();
    void SetSteps(EntitySummaries steps);
    void AppendStep();
    void DeleteLastStep();
    void ResetControls() override;
    bool Save(EPSG_DB &target) override;
};

} // namespace Gui
