#include "presentation/world/seen_through.h"

namespace Quarvel {

using namespace Engine;

SeenThrough::SeenThrough(MeshRenderer& renderer, Extent extent)
    : _renderer(&renderer), _usual{renderer.SharedMaterial()} {
    const std::string& usual = _usual.front()->Path;
    if (extent == Under) {
        _parted.emplace_back(Assets::Load<Material>(usual + "Under"));
        return;
    }
    const std::string name = usual + (extent == AroundHero ? "Hole" : "");
    // Its depth comes first, or its inner parts would show.
    for (const char* part : {"", "ClearDepth", "Clear"})
        _parted.emplace_back(Assets::Load<Material>(name + part));
}

void SeenThrough::Show(bool isAnyClear) {
    _renderer->Materials = isAnyClear ? _parted : _usual;
}

} // namespace Quarvel
