/*
 * Ties each button of a form to an id and a default colour, and replaces the button's own dialog
 * for other colours with one that loads and saves the form's custom colours. The present colours
 * stay in the buttons; this keeps pointers to them and asks them on demand. A user's choice goes
 * from the button's signal to the observer, while setting or resetting a colour from code tells
 * nobody.
 */
#include "gui/controls/colour_selection_set.h"

#include "foundation/text/number_text.h"
#include "gui/base/drawing.h"
#include "gui/base/text.h"
#include "gui/controls/colour_button.h"

#include <algorithm>
#include <utility>

#include <QColorDialog>

namespace Gui {

namespace {

/// Of "ColorA=0000FF"; nothing usable gives white, as the dialog shows places without a colour.
std::pair<int, App::Colour> ParseCustomColour(const std::string &line) {
    bool valid = false;
    const std::size_t equals = line.find('=');
    // The sign has to stand at position 6, after "Color" and one letter. "ColorC=0000FF" gives
    // index 2 and the colour 255; without the sign there the index is -1. Other characters can
    // give any index, so the caller checks the range.
    const App::Colour colour = equals == 6 ? q(line.substr(equals + 1)).toUInt(&valid, 16) : 0;
    return {equals == 6 ? line[5] - 'A' : -1, valid ? colour : App::Colours::White};
}

} // namespace

ColourSelectionSet::ColourSelectionSet(std::vector<std::string> customColours, Observer *observer)
    : customColours_(std::move(customColours)), observer_(observer) {}

void ColourSelectionSet::AddSelector(ColourButton *picker, App::Colour colour, App::Colour defaultColour, int id) {
    picker->SetColour(colour);
    picker->SetDefaultColour(defaultColour);
    // The button keeps a pointer to this set, which therefore has to exist for as long as
    // "Other..." can be clicked.
    picker->ChooseOtherColour = [this, picker](App::Colour &chosen) { return ChooseOtherColour(picker, chosen); };
    connect(picker, &ColourButton::ColourSelected, this, [this] {
        if (observer_) {
            observer_->OnColourChanged();
        }
    });
    setups_.push_back({picker, defaultColour, id});
}

const ColourSelectionSet::ColourSelectorSetup *ColourSelectionSet::Find(int id) const {
    const auto found = std::find_if(setups_.begin(), setups_.end(), [id](const auto &setup) { return setup.id == id; });
    // With a duplicate id the button added first is found.
    return found == setups_.end() ? nullptr : &*found;
}

App::Colour ColourSelectionSet::GetColour(int id, bool defaultColour) const {
    const ColourSelectorSetup *setup = Find(id);
    if (!setup) {
        return App::Colours::Black;
    }
    return defaultColour ? setup->defaultColour : setup->picker->GetColour();
}

void ColourSelectionSet::ResetColour(int id) {
    if (const ColourSelectorSetup *setup = Find(id)) {
        setup->picker->SetColour(setup->defaultColour);
    }
}

bool ColourSelectionSet::ChooseOtherColour(ColourButton *picker, App::Colour &colour) {
    const int count = QColorDialog::customCount();
    // Qt keeps one list of custom colours for the whole application. It is whitened first, so that
    // colours of another form don't show in places that this form has no line for.
    for (int i = 0; i < count; ++i) {
        QColorDialog::setCustomColor(i, Qt::white);
    }
    for (const std::string &line : customColours_) {
        if (const auto [index, custom] = ParseCustomColour(line); index >= 0 && index < count) {
            QColorDialog::setCustomColor(index, ToQColor(custom));
        }
    }

    QColorDialog dialog(ToQColor(colour), picker);
    dialog.setOption(QColorDialog::DontUseNativeDialog); // the desktop's own would keep the custom colours to itself
    if (dialog.exec() != QDialog::Accepted) {
        // The stored lines stay as they were, so custom colours changed before a cancel are
        // dropped the next time.
        return false;
    }
    colour = FromQColor(dialog.currentColor());
    customColours_.clear();
    for (int i = 0; i < count; ++i) {
        customColours_.push_back(Utils::StrFormat("Color%c=%06X", 'A' + i, FromQColor(QColorDialog::customColor(i))));
    }
    return true;
}

} // namespace Gui
