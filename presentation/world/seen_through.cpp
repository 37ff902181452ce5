#include "presentation/world/seen_through.h"

namespace Quarvel {

using namespace Engine;

SeenThrough::SeenThrough(MeshRenderer& renderer, std::initializer_list<const char*> ways)
    : _renderer(&renderer) {
    for (const char* way : ways)
        _added.emplace_back(Assets::Load<Material>(renderer.SharedMaterial()->Path + way));
}

void SeenThrough::Show(bool isSeenThrough) {
    if (isSeenThrough == std::exchange(_isShown, isSeenThrough)) return;
    for (const auto& material : _added)
        if (isSeenThrough)
            _renderer->Materials.push_back(material);
        else
            std::erase(_renderer->Materials, material);
}

} // namespace Quarvel
