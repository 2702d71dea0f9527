#include "bus/ui_button.h"

#include "base/text.h"

#include <algorithm>

namespace vantrel {
namespace {

#define VANTREL_NAME(name) #name,
constexpr std::string_view NAMES[] = {VANTREL_UI_BUTTONS(VANTREL_NAME) "None"};

} // namespace

std::string to_text(UiButton button) {
    const std::string name(NAMES[std::min(button.code, UiButton::None)]);
    return button.is_indexed() ? name + '(' + std::to_string(button.index) + ')' : name;
}

UiButton find_button(std::string_view text) {
    const std::string_view name = text.substr(0, text.find('('));
    const auto code = static_cast<UiButton::Code>(std::find(NAMES, NAMES + UiButton::None, name) - NAMES);
    const bool has_index = text.size() > name.size() + 2;
    const auto index = text::parse<u8>(has_index ? text.substr(name.size() + 1, text.size() - name.size() - 2) : "");
    const UiButton button(code, index.value_or(0));
    return to_text(button) == text ? button : UiButton::None;
}

} // namespace vantrel
