#include "gpu/buffer.h"

#include "gpu/gl.h"

namespace vantrel::gpu {

Buffer make_buffer(std::string_view label) {
    GLuint id = 0;
    gl.GenBuffers(1, &id);
    gl.BindBuffer(GL_ARRAY_BUFFER, id);
    gl.ObjectLabel(GL_BUFFER, id, GLsizei(label.size()), label.data());
    return {Handle(id, [](u32 old) { gl.DeleteBuffers(1, &old); })};
}

void write_bytes(Buffer& buffer, std::span<const std::byte> bytes, usize count) {
    buffer.count = static_cast<u32>(count);
    if (bytes.empty()) return;
    if (bytes.size() > buffer.capacity_bytes) buffer.capacity_bytes += bytes.size();
    // Fresh storage of the same size: the write need not wait for draws that still read the old contents.
    gl.BindBuffer(GL_ARRAY_BUFFER, buffer.handle.id());
    gl.BufferData(GL_ARRAY_BUFFER, GLsizeiptr(buffer.capacity_bytes), nullptr, GL_DYNAMIC_DRAW);
    gl.BufferSubData(GL_ARRAY_BUFFER, 0, GLsizeiptr(bytes.size()), bytes.data());
}

} // namespace vantrel::gpu
