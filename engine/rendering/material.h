// A material is a shader, values for its properties, and the way its pixels meet the picture.
#pragma once

#include "engine/graphics/draw_state.h"
#include "engine/rendering/shader_values.h"
#include "engine/scenes/assets.h"

namespace Engine {

/// Stands beside the .glsl file of its name, and lists every property with its default.
class Shader : public Asset {
public:
    bool IsLit = false; ///< it has variants for SHADOWS and for a ROOM
    bool KeepsShape = false; ///< only wind moves the corners of triangles, but for what sinks as a whole
    ShaderValues Properties;
    FIELDS(Shader, IsLit, KeepsShape, Properties);
};

class Material : public Asset {
public:
    /// From this order on, what is far is drawn before what is near; below it, the other way round.
    static constexpr int FirstTranslucentOrder = 2500;

    Ref<Engine::Shader> Shader;
    std::vector<std::string> Keywords; ///< defined for the shader's text
    ShaderValues Values;
    Engine::Blend Blend = Blend::Off;
    Compare DepthTest = Compare::LessEqual;
    bool WritesDepth = true;
    bool WritesColor = true;
    Engine::Cull Cull = Cull::Back;
    StencilState Stencil;
    int Order = 2000; ///< lower ones are drawn first
    FIELDS(Material, Shader, Keywords, Values, Blend, DepthTest, WritesDepth, WritesColor, Cull, Stencil,
           Order);

    /// Packaged materials are everybody's: change a copy.
    std::unique_ptr<Material> Copy() const;

    // Reading falls back on the shader's defaults; writing goes to Values.
    bool HasProperty(ValueName name) const { return Holder(name).Has(name); }
    float GetFloat(ValueName name) const { return Holder(name).GetFloat(name); }
    Color GetColor(ValueName name) const { return Holder(name).GetColor(name); }
    void SetFloat(ValueName name, float value) { Values.SetFloat(name, value); }
    void SetColor(ValueName name, const Color& value) { Values.SetColor(name, value); }
    Color MainColor() const { return GetColor("_Color"); }
    void SetMainColor(const Color& color) { SetColor("_Color", color); }

    bool HasKeyword(std::string_view keyword) const;
    void SetKeyword(const std::string& keyword, bool isOn);
    DrawState State() const { return {Blend, DepthTest, WritesDepth, WritesColor, Cull, Stencil}; }

private:
    const ShaderValues& Holder(ValueName name) const;
};

} // namespace Engine
