#include "engine/rendering/effects/sprite_mask.h"

#include "engine/rendering/stage.h"

namespace Engine {

REGISTER_CONTENT(SpriteMask);

void SpriteMask::OnEnable() {
    MainStage().SpriteMasks.Enter(*this);
}

} // namespace Engine
