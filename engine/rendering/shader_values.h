// Values for the properties of shaders, by name. Content writes them side by side:
//
//     {"_Color": "#FF8324", "_Amount": 0.02, "_MainTex": "Pictures/Logo", "_MainTex_ST": [2, 2, 0, 0]}
#pragma once

#include <functional>
#include <map>

#include "engine/core/ref.h"
#include "engine/graphics/color.h"

namespace Engine {

class Texture;

/// What isn't set reads as zero, or as no texture.
class ShaderValues {
public:
    struct Value {
        glm::vec4 Numbers{0};
        Ref<const Engine::Texture> Texture;
        bool IsTexture = false;
    };
    using Map = std::map<std::string, Value, std::less<>>;

    void SetFloat(std::string_view name, float value) { SetVector(name, {value, 0, 0, 0}); }
    void SetColor(std::string_view name, const Color& value) { SetVector(name, value); }
    void SetVector(std::string_view name, const glm::vec4& value) { Place(name) = {value}; }
    void SetTexture(std::string_view name, const Texture* texture);
    /// They stand in the property NAME_ST.
    void SetTextureScale(std::string_view name, glm::vec2 scale);
    void SetTextureOffset(std::string_view name, glm::vec2 offset);
    void Remove(std::string_view name);
    void Clear() { _values.clear(); }

    bool Has(std::string_view name) const { return Find(name) != nullptr; }
    float GetFloat(std::string_view name) const { return GetVector(name).x; }
    Color GetColor(std::string_view name) const { return GetVector(name); }
    glm::vec4 GetVector(std::string_view name) const;
    glm::vec2 GetTextureScale(std::string_view name) const { return Tiling(name); }
    glm::vec2 GetTextureOffset(std::string_view name) const { return {Tiling(name).z, Tiling(name).w}; }

    const Map& All() const { return _values; }

private:
    const Value* Find(std::string_view name) const;
    Value& Place(std::string_view name);
    glm::vec4 Tiling(std::string_view texture) const;

    Map _values;
};

template<>
struct WrittenAs<ShaderValues> {
    using Form = std::map<std::string, JsonText>;
    static Form Save(const ShaderValues& values);
    /// Adds to those that are there, so that the user of a template can change a single one.
    static void Load(const Form& form, ShaderValues& values);
};

} // namespace Engine
