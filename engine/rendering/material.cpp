#include "engine/rendering/material.h"

namespace Engine {

REGISTER_CONTENT(Shader);
REGISTER_CONTENT(Material);

std::unique_ptr<Material> Material::Copy() const {
    auto copy = std::make_unique<Material>();
    CopyValue(TypeOf<Material>, this, copy.get(), [](const ReferenceType&, void*) {});
    copy->Values = Values; // with the textures that no path leads to
    copy->Path = Path;
    return copy;
}

const ShaderValues& Material::Holder(ValueName name) const {
    return Values.Has(name) || !Shader ? Values : Shader->Properties;
}

bool Material::HasKeyword(std::string_view keyword) const {
    return std::ranges::find(Keywords, keyword) != Keywords.end();
}

void Material::SetKeyword(const std::string& keyword, bool isOn) {
    if (!isOn) std::erase(Keywords, keyword);
    if (isOn && !HasKeyword(keyword)) Keywords.push_back(keyword);
}

} // namespace Engine
