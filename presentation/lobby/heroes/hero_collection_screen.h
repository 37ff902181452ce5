// The heroes' room: a card for each hero, the player's own first.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class HeroCollectionScreenModel final : public BaseWindowModel {
public:
    void ShowHero(int heroId) const;
};

} // namespace Quarvel
