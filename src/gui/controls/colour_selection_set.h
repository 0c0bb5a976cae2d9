#pragma once

#include "foundation/app_types.h"

#include <string>
#include <vector>

#include <QObject>

namespace Gui {

class ColourButton;

/// The colour buttons of a form, each for one setting with a number of the form's own. They share the custom colours of
/// the colour dialog, which the form keeps in its settings.
class ColourSelectionSet : public QObject {
  public:
    class Observer {
      public:
        virtual ~Observer() = default;
        virtual void OnColourChanged() = 0;
    };

    /// The observer may be null.
    explicit ColourSelectionSet(std::vector<std::string> customColours, Observer *observer = nullptr);

    void AddSelector(ColourButton *picker, App::Colour colour, App::Colour defaultColour, int id);
    /// Black for an id that no button has.
    App::Colour GetColour(int id, bool defaultColour = false) const;
    void ResetColour(int id);
    /// Lines such as "ColorA=0000FF", blue first, then green and red.
    std::vector<std::string> GetCustomColours() const { return customColours_; }

  private:
    struct ColourSelectorSetup {
        ColourButton *picker;
        App::Colour defaultColour;
        int id;
    };

    const ColourSelectorSetup *Find(int id) const;
    bool ChooseOtherColour(ColourButton *picker, App::Colour &colour);

    std::vector<std::string> customColours_;
    Observer *observer_;
    std::vector<ColourSelectorSetup> setups_;
};

} // namespace Gui
