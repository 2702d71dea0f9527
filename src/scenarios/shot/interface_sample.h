#pragma once

namespace vantrel {
struct App;
}

namespace vantrel::shot {

// A capture from above shows the bare world or, with QORV_UITEST, an overlay with fixed contents. This replaces the
// game's own overlay in the batch.
void lay_out_sample(App& app);

} // namespace vantrel::shot
