#pragma once

#include <optional>
#include <set>
#include <string>
#include <unordered_set>
#include <vector>

namespace Domain {

/// The unit dictionaries of POSC and Energistics, as far as the user has put their publishers' XML files into "Units"
/// in the databases folder. A file is known by its root element, and is read when its dictionary is first asked.
class UomCatalogue {
  public:
    explicit UomCatalogue(std::string databasesFolder) : databasesFolder_(std::move(databasesFolder)) {}

    /// Texts are compared exactly. No answer without the dictionary.
    std::optional<bool> IsPoscUomId(const std::string &text);
    std::optional<bool> IsEnergisticsUomSymbol(const std::string &text);

    /// One for each file that couldn't be read or parsed; such a file counts as absent.
    const std::vector<std::string> &GetErrors() const { return errors_; }

    /// Where the files of one publisher have their units.
    struct Layout;

  private:
    struct Dictionary {
        bool isLoaded = false;
        bool exists = false;
        std::unordered_set<std::string> units;
    };

    std::optional<bool> Find(Dictionary &dictionary, const Layout &layout, const std::string &text);
    void Load(Dictionary &dictionary, const Layout &layout);

    std::string databasesFolder_;
    Dictionary posc_;
    Dictionary energistics_;
    std::set<std::string> badFiles_;
    std::vector<std::string> errors_;
};

} // namespace Domain
