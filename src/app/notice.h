#pragma once

#include "base/result.h"
#include "base/scalar.h"

#include <deque>
#include <string>

namespace vantrel {

struct App;
namespace menu {
struct BannerView;
}

// A line for the player that goes away by itself.
struct Notice {
    void show(std::string line, f32 seconds = 3) { *this = {std::move(line), seconds}; }
    void confirm(std::string line, f32 seconds = 3) { *this = {std::move(line), seconds, true}; }
    void age(f32 dt) { left_s = max(left_s - dt, 0.0f); }
    bool is_refusal() const { return left_s > 0 && !good; }

    std::string text;
    f32 left_s = 0;
    bool good = false;     // tells of something that went well
    bool by_world = false; // its answer comes late, perhaps after the next building was chosen
};

// A line that already waits is told once, after all that has come since.
void add_news(std::deque<Notice>& news, Notice line);

// Shows whose turn it is: app.notice at once, then the app's news, then the world's. Only then does its time run, so
// none goes unread. `place` is a banner without text.
void lay_out_notice(App& app, menu::BannerView place);

// What to tell the player of a failure. The system's reason matters more than the path that it is about.
std::string reason_of(const Error& error);

} // namespace vantrel
