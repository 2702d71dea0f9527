#pragma once

#include "base/result.h"
#include "base/types.h"

namespace vantrel::gpu {

// Takes over the calling thread's OpenGL context; fails below version 4.5.
Status open_device(void* (*find_function)(const char*));

// Fails if, since the last call, the card has run out of memory or refused a target.
Status check_device();

bool has_anisotropy();
u32 max_samples();
u32 max_texture_side();
// For measuring our own work: until the device is opened again, buffers are filled but no picture changes.
void discard_draws();

// Owns one object of the driver.
class Handle {
public:
    Handle() = default;
    Handle(u32 id, void (*release)(u32)) : id_(id), release_(release) {}
    Handle(Handle&& other) noexcept { *this = std::move(other); }
    Handle& operator=(Handle&& other) noexcept {
        std::swap(id_, other.id_);
        std::swap(release_, other.release_);
        return *this;
    }
    ~Handle() {
        if (release_) release_(id_);
    }

    u32 id() const { return id_; }

private:
    u32 id_ = 0;
    void (*release_)(u32) = nullptr;
};

} // namespace vantrel::gpu
