#pragma once

namespace vantrel {

struct App;
struct Command;

// At once. The command must be free of faults; one that needs a world does nothing without it.
void execute_app_command(App& app, const Command& command);

} // namespace vantrel
