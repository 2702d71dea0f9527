#pragma once

namespace vantrel {

struct App;

// Works through all that is on the bus. What is pushed meanwhile waits for the next drain.
void drain_bus(App& app);

} // namespace vantrel
