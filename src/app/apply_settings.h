#pragma once

#include <string>

namespace vantrel {

struct App;
struct Settings;

// Keeps the settings and hands each to the part that goes by it, unless a switch of the environment overrides it.
void apply_settings(App& app, const Settings& settings);

// The same piece by piece, after a change of `app.settings`. The first gives its choice in words, for the log.
std::string apply_language(App& app);
void apply_render_scale(App& app);
void apply_simple_settings(App& app);

} // namespace vantrel
