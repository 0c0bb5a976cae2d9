#pragma once

#include "gui/multiplot/records.h"

#include <map>
#include <string>

namespace Gui {

/// Keeps each plot's scale, series and overlays in a file, for the next window with plots of the same names. Shows no
/// messages.
class PlotAttributesManager {
  public:
    using AttributeMap = std::map<std::string, single_plot_attribute_struct>;

    explicit PlotAttributesManager(MultiplotData &data) : data_(data) {}

    /// Plots that the file doesn't know get the defaults, and indexes that don't fit the window are dropped. False
    /// without a file, and for one that can't be read; that changes nothing.
    bool Load(const std::string &fileName);
    /// Keeps the records of other plots, and so leaves a file alone that can't be read.
    void Save(const std::string &fileName);
    void SetDefaults(int plot);

    /// Takes the records as far as they can be trusted.
    static bool ReadFile(const std::string &fileName, AttributeMap &map);
    static void WriteFile(const std::string &fileName, const AttributeMap &map);
    /// The name without its first word, which is the line's.
    static std::string MakeKey(const std::string &plotName);

  private:
    void FitToWindow(single_plot_attribute_struct &attributes) const;

    MultiplotData &data_;
};

} // namespace Gui
