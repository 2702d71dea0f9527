#pragma once

namespace vantrel {

struct App;

// Fills the batch anew: with the menu screen that shows or, in a running game, with the overlay of the view mode.
void lay_out_interface(App& app);

} // namespace vantrel
