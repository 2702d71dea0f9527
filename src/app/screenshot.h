#pragma once

#include <string>

namespace vantrel {

struct App;

struct ScreenshotRequest {
    std::string path;        // when empty, a new file in the "screenshots" folder beside the program
    bool announced = true;   // to the player; in a series it would cover the next picture
    bool in_passing = false; // no frame waits for the file
};

// If one was asked for, writes the frame just drawn, and in a game a JSON file that says where the camera was.
void serve_screenshot(App& app);

} // namespace vantrel
