#pragma once

#include "links/commander/side_view.h"

#include <string>

// A side's view as one line of JSON, without the line feed.
namespace vantrel::links {

// CONNECT/1, as docs/commander-link.md describes it.
std::string module_observation(const SideView& view);

// Short, since a model pays for every word: robots are counts, ids and centres.
std::string model_observation(const SideView& view);

} // namespace vantrel::links
