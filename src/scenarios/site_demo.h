#pragma once

// QORV_SITEDEMO: the build mode without a panel to start it from.
namespace vantrel {

struct App;

// With the switch set, begins to place a Reactor. QORV_BCAM alone shows the ghost of a RoboFactory.
void begin_site_demo(App& app);

// In the build mode, completes the site grid and prints how many of its cells can be built on.
void count_site_grid(App& app);

} // namespace vantrel
