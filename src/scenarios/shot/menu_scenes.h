#pragma once

#include <string_view>

namespace vantrel {
struct App;
}

namespace vantrel::shot {

// Lays out the screen that a word of QORV_MENU names, with sample content; the main menu for any other word.
void lay_out_menu_scene(App& app, std::string_view word);

} // namespace vantrel::shot
