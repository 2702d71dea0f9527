#pragma once

#include "base/vec.h"
#include "vocabulary/codes.h"

#include <vector>

namespace vantrel::bubbles {

// What a robot has to say, the most pressing first.
enum class Urgency : u8 { Selected, Trouble, Routine };

Urgency urgency_of(Activity activity, bool selected);

// A caption that asks for a place. Sizes are in pixels.
struct Request {
    Urgency urgency = Urgency::Routine;
    bool is_new = true; // one that is shown already keeps its place against its equals
    u32 unit = 0;
    Activity activity = Activity::None;
    Vec2 centre, half_size;
    f32 opacity = 1;
    f32 depth_m = 0;
};

inline constexpr usize MOST_CAPTIONS = 12;

// Keeps the few that the picture has room for: none touches another, and a crowd that does the same says so once.
void thin_out(std::vector<Request>& requests);

} // namespace vantrel::bubbles
