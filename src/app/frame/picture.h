#pragma once

namespace vantrel {

struct App;

// The running game or the sky of the menus, with the interface on top. Both need a display. The window and the capture
// make their pictures alike.
void update_picture(App& app);
void draw_picture(App& app);

} // namespace vantrel
