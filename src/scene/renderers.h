#pragma once

// The ground, the sky and the light

// The things that stand and move

// What is drawn over them

namespace vantrel {

struct Renderers {
    // The ground, the sky and the light

    // The things that stand and move

    // What is drawn over them
};

} // namespace vantrel
