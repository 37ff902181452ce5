#include "presentation/world/seen_through.h"

namespace Quarvel {

using namespace Engine;

SeenThrough::SeenThrough(MeshRenderer& renderer) : _renderer(&renderer), _usual{renderer.SharedMaterial()} {
    // The depth of what is clear comes first, or its inner parts would show.
    for (const char* kind : {"", "ClearDepth", "Clear"})
        _parted.emplace_back(Assets::Load<Material>(_usual.front()->Path + kind));
}

void SeenThrough::Show(bool isAnyClear) {
    _renderer->Materials = isAnyClear ? _parted : _usual;
}

} // namespace Quarvel
