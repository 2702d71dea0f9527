#pragma once

#include "scenarios/shot/stage.h"

namespace vantrel::shot {

// QORV_BSHOT=kind[,view[,a[,b]]] puts one building on a level spot near the focus and frames it:
//   kind,top,altitude    kind,side,bearing,distance    kind,hero,bearing,distance    kind,inside,bearing,step back
// QORV_BSHOT_FLAT=0 keeps it at the focus; QORV_BSHOT_PROGRESS and QORV_BSHOT_FACTION say how far built, and whose.
void show_building(Stage& stage);

} // namespace vantrel::shot
