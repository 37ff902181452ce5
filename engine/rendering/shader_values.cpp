/*
 * Keeps shader values in a list sorted by the numbers of their names, so that Find() can search by
 * halves. What sets a value ends in Set(), which keeps that order. The scale and offset of a
 * texture share one vector under a second name. Save and Load turn the list into JSON texts by
 * name and back.
 */
#include "engine/rendering/shader_values.h"

#include "engine/graphics/texture.h"
#include "engine/json/json.h"

namespace Engine {

namespace {

std::string TilingOf(std::string_view texture) {
    return std::string(texture) + "_ST";
}

} // namespace

// The pointer holds only until the list changes.
const ShaderValues::Value* ShaderValues::Find(ValueName name) const {
    const auto found = std::ranges::lower_bound(_values, name.Number, {}, &Value::Number);
    return found != _values.end() && found->Number == name.Number ? &*found : nullptr;
}

void ShaderValues::Set(ValueName name, const glm::vec4& numbers, const Engine::Texture* texture,
                       bool isTexture) {
    // Where the name is missing, this is also the place that keeps the list sorted. An existing
    // value is replaced as a whole, so a texture can become a number.
    auto place = std::ranges::lower_bound(_values, name.Number, {}, &Value::Number);
    if (place == _values.end() || place->Number != name.Number)
        place = _values.insert(place, {std::string(name.Text), name.Number});
    place->Numbers = numbers;
    place->Texture = texture;
    place->IsTexture = isTexture;
}

void ShaderValues::Remove(ValueName name) {
    std::erase_if(_values, [&](const Value& value) { return value.Number == name.Number; });
}

glm::vec4 ShaderValues::GetVector(ValueName name) const {
    const Value* value = Find(name);
    return value ? value->Numbers : glm::vec4(0);
}

void ShaderValues::SetTexture(ValueName name, const Texture* texture) {
    Set(name, {}, texture, true);
}

glm::vec4 ShaderValues::Tiling(std::string_view texture) const {
    const Value* value = Find(TilingOf(texture));
    // Without an entry a texture has scale 1 and offset 0, unlike other vectors, which read as 0.
    return value ? value->Numbers : glm::vec4(1, 1, 0, 0);
}

// Reads the other half first, as both are written together: a scale of (2, 2) on an unset texture
// stores (2, 2, 0, 0).
void ShaderValues::SetTextureScale(std::string_view name, glm::vec2 scale) {
    SetVector(TilingOf(name), {scale, GetTextureOffset(name)});
}

void ShaderValues::SetTextureOffset(std::string_view name, glm::vec2 offset) {
    SetVector(TilingOf(name), {GetTextureScale(name), offset});
}

// Whether a vector was set as a colour or a single number isn't known here, so both are written as
// four numbers. A texture property without a texture becomes an empty string, which Load
// understands.
auto WrittenAs<ShaderValues>::Save(const ShaderValues& values) -> Form {
    Form form;
    for (const ShaderValues::Value& value : values.All())
        form[value.Text] = {value.IsTexture ? Json::Write(value.Texture ? value.Texture->Path : "")
                                      : Json::Write(value.Numbers)};
    return form;
}

// The first characters of the JSON decide the kind: a string with # is a colour, any other a
// texture's path, a bracket starts a vector, and the rest is a number.
void WrittenAs<ShaderValues>::Load(const Form& form, ShaderValues& values) {
    for (const auto& [name, json] : form) {
        const std::string& text = json.Text;
        if (text.starts_with("\"#")) {
            values.SetColor(name, Json::Read<Color>(text));
        } else if (text.starts_with('"')) {
            const auto path = Json::Read<std::string>(text);
            const Texture* texture = path.empty() ? nullptr : Assets::Load<Texture>(path);
            if (!texture && !path.empty()) throw Json::Error(text + " leads to no texture");
            values.SetTexture(name, texture);
        } else if (text.starts_with('[')) {
            auto numbers = Json::Read<std::vector<float>>(text);
            // Missing numbers become 0 and further ones are dropped: [2, 2] is read as (2, 2, 0,
            // 0).
            numbers.resize(4);
            values.SetVector(name, {numbers[0], numbers[1], numbers[2], numbers[3]});
        } else {
            values.SetFloat(name, Json::Read<float>(text));
        }
    }
}

} // namespace Engine
