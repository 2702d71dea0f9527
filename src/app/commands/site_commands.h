#pragma once

#include "bus/app_commands.h"

// Building and demolishing for a side that has no pointer. A refusal is logged and kept in the world's `refusals`.
namespace vantrel {

struct App;

void execute(App& app, const cmd::BuildAt& command);
void execute(App& app, const cmd::DemolishAt& command);

} // namespace vantrel
