#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace vantrel {

struct Error {
    std::string message;
    std::string causes; // outermost first, one per line
};

Error with_context(std::string message, const Error& cause);

// The message and its causes on one line.
std::string to_string(const Error& error);

// Prints why the program ends and gives its exit status.
int report_failure(const Error& error);

// For a broken invariant, never for bad input.
[[noreturn]] void fatal(std::string_view what);

// A value, or the reason why there is none.
template <class T>
class [[nodiscard]] Result {
public:
    Result(T value) : value_(std::move(value)) {}
    Result(Error error) : error_(std::move(error)) {}

    explicit operator bool() const { return value_.has_value(); }
    T& operator*() { return value_.value(); }
    const T& operator*() const { return value_.value(); }
    T* operator->() { return &**this; }
    const T* operator->() const { return &**this; }
    const Error& error() const { return error_; }

private:
    std::optional<T> value_;
    Error error_;
};

struct Ok {};
using Status = Result<Ok>;

} // namespace vantrel
