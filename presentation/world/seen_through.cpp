#include "presentation/world/seen_through.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr int OverEffects = 3200;
constexpr int HeroPixel = 201; // in the stencil, see Materials/Own

} // namespace

SeenThrough::SeenThrough(MeshRenderer& renderer, Extent extent)
    : _renderer(&renderer), _usual{renderer.SharedMaterial()} {
    auto copy = [&]() -> Material& {
        _copies.push_back(renderer.SharedMaterial()->Copy());
        _parted.emplace_back(_copies.back().get());
        _copies.back()->SetKeyword("HOLE", extent == AroundHero);
        return *_copies.back();
    };
    copy();
    // Its depth comes first, or its inner parts would show.
    for (const bool isDepth : {true, false}) {
        Material& clear = copy();
        clear.SetKeyword("CLEAR", true);
        clear.Stencil = {Compare::NotEqual, HeroPixel};
        clear.WritesColor = !isDepth;
        clear.Blend = isDepth ? Blend::Off : Blend::Alpha;
        clear.Order = OverEffects + !isDepth;
    }
}

void SeenThrough::Show(bool isAnyClear) {
    _renderer->Materials = isAnyClear ? _parted : _usual;
}

} // namespace Quarvel
