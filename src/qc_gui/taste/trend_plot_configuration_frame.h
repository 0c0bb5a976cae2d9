#pragma once

#include "qc/acceptance/taste_config.h"
#include "qc/acceptance/taste_content.h"

#include <QWidget>

class QLayout;

namespace Gui {

class StatusPanels;
class VirtualList;

/// Which trends of one QC type are plotted, and in which order: each is one series of a node, a pair or a streamer.
/// It opens with the set that was last loaded or saved.
class TTrendPlotConfigurationFrame : public QWidget {
  public:
    /// It offers the plots of the node configuration `configName`, which come with the content.
    TTrendPlotConfigurationFrame(std::string configName, std::string qcParmsDbPath, Domain::QCType type,
                                 Domain::TrendContent content);

    Domain::QCType GetQCType() const { return qcType_; }
    const std::vector<std::string> &GetConfigItems() const { return configItems_; }
    /// Offers to save changes. False when the caller shouldn't go on.
    bool CheckSaved();

    VirtualList *AvailablePlotsList;
    VirtualList *SeriesList;
    VirtualList *ConfigList;
    StatusPanels *StatusBar;

  private:
    QLayout *MakeButtons();
    void AddCommands();
    void LoadAvailablePlots();
    void ShowAvailablePlots(std::vector<std::string> plots);
    void ReadConfiguration();
    void ShowConfig(bool saved);
    void Include();
    void Exclude();
    void Move(int step);
    std::string DialogCaption() const;
    void LoadConfigSet(bool ask);
    bool SaveConfigSet(bool saveAs);
    bool MakeCurrent();

    const Domain::QCType qcType_;
    const std::string qcParmsDbPath_;
    std::string configName_;
    Domain::TasteConfig tasteConfig_;
    std::string setName_;
    std::string readName_; ///< of the stored set that was read, and so may be replaced unasked; else empty
    std::vector<std::string> availablePlots_;
    const std::vector<std::string> series_;
    std::vector<std::string> configItems_;
    bool saved_ = true;
};

} // namespace Gui
