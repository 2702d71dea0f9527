#pragma once

namespace vantrel {

struct App;

// Both need a display and a world. The window and the capture make their pictures alike.
void update_picture(App& app);
void draw_picture(App& app);

} // namespace vantrel
