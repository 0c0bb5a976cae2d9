#pragma once

#include <string>

class QRect;

/// The layout that all multiplot windows share from one use to the next. Failures leave the defaults, in silence.
namespace Gui {

struct multiplot_parms_struct;

std::string GetMultiplotParmsFileName();
/// From `parms_file`, which becomes a whole path: a bare name lies in the data folder. The window's place is brought
/// into the work area.
void LoadMultiplotParms(multiplot_parms_struct &parms, const QRect &workArea);
/// Other sections of the file stay as they are.
void SaveMultiplotParms(const multiplot_parms_struct &parms);

} // namespace Gui
