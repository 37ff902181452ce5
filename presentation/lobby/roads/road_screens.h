// The three rooms whose screens are built around a road: the profile, the rating and the season pass.
#pragma once

#include "client/gui/window_model.h"
#include "presentation/lobby/navigation/lobby_scene_model.h"

namespace Quarvel {

/// Its tabs are the road of experience, and the player's card.
class ProfileScreenModel final : public BaseWindowModel, public IScrollableWindowModel {
public:
    void ShowCustomizationScreen() const;
};

/// Its tabs are the trophy road, and the leagues.
class RatingScreenModel final : public BaseWindowModel, public IScrollableWindowModel {};

class SeasonPassScreenModel final : public BaseWindowModel, public IScrollableWindowModel {};

} // namespace Quarvel
