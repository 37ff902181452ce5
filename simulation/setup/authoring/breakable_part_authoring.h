// An object that can be broken, and each of the pieces that lie below it.
#pragma once

#include "engine/scenes/scene_component.h"
#include "foundation/contracts/breakable.h"

namespace Quarvel::Gameplay::Core::Logic {

class BreakablePartAuthoring : public Engine::SceneComponent, public IBreakableComponent {
public:
    bool IsStatic = false; ///< as a piece, it stays where it is
    bool IsIndestructible = false;

    /// The players see no health of it.
    bool HideBar() const override { return _hideBar || IsIndestructible || _maxHp < 1; }
    void Bake(Engine::Baker& baker) override;

private:
    int _maxHp = 40;
    bool _hideBar = false;
    FIELDS(BreakablePartAuthoring, IsStatic, IsIndestructible, _maxHp, _hideBar);
};

} // namespace Quarvel::Gameplay::Core::Logic
