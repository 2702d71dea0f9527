#include "app/input/clicks.h"
#include "player.h"

namespace vantrel::test {
namespace {

using namespace cmd;
using event::CursorMoved;
using event::MouseButton;
using event::Touch;

// In a window of 1280 by 800.
constexpr Vec2 MIDDLE{640, 400}, EAST{960, 400}, NORTH_EAST{960, 200}, FAR_EAST{1280, 400};

class Gestures : public Player {};

TEST_F(Gestures, RecordedEventsGiveTheseCommands) {
    const auto down = [](u64 id, Vec2 pixel) { return Touch{Touch::Started, id, pixel, 0}; };
    const auto slide = [](u64 id, Vec2 pixel) { return Touch{Touch::Moved, id, pixel}; };
    const auto up = [](u64 id, f64 time_s) { return Touch{Touch::Ended, id, {}, time_s}; };
    const MouseButton press{LEFT, true, MIDDLE}, release{LEFT, false, MIDDLE};
    const CameraPanBegin begin{{0, 0}};
    const CameraPanEnd end;
    const struct {
        const char* name;
        std::vector<WindowEvent> events;
        Lines commands;
    } recordings[] = {
        {"hover", {CursorMoved{EAST}}, {}},
        {"click", {press, release}, texts({begin, end, ClearSelection{}})},
        {"shaky click",
         {press, CursorMoved{{645, 400}}, release},
         texts({begin, CameraPanDrag{{0.0078125f, 0}}, end, ClearSelection{}})},
        {"there and back is a pan",
         {press, CursorMoved{EAST}, CursorMoved{MIDDLE}, release},
         texts({begin, CameraPanDrag{{0.5f, 0}}, CameraPanDrag{{0, 0}}, end})},
        {"releases without a press", {release, MouseButton{RIGHT, false, MIDDLE}}, {}},
        {"box",
         {MouseButton{RIGHT, true, MIDDLE}, CursorMoved{NORTH_EAST}, MouseButton{RIGHT, false, NORTH_EAST}},
         texts({ClearSelection{}})},
        {"wheel",
         {event::Wheel{1}, event::Wheel{-2}},
         texts({CameraZoom{std::exp(-0.22)}, CameraZoom{std::exp(0.44)}})},
        {"tap", {down(1, MIDDLE), up(1, 0.29)}, texts({begin, end, ClearSelection{}})},
        {"too slow for a tap", {down(1, MIDDLE), up(1, 0.31)}, texts({begin, end})},
        {"swipe", {down(1, MIDDLE), slide(1, EAST), up(1, 0.1)}, texts({begin, CameraPanDrag{{0.5f, 0}}, end})},
        {"pinch, and a third finger",
         {down(1, MIDDLE), down(2, EAST), slide(2, FAR_EAST), down(3, NORTH_EAST), up(3, 0), up(1, 0), up(2, 0)},
         texts({begin, end, CameraZoom{0.5}, end})},
        {"a finger that never came down", {slide(7, EAST), up(7, 0)}, {}},
    };
    for (const auto& recording : recordings) {
        for (const WindowEvent& happened : recording.events) handle_event(app, happened);
        EXPECT_EQ(drain(), recording.commands) << recording.name;
    }
}

TEST_F(Gestures, APanKeepsTheGrabbedGroundUnderThePointer) {
    const DVec3 grabbed = at(-60, 25);
    drag(LEFT, pixel_of(grabbed), NORTH_EAST);
    drain();
    EXPECT_LT(length(pixel_of(grabbed) - NORTH_EAST), 0.1f);
}

TEST_F(Gestures, ALongPressDrawsABoxInPlaceOfPanning) {
    add_robot(sim(), at(20, 20));
    play({Touch{Touch::Started, 1, MIDDLE, 0}});
    drain();
    EXPECT_FALSE(app.input.drag_box());
    app.clock.now_s = app.input.long_press_s + 0.01;
    drain();
    EXPECT_FALSE(app.view.pan.grab);

    play({Touch{Touch::Moved, 1, NORTH_EAST}});
    EXPECT_EQ(app.input.drag_box().value().high, (Vec2{0.5f, 0.5f}));
    play({Touch{Touch::Ended, 1, NORTH_EAST, 1}});
    EXPECT_EQ(drain(), texts({CameraPanEnd{}, Select{{0}}}));
    EXPECT_FALSE(app.input.drag_box());
}

TEST_F(Gestures, AButtonLetGoBehindTheMenuDoesNotStayDown) {
    play({MouseButton{LEFT, true, MIDDLE}});
    drain();
    app.ui.open.game_menu = true;
    play({MouseButton{LEFT, false, MIDDLE}, event::Wheel{1}});
    app.ui.open.game_menu = false;
    play({CursorMoved{EAST}});
    EXPECT_EQ(drain(), texts({CameraPanEnd{}}));
}

TEST_F(Gestures, ElementsTakeThePressBeforeTheWorld) {
    app.menu.layout = {{{600, 300, 640, 400, UiButton::BuildReactor},
                        {640, 300, 700, 400, {UiButton::SaveLoadSlot, 3}},
                        {900, 100, 1000, 500, UiButton::HopperThrottle}},
                       {1280, 800}};
    drag(LEFT, MIDDLE, MIDDLE);
    play({Touch{Touch::Started, 1, {690, 310}}, Touch{Touch::Ended, 1, {690, 310}}});
    drag(LEFT, EAST, EAST);
    const UiPress slot{{UiButton::SaveLoadSlot, 3}};
    EXPECT_EQ(drain(), texts({UiPress{UiButton::BuildReactor}, slot, UiValue{UiButton::HopperThrottle, 0.25f}}));
    app.bus.pending.clear(); // what the card asked for

    app.world->observer = true;
    for (const Vec2 pixel : {MIDDLE, Vec2{690, 310}, EAST}) drag(LEFT, pixel, pixel);
    EXPECT_EQ(drain(), texts({slot}));

    app.menu.pressed = {};
    EXPECT_FALSE(ui_press(app, {UiButton::SaveLoadSlot, 2}));
    EXPECT_TRUE(ui_press(app, slot.id));
    EXPECT_EQ(app.menu.pressed, slot.id);
}

TEST_F(Gestures, AHeldScreenshotKeyTakesOnePicture) {
    play({event::Key{KeyCode::F12, true, true}, event::Key{KeyCode::F12, false}});
    EXPECT_FALSE(app.screenshot);
    play({event::Key{KeyCode::F12}});
    EXPECT_TRUE(app.screenshot);
}

} // namespace
} // namespace vantrel::test
