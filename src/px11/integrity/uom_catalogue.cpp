/*
 * Answers whether a text is a unit name in either of two kinds of XML dictionary, kept in the
 * `Units` folder below the databases folder. The first question about a kind reads the files
 * there, and later ones use the names collected. An Expat parser takes the names from an attribute
 * or from an element's text, as the layout says. A file with another root element is passed over
 * silently, while one that can't be read or parsed leaves a message. Without a usable dictionary
 * the answer is none instead of false.
 */
#include "px11/integrity/uom_catalogue.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"

#include <memory>
#include <new>
#include <string_view>

#include <expat.h>

namespace Domain {

struct UomCatalogue::Layout {
    std::string_view root;
    std::string_view unitPath;  ///< how the path of a unit's element ends
    std::string_view attribute; ///< that names the unit; empty when the element's text does
};

namespace {

constexpr UomCatalogue::Layout PoscLayout = {"UnitOfMeasureDictionary", "/UnitsDefinition/UnitOfMeasure", "id"};
constexpr UomCatalogue::Layout EnergisticsLayout = {"uomDictionary", "/unitSet/unit/symbol", ""};

// Without a colon, `npos + 1` wraps to 0 and the whole name is kept.
std::string_view WithoutPrefix(std::string_view name) { return name.substr(name.find(':') + 1); }

/// Collects the units of one file, and gives up at a root element that isn't the layout's.
class DictionaryReader {
  public:
    explicit DictionaryReader(const UomCatalogue::Layout &layout)
        : layout_(layout), parser_(XML_ParserCreate(nullptr), XML_ParserFree) {
        if (!parser_) {
            throw std::bad_alloc();
        }
        // The callbacks get this address back, so the reader must not move while it parses.
        XML_SetUserData(parser_.get(), this);
        XML_SetElementHandler(
            parser_.get(),
            [](void *self, const char *name, const char **attributes) { Of(self).Enter(name, attributes); },
            [](void *self, const char *) { Of(self).Leave(); });
        // Expat may deliver the text of one element in several pieces, hence the appending.
        XML_SetCharacterDataHandler(parser_.get(), [](void *self, const char *text, int size) {
            Of(self).text_.append(text, static_cast<std::size_t>(size));
        });
    }

    /// What is wrong with the file; empty for a good one, and for one of another kind.
    std::string Read(const std::string &path) {
        bool isGood = true;
        const auto parse = [&](std::string_view block, bool isLast) {
            // After a failure no further block reaches the parser, so its error code and line
            // remain those of the failure.
            isGood = isGood && XML_Parse(parser_.get(), block.data(), static_cast<int>(block.size()), isLast);
        };
        if (!Utils::ReadFileBlocks(path, [&](std::string_view block) { parse(block, false); })) {
            return "the file cannot be read";
        }
        // Tells Expat that the document has ended; a file that breaks off inside an element fails
        // only here.
        parse({}, true);
        // Stopping at a foreign root makes the parse fail too, which must not be reported as an
        // error.
        if (isGood || isForeign) {
            return {};
        }
        return std::string(XML_ErrorString(XML_GetErrorCode(parser_.get()))) + " in line " +
               std::to_string(XML_GetCurrentLineNumber(parser_.get()));
    }

    bool isForeign = false;
    std::unordered_set<std::string> units;

  private:
    static DictionaryReader &Of(void *self) { return *static_cast<DictionaryReader *>(self); }

    void Enter(std::string_view name, const char **attributes) {
        if (path_.empty() && WithoutPrefix(name) != layout_.root) {
            isForeign = true;
            // The parser stops, but this handler runs on, and Expat may still call the end handler
            // for an empty root. The path is therefore extended all the same, so that `Leave`
            // finds a slash to cut at.
            XML_StopParser(parser_.get(), XML_FALSE);
        }
        path_.append("/").append(WithoutPrefix(name));
        text_.clear();
        // Expat passes names and values in turn, with a null pointer at the end.
        for (; *attributes && path_.ends_with(layout_.unitPath); attributes += 2) {
            if (attributes[0] == layout_.attribute) {
                units.insert(attributes[1]);
            }
        }
    }

    void Leave() {
        // The text is complete only when the element closes.
        if (layout_.attribute.empty() && path_.ends_with(layout_.unitPath)) {
            units.emplace(Utils::Trim(text_));
        }
        path_.erase(path_.rfind('/'));
    }

    const UomCatalogue::Layout &layout_;
    std::unique_ptr<XML_ParserStruct, void (*)(XML_Parser)> parser_;
    std::string path_; ///< of the element that is open: "/uomDictionary/unitSet"
    std::string text_;
};

} // namespace

std::optional<bool> UomCatalogue::IsPoscUomId(const std::string &text) { return Find(posc_, PoscLayout, text); }

std::optional<bool> UomCatalogue::IsEnergisticsUomSymbol(const std::string &text) {
    return Find(energistics_, EnergisticsLayout, text);
}

std::optional<bool> UomCatalogue::Find(Dictionary &dictionary, const Layout &layout, const std::string &text) {
    if (!dictionary.isLoaded && !databasesFolder_.empty()) {
        Load(dictionary, layout);
    }
    return dictionary.exists ? std::optional(dictionary.units.contains(text)) : std::nullopt;
}

void UomCatalogue::Load(Dictionary &dictionary, const Layout &layout) {
    // Set before reading, so that a folder without good files isn't read again at each question.
    dictionary.isLoaded = true;
    const std::string folder = Utils::CombinePath(databasesFolder_, "Units");
    for (const std::string &name : Utils::ListFolderNames(folder, "*.xml")) {
        const std::string path = Utils::CombinePath(folder, name);
        DictionaryReader reader(layout);
        if (const std::string error = reader.Read(path); !error.empty()) {
            // Both kinds go through the same files; the set keeps a bad one from being reported
            // twice.
            if (badFiles_.insert(path).second) {
                errors_.push_back("Unit dictionary \"" + path + "\" is not used: " + error);
            }
        } else if (!reader.isForeign) {
            dictionary.exists = true;
            // Reached only after the whole file has parsed, so units from a file that fails
            // halfway are dropped.
            dictionary.units.merge(reader.units);
        }
    }
}

} // namespace Domain
