// A picture that isn't seen itself: sprites can be seen only where it is, or only where it isn't.
#pragma once

#include "engine/rendering/effects/sprite_renderer.h"

namespace Engine {

/// Inside is where its texture is at least half opaque.
class SpriteMask final : public SpriteRenderer {
public:
    int SortingOrder = 0; ///< it holds for the sprites up to this order...
    bool IsCustomRangeActive = false;
    int BackSortingOrder = 0, FrontSortingOrder = 0; ///< ...or for those from the one to the other
    FIELDS_OF(SpriteMask, SpriteRenderer, SortingOrder, IsCustomRangeActive, BackSortingOrder,
              FrontSortingOrder);

    bool HoldsFor(int sortingOrder) const {
        return IsCustomRangeActive ? BackSortingOrder <= sortingOrder && sortingOrder <= FrontSortingOrder
                                   : sortingOrder <= SortingOrder;
    }

private:
    void OnEnable() override;
    std::string_view UsualMaterial() const override { return "Materials/SpriteMask"; }
};

} // namespace Engine
