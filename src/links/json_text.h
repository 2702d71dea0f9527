#pragma once

#include "base/result.h"
#include "base/types.h"

#include <nlohmann/json_fwd.hpp>

// JSON that comes from outside. Nothing here throws, whatever the text or the type of a value.
namespace vantrel::json_text {

using Json = nlohmann::json;

// Nesting deeper than 128 is an error: copying and writing a value recurse.
Result<Json> parse(std::string_view text);

// Compact, keys in byte order, invalid UTF-8 replaced.
std::string write(const Json& value);
std::string quoted(std::string_view text);

// Null when `object` is none or lacks the key.
const Json& member(const Json& object, std::string_view key);
// Empty for anything but a string.
std::string_view text_of(const Json& value);
std::optional<f64> number_of(const Json& value);
// Only an integer of 0 or more; 3.0 is none.
std::optional<u64> count_of(const Json& value);

} // namespace vantrel::json_text
