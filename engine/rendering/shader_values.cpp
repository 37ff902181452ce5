#include "engine/rendering/shader_values.h"

#include "engine/graphics/texture.h"
#include "engine/json/json.h"

namespace Engine {

namespace {

std::string TilingOf(std::string_view texture) {
    return std::string(texture) + "_ST";
}

} // namespace

const ShaderValues::Value* ShaderValues::Find(std::string_view name) const {
    auto found = _values.find(name);
    return found != _values.end() ? &found->second : nullptr;
}

ShaderValues::Value& ShaderValues::Place(std::string_view name) {
    auto found = _values.find(name);
    return found != _values.end() ? found->second : _values[std::string(name)];
}

void ShaderValues::Remove(std::string_view name) {
    if (auto found = _values.find(name); found != _values.end()) _values.erase(found);
}

glm::vec4 ShaderValues::GetVector(std::string_view name) const {
    const Value* value = Find(name);
    return value ? value->Numbers : glm::vec4(0);
}

void ShaderValues::SetTexture(std::string_view name, const Texture* texture) {
    Place(name) = {.Texture = texture, .IsTexture = true};
}

glm::vec4 ShaderValues::Tiling(std::string_view texture) const {
    const Value* value = Find(TilingOf(texture));
    return value ? value->Numbers : glm::vec4(1, 1, 0, 0);
}

void ShaderValues::SetTextureScale(std::string_view name, glm::vec2 scale) {
    SetVector(TilingOf(name), {scale, GetTextureOffset(name)});
}

void ShaderValues::SetTextureOffset(std::string_view name, glm::vec2 offset) {
    SetVector(TilingOf(name), {GetTextureScale(name), offset});
}

auto WrittenAs<ShaderValues>::Save(const ShaderValues& values) -> Form {
    Form form;
    for (const auto& [name, value] : values.All())
        form[name] = {value.IsTexture ? Json::Write(value.Texture ? value.Texture->Path : "")
                                      : Json::Write(value.Numbers)};
    return form;
}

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
            numbers.resize(4);
            values.SetVector(name, {numbers[0], numbers[1], numbers[2], numbers[3]});
        } else {
            values.SetFloat(name, Json::Read<float>(text));
        }
    }
}

} // namespace Engine
