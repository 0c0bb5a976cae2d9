/*
 * Runs the shared frame of a page that creates something in steps: a heading, the choice of the
 * target database, a stack of panels and the Back, Next and Cancel buttons. A derived page adds
 * its panels with `AddStep` and supplies `ResetControls` and `Save`. Next checks the name on step
 * 0, moves on through the steps in use, and on the last one calls `Create`. That saves to the
 * selected target, then either resets the page or goes back to step 0 with the error. `Reset` and
 * `ShowStep` need the steps to be there already.
 */
#include "epsg_gui/manager/wizard_page.h"

#include "epsg/database/epsg_db.h"
#include "epsg_gui/pickers/entity_selection_frame.h"
#include "epsg_gui/records/entity_meta_frame.h"
#include "gui/base/control_values.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"

#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QStackedWidget>
#include <QToolButton>

namespace Gui {

// Code and database are taken together, as a user code identifies an entity only within its own
// database.
void TakeChoice(const TEPSG_EntitySelectionFrame *row, EPSG::EntitySource &source) {
    source.code = row->GetSelectedCode();
    source.database = row->GetDatabase();
}

GeneralInfoPanel::GeneralInfoPanel(const std::string &name, int labelWidth)
    : Extent(new TEPSG_EntitySelectionFrame(name + "Extent", EntityType::Extent, "Extent:", labelWidth)),
      Scope(MakeMemo((name + "Scope").c_str(), 254)),
      MetaFrame(Named<TEntityMetaFrame>((name + "EntityMetaFrame").c_str())) {
    Extent->EntityDisplayButton->setToolTip("Extent Details");
    MetaFrame->HideChangeId();
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(MakeDatabaseLegend("InfoDBImagePanel"), 0, Qt::AlignRight);
    layout->addWidget(Extent);
    layout->addWidget(MakeLabelledRow("Scope:", labelWidth, Scope));
    layout->addWidget(MakeLabelledRow("", labelWidth, MetaFrame));
    layout->addStretch(1);
}

void GeneralInfoPanel::Reset(const DatabaseSet &databases) {
    Extent->SetDatabases(databases);
    Extent->SelectCode(0);
    Scope->clear();
    MetaFrame->Clear();
}

void GeneralInfoPanel::WriteTo(EPSG::EntitySource &extent, std::string &scope, EPSG::EntityMetaData &metaData) const {
    TakeChoice(Extent, extent);
    scope = s(Scope->toPlainText());
    MetaFrame->WriteTo(metaData);
}

// Members are initialized in the order of their declaration, so the widgets take their names from
// `title` before it is moved into `title_`. Declaring `title_` ahead of the widgets would leave
// them a moved-from string.
WizardPage::WizardPage(const ManagerContext &context, EntityType type, std::string title, std::string noun)
    : ManagerPage(context), TitleLabel(Named<QLabel>((title + "WizardLabel").c_str())),
      CreateIn(new DatabaseGroup((title + "CreationDBSelection").c_str(), "Create In:", DatabaseSelector::Style::Target,
                                 context.databases)),
      Name(Named<QLineEdit>((title + "Name").c_str())),
      BackButton(Named<QPushButton>((title + "WizardBackButton").c_str(), "<< Back")),
      NextButton(Named<QPushButton>((title + "WizardNextButton").c_str())),
      CancelButton(Named<QPushButton>((title + "WizardCancelButton").c_str(), "Cancel")), type_(type),
      title_(std::move(title)), noun_(std::move(noun)), steps_(new QStackedWidget) {
    QFont font = TitleLabel->font();
    font.setBold(true);
    font.setPointSizeF(font.pointSizeF() * 1.25);
    TitleLabel->setFont(font);
    // Next has no text yet: `ShowStep` sets it, since it depends on the step.
    NextButton->setDefault(true);

    auto *layout = new QVBoxLayout(this);
    auto *heading = new QHBoxLayout;
    layout->addLayout(heading);
    heading->addWidget(TitleLabel, 1);
    heading->addWidget(CreateIn);
    layout->addWidget(steps_, 1);
    auto *buttons = new QHBoxLayout;
    layout->addLayout(buttons);
    buttons->addStretch();
    for (QPushButton *button : {BackButton, NextButton, CancelButton}) {
        buttons->addWidget(button);
    }

    connect(CreateIn->Selector, &DatabaseSelector::Changed, this, [this] { Refresh(); });
    connect(BackButton, &QPushButton::clicked, this, [this] { Move(-1); });
    connect(NextButton, &QPushButton::clicked, this, &WizardPage::Next);
    connect(CancelButton, &QPushButton::clicked, this, &WizardPage::Reset);
}

// The title and the panel must get the same index, because `ShowStep` uses one number for both
// lists.
void WizardPage::AddStep(std::string_view title, QWidget *panel) {
    stepTitles_.emplace_back(title);
    steps_->addWidget(panel);
}

QBoxLayout *WizardPage::AddStep(std::string_view title) {
    auto *panel = new QWidget;
    AddStep(title, panel);
    auto *layout = new QVBoxLayout(panel);
    layout->setContentsMargins({});
    return layout;
}

int WizardPage::GetStep() const { return steps_->currentIndex(); }

// Prefers the working database and falls back to the user database where that can't be selected.
// It calls a pure virtual method, so the constructor of this class can't use it; a derived one
// can, once its steps and controls exist.
void WizardPage::Reset() {
    if (!CreateIn->SelectKind(EPSGDatabaseKind::Working)) {
        CreateIn->SelectKind(EPSGDatabaseKind::User);
    }
    Name->setText(q("new " + title_));
    ResetControls();
    ShowStep(0);
    Refresh();
}

// The step must exist, as the index into the titles isn't checked. With three steps, step 2 is the
// last: Back is enabled and Next reads "Create " with the title.
void WizardPage::ShowStep(int step) {
    steps_->setCurrentIndex(step);
    TitleLabel->setText(q("New " + title_ + " - " + stepTitles_[static_cast<std::size_t>(step)]));
    BackButton->setEnabled(step > 0);
    NextButton->setText(step == steps_->count() - 1 ? q("Create " + title_) : "Next >>");
}

// Passes over steps that the derived page doesn't use: if `UsesStep(2)` is false, Next leads from
// 1 to 3 and Back from 3 to 1. The loop has no bound of its own, so the first and the last step
// must be in use.
void WizardPage::Move(int direction) {
    int step = GetStep() + direction;
    while (!UsesStep(step)) {
        step += direction;
    }
    ShowStep(step);
}

// The name is checked only on leaving step 0. `HasName` comes first, so an empty name is never
// looked up.
void WizardPage::Next() {
    if (GetStep() == steps_->count() - 1) {
        Create();
    } else if (GetStep() > 0 || (HasName() && AcceptsName())) {
        Move(+1);
    }
}

bool WizardPage::HasName() const {
    if (ControlTextTrimmed(Name).empty()) {
        ShowWarningBox("Please enter a name for the new " + title_);
        return false;
    }
    return true;
}

// A name that exists already is no error, the user may keep it. Without a lookup database there
// are no namesakes and the name passes unasked.
bool WizardPage::AcceptsName() const {
    const std::string name = ControlTextTrimmed(Name);
    EntitySummaries namesakes;
    if (EPSG_DB *lookup = context_.GetLookupDB()) {
        lookup->GetDAO(type_)->GetSummaryList(namesakes, type_ == EntityType::CoordRefSys
                                                             ? EPSG::Filter(EPSG::FilterByExactCRSName(name))
                                                             : EPSG::FilterByExactCoordOpName(name));
    }
    return namesakes.empty() || ShowWarningBox("There is already a " + noun_ + " with the name \"" + name +
                                                   "\".\n\nDo you wish to continue?",
                                               App::MessageButtons::YesNo) == App::MessageResult::Yes;
}

void WizardPage::Create() {
    if (!HasName()) {
        return;
    }
    // Name and label are read before saving, because `Reset` puts the default name back before the
    // message is shown.
    const std::string name = ControlTextTrimmed(Name);
    const std::string label = DatabaseCaption(CreateIn->GetSelectedKind());
    // Shown as it stands when there is no target, since `Try` isn't called then.
    std::string errorText = "No database found, please check the database settings";
    if (GetTarget() && context_.Try([this] { return Save(*GetTarget()); }, errorText)) {
        Reset();
        ShowInformationBox("New " + noun_ + " \"" + name + "\" successfully created in " + label);
    } else {
        ShowStep(0);
        ShowErrorBox("Unable to create new " + noun_ + " in " + label + ", error message was:\n\n" + errorText);
    }
}

} // namespace Gui
