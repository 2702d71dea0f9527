#pragma once

#include "scenarios/harness/script.h"

namespace vantrel::scenario {

// Clicks the HUD's "+1000" button so many times, and waits until the last of them stand under the camera.
Script raise_army(Context& s, int thousands);

} // namespace vantrel::scenario
