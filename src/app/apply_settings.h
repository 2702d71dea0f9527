#pragma once

namespace vantrel {

struct App;
struct Settings;

// Keeps the settings and hands each to the part that goes by it, unless a switch of the environment overrides it.
void apply_settings(App& app, const Settings& settings);

} // namespace vantrel
