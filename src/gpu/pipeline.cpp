#include "gpu/pipeline.h"

#include "base/text.h"
#include "gpu/gl.h"

#include <algorithm>
#include <fmt/core.h>

namespace vantrel::gpu {

struct Program {
    Program(std::string_view file, std::string lines) : shader(file), defines(std::move(lines)) {}

    std::string_view shader;
    std::string defines;
    Handle handle; // once it has been begun
    bool ready = false;
};

namespace {

struct Source {
    std::string text;
    std::vector<std::string_view> files; // the driver names them by their place in this list
};

std::string_view shader_text(std::string_view path) {
    const auto files = shader_files();
    const auto found = std::ranges::find(files, path, &ShaderFile::path);
    if (found == files.end()) fatal(fmt::format("no shader {}", path));
    return found->text;
}

// Each file is taken once, however often it is included.
void append_file(Source& source, std::string_view path) {
    if (std::ranges::find(source.files, path) != source.files.end()) return;
    const usize file = source.files.size();
    source.files.push_back(path);
    source.text += fmt::format("#line 1 {}\n", file);
    usize number = 1;
    for (const std::string_view line : text::split(shader_text(path), '\n')) {
        ++number;
        if (line.starts_with("#include \"")) {
            append_file(source, text::split(line, '"')[1]);
            source.text += fmt::format("#line {} {}\n", number, file);
        } else {
            source.text.append(line).append("\n");
        }
    }
}

Source source_of(const Program& program) {
    Source source{program.defines + '\n'};
    append_file(source, program.shader);
    return source;
}

void attach_stage(GLuint program, GLenum stage, std::string_view stage_name, const Source& source) {
    const std::string text = fmt::format("#version 450 core\n#define {}\n#define VARYING {}\n{}", stage_name,
                                         stage == GL_VERTEX_SHADER ? "out" : "in", source.text);
    const Handle shader(gl.CreateShader(stage), [](u32 old) { gl.DeleteShader(old); });
    const char* const start = text.c_str();
    gl.ShaderSource(shader.id(), 1, &start, nullptr);
    gl.CompileShader(shader.id());
    gl.AttachShader(program, shader.id());
}

// Does not ask what came of it: many drivers link on threads of their own, and would wait for them.
void begin(Program& program) {
    const Source source = source_of(program);
    program.handle = Handle(gl.CreateProgram(), [](u32 old) { gl.DeleteProgram(old); });
    const GLuint id = program.handle.id();
    gl.ObjectLabel(GL_PROGRAM, id, GLsizei(program.shader.size()), program.shader.data());
    attach_stage(id, GL_VERTEX_SHADER, "VERTEX", source);
    attach_stage(id, GL_FRAGMENT_SHADER, "FRAGMENT", source);
    gl.LinkProgram(id);
}

[[noreturn]] void fail(const Program& program) {
    std::string message;
    const Source source = source_of(program);
    for (usize i = 0; i < source.files.size(); ++i) message += fmt::format("{} = {}\n", i, source.files[i]);
    GLuint stages[2] = {};
    char log[4096] = {};
    gl.GetAttachedShaders(program.handle.id(), 2, nullptr, stages);
    for (const GLuint stage : stages) {
        gl.GetShaderInfoLog(stage, sizeof log, nullptr, log);
        message += log;
    }
    gl.GetProgramInfoLog(program.handle.id(), sizeof log, nullptr, log);
    fatal(message + log);
}

bool is_linking(const Program& program) {
    GLint done = GL_TRUE;
    if (gl.tells_when_linked) gl.GetProgramiv(program.handle.id(), GL_COMPLETION_STATUS_KHR, &done);
    return !done;
}

void finish(Program& program) {
    GLint linked = 0;
    gl.GetProgramiv(program.handle.id(), GL_LINK_STATUS, &linked);
    if (!linked) fail(program);
    program.ready = true;
}

// Those of all pipelines, in the order in which they were asked for.
std::vector<std::weak_ptr<Program>> programs;

std::shared_ptr<Program> program_for(const PipelineDesc& desc) {
    std::erase_if(programs, [](const std::weak_ptr<Program>& old) { return old.expired(); });
    for (const std::weak_ptr<Program>& known : programs)
        if (auto program = known.lock(); program->shader == desc.shader && program->defines == desc.defines)
            return program;
    auto program = std::make_shared<Program>(desc.shader, desc.defines);
    programs.push_back(program);
    return program;
}

// Gives the size of the record.
u32 describe_record(GLuint slot, GLuint location, std::span<const u8> widths) {
    u32 offset = 0;
    for (const u8 floats : widths) {
        gl.EnableVertexAttribArray(location);
        gl.VertexAttribFormat(location, floats, GL_FLOAT, GL_FALSE, offset);
        gl.VertexAttribBinding(location++, slot);
        offset += floats * u32{sizeof(f32)};
    }
    return offset;
}

} // namespace

GLuint id_of(Program& program) {
    if (program.handle.id() == 0) begin(program);
    if (!program.ready) finish(program);
    return program.handle.id();
}

Pipeline make_pipeline(PipelineDesc desc) {
    GLuint id = 0;
    gl.GenVertexArrays(1, &id);
    gl.BindVertexArray(id);
    gl.VertexBindingDivisor(1, 1);
    return {program_for(desc), Handle(id, [](u32 old) { gl.DeleteVertexArrays(1, &old); }),
            describe_record(0, 0, desc.vertex), describe_record(1, GLuint(desc.vertex.size()), desc.instance),
            std::move(desc)};
}

bool build_next_program() {
    for (const std::weak_ptr<Program>& known : programs) {
        const auto program = known.lock();
        if (!program || program->ready) continue;
        if (program->handle.id() == 0) return begin(*program), true;
        if (is_linking(*program)) return true;
        finish(*program);
    }
    return false;
}

} // namespace vantrel::gpu
