// Values for the properties of shaders, by name. Content writes them side by side:
//
//     {"_Color": "#FF8324", "_Amount": 0.02, "_MainTex": "Pictures/Logo", "_MainTex_ST": [2, 2, 0, 0]}
#pragma once

#include <map>
#include <vector>

#include "engine/core/ref.h"
#include "engine/graphics/color.h"
#include "engine/graphics/value_name.h"

namespace Engine {

class Texture;

/// What isn't set reads as zero, or as no texture.
class ShaderValues {
public:
    struct Value {
        std::string Text; ///< its name
        std::uint64_t Number = 0;
        glm::vec4 Numbers{0};
        Ref<const Engine::Texture> Texture;
        bool IsTexture = false;

        ValueName Name() const { return {Text, Number}; }
    };

    void SetFloat(ValueName name, float value) { SetVector(name, {value, 0, 0, 0}); }
    void SetColor(ValueName name, const Color& value) { SetVector(name, value); }
    void SetVector(ValueName name, const glm::vec4& value) { Set(name, value, nullptr, false); }
    void SetTexture(ValueName name, const Texture* texture);
    /// They stand in the property NAME_ST.
    void SetTextureScale(std::string_view name, glm::vec2 scale);
    void SetTextureOffset(std::string_view name, glm::vec2 offset);
    void Remove(ValueName name);
    void Clear() { _values.clear(); }

    bool Has(ValueName name) const { return Find(name) != nullptr; }
    float GetFloat(ValueName name) const { return GetVector(name).x; }
    Color GetColor(ValueName name) const { return GetVector(name); }
    glm::vec4 GetVector(ValueName name) const;
    glm::vec2 GetTextureScale(std::string_view name) const { return Tiling(name); }
    glm::vec2 GetTextureOffset(std::string_view name) const { return {Tiling(name).z, Tiling(name).w}; }

    const std::vector<Value>& All() const { return _values; }

private:
    const Value* Find(ValueName name) const;
    void Set(ValueName name, const glm::vec4& numbers, const Engine::Texture* texture, bool isTexture);
    glm::vec4 Tiling(std::string_view texture) const;

    std::vector<Value> _values; ///< by the numbers of their names
};

template<>
struct WrittenAs<ShaderValues> {
    using Form = std::map<std::string, JsonText>;
    static Form Save(const ShaderValues& values);
    /// Adds to those that are there, so that the user of a template can change a single one.
    static void Load(const Form& form, ShaderValues& values);
};

} // namespace Engine
