// The aim cone that the server reports for a hero, for LevelGizmos to draw where its object stands.
#pragma once

#include "presentation/match/match_view.h"
#include "simulation/basics/aim_cone.h"

namespace Quarvel {

class AimConeServerDebugView final : public MatchView {
public:
    AimConeServerDebugView();

    /// Without height when there is nothing to show.
    Gameplay::Core::Logic::AimConeParameters Cone() const;

private:
    Gameplay::Core::Logic::AimConeParameters _current;
    ModifierCollection _modifiers = ModifierCollection::Default;
    Watch<IAimDataChangedOutputComponent> _aim{*this};
    Watch<IWeaponModifiersDebugOutputComponent> _modifierCollection{*this};

    bool _shouldVisualize = true, _useCustomConeParameters = false;
    Gameplay::Core::Logic::AimConeParameters _customConeParameters{
        .Height = 1, .HorizontalAngle = 45, .VerticalAngle = 45};
    FIELDS(AimConeServerDebugView, _shouldVisualize, _useCustomConeParameters, _customConeParameters);
};

} // namespace Quarvel
