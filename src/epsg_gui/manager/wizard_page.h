#pragma once

#include "epsg/manager/epsg_options.h"
#include "epsg_gui/manager/manager_page.h"

#include <string>
#include <string_view>
#include <vector>

class QBoxLayout;
class QLineEdit;
class QPlainTextEdit;
class QPushButton;
class QStackedWidget;

namespace Gui {

class TEntityMetaFrame;
class TEPSG_EntitySelectionFrame;

/// What is chosen on a line, for the options of something new. The source keeps its label.
void TakeChoice(const TEPSG_EntitySelectionFrame *row, EPSG::EntitySource &source);

/// The last step for anything new: where it applies, what it is for, and its metadata.
class GeneralInfoPanel : public QWidget {
  public:
    GeneralInfoPanel(const std::string &name, int labelWidth);

    void Reset(const DatabaseSet &databases);
    void WriteTo(EPSG::EntitySource &extent, std::string &scope, EPSG::EntityMetaData &metaData) const;

    TEPSG_EntitySelectionFrame *Extent;
    QPlainTextEdit *Scope;
    TEntityMetaFrame *MetaFrame;
};

/// A page that creates something in a few steps. The first one has the name, the last one's button creates.
class WizardPage : public ManagerPage {
  public:
    int GetStep() const;

    QLabel *TitleLabel;
    DatabaseGroup *CreateIn;
    QLineEdit *Name;
    QPushButton *BackButton;
    QPushButton *NextButton;
    QPushButton *CancelButton;

  protected:
    /// `title` is "CRS" or "Transformation", `noun` the same inside a sentence.
    WizardPage(const ManagerContext &context, EntityType type, std::string title, std::string noun);

    void AddStep(std::string_view title, QWidget *panel);
    /// Makes a panel of its own.
    QBoxLayout *AddStep(std::string_view title);
    EPSG_DB *GetTarget() const { return CreateIn->GetSelectedDB(); }
    /// As when the window opens.
    void Reset();

    virtual void ResetControls() = 0;
    virtual bool UsesStep(int) const { return true; }
    /// False with the manager's error text.
    virtual bool Save(EPSG_DB &target) = 0;

  private:
    void ShowStep(int step);
    void Move(int direction);
    void Next();
    bool HasName() const;
    bool AcceptsName() const;
    void Create();

    EntityType type_;
    std::string title_;
    std::string noun_;
    QStackedWidget *steps_;
    std::vector<std::string> stepTitles_;
};

} // namespace Gui
