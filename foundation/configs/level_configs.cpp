/*
 * Registers the level's components, decides whether an object takes part in a match, and gathers a
 * level's objects.
 */
#include "foundation/configs/level_configs.h"

#include <fmt/format.h>

namespace Quarvel {

REGISTER_CONTENT(SceneDependencyComponent);
REGISTER_CONTENT(SceneObjectConfig);
REGISTER_CONTENT(SceneRootConfig);
REGISTER_CONTENT(MechanicObjectConfig);

bool SceneObjectConfig::Available::Has(const StartData& data) const {
    // Show needs the tutorial on, Hide needs it off; modifier and game mode are then not looked
    // at.
    if (TutorialType != TutorialAvailableType::None)
        return data.EnableTutorial() == (TutorialType == TutorialAvailableType::Show);
    MatchModifierType modifier = data.ModifierType();
    // With All, only the excepted modifier is refused, and None there refuses nothing. Otherwise
    // the modifier must match exactly.
    bool fitsModifier = MatchModifier == MatchModifierType::All
                            ? ExceptModifier == MatchModifierType::None || ExceptModifier != modifier
                            : MatchModifier == modifier;
    return fitsModifier && Engine::HasAll(_gameModeType, data.GameModeType);
}

// A filled list is taken as it is, so objects below the root but not in it are left out. The
// search includes inactive objects.
std::vector<Engine::Ref<SceneObjectConfig>> SceneRootConfig::Objects() const {
    if (!_levelDynamicObjects.empty()) return _levelDynamicObjects;
    const auto objects = Object().FindAllInTree<SceneObjectConfig>(Engine::Inactive::Include);
    return {objects.begin(), objects.end()};
}

std::string SceneObjectConfig::InitData::Postfix() const {
    return fmt::format("{0}_{1}", NetworkId, Engine::EnumText(Type));
}

} // namespace Quarvel
