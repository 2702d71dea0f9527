#pragma once

#include "base/text.h"

#include <cmath>

namespace vantrel::env {

std::optional<std::string> get(const char* name);

// An empty value counts as set.
inline bool is_set(const char* name) { return get(name).has_value(); }

// None unless the variable holds a finite number of this type.
template <class T>
std::optional<T> number(const char* name) {
    const auto value = text::parse<T>(text::trim(get(name).value_or("")));
    return value && std::isfinite(static_cast<double>(*value)) ? value : std::nullopt;
}

} // namespace vantrel::env
