#pragma once

#include <concepts>
#include <string>
#include <string_view>
#include <vector>

namespace Domain::EPSG {

/// Appends the lines of one entity to a dump: "level,label,item,value".
class EntityDump {
  public:
    EntityDump(std::vector<std::string> &lines, int level, std::string_view label);

    void Add(std::string_view item, std::string_view value);
    void Add(std::string_view item, std::integral auto value) { Add(item, std::to_string(value)); }
    void Add(std::string_view item, double value);

  private:
    std::vector<std::string> &lines_;
    std::string prefix_;
};

} // namespace Domain::EPSG
