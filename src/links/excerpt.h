#pragma once

#include <string>
#include <string_view>

namespace vantrel::links {

// Text from outside, made fit for a log or a screen: one line of valid UTF-8, at most so many characters long, and
// without the secret, which a service may echo.
std::string excerpt(std::string_view text, std::string_view secret = {}, std::size_t most_characters = 500);

} // namespace vantrel::links
