// The walk draws every screen in both languages at six window sizes and finds what a player would: buttons that
// overlap or leave the window, and text that leaves it, is masked or lacks a glyph. Each file of tests adds its own:
//
//     const test::Screens MENUS{{"pause", [](menu::Canvas& c) { draw(c, menu::PauseView{}); }}};
//
// To look at screens without OpenGL (all whose name begins with SCREEN, as FOLDER/pause-en-1280x800.png):
//
//     SCREEN=pause SCREEN_PICTURES=FOLDER [SCREEN_SIZE=800x600] ui_tests --gtest_filter='Screens.*'
#pragma once

#include "ui/canvas.h"

#include <functional>
#include <initializer_list>
#include <string>

namespace vantrel::test {

enum class Backdrop : u8 { Space, Ground }; // of the picture

struct Screen {
    std::string name;
    std::function<void(menu::Canvas&)> draw;
    Backdrop backdrop = Backdrop::Space;
    bool checked = true; // else it is only there to be looked at
};

void add_screen(Screen screen);

struct Screens {
    Screens(std::initializer_list<Screen> screens) {
        for (const Screen& screen : screens) add_screen(screen);
    }
};

} // namespace vantrel::test
