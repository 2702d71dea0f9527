#pragma once

namespace vantrel {

struct App;
struct Settings;

// Hands each setting to the part that goes by it, unless a switch of the environment overrides it.
void apply_settings(App& app, const Settings& settings);

} // namespace vantrel
