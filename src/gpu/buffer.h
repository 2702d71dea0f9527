#pragma once

#include "gpu/device.h"

#include <span>
#include <vector>

namespace vantrel::gpu {

// Vertices, instances, 32-bit indices or one uniform block (std140: build it from Vec4 and Mat4).
struct Buffer {
    Handle handle;
    u32 count = 0; // records last written
    usize capacity_bytes = 0;
};

Buffer make_buffer(std::string_view label);

// Replaces the contents; the buffer grows as needed.
void write_bytes(Buffer& buffer, std::span<const std::byte> bytes, usize count);

template <class Records>
void write(Buffer& buffer, const Records& records) {
    write_bytes(buffer, std::as_bytes(std::span(records)), std::size(records));
}

template <class Block>
void write_block(Buffer& buffer, const Block& block) {
    write(buffer, std::span(&block, 1));
}

template <class Records>
Buffer make_buffer(std::string_view label, const Records& records) {
    Buffer buffer = make_buffer(label);
    write(buffer, records);
    return buffer;
}

// Records collected anew each frame, with the buffer that carries them.
template <class Record>
struct List {
    explicit List(std::string_view label) : buffer(make_buffer(label)) {}
    void upload() { write(buffer, items); }

    std::vector<Record> items;
    Buffer buffer;
};

} // namespace vantrel::gpu
