#include "presentation/world/seen_through.h"

namespace Quarvel {

using namespace Engine;

SeenThrough::SeenThrough(MeshRenderer& renderer) : _renderer(&renderer) {
    // The depth of what is clear comes first, or its inner parts would show.
    for (const char* way : {"ClearDepth", "Clear"})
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
