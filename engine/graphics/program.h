// A shader of content/Shaders, compiled. One file holds both stages, under `#ifdef VERTEX` and
// `#ifdef FRAGMENT`; it is GLSL ES 3.00 at high precision and may `#include "Other.glsl"`.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include <glm/glm.hpp>

#include "engine/core/ref.h"
#include "engine/graphics/color.h"
#include "engine/graphics/value_name.h"

namespace Engine {

class Texture;

/// Belongs to its Gpu. Values stay until they are set again; names that the shader lacks are ignored.
class Program {
public:
    /// `defines` are words with spaces between them. A shader that doesn't compile is reported, and draws
    /// nothing.
    Program(std::string_view name, std::string_view defines);
    Program(const Program&) = delete;
    ~Program();

    bool Has(ValueName name) const { return _uniforms.contains(name.Number); }
    /// For a float, an int or a vector of any length: the uniform takes as many numbers as it needs.
    void Set(ValueName name, const glm::vec4& value);
    void Set(ValueName name, const Color& value) { Set(name, glm::vec4(value)); }
    void Set(ValueName name, const glm::vec3& value) { Set(name, glm::vec4(value, 0)); }
    void Set(ValueName name, const glm::vec2& value) { Set(name, glm::vec4(value, 0, 0)); }
    void Set(ValueName name, float value) { Set(name, glm::vec4(value)); }
    void Set(ValueName name, const glm::mat4& value);
    /// The first elements of an array of vec4.
    void Set(ValueName name, std::span<const glm::vec4> values);
    /// Null, and a texture that is gone, read as white.
    void Set(ValueName name, const Texture* texture);

private:
    friend class Gpu;
    struct Uniform {
        int Location = -1;
        unsigned Type = 0;
        int Unit = -1;                ///< of samplers
        glm::vec4 Value{0}, Given{0}; ///< the driver has the second
        bool IsChanged = false;
    };

    void ListUniforms();
    /// Makes this the driver's program, and gives it the values that have changed since. Most are set several
    /// times before a call: to a default, and to what the material says.
    void Use();
    /// Makes this the driver's program, if it has such a uniform.
    Uniform* Reach(ValueName name);

    unsigned _name = 0;
    std::unordered_map<std::uint64_t, Uniform> _uniforms; ///< by the numbers of their names
    std::vector<Uniform*> _changed;
    std::vector<Ref<const Texture>> _textures; ///< by unit
};

} // namespace Engine
