#pragma once

#include "base/result.h"

#include <span>

namespace vantrel {

// Prints one line on the ground at a place; the arguments are its longitude and latitude in degrees.
Status report_place(std::span<const std::string> arguments);

} // namespace vantrel
