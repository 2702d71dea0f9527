#include "links/excerpt.h"

#include "base/text.h"
#include "links/json_text.h"

#include <algorithm>
#include <bit>

namespace vantrel::links {

std::string excerpt(std::string_view text, std::string_view secret, usize most_characters) {
    // The secret as it is, as a JSON string, and as some services write one.
    std::string forms[] = {std::string(secret), json_text::quoted(secret), ""};
    forms[1] = forms[1].substr(1, forms[1].size() - 2);
    for (const char letter : forms[1]) forms[2] += letter == '/' ? "\\/" : std::string(1, letter);

    std::string line;
    for (; !text.empty() && most_characters > 0; --most_characters) {
        const auto echo = std::ranges::find_if(forms, [&](const std::string& form) { return text.starts_with(form); });
        const auto lead = static_cast<u8>(text[0]);
        std::string_view taken = text.substr(0, usize(std::max(std::countl_one(lead), 1)));
        if (!secret.empty() && echo != std::end(forms)) {
            line += "***";
            taken = *echo;
        } else if (!text::is_utf8(taken)) {
            line += '?';
            taken = text.substr(0, 1);
        } else {
            line += lead < ' ' ? " " : taken;
        }
        text.remove_prefix(taken.size());
    }
    return line;
}

} // namespace vantrel::links
