/*
 * Builds a shader program and holds its values until a draw. The constructor reads the source,
 * attaches both stages, links and lists the uniforms; if a step throws, _name becomes zero and
 * Gpu::Draw skips the program. Later, Set only queues vectors, which Use sends, while matrices and
 * arrays go to the driver at once through Reach. Textures are kept by unit for Gpu::Use to bind.
 */
#include "engine/graphics/program.h"

#include <fstream>
#include <sstream>

#include <GLES3/gl3.h>

#include "engine/core/log.h"
#include "engine/graphics/texture.h"

namespace Engine {

namespace {

std::string ReadSource(const std::string& file, int depth = 0) {
    std::ifstream stream(Assets::Root() / "Shaders" / file);
    if (!stream) throw std::runtime_error("there is no file Shaders/" + file);
    // The file asked for has depth 0, so a ninth nested level throws, which ends a circle of
    // includes.
    if (depth > 8) throw std::runtime_error(file + " includes itself");
    constexpr std::string_view include = "#include \"";
    std::string source;
    for (std::string line; std::getline(stream, line);) {
        // The directive must start its line, with no indent. The named file's text takes its
        // place, as often as it is included.
        if (line.starts_with(include))
            line = ReadSource(line.substr(include.size(), line.rfind('"') - include.size()), depth + 1);
        source += line + '\n';
    }
    return source;
}

/// It lives as long as it is attached.
void AttachStage(GLuint program, GLenum stage, std::string_view defines, const std::string& source) {
    // The version has to be the very first line, so the defines can't go before it.
    std::string text = "#version 300 es\nprecision highp float;\nprecision highp int;\n";
    // For the vertex stage, "FOG SOFT" gives VERTEX, FOG and SOFT, each a define without a value.
    std::istringstream words((stage == GL_VERTEX_SHADER ? "VERTEX " : "FRAGMENT ") + std::string(defines));
    for (std::string word; words >> word;)
        text += "#define " + word + '\n';
    // Complaints then count lines from the start of the file, not of this header; included text
    // shifts them.
    text += "#line 1\n" + source;

    const GLuint shader = glCreateShader(stage);
    const char* characters = text.c_str();
    glShaderSource(shader, 1, &characters, nullptr);
    glCompileShader(shader);
    GLint isCompiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
    char complaint[2048] = "";
    glGetShaderInfoLog(shader, sizeof complaint, nullptr, complaint);
    // Attached and marked for deletion before the throw, so that deleting the program frees the
    // shader too.
    glAttachShader(program, shader);
    glDeleteShader(shader);
    if (!isCompiled) throw std::runtime_error(complaint);
}

void Link(GLuint program) {
    glLinkProgram(program);
    GLint isLinked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isLinked);
    char complaint[2048] = "";
    glGetProgramInfoLog(program, sizeof complaint, nullptr, complaint);
    if (!isLinked) throw std::runtime_error(complaint);

    std::array<GLuint, 2> stages{};
    GLsizei count = 0;
    glGetAttachedShaders(program, stages.size(), &count, stages.data());
    for (GLuint stage : std::span(stages).first(count))
        glDetachShader(program, stage); // or the driver would keep what it was made of
}

} // namespace

Program::Program(std::string_view name, std::string_view defines) : _name(glCreateProgram()) {
    try {
        const std::string source = ReadSource(std::string(name) + ".glsl");
        AttachStage(_name, GL_VERTEX_SHADER, defines, source);
        AttachStage(_name, GL_FRAGMENT_SHADER, defines, source);
        Link(_name);
        ListUniforms();
    } catch (const std::exception& reason) {
        Log::Error("The shader {0} [{1}]: {2}", name, defines, reason.what());
        // Zero also makes the destructor's call harmless, as the driver ignores it.
        glDeleteProgram(std::exchange(_name, 0));
    }
}

Program::~Program() {
    glDeleteProgram(_name);
}

void Program::ListUniforms() {
    // glUniform1i below acts on the current program.
    glUseProgram(_name);
    GLint count = 0;
    glGetProgramiv(_name, GL_ACTIVE_UNIFORMS, &count);
    for (GLint i = 0; i < count; i++) {
        char name[128] = "";
        GLint length = 0;
        Uniform uniform;
        glGetActiveUniform(_name, i, sizeof name, nullptr, &length, &uniform.Type, name);
        uniform.Location = glGetUniformLocation(_name, name);
        if (uniform.Type == GL_SAMPLER_2D || uniform.Type == GL_SAMPLER_2D_SHADOW) {
            // Samplers get units 0, 1, 2 in the order the driver lists them. The unit is also the
            // index into _textures and is told to the shader just once.
            uniform.Unit = static_cast<int>(_textures.size());
            _textures.emplace_back();
            glUniform1i(uniform.Location, uniform.Unit);
        }
        // The driver lists an array as "Lights[0]"; cut at the bracket, it is found as "Lights".
        _uniforms[ValueName(std::string_view(name, std::strcspn(name, "["))).Number] = uniform;
    }
}

Program::Uniform* Program::Reach(ValueName name) {
    auto found = _uniforms.find(name.Number);
    if (found == _uniforms.end()) return nullptr;
    glUseProgram(_name);
    return &found->second;
}

void Program::Set(ValueName name, const glm::vec4& value) {
    auto found = _uniforms.find(name.Number);
    if (found == _uniforms.end()) return;
    found->second.Value = value;
    // The flag keeps a uniform in the list once, however often it is set. The pointers stay valid
    // because map entries don't move and none are added after ListUniforms.
    if (!std::exchange(found->second.IsChanged, true)) _changed.push_back(&found->second);
}

void Program::Use() {
    glUseProgram(_name);
    for (Uniform* uniform : _changed) {
        uniform->IsChanged = false;
        const glm::vec4& value = uniform->Value;
        // Skips a value that was changed and changed back. Given starts at zero, as uniforms do
        // after linking.
        if (std::exchange(uniform->Given, value) == value) continue;
        switch (uniform->Type) {
        case GL_FLOAT:
            glUniform1f(uniform->Location, value.x);
            break;
        case GL_FLOAT_VEC2:
            glUniform2fv(uniform->Location, 1, &value.x);
            break;
        case GL_FLOAT_VEC3:
            glUniform3fv(uniform->Location, 1, &value.x);
            break;
        case GL_FLOAT_VEC4:
            glUniform4fv(uniform->Location, 1, &value.x);
            break;
        case GL_INT:
        case GL_BOOL:
            glUniform1i(uniform->Location, static_cast<int>(value.x));
        }
    }
    _changed.clear();
}

void Program::Set(ValueName name, const glm::mat4& value) {
    if (Uniform* uniform = Reach(name)) glUniformMatrix4fv(uniform->Location, 1, false, &value[0].x);
}

void Program::Set(ValueName name, std::span<const glm::vec4> values) {
    Uniform* uniform = Reach(name);
    if (!uniform || values.empty()) return;
    // Keeps Given true to the driver's first element. It also settles a vector still queued for
    // this uniform: Use finds both equal and doesn't overwrite the array.
    uniform->Value = uniform->Given = values[0];
    glUniform4fv(uniform->Location, GLsizei(values.size()), &values[0].x);
}

void Program::Set(ValueName name, const Texture* texture) {
    auto found = _uniforms.find(name.Number);
    if (found != _uniforms.end() && found->second.Unit >= 0) _textures[found->second.Unit] = texture;
}

} // namespace Engine
