/*
 * Lets the user put together an ordered list of trends, made of plot names joined with series
 * names, and keeps it as a named set. The buttons and popup commands change configItems_ and then
 * call ShowConfig, which redraws the list and notes whether it still equals what is stored.
 * LoadConfigSet and SaveConfigSet exchange the list with tasteConfig_; they change setName_ and
 * readName_ after the database call has succeeded, so a failure leaves the state as it was.
 */
#include "qc_gui/taste/trend_plot_configuration_frame.h"

#include "foundation/text/string_utils.h"
#include "gui/base/icons.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/controls/popup_commands.h"
#include "gui/controls/status_panels.h"
#include "gui/controls/virtual_list.h"
#include "qc/acceptance/taste_names.h"
#include "qc/store/qc_series.h"
#include "qc_gui/taste/named_sets.h"

#include <algorithm>
#include <ranges>

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

using Domain::QCType;

namespace Gui {

namespace {

using Domain::DefaultTasteSet;

constexpr const char *NamePrompt = "Select trend config set name";

// The texts are captured by reference, so the vector has to stay at its address as long as the
// list asks for cells; the constructor passes members. A row past the end gives an empty text,
// which covers the time between shrinking the vector and telling the list its new count.
VirtualList *MakeList(const char *name, const std::vector<std::string> &texts) {
    auto *list = Named<VirtualList>(name);
    list->AddColumn("", 0, 0);
    list->setHeaderHidden(true);
    list->SetMultiSelect(true);
    list->CellText = [&texts](int row, int) { return row < std::ssize(texts) ? texts[row] : std::string(); };
    return list;
}

} // namespace

// readName_ is taken from setName_, since content.setName has been moved from by then, and
// tasteConfig_ from the path member. Both rest on the order in which the class declares its
// members, so keep that order.
TTrendPlotConfigurationFrame::TTrendPlotConfigurationFrame(std::string configName, std::string qcParmsDbPath,
                                                           QCType type, Domain::TrendContent content)
    : StatusBar(Named<StatusPanels>("StatusBar", 2)), qcType_(type), qcParmsDbPath_(std::move(qcParmsDbPath)),
      configName_(std::move(configName)), tasteConfig_(qcParmsDbPath_), setName_(std::move(content.setName)),
      readName_(content.isStored ? setName_ : std::string()), series_(Domain::SeriesNamesForQCType(type)) {
    setObjectName(q(ProcessTypeName(type)) + "TTrendPlotConfigurationFrame");
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    auto *lists = new QGridLayout;
    lists->setContentsMargins(6, 6, 6, 0);
    layout->addLayout(lists, 1);
    layout->addWidget(StatusBar);
    StatusBar->setSizeGripEnabled(false);
    StatusBar->SetPanelWidth(0, 260);
    const auto addList = [lists](int column, const char *caption, VirtualList *list, int share) {
        lists->addWidget(new QLabel(caption), 0, column);
        lists->addWidget(list, 1, column);
        lists->setColumnStretch(column, share);
    };
    addList(0, "Available Plots:", AvailablePlotsList = MakeList("AvailablePlotsList", availablePlots_), 40);
    addList(1, "Series:", SeriesList = MakeList("SeriesList", series_), 20);
    lists->addLayout(MakeButtons(), 1, 2);
    addList(3, " Configuration:", ConfigList = MakeList("ConfigList", configItems_), 40);
    SeriesList->SetItemCount(static_cast<int>(series_.size()));
    AddCommands();

    configItems_ = std::move(content.items);
    ShowAvailablePlots(std::move(content.plots));
    // A named set that isn't stored, other than the default one, makes the user choose among the
    // stored sets at once. If nothing is chosen, the items that came with the content stay, and
    // the ShowConfig below shows them as saved.
    if (!content.isStored && setName_ != DefaultTasteSet) {
        LoadConfigSet(true);
    }
    ShowConfig(true);
}

QLayout *TTrendPlotConfigurationFrame::MakeButtons() {
    auto *column = new QVBoxLayout;
    const auto add = [this, column](const char *name, const char *caption, const char *hint, auto click) {
        auto *button = Named<QPushButton>(name, caption);
        button->setToolTip(hint);
        button->setFixedWidth(56);
        connect(button, &QPushButton::clicked, this, click);
        column->addWidget(button);
        return button;
    };
    column->addStretch();
    add("IncludeBtn", ">", "Include", [this] { Include(); });
    add("ExcludeBtn", "<", "Remove", [this] { Exclude(); });
    add("ExcludeAllBtn", "<<", "Remove All", [this] {
        configItems_.clear();
        ShowConfig(false);
    });
    column->addSpacing(16);
    add("UpBtn", "", "Move selected items up", [this] { Move(-1); })->setIcon(Icon("up"));
    add("DownBtn", "", "Move selected items down", [this] { Move(1); })->setIcon(Icon("down"));
    column->addStretch();
    return column;
}

void TTrendPlotConfigurationFrame::AddCommands() {
    PopupCommands available(AvailablePlotsList, "PopupMenuAvailable");
    if (Domain::HasPlotConfigs(qcType_)) {
        available.Add("ReadConfiguration", "Read " + Domain::AcceptanceTestTypeName(qcType_) + " configuration",
                      [this] { ReadConfiguration(); });
        available.AddSeparator();
    }
    available.Add(
        "SelectAll", "Select All", [this] { AvailablePlotsList->SelectAll(); }, QKeySequence::SelectAll);

    PopupCommands config(ConfigList, "PopupMenuConfig");
    config.Add("Load", "Load Plot Configuration", [this] {
        if (CheckSaved()) {
            LoadConfigSet(true);
        }
    });
    config.Add("Save", "Save Plot Configuration", [this] { SaveConfigSet(false); });
    config.Add("SaveAs", "Save Plot Configuration As", [this] { SaveConfigSet(true); });
    config.AddSeparator();
    config.Add(
        "SelectAll", "Select All", [this] { ConfigList->SelectAll(); }, QKeySequence::SelectAll);
    config.Add(
        "Delete", "Delete", [this] { Exclude(); }, QKeySequence::Delete);
}

void TTrendPlotConfigurationFrame::LoadAvailablePlots() {
    ShowAvailablePlots(Domain::ReadPlotNames(qcType_, qcParmsDbPath_, configName_));
}

void TTrendPlotConfigurationFrame::ShowAvailablePlots(std::vector<std::string> plots) {
    availablePlots_ = std::move(plots);
    AvailablePlotsList->SetItemCount(static_cast<int>(availablePlots_.size()));
    StatusBar->SetPanelText(1, availablePlots_.empty()
                                   ? "No plots yet: run the check on the lines, then open this window again."
                                   : "Select plots and series, press >, then the Trends button of this page.");
}

void TTrendPlotConfigurationFrame::ReadConfiguration() {
    const std::string name =
        ChooseName(window(), "Read " + Domain::AcceptanceTestTypeName(qcType_) + " plot configuration",
                   "Configuration name", Domain::ReadPlotConfigNames(qcType_, qcParmsDbPath_));
    if (!name.empty()) {
        configName_ = name;
    }
    LoadAvailablePlots();
}

// Follows each change to the list. The selection goes by row number and could point at other items
// after a change, so it is dropped; Move sets it again afterwards.
void TTrendPlotConfigurationFrame::ShowConfig(bool saved) {
    saved_ = saved;
    ConfigList->ResizeItemCount(static_cast<int>(configItems_.size()));
    ConfigList->ClearSelection();
    ConfigList->Refresh();
    StatusBar->SetPanelText(0, "Plot Configuration: " + setName_);
}

// Adds each selected plot with each selected series, plot by plot: plots A and B with series 1 and
// 2 give A with 1, A with 2, B with 1, B with 2. Combinations already listed don't appear twice.
void TTrendPlotConfigurationFrame::Include() {
    for (const int plot : AvailablePlotsList->GetSelectedIndexes()) {
        for (const int series : SeriesList->GetSelectedIndexes()) {
            configItems_.push_back(Domain::TrendItemName(availablePlots_[plot], series_[series]));
        }
    }
    Utils::RemoveDuplicates(configItems_);
    ShowConfig(false);
    ConfigList->scrollToBottom();
}

void TTrendPlotConfigurationFrame::Exclude() {
    const std::vector<int> selected = ConfigList->GetSelectedIndexes();
    // From the last item to the first, because erasing shifts what follows: with 1 and 3 selected,
    // erasing 1 first would put the old item 3 at index 2. This needs the indexes in ascending
    // order.
    for (const int item : selected | std::views::reverse) {
        configItems_.erase(configItems_.begin() + item);
    }
    ShowConfig(false);
}

// Swaps each selected item with its neighbour, starting with the one that leads in the direction
// of the move. Moving 1 and 2 of A B C D up gives B A C D, then B C A D, and the selection becomes
// 0 and 1. For a move down the order is reversed, so that the lower item makes room first.
void TTrendPlotConfigurationFrame::Move(int step) {
    std::vector<int> selected = ConfigList->GetSelectedIndexes();
    if (step > 0) {
        std::ranges::reverse(selected);
    }
    // Testing the leading item is enough, as the others lie behind it. If it is at the edge,
    // nothing moves, even where a gap would leave room for the others.
    if (!selected.empty() && selected.front() + step >= 0 && selected.front() + step < std::ssize(configItems_)) {
        for (int &item : selected) {
            std::swap(configItems_[item], configItems_[item + step]);
            item += step;
        }
    }
    ShowConfig(false);
    ConfigList->SelectIndexes(selected, true);
}

// An unchanged list passes without a question. The save on offer is the plain one, which asks for
// a name if the set isn't stored yet.
bool TTrendPlotConfigurationFrame::CheckSaved() {
    return saved_ || OfferToSave(std::string(Domain::QCInfo(qcType_).caption) + " plot configuration",
                                 [this] { return SaveConfigSet(false); });
}

std::string TTrendPlotConfigurationFrame::DialogCaption() const {
    return std::string(ProcessTypeName(qcType_)) + " trend config set";
}

void TTrendPlotConfigurationFrame::LoadConfigSet(bool ask) {
    const std::string name =
        ask ? ChooseName(window(), DialogCaption(), NamePrompt, tasteConfig_.ReadTrendConfigSetNames(qcType_))
            : setName_;
    std::vector<std::string> items;
    if (name.empty()) {
        return;
    }
    if (!tasteConfig_.ReadTrendConfigItems(qcType_, name, items)) {
        if (ask) {
            WarnOfFailure("Unable to read plot configuration: " + name, tasteConfig_.LastError());
        }
        return;
    }
    setName_ = readName_ = name;
    configItems_ = std::move(items);
    LoadAvailablePlots();
    ShowConfig(true);
    if (ask) {
        MakeCurrent();
    }
}

bool TTrendPlotConfigurationFrame::SaveConfigSet(bool saveAs) {
    std::string name = setName_;
    // A set that isn't stored under its name has nothing to be saved over, so a plain Save then
    // asks for a name as Save As does.
    if (saveAs || !tasteConfig_.TrendConfigSetExists(qcType_, name)) {
        name = EnterName(window(), DialogCaption(), NamePrompt, DefaultTasteSet);
    }
    // The user is asked before another stored set is replaced. With A loaded, saving as A goes
    // ahead, and so does a new name C, but a stored B needs consent.
    if (name.empty() || (name != readName_ && tasteConfig_.TrendConfigSetExists(qcType_, name) &&
                         !MayReplaceSet("plot configuration", name))) {
        return false;
    }
    if (!tasteConfig_.SaveTrendConfigSet(qcType_, name, configItems_)) {
        return WarnOfFailure("Unable to save plot configuration: " + name, tasteConfig_.LastError());
    }
    setName_ = readName_ = name;
    ShowConfig(true);
    return MakeCurrent();
}

bool TTrendPlotConfigurationFrame::MakeCurrent() {
    return tasteConfig_.SetCurrentTrendConfigSet(qcType_, setName_) ||
           WarnOfFailure("Unable to make this the current plot configuration: " + setName_, tasteConfig_.LastError());
}

} // namespace Gui
