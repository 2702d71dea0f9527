#pragma once

#include "simulation/world/captions.h"

namespace vantrel {

// Empty for no activity and for a code that is none.
constexpr std::string_view activity_caption(bool english, u8 code) {
    const Caption caption = caption_of(Activity{code});
    return english ? caption.english : caption.russian;
}

} // namespace vantrel
