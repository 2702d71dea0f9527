#pragma once

namespace vantrel {
struct App;
}

namespace vantrel::shot {

// A capture from above shows the bare world or, with QORV_UITEST, an overlay with fixed contents. This replaces the
// game's own overlay in the batch, unless the value is "game". QORV_UIHINT=0 also rids the bare world of its labels.
void lay_out_sample(App& app);

} // namespace vantrel::shot
