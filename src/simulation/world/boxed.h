#pragma once

#include <memory>
#include <utility>

namespace vantrel {

// An optional value that can be copied and destroyed where its type is only declared, so that a
// change to that type does not rebuild everything that holds one.
template <class T>
class Boxed {
public:
    Boxed() = default;
    Boxed(const Boxed& other) : value_(other ? other.clone_(*other) : nullptr), clone_(other.clone_) {}
    Boxed(Boxed&&) noexcept = default;
    Boxed& operator=(const Boxed& other) { return *this = Boxed(other); }
    Boxed& operator=(Boxed&&) noexcept = default;

    template <class... Args>
    T& emplace(Args&&... args) {
        clone_ = [](const T& value) { return std::make_shared<T>(value); };
        value_ = std::make_shared<T>(std::forward<Args>(args)...);
        return *value_;
    }
    void reset() { value_.reset(); }

    bool has_value() const { return value_ != nullptr; }
    explicit operator bool() const { return has_value(); }
    T& operator*() { return *value_; }
    const T& operator*() const { return *value_; }
    T* operator->() { return value_.get(); }
    const T* operator->() const { return value_.get(); }

private:
    std::shared_ptr<T> value_; // never shared: it only remembers how to destroy a T
    std::shared_ptr<T> (*clone_)(const T&) = nullptr;
};

} // namespace vantrel
