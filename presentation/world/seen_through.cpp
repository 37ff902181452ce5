#include "presentation/world/seen_through.h"

namespace Quarvel {

using namespace Engine;

SeenThrough::SeenThrough(MeshRenderer& renderer, Extent extent)
    : _renderer(&renderer), _usual{renderer.SharedMaterial()} {
    // The depth of what is clear comes first, or its inner parts would show.
    std::vector<const char*> kinds{"", "ClearDepth", "Clear"};
    if (extent == AroundHero) kinds = {"", "Hole", "HoleClearDepth", "HoleClear"};
    if (extent == Under) kinds = {"Under"};
    for (const char* kind : kinds)
        _parted.emplace_back(Assets::Load<Material>(_usual.front()->Path + kind));
}

void SeenThrough::Show(bool isAnyClear) {
    _renderer->Materials = isAnyClear ? _parted : _usual;
}

} // namespace Quarvel
